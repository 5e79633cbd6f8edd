#include "business/documents/document.hpp"
#include "database/records/code_texts.hpp"
#include "dictionary/concepts/concept_by_code.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>

// What a line is charged to. The columns follow one another: a work brings its cost centre, the centre
// its analytic account and warehouse, and an analytic account of another centre that centre.
namespace business {

using namespace dictionary;

int DocumentLine::set_work(int work)
{
    return document_.store_change([&] {
        Cvar cost_centre;
        if (set_column("obride", work) != 0 ||
            document_.database().table("obr").read_column(work, "cenide", cost_centre) != 0)
            return -1;
        if (cost_centre.to_int() != 0 && set_cost_centre(cost_centre.to_int(), true) != 0)
            return -1;
        return work != 0 ? set_column("paride", 0) : 0;
    });
}

namespace {

struct CostCentre {
    bool is_virtual = false; // has the analytic accounts of its model
    int warehouse = 0;
    int analytic_account = 0;
};

int read_cost_centre(CompanyDatabase& database, Trade trade, int id, CostCentre& centre)
{
    Cvar is_virtual;
    Cvar warehouse;
    Cvar account;
    if (database.table("cen").read_by_id(
            id, trade == Trade::sales ? "cuevir,almide,ingide" : "cuevir,almide,gaside",
            {&is_virtual, &warehouse, &account}) != 0)
        return -1;
    centre = {is_virtual.to_bool(), warehouse.to_int(), account.to_int()};
    return 0;
}

// For a line without one: of its product, of the centre, or by nature and warehouse.
int first_analytic_account(const DocumentLine& line, const CostCentre& centre)
{
    const Document& document = line.document();
    CompanyDatabase& database = document.database();
    Cvar of_product;
    if (database.table("pro").read_column(line.proide, document.is_sales_side() ? "ingide" : "gaside",
                                          of_product) != 0)
        return -1;
    int account = id_or_failure(analytic_account_for_cost_centre(database, of_product.to_int(), line.cenide));
    if (account == 0)
        account = centre.analytic_account;
    if (account != 0 || line.cenide == 0 || document.uses_direct_analytics)
        return account;
    return id_or_failure(
        analytic_account_for_line(database, document.trade(), line.cenide,
                                  {.nature = line.natide, .warehouse = line.almide, .product = line.proide}));
}

// As it was found: 0 leaves the line its own, -1 is an error.
int take_analytic_account(DocumentLine& line, int account)
{
    return account <= 0 || account == line.caaide ? std::min(account, 0) : line.set_column("caaide", account);
}

} // namespace

int DocumentLine::set_cost_centre(int cost_centre, bool follow)
{
    return document_.store_change([&] {
        CompanyDatabase& database = document_.database();
        CostCentre centre;
        if (set_column("cenide", cost_centre) != 0 ||
            read_cost_centre(database, document_.trade(), cost_centre, centre) != 0)
            return -1;

        if (follow && caaide != 0 && cost_centre != 0 && !centre.is_virtual &&
            database::code_before_dot(analytic_code()) !=
                document_.cache().get("con", "cod", cost_centre).to_text())
        {
            const Read<int> account = analytic_account_for_cost_centre(database, caaide, cost_centre);
            if (!account || set_analytic_account(*account, false) != 0)
                return -1;
        }
        if (caaide == 0 && take_analytic_account(*this, first_analytic_account(*this, centre)) != 0)
            return -1;
        if (take_analytic_account(*this, direct_analytic_account(cost_centre, cueide, false)) != 0)
            return -1;
        return centre.warehouse > 0 ? set_warehouse(centre.warehouse) : 0;
    });
}

int DocumentLine::set_analytic_account(int account, bool follow)
{
    return document_.store_change([&] {
        if (set_column("caaide", account) != 0)
            return -1;
        CompanyDatabase& database = document_.database();
        const std::string code = analytic_code();
        const std::string_view centre_code = database::code_before_dot(code);
        if (!follow || centre_code.empty())
            return 0;
        const Read<int> centre = find_concept_by_code(database, centre_code, type_code::cost_centre);
        CostCentre own;
        if (!centre || read_cost_centre(database, document_.trade(), cenide, own) != 0)
            return -1;
        return *centre != 0 && *centre != cenide && !own.is_virtual ? set_cost_centre(*centre, false) : 0;
    });
}

int DocumentLine::set_account(int account)
{
    return document_.store_change([&] {
        return set_column("cueide", account) != 0
                   ? -1
                   : take_analytic_account(*this, direct_analytic_account(cenide, account, true));
    });
}

int DocumentLine::set_nature(int nature)
{
    return document_.store_change([&] {
        CompanyDatabase& database = document_.database();
        if (set_column("natide", nature) != 0)
            return -1;
        int account =
            used_goods_account(id_or_failure(account_for_line(database, document_.trade(), 0, nature, 0)));
        if (account < 0 || (account != 0 && account != cueide && set_account(account) != 0))
            return -1;
        int analytic =
            id_or_failure(analytic_account_for_line(database, document_.trade(), cenide, {.nature = nature}));
        return analytic <= 0 || analytic == caaide ? std::min(analytic, 0)
                                                   : set_analytic_account(analytic, true);
    });
}

} // namespace business
