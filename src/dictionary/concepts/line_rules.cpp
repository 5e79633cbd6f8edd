#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_parts.hpp"

#include <algorithm>

namespace dictionary {

using namespace core;

namespace {

// Where the lines of a type of concept stand, and the column that names the concept.
struct LineTable {
    int type;
    std::string_view table;
    std::string_view owner;
};

constexpr LineTable line_tables[] = {
    {8, "dvopro", "docide"},  {9, "dvppro", "docide"},  {10, "dvapro", "docide"},  {11, "dvfpro", "docide"},
    {12, "dcopro", "docide"}, {13, "dcppro", "docide"}, {14, "dcapro", "docide"},  {15, "dcfpro", "docide"},
    {20, "apu", "asiide"},    {30, "dmapro", "dmaide"}, {32, "apa", "conide"},     {36, "dncpro", "dncide"},
    {44, "ctrpro", "docide"}, {48, "rqspro", "rqside"}, {49, "hpcpro", "hpcide"},  {50, "dmmpro", "dmmide"},
    {54, "cerpro", "docide"}, {55, "ctapro", "docide"}, {56, "dmppro", "dmpide"},  {76, "pasapu", "paside"},
    {82, "inapro", "inaide"}, {87, "ortpro", "ortide"}, {306, "nomcon", "nomide"},
};

int refuse_lines(CompanyDatabase& database, int type, int id)
{
    auto lines = std::ranges::find(line_tables, type, &LineTable::type);
    if (lines == std::end(line_tables))
        return 0;
    int found = database.row_exists(lines->table, lines->owner, id);
    if (found == 1)
        error_printf("%s:\n%s", concept_code_and_description(database, id),
                     translate("No se puede eliminar porque tiene líneas."));
    return found;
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
