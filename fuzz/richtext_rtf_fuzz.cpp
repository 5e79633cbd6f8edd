#include "richtext/layout.hpp"
#include "richtext/rtf.hpp"

#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    using namespace richtext;
    const RichDocument document = read_rtf({data, size});
    const RichLayout layout{document, {.width = 300, .page_breaks = PageBreaks::obeyed}};
    const auto nowhere = canvas::blind_canvas(canvas::screen_device);
    for (Range page : layout.pages(200))
        layout.draw(*nowhere, {}, page);
    if (read_rtf(write_rtf(document)).count() != document.count())
        std::abort();
    return 0;
}
