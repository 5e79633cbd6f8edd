#include "core/translation.hpp"

namespace core {

std::string translate(std::string_view text)
{
    return std::string{text};
}

} // namespace core
