#pragma once

#include "core/variable.hpp"

#include <span>
#include <string>
#include <string_view>

namespace ado {

// A statement for people, with the values of its markers: they tell the row. Secrets stay out.
std::string shown_statement(std::string_view sql, std::span<const core::Cvar> values);

} // namespace ado
