#include "script/files/container.hpp"
#include "script/files/parameters.hpp"

extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size)
{
    const std::string_view input{data, size};
    std::string bytes{input};
    script::read_certified_container(bytes);
    std::string text{input.substr(0, size / 2)};
    script::set_script_variables(text, input.substr(size / 2));
    return 0;
}
