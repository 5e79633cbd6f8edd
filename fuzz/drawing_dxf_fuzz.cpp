#include "drawing/dxf/dxf.hpp"

extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    drawing::Cdxf plan;
    drawing::Cdibdc context;
    if (plan.read("0\nSECTION\n2\nENTITIES\n" + std::string{data, size}) == 0 && context.bitmap(64, 64) == 0)
        plan.draw(context, plan.extents(), context.page());
    return 0;
}
