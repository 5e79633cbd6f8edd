#include "core/translation.hpp"

namespace core {

std::string translate(std::string_view text, std::string_view suffix)
{
    return std::string{text} += suffix;
}

} // namespace core
