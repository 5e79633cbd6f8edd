#include "canvas/images/clip.hpp"

extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    if (std::optional<canvas::Clip> clip = canvas::Clip::read({data, size}))
        for (int frame = 0; frame < 3; ++frame)
            clip->advance();
    return 0;
}
