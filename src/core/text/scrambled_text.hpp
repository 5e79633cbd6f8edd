#pragma once

#include <string>
#include <string_view>

namespace core {

// Some texts are stored so that nobody reads them by chance: a key in front, and every byte moved
// by a step that grows. This is a format, no protection: secrets need encryption.

void text_scramble(std::string& bytes, std::string_view key = {});

// The key must begin the bytes; without one, any key of this system.
int text_unscramble(std::string& bytes, std::string_view key = {});

} // namespace core
