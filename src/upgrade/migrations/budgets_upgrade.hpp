#pragma once

namespace upgrade {

class Upgrade;

// The lines of budgets that have others below them are marked, since September 2012.
void mark_parent_lines(Upgrade& upgrade);               // of purchase plannings
void mark_parent_lines_of_breakdowns(Upgrade& upgrade); // of the prices of works

} // namespace upgrade
