#pragma once

#include <string_view>

namespace script {

// Returns at once; the texts are read aloud one after the other, and the process waits for the last before
// it ends. Voices have the names of `espeak-ng --voices`, in any letter case; the Spanish one stands in for
// any other. Answers -1 when that program is missing.
int speak_text(std::string_view text, std::string_view voice = {});

} // namespace script
