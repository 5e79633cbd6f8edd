/*
 * Both functions consume their argument: `next_part` shortens the caller's view, and `take_mark`
 * erases the mark from the part itself.
 */
#include "grid/definition_text.hpp"

#include "core/text/tokens.hpp"
#include "forms/control.hpp"

namespace grid {

std::string next_part(std::string_view& rest)
{
    return forms::caption_text(core::str_token_quoted(rest, ',').value_or(""));
}

bool take_mark(std::string& part, std::string_view mark)
{
    if (!part.starts_with(mark))
        return false;
    part.erase(0, mark.size());
    return true;
}

} // namespace grid
