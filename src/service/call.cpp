#include "service/call.hpp"

#include <algorithm>
#include <stdexcept>

namespace service {

const vti::ibundle& Call::object(ParameterName name) const
{
    static const vti::ibundle none;
    return *parameters_.find_bundle(known(name), &none);
}

std::string_view Call::known(ParameterName name) const
{
    if (name.is_declared && std::ranges::find(declared_, name.text, &HttpParam::name) == declared_.end())
        throw std::logic_error{"a parameter that its command does not declare: " + std::string{name.text}};
    return name.text;
}

} // namespace service
