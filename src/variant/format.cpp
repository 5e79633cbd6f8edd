#include "variant/format.hpp"

namespace vti {

std::string Format::write(const ibundle& document) const
{
    std::string text;
    write_to(document, text);
    return text;
}

std::string_view Format::name_of(std::string_view key) const
{
    auto name = names.find(key);
    return name == names.end() ? key : name->second;
}

} // namespace vti
