#include "service/call.hpp"

namespace service {

const vti::ibundle& Call::object(std::string_view name) const
{
    static const vti::ibundle none;
    return *parameters_.find_bundle(name, &none);
}

const vti::ivarray& Call::array(std::string_view name) const
{
    static const vti::ivarray none;
    return *parameters_.find_array(name, &none);
}

} // namespace service
