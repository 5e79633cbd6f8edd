#pragma once

#include <string>
#include <string_view>

namespace exchange {

// Bytes stored compressed begin with a mark; all others are plain and pass unchanged through
// both functions. The result may replace the source, and stays as it was after a failure.
bool is_compressed(std::string_view bytes);
int compress_bytes(std::string_view bytes, std::string& result);
int decompress_bytes(std::string_view bytes, std::string& result);

} // namespace exchange
