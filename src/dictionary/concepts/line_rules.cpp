#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_parts.hpp"
#include "dictionary/concepts/line_tables.hpp"
#include "dictionary/store_all.hpp"

namespace dictionary {

using namespace core;

namespace {

Verdict refuse_lines(CompanyDatabase& database, int type, int id)
{
    const LineTable* lines = find_line_table(type);
    if (!lines)
        return Verdict::allowed;
    int found = database.row_exists(lines->name, lines->owner, id);
    if (found != 1)
        return verdict_after(found);
    error_printf("%s:\n%s", concept_code_and_description(database, id),
                 translate("No se puede eliminar porque tiene líneas."));
    return Verdict::refused;
}

LineRules complete(LineRules rules)
{
    if (!rules.check_lines)
        rules.check_lines = refuse_lines;
    if (!rules.delete_lines)
        rules.delete_lines = [](CompanyDatabase& database, int type, int id, const ConceptDeletion&) {
            return refuse_lines(database, type, id);
        };
    return rules;
}

LineRules current = complete({});

} // namespace

const LineRules& line_rules()
{
    return current;
}

void set_line_rules(LineRules rules)
{
    current = complete(std::move(rules));
}

} // namespace dictionary
