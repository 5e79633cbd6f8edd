#include "grid/definition_text.hpp"

#include "core/text/tokens.hpp"

namespace grid {

std::string next_part(std::string_view& rest)
{
    return core::str_unwrap(core::str_token_quoted(rest, ',').value_or(""));
}

bool take_mark(std::string& part, std::string_view mark)
{
    if (!part.starts_with(mark))
        return false;
    part.erase(0, mark.size());
    return true;
}

} // namespace grid
