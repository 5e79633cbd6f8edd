#pragma once

namespace business {

// Makes the rules of lines known to the data dictionary, which deletes concepts. To be called once,
// before anything else runs.
void install_line_rules();

} // namespace business
