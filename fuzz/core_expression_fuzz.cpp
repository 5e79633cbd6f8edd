#include "core/dates/date_text.hpp"
#include "core/expression/expression.hpp"

extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    std::string_view text{data, size};
    core::Cexp context;
    std::string result;
    context.evaluate_text(text, result);
    core::date_to_text(core::date_parse(text), text);
    return 0;
}
