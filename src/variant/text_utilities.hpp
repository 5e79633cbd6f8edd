#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace dutil {

// The letter case of A to Z and of "ñ"; other accented letters keep theirs. With all letters:
// core::str_lower and core::str_upper.
std::string to_lower(std::string_view text);
std::string to_upper(std::string_view text);

// Every occurrence exactly as it is written, in one pass.
std::string replace_all(std::string_view text, std::string_view searched, std::string_view replacement);

// The parts between the delimiters, empty ones too, but none behind a last delimiter.
std::vector<std::string> split(std::string_view text, std::string_view delimiter);

std::string to_hex(std::string_view bytes);

std::string new_guid_text(); // 32 hexadecimal digits that nobody has had before

} // namespace dutil
