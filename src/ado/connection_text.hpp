#pragma once

#include "ado/names.hpp"

#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace ado {

// "Driver=...;Database=..." taken apart. Keys are found in any letter case; a value with ";" or
// blanks at its ends stands in quotes or braces.
class ConnectionText {
public:
    explicit ConnectionText(std::string_view text);

    // The value of the first of these keys that is present, else the empty text.
    std::string value(std::initializer_list<std::string_view> keys) const;
    const std::vector<std::pair<std::string, std::string>>& entries() const { return entries_; }

private:
    std::vector<std::pair<std::string, std::string>> entries_;
};

} // namespace ado
