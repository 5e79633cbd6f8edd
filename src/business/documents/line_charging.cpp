#include "business/documents/document.hpp"
#include "core/temporarily.hpp"
#include "database/records/code_texts.hpp"
#include "dictionary/concepts/concept_by_code.hpp"
#include "dictionary/concepts/concept_types.hpp"

// What a line is charged to. The columns follow one another: a work brings its cost centre, the centre
// its analytic account and warehouse, and an analytic account of another centre that centre.
namespace business {

using namespace dictionary;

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

// With what follows in the accounts, but not in the warehouse. No centre has no analytic account either.
Status charge_to(DocumentLine& line, int cost_centre, const CostCentre& centre, bool follow)
{
    const Document& document = line.document();
    if (!line.set_column("cenide", cost_centre))
        return Status::failed;
    if (follow && line.caaide != 0 && cost_centre != 0 && !centre.is_virtual &&
        database::code_before_dot(line.analytic_code()) !=
            document.cache().get("con", "cod", cost_centre).to_text())
    {
        const Read<int> account =
            analytic_account_for_cost_centre(document.database(), line.caaide, cost_centre);
        if (!account || !line.set_analytic_account(*account, false))
            return Status::failed;
    }
    if (line.caaide == 0 && !take_analytic_account(line, first_analytic_account(line, centre)))
        return Status::failed;
    return take_analytic_account(line, line.direct_analytic_account(cost_centre, line.cueide, false));
}

// From the one of another work or header.
Status move_to_centre(DocumentLine& line, int cost_centre)
{
    if (cost_centre == 0)
        return line.save({{"cenide", 0}, {"caaide", 0}});
    const Document& document = line.document();
    CostCentre centre;
    return read_cost_centre(document.database(), document.trade(), cost_centre, centre)
               ? charge_to(line, cost_centre, centre, true)
               : Status::failed;
}

Status follow_header(DocumentLine& line, const DocumentHeader& former)
{
    const DocumentHeader& header = line.document().header;
    const bool is_of_its_work = line.obride == former.obride;
    if (header.obride != former.obride) {
        if (!is_of_its_work)
            return Status::done;
        if (!line.save({{"obride", header.obride}, {"paride", 0}}))
            return Status::failed;
    }
    if (is_of_its_work && line.cenide == former.cenide && header.cenide != former.cenide &&
        !move_to_centre(line, header.cenide))
        return Status::failed;
    if (line.document().is_sales_side() && line.ageide == former.ageide && header.ageide != former.ageide &&
        !line.set_column("ageide", header.ageide))
        return Status::failed;
    if (line.almide != former.almide || header.almide == former.almide ||
        (header.almide == 0 && line.needs_warehouse()))
        return Status::done;
    return line.set_warehouse(header.almide);
}

} // namespace

Status Document::lead_lines(const DocumentHeader& former)
{
    bool has_other_prices = false;
    for (const auto& line : lines) {
        const core::Temporarily totals_follow{computes_totals, false};
        const core::Temporarily quantities_stay{updates_sources, false};
        const std::pair amounts{line->tar, line->tot};
        auto follow = [&] { return follow_header(*line, former); };
        if (!(header.obride == former.obride ? follow() : line->renew_price_after(follow)))
            return Status::failed;
        has_other_prices |= amounts != std::pair{line->tar, line->tot};
    }
    return has_other_prices ? compute_document_totals() : Status::done;
}

Status DocumentLine::set_work(int work)
{
    return renew_price_after([&] {
        const TableDefinition works = document_.database().table("obr");
        Cvar cost_centre, former;
        if (!works.read_column(obride, "cenide", former) || !set_column("obride", work) ||
            !works.read_column(work, "cenide", cost_centre))
            return Status::failed;
        if (cost_centre.to_int() != 0 && !set_cost_centre(cost_centre.to_int(), true))
            return Status::failed;
        if (work == 0)
            return Status::done;
        // That of the former work goes with it.
        const int usual = document_.header.cenide == former.to_int() ? 0 : document_.header.cenide;
        if (cost_centre.to_int() == 0 && former.to_int() != 0 && former.to_int() == cenide &&
            !move_to_centre(*this, usual))
            return Status::failed;
        return set_column("paride", 0);
    });
}

Status DocumentLine::set_cost_centre(int cost_centre, bool follow)
{
    return document_.store_change([&] {
        CostCentre centre;
        if (!read_cost_centre(document_.database(), document_.trade(), cost_centre, centre) ||
            !charge_to(*this, cost_centre, centre, follow))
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
