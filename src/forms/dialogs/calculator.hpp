#pragma once

namespace forms {

// Lets the user work out a number with the language of scripts: 0 when it is to be used.
int open_calculator(double& result);

} // namespace forms
