#pragma once

namespace upgrade {

class Upgrade;

// Activities belonged to agents until 2004, and belong to employees since: to the agent's own one, which
// is made where there is none.
void give_activities_to_employees(Upgrade& upgrade);

} // namespace upgrade
