#include "service/call.hpp"

namespace service {

const vti::ibundle& Call::object(std::string_view name) const
{
    static const vti::ibundle none;
    return *parameters_.find_bundle(name, &none);
}

} // namespace service
