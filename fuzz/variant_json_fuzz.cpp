#include "core/text/encoding.hpp"
#include "variant/json_format.hpp"

#include <cstdlib>

// Whatever was read is written as a text that reads again.
extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    vti::JsonFormat format;
    vti::ibundle document;
    if (format.read({data, size}, document) != 0)
        return 0;
    std::string written = format.write(document);
    vti::ibundle again;
    if (!core::is_utf8(written) || format.read(written, again) != 0 || again.size() != document.size())
        std::abort();
    return 0;
}
