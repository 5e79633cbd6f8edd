#pragma once

namespace upgrade {

class Upgrade;

// Scripts that came with earlier versions of the program and would fail now. A file that cannot be
// deleted stays.
void delete_obsolete_scripts(Upgrade&); // reports
void delete_obsolete_action_scripts(Upgrade&);

} // namespace upgrade
