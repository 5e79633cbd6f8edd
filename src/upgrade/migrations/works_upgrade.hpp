#pragma once

namespace upgrade {

class Upgrade;

// What the budgets of works lacked until 2005. Each looks whether it is still missing, and stores all
// of its work or nothing.

// Items get their chapter, which only their codes told ("01.02.03" belongs to "01.02"), and a position.
void fill_work_item_tree(Upgrade& upgrade);
// Every phase of a work, and what is planned, in each of its scopes.
void create_phase_scope_rows(Upgrade& upgrade);
// Phases are numbered 1, 2, 3 within their work, and referred to by that number.
void renumber_work_phases(Upgrade& upgrade);

} // namespace upgrade
