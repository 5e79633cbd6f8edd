#include "dictionary/line_accounts.hpp"

#include "core/text/text_printf.hpp"
#include "database/records/code_texts.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/concepts/concept_types.hpp"

namespace dictionary {

using namespace core;

namespace {

Read<int> account_of_entity(CompanyDatabase& database, int entity)
{
    Cvar account;
    if (!read_concept_subtype_column(database, entity, "cuereside", account))
        return Read<int>::failed();
    return account.to_int();
}

Read<int> linked_id(CompanyDatabase& database, std::string_view table, int id, std::string_view column)
{
    Cvar linked;
    if (!database.table(table).read_column(id, column, linked))
        return Read<int>::failed();
    return linked.to_int();
}

// "C01.", of the model for a centre that has its accounts there.
Status read_code_prefix(CompanyDatabase& database, int cost_centre, std::string& prefix)
{
    prefix.clear();
    if (cost_centre == 0)
        return Status::done;
    Cvar model;
    Cvar uses_model;
    Cvar code;
    if (!database.table("cen").read_by_id(cost_centre, "cenide,cuevir", {&model, &uses_model}))
        return Status::failed;
    if (model.to_int() != 0 && uses_model.to_int() != 0)
        cost_centre = model.to_int();
    if (!database.table("con").read_column(cost_centre, "cod", code))
        return Status::failed;
    prefix = code.to_text() + '.';
    return Status::done;
}

} // namespace

Read<int> account_for_line(CompanyDatabase& database, Trade trade, int given_account, int nature, int entity)
{
    bool is_sale = trade == Trade::sales;
    ParameterCache& parameters = database.parameters();
    if (!is_sale && entity != 0 && parameters.get_parameter_int("ges_procueprv") != 0)
        if (Read<int> account = account_of_entity(database, entity); !account || *account != 0)
            return account;
    if (given_account != 0)
        return given_account;
    if (nature != 0) {
        Cvar code;
        if (!database.table("auxpronat").read_column(nature, is_sale ? "cuavencod" : "cuacomcod", code))
            return Read<int>::failed();
        return find_account_by_code(database, code.to_text());
    }
    if (Read<int> account = account_of_entity(database, entity); !account || *account != 0)
        return account;
    return find_account_by_code(database, parameters.get_parameter_text(is_sale ? "cueven" : "cuecom"));
}

Read<int> analytic_account_for_cost_centre(CompanyDatabase& database, int account, int cost_centre)
{
    if (account == 0 || cost_centre == 0)
        return account;
    std::string prefix;
    Cvar code;
    if (!read_code_prefix(database, cost_centre, prefix) ||
        !database.table("con").read_column(account, "cod", code))
        return Read<int>::failed();
    prefix += database::code_after_dot(code.to_text());
    return find_concept_by_code(database, prefix, type_code::analytic_account);
}

Read<int> analytic_account_by_code(CompanyDatabase& database, int cost_centre, std::string_view code,
                                   int* found_centre)
{
    if (code.empty())
        return 0;
    if (found_centre) {
        Read<int> account = find_concept_by_code(database, code, type_code::analytic_account);
        if (!account)
            return account;
        if (*account != 0) {
            Read<int> centre = linked_id(database, "caa", *account, "cenide");
            if (!centre)
                return centre;
            *found_centre = *centre;
            return account;
        }
    }
    std::string prefix;
    if (!read_code_prefix(database, cost_centre, prefix))
        return Read<int>::failed();
    return find_concept_by_code(database, prefix.append(code), type_code::analytic_account);
}

Read<int> analytic_account_in_centre(CompanyDatabase& database, int cost_centre, std::string_view code)
{
    Read<int> account = analytic_account_by_code(database, cost_centre, code);
    std::string_view account_part = database::code_after_dot(code);
    if (!account || *account != 0 || account_part == code)
        return account;
    return analytic_account_by_code(database, cost_centre, account_part);
}

Read<int> analytic_account_for_line(CompanyDatabase& database, Trade trade, int cost_centre,
                                    const AnalyticLine& line)
{
    if (line.account != 0)
        return analytic_account_for_cost_centre(database, line.account, cost_centre);
    if (line.nature != 0) {
        Cvar code;
        std::string_view column = trade == Trade::sales ? "caaingcod" : "caagascod";
        if (!database.table("auxpronat").read_column(line.nature, column, code))
            return Read<int>::failed();
        return analytic_account_in_centre(database, cost_centre, code.to_text());
    }
    if (line.warehouse == 0 || line.product == 0)
        return 0;
    constexpr int service = 2;
    const Read<int> product_class = linked_id(database, "pro", line.product, "cla");
    if (!product_class)
        return product_class;
    const Read<int> account =
        linked_id(database, "alm", line.warehouse, *product_class == service ? "caaseride" : "caaproide");
    return account ? analytic_account_for_cost_centre(database, *account, cost_centre) : account;
}

} // namespace dictionary
