#include "core/text/encoding.hpp"
#include "variant/xml_format.hpp"

#include <cstdlib>
#include <stdexcept>

extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    vti::ibundle document;
    try {
        vti::XmlFormat().read({data, size}, document);
    } catch (const std::runtime_error&) {
        return 0;
    }
    if (!core::is_utf8(vti::XmlFormat().write(document)))
        std::abort();
    return 0;
}
