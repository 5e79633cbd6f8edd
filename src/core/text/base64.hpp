#pragma once

#include <string>
#include <string_view>

namespace core {

std::string base64_encode(std::string_view bytes);

// Also reads the alphabet for addresses ("-" and "_"), ends at the first "=" and passes over
// every other character, so line breaks do no harm.
std::string base64_decode(std::string_view text);

// Only the characters of the standard alphabet.
std::string base64_filter(std::string_view text);

} // namespace core
