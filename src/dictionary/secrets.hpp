#pragma once

#include "core/variable.hpp"

#include <span>
#include <string>
#include <string_view>

namespace dictionary {

// Whether a name says by itself that it stands for a secret: every column that is called so is one. "cla"
// is a password in some tables and a class in others.
bool is_name_of_secret(std::string_view name);

// A statement for people, with the values of its markers: they tell the row. Secrets stay out.
std::string shown_statement(std::string_view sql, std::span<const core::Cvar> values);

} // namespace dictionary
