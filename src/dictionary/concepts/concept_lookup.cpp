#include "dictionary/concepts/concept_lookup.hpp"

#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_types.hpp"

namespace dictionary {

using namespace core;

namespace {

Read<int> find_in_company_or_shared(CompanyDatabase& database, std::string_view code, int type, int company)
{
    return database.table("con").find_id(
        {"emp in (0,?) and tip=? and cod=? order by emp desc", company, type, code});
}

} // namespace

std::string code_in_capitals(std::string_view code)
{
    std::string capitals;
    for (std::size_t position = 0; position < code.size();)
        append_character(capitals, base_character(next_character(code, position)));
    return capitals;
}

Read<int> find_concept_by_code(CompanyDatabase& database, std::string_view code, int type, int company)
{
    if (code.empty())
        return 0;
    if (company < 0)
        company = database.current_company();
    if (database.settings().upper_case_codes == 0)
        return find_in_company_or_shared(database, code, type, company);
    Read<int> id = find_in_company_or_shared(database, code_in_capitals(code), type, company);
    // These tell capitals apart, and a code may be older than the demand.
    if (id && *id == 0 && is_one_of(database.engine_type(), EngineType::oracle, EngineType::sqlite))
        id = find_in_company_or_shared(database, code, type, company);
    return id;
}

Read<int> find_account_by_code(CompanyDatabase& database, std::string_view code)
{
    if (code.empty())
        return 0;
    Read<int> id = find_concept_by_code(database, code, type_code::account);
    std::string full{code};
    full.resize(database.settings().account_digits, '0');
    if (id && *id == 0 && full != code)
        id = find_concept_by_code(database, full, type_code::account);
    if (id && *id == 0)
        error_printf("No encontrada cuenta (%s)", code);
    return id;
}

} // namespace dictionary
