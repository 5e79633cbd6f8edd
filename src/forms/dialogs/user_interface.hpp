#pragma once

#include "core/user_interface.hpp"

namespace forms {

// The dialogs behind the questions, errors and progress of the floors that know no windows.
core::UserInterface dialog_interface();

} // namespace forms
