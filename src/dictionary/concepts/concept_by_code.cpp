#include "dictionary/concepts/concept_by_code.hpp"

#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/column_texts.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_checks.hpp"
#include "dictionary/concepts/concept_type_rules.hpp"
#include "dictionary/concepts/new_concept.hpp"
#include "dictionary/store_all.hpp"

namespace dictionary {

using namespace core;

namespace {

// What is not told stays as it is.
ColumnValues described_values(CompanyDatabase& database, const ConceptDescription& wanted)
{
    ColumnValues values{{"fec", wanted.date}, {"est", wanted.state}};
    const std::pair<std::string_view, const std::string&> texts[] = {
        {"res", wanted.description}, {"tex", wanted.text}, {"delo", wanted.origin_delegation},
        {"del", wanted.delegation},  {"obr", wanted.work}, {"doc", wanted.document}};
    for (auto& [column, text] : texts)
        if (!text.empty())
            values.set(column, text);
    if (wanted.marker != 0)
        values.set("cee", wanted.marker);
    cut_to_columns(database.table("con"), {"res", "delo", "del", "obr", "doc"}, values);
    return values;
}

int use_existing(CompanyDatabase& database, int id, const ConceptDescription& wanted)
{
    TableDefinition concepts = database.table("con");
    Cvar withdrawn, code, description;
    if (concepts.read_by_id(id, "fecbaj,cod,res", {&withdrawn, &code, &description}) != 0)
        return 0;
    if (withdrawn.to_int() != 0) {
        error_printf("%s\n(%s · %s)", translate("El concepto esta dado de baja. No se puede utilizar."),
                     code.to_text(), description.to_text());
        return 0;
    }
    bool is_done = wanted.existing == ConceptDescription::Existing::keep ||
                   concepts.write_columns(id, described_values(database, wanted)) == 0;
    return is_done ? id : 0;
}

int company_of(CompanyDatabase& database, const ConceptDescription& wanted)
{
    if (is_shared_by_companies(database, wanted.type))
        return 0;
    if (wanted.company >= 0)
        return wanted.company;
    return wanted.type == type_code::folder ? 0 : database.current_company();
}

int create_described(CompanyDatabase& database, const ConceptDescription& wanted, const std::string& code)
{
    bool has_checks = wanted.checks == ConceptRequest::Checks::all;
    if (has_checks && (check_type_and_date(database, {.type = wanted.type,
                                                      .code = code,
                                                      .description = wanted.description,
                                                      .date = wanted.date}) != Verdict::allowed ||
                       check_account_code(database, wanted.type, code) != Verdict::allowed))
        return 0;

    ColumnValues values = described_values(database, wanted);
    values.set("emp", company_of(database, wanted));
    values.set("tip", wanted.type);
    values.set("cod", code);
    if (database.settings().replicates != 0 && (has_checks || !wanted.known_id))
        values.set("tiemod", 0);

    int id = 0;
    auto store = [&] {
        id = database.table("con").create_record(values, wanted.new_id);
        if (id == 0)
            return error_printf("%s\n(%s)", translate("Error al crear nuevo concepto"), last_error().message);
        const ConceptType* type = find_concept_type(wanted.type);
        if (!type)
            return 0;
        if (database.table(type->table).create_record({}, id) == 0)
            return -1;
        return has_checks ? complete_structure({.database = database, .type = *type, .id = id, .code = code})
                          : 0;
    };
    return store_all(database, store) == 0 ? id : 0;
}

} // namespace

int find_or_create_concept(CompanyDatabase& database, const ConceptDescription& wanted)
{
    std::string code = str_left(wanted.code, 24);
    if (database.settings().upper_case_codes != 0)
        code = code_in_capitals(code);
    int id = wanted.known_id ? *wanted.known_id
                             : find_concept_by_code(database, code, wanted.type, wanted.company);
    if (id < 0)
        return 0;
    return id != 0 ? use_existing(database, id, wanted) : create_described(database, wanted, code);
}

} // namespace dictionary
