/*
 * Fills nivpad, which marks the lines of a budget that have others below them, by loading each
 * budget and letting it recalculate its parents. Purchase plannings are treated as a whole, and
 * only while none of their lines is marked. Breakdowns of works are judged one by one after
 * loading.
 */
#include "upgrade/migrations/budgets_upgrade.hpp"

#include "business/features.hpp"
#include "business/works/budgets.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "upgrade/upgrade.hpp"

#include <algorithm>

namespace upgrade {

using business::Budget;
using business::BudgetLine;

namespace {

// True for levels 0, 1, 1 without a mark, false for 1, 1, where no line is above another. With an
// empty list any_of calls nothing, so front() is not reached.
bool lacks_parents(const std::vector<BudgetLine>& lines)
{
    bool has_levels =
        std::ranges::any_of(lines, [&](const BudgetLine& line) { return line.niv != lines.front().niv; });
    return has_levels && std::ranges::none_of(lines, &BudgetLine::nivpad);
}

} // namespace

void mark_parent_lines(Upgrade& upgrade)
{
    CompanyDatabase& database = upgrade.database;
    // Without levels there is nothing to mark, and a single mark in the table counts as the work
    // done.
    if (upgrade.count("select count(*) from dncpro where niv>0") == 0 ||
        upgrade.count("select count(*) from dncpro where nivpad>0") != 0)
        return;
    std::vector<int> budgets;
    if (!upgrade.report(database.query_int_list("select distinct dncide from dncpro where niv>0", budgets)))
        return;
    trace_printf("Regrabando campos dncpro.nivpad (%d)\n", budgets.size());
    for (int id : budgets) {
        Budget budget{database};
        if (upgrade.convert_row(row_name("dnc", id), [&] {
                return budget.load(id) ? budget.recalculate_parents() : Status::failed;
            }))
            trace_printf(" OK. %s (%d)\n", dictionary::concept_code_and_description(database, id), id);
    }
}

void mark_parent_lines_of_breakdowns(Upgrade& upgrade)
{
    CompanyDatabase& database = upgrade.database;
    std::vector<int> rows;
    // The feature is asked first, so without it the table is not read.
    if (!business::query_feature("[04]") ||
        !upgrade.report(database.query_int_list("select ide from obrparpre where des is not null", rows)))
        return;
    int changed = 0;
    for (int row : rows) {
        Budget breakdown{database};
        // A breakdown that fails to load, needs no marks or fails to recalculate is left out of
        // the count, and the loop goes on.
        if (!upgrade.convert_row(row_name("obrparpre", row),
                                 [&] { return breakdown.load_breakdown(0, row); }) ||
            !lacks_parents(breakdown.lines) ||
            !upgrade.convert_row(row_name("obrparpre", row), [&] { return breakdown.recalculate_parents(); }))
            continue;
        trace_printf("Actualizada descomposición (obrparpre.ide:%d)\n", row);
        ++changed;
    }
    trace_printf("Descomposiciones actualizadas OK. Procesados: %d. Modificados: %d\n", rows.size(), changed);
}

} // namespace upgrade
