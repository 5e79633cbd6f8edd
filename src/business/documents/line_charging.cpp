#include "business/documents/document.hpp"
#include "database/records/code_texts.hpp"
#include "dictionary/concepts/concept_by_code.hpp"
#include "dictionary/concepts/concept_types.hpp"

// What a line is charged to. The columns follow one another: a work brings its cost centre, the centre
// its analytic account and warehouse, and an analytic account of another centre that centre.
namespace business {

using namespace dictionary;

Status DocumentLine::set_work(int work)
{
    return document_.store_change([&] {
        Cvar cost_centre;
        if (!set_column("obride", work) ||
            !document_.database().table("obr").read_column(work, "cenide", cost_centre))
            return Status::failed;
        if (cost_centre.to_int() != 0 && !set_cost_centre(cost_centre.to_int(), true))
            return Status::failed;
        return work != 0 ? set_column("paride", 0) : Status::done;
    });
}

namespace {

struct CostCentre {
    bool is_virtual = false; // has the analytic accounts of its model
    int warehouse = 0;
    int analytic_account = 0;
};

Status read_cost_centre(CompanyDatabase& database, Trade trade, int id, CostCentre& centre)
{
    Cvar is_virtual;
    Cvar warehouse;
    Cvar account;
    if (!database.table("cen").read_by_id(
            id, trade == Trade::sales ? "cuevir,almide,ingide" : "cuevir,almide,gaside",
            {&is_virtual, &warehouse, &account}))
        return Status::failed;
    centre = {is_virtual.to_bool(), warehouse.to_int(), account.to_int()};
    return Status::done;
}

// For a line without one: of its product, of the centre, or by nature and warehouse.
Read<int> first_analytic_account(const DocumentLine& line, const CostCentre& centre)
{
    const Document& document = line.document();
    CompanyDatabase& database = document.database();
    Cvar of_product;
    if (!database.table("pro").read_column(line.proide, document.is_sales_side() ? "ingide" : "gaside",
                                           of_product))
        return Read<int>::failed();
    Read<int> account = analytic_account_for_cost_centre(database, of_product.to_int(), line.cenide);
    if (account && *account == 0)
        account = centre.analytic_account;
    if (!account || *account != 0 || line.cenide == 0 || document.uses_direct_analytics)
        return account;
    return analytic_account_for_line(
        database, document.trade(), line.cenide,
        {.nature = line.natide, .warehouse = line.almide, .product = line.proide});
}

// As it was found: 0 leaves the line its own.
Status take_analytic_account(DocumentLine& line, const Read<int>& account)
{
    if (!account || *account == 0 || *account == line.caaide)
        return account;
    return line.set_column("caaide", *account);
}

} // namespace

Status DocumentLine::set_cost_centre(int cost_centre, bool follow)
{
    return document_.store_change([&] {
        CompanyDatabase& database = document_.database();
        CostCentre centre;
        if (!set_column("cenide", cost_centre) ||
            !read_cost_centre(database, document_.trade(), cost_centre, centre))
            return Status::failed;

        if (follow && caaide != 0 && cost_centre != 0 && !centre.is_virtual &&
            database::code_before_dot(analytic_code()) !=
                document_.cache().get("con", "cod", cost_centre).to_text())
        {
            const Read<int> account = analytic_account_for_cost_centre(database, caaide, cost_centre);
            if (!account || !set_analytic_account(*account, false))
                return Status::failed;
        }
        if (caaide == 0 && !take_analytic_account(*this, first_analytic_account(*this, centre)))
            return Status::failed;
        if (!take_analytic_account(*this, direct_analytic_account(cost_centre, cueide, false)))
            return Status::failed;
        return centre.warehouse > 0 ? set_warehouse(centre.warehouse) : Status::done;
    });
}

Status DocumentLine::set_analytic_account(int account, bool follow)
{
    return document_.store_change([&] {
        if (!set_column("caaide", account))
            return Status::failed;
        CompanyDatabase& database = document_.database();
        const std::string code = analytic_code();
        const std::string_view centre_code = database::code_before_dot(code);
        if (!follow || centre_code.empty())
            return Status::done;
        const Read<int> centre = find_concept_by_code(database, centre_code, type_code::cost_centre);
        CostCentre own;
        if (!centre || !read_cost_centre(database, document_.trade(), cenide, own))
            return Status::failed;
        return *centre != 0 && *centre != cenide && !own.is_virtual ? set_cost_centre(*centre, false)
                                                                    : Status::done;
    });
}

Status DocumentLine::set_account(int account)
{
    return document_.store_change([&] {
        return set_column("cueide", account)
                   ? take_analytic_account(*this, direct_analytic_account(cenide, account, true))
                   : Status::failed;
    });
}

Status DocumentLine::set_nature(int nature)
{
    return document_.store_change([&]() -> Status {
        CompanyDatabase& database = document_.database();
        if (!set_column("natide", nature))
            return Status::failed;
        const Read<int> usual = account_for_line(database, document_.trade(), 0, nature, 0);
        const Read<int> account = usual ? used_goods_account(*usual) : usual;
        if (!account || (*account != 0 && *account != cueide && !set_account(*account)))
            return Status::failed;
        const Read<int> analytic =
            analytic_account_for_line(database, document_.trade(), cenide, {.nature = nature});
        if (!analytic || *analytic == 0 || *analytic == caaide)
            return analytic;
        return set_analytic_account(*analytic, true);
    });
}

} // namespace business
