#include "service/call.hpp"

namespace service {

const vti::ibundle& Call::object(ParameterName name) const
{
    static const vti::ibundle none;
    return *parameters_.find_bundle(name.text, &none);
}

} // namespace service
