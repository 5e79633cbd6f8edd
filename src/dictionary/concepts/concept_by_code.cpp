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

Read<int> use_existing(CompanyDatabase& database, int id, const ConceptDescription& wanted)
{
    TableDefinition concepts = database.table("con");
    Cvar withdrawn, code, description;
    if (!concepts.read_by_id(id, "fecbaj,cod,res", {&withdrawn, &code, &description}))
        return Read<int>::failed();
    if (withdrawn.to_int() != 0) {
        error_printf("%s\n(%s · %s)", translate("El concepto esta dado de baja. No se puede utilizar."),
                     code.to_text(), description.to_text());
        return Read<int>::failed();
    }
    bool is_done = wanted.existing == ConceptDescription::Existing::keep ||
                   concepts.write_columns(id, described_values(database, wanted));
    return is_done ? id : Read<int>::failed();
}

int company_of(CompanyDatabase& database, const ConceptDescription& wanted)
{
    if (is_shared_by_companies(database, wanted.type))
        return 0;
    return wanted.company >= 0 ? wanted.company : database.current_company();
}

Status create_described(CompanyDatabase& database, const ConceptDescription& wanted, int& id)
{
    const std::string code =
        database.settings().upper_case_codes != 0 ? code_in_capitals(wanted.code) : wanted.code;
    bool has_checks = wanted.checks == ConceptRequest::Checks::all;
    if (has_checks && (check_type_and_date(database, {.type = wanted.type,
                                                      .code = code,
                                                      .description = wanted.description,
                                                      .date = wanted.date}) != Verdict::allowed ||
                       check_account_code(database, wanted.type, code) != Verdict::allowed))
        return Status::failed;

    ColumnValues values = described_values(database, wanted);
    values.set("emp", company_of(database, wanted));
    values.set("tip", wanted.type);
    values.set("cod", code);
    if (database.settings().replicates != 0 && (has_checks || !wanted.known_id))
        values.set("tiemod", 0);
    const Read<int> created = database.table("con").create_record(values, wanted.new_id);
    if (!created)
        return error_printf("%s\n(%s)", translate("Error al crear nuevo concepto"), last_error().message);
    id = *created;
    const ConceptType* type = find_concept_type(wanted.type);
    if (!type)
        return Status::done;
    if (!database.table(type->table).create_record({}, id))
        return Status::failed;
    return has_checks ? complete_structure({.database = database, .type = *type, .id = id, .code = code})
                      : Status::done;
}

} // namespace

Read<int> find_or_create_concept(CompanyDatabase& database, ConceptDescription wanted)
{
    wanted.code = str_left(wanted.code, 24);
    auto find = [&] { return find_concept_by_code(database, wanted.code, wanted.type, wanted.company); };
    Read<int> id = wanted.known_id ? Read<int>{*wanted.known_id} : find();
    if (!id)
        return id;
    if (*id != 0)
        return use_existing(database, *id, wanted);
    int created = 0;
    if (store_all(database, [&] { return create_described(database, wanted, created); }))
        return created;
    // Somebody else may have made it at the same moment.
    if (!wanted.known_id) {
        Cerror_mute keep_the_reason;
        id = find();
    }
    return id && *id != 0 ? use_existing(database, *id, wanted) : Read<int>::failed();
}

} // namespace dictionary
