#pragma once

#include <string>

namespace core {

// How numbers are written for people. Stored texts rely on it ("2.002"), so the server's locale
// has no say; the settings may, when the library starts.
struct NumberSeparators {
    std::string thousands = "."; // one character, which need not be of ASCII
    char decimal = ',';
    char list = ';';
};

inline NumberSeparators number_separators;

} // namespace core
