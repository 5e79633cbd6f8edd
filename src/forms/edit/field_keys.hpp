#pragma once

namespace forms {

enum class FieldLines { one, several, several_with_tabs };

// Whether a key is the form's business before it is that of the field or editor in which it was pressed.
bool is_key_for_the_form(int pressed, FieldLines lines);

} // namespace forms
