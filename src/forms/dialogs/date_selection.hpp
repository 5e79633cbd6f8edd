#pragma once

namespace forms {

int& last_chosen_date(); // of this thread: `choose_date` opens on it, or on today when it is 0

} // namespace forms
