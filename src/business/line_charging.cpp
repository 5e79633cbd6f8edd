#include "business/amounts.hpp"
#include "business/document.hpp"
#include "database/code_texts.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/concept_by_code.hpp"
#include "dictionary/concept_columns.hpp"
#include "dictionary/concept_types.hpp"

// What a line is charged to. The columns follow one another: a work brings its cost centre, the centre
// its analytic account and warehouse, and an analytic account of another centre that centre.
namespace business {

using namespace dictionary;
using database::TransactionScope;

int DocumentLine::set_work(int work)
{
    CompanyDatabase& database = document_.database();
    TransactionScope scope{database};
    if (scope.begin_transaction() != 0 || set_column("obride", work) != 0)
        return -1;
    if (work != 0) {
        Cvar cost_centre;
        if (database.table("obr").read_column(work, "cenide", cost_centre) != 0 ||
            (cost_centre.to_int() != 0 && set_cost_centre(cost_centre.to_int(), true) != 0) ||
            set_column("paride", 0) != 0)
            return -1;
    }
    return scope.commit_transaction();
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
    int account = analytic_account_for_cost_centre(database, of_product.to_int(), line.cenide);
    if (account == 0)
        account = centre.analytic_account;
    if (account != 0 || line.cenide == 0 || document.uses_direct_analytics)
        return account;
    return analytic_account_for_line(
        database, document.trade(), line.cenide,
        {.nature = line.natide, .warehouse = line.almide, .product = line.proide});
}

} // namespace

int DocumentLine::set_cost_centre(int cost_centre, bool follow)
{
    CompanyDatabase& database = document_.database();
    TransactionScope scope{database};
    CostCentre centre;
    if (scope.begin_transaction() != 0 || set_column("cenide", cost_centre) != 0 ||
        read_cost_centre(database, document_.trade(), cost_centre, centre) != 0)
        return -1;

    auto take = [this](int account) {
        return account < 0 || (account > 0 && account != caaide && set_column("caaide", account) != 0) ? -1
                                                                                                       : 0;
    };
    if (follow && caaide != 0 && cost_centre != 0 && !centre.is_virtual) {
        std::string account_code = concept_code(database, caaide);
        if (database::code_before_dot(account_code) != concept_code(database, cost_centre)) {
            int account = analytic_account_for_cost_centre(database, caaide, cost_centre);
            if (account < 0 || set_analytic_account(account, false) != 0)
                return -1;
        }
    }
    if (caaide == 0 && take(first_analytic_account(*this, centre)) != 0)
        return -1;
    if (take(direct_analytic_account(cost_centre, cueide, false)) != 0 ||
        (centre.warehouse > 0 && set_warehouse(centre.warehouse) != 0))
        return -1;
    return scope.commit_transaction();
}

int DocumentLine::set_analytic_account(int account, bool follow)
{
    CompanyDatabase& database = document_.database();
    TransactionScope scope{database};
    if (scope.begin_transaction() != 0 || set_column("caaide", account) != 0)
        return -1;
    if (follow) {
        std::string code = concept_code(database, account);
        std::string_view centre_code = database::code_before_dot(code);
        int centre =
            centre_code.empty() ? 0 : find_concept_by_code(database, centre_code, type_code::cost_centre);
        CostCentre own;
        if (centre < 0 || read_cost_centre(database, document_.trade(), cenide, own) != 0)
            return -1;
        if (centre != 0 && centre != cenide && !own.is_virtual && set_cost_centre(centre, false) != 0)
            return -1;
    }
    return scope.commit_transaction();
}

int DocumentLine::set_account(int account)
{
    TransactionScope scope{document_.database()};
    if (scope.begin_transaction() != 0 || set_column("cueide", account) != 0)
        return -1;
    int analytic = direct_analytic_account(cenide, account, true);
    if (analytic < 0 || (analytic != 0 && set_column("caaide", analytic) != 0))
        return -1;
    return scope.commit_transaction();
}

int DocumentLine::set_nature(int nature)
{
    CompanyDatabase& database = document_.database();
    TransactionScope scope{database};
    if (scope.begin_transaction() != 0 || set_column("natide", nature) != 0)
        return -1;
    int account = used_goods_account(account_for_line(database, document_.trade(), 0, nature, 0));
    if (account < 0 || (account != 0 && account != cueide && set_account(account) != 0))
        return -1;
    int analytic = analytic_account_for_line(database, document_.trade(), cenide, {.nature = nature});
    if (analytic < 0 || (analytic != 0 && analytic != caaide && set_analytic_account(analytic, true) != 0))
        return -1;
    return scope.commit_transaction();
}

} // namespace business
