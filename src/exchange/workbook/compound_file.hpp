#pragma once

#include <string>
#include <string_view>

namespace exchange {

// The bytes of a compound file, the container of the older office formats, that holds one stream.
std::string compound_file(std::string_view stream_name, std::string_view content);

} // namespace exchange
