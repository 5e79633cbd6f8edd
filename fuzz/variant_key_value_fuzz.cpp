#include "variant/key_value_format.hpp"

#include <cstdlib>

// A session that was read is written as one that reads the same.
extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    std::string_view text{data, size};
    vti::ibundle document;
    vti::HeaderFormat().read(text, document);
    vti::IniFormat().read(text, document);

    vti::ibundle session, again;
    vti::QueryFormat().read(text, session);
    std::string written = vti::QueryFormat().write(session);
    vti::QueryFormat().read(written, again);
    // A byte-order mark at the beginning of a text is none of it.
    if (!written.starts_with("\xEF\xBB\xBF") && vti::QueryFormat().write(again) != written)
        std::abort();
    return 0;
}
