#pragma once

#include "script/object.hpp"

namespace script {

struct Function {
    std::string_view name;
    std::string_view forms; // of `Call::has_form`
    Outcome (*run)(Call&);
};
using Functions = core::KeyedTable<Function>;

constexpr bool has_same_key(const Function& a, const Function& b)
{
    return is_same_plain_name(a.name, b.name);
}

Functions built_in_functions();
void add_built_in_names(Names& names); // with those of the members of their objects

// One table for each subject, in the file of its name.
Functions run_functions();
Functions date_functions();
Functions text_functions();
Functions system_functions();
Functions window_functions();
Functions component_functions();

} // namespace script
