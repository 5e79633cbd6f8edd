#pragma once

namespace upgrade {

class Upgrade;

// Where employees work was three texts: building, floor and office. Now it is places of a table, each
// within another. A file among the temporary ones tells whose workplace was converted.
void convert_workplaces(Upgrade& upgrade);

} // namespace upgrade
