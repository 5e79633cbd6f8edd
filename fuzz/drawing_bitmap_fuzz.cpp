#include "drawing/images/bitmap_file.hpp"

extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    drawing::Cmapdib{}.parse({data, size});
    return 0;
}
