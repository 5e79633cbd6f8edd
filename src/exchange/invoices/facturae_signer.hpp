#pragma once

#include "core/verdict.hpp"

#include <string_view>

namespace exchange {

// The signature that a Facturae file carries inside.

// Without an output the signature goes into the file itself. 0, or another number with a recorded
// error.
[[nodiscard]] int sign_facturae(std::string_view file, std::string_view output,
                                std::string_view serial_number);

// The signature first, then what the file says (facturae_content.hpp).
core::Verdict verify_facturae(std::string_view file);

} // namespace exchange
