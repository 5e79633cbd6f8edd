#include "grid/tree/node_text.hpp"

#include "core/text/tokens.hpp"
#include "forms/control.hpp"
#include "grid/definition_text.hpp"

namespace grid {

NodeText::NodeText(std::string_view cell)
    : cell_(cell)
{
    std::string_view rest = cell_;
    std::string_view parts = core::str_token_quoted(rest, 0).value_or("");
    std::string_view after_caption = parts;
    if (std::optional<std::string_view> first = core::str_token_quoted(after_caption, ','))
        caption_end_ = first->data() + first->size() - cell_.data();
    caption = next_part(parts);
    image = next_part(parts);
}

std::string NodeText::with_caption(std::string_view new_caption) const
{
    if (new_caption == caption)
        return cell_;
    if (caption_end_ == cell_.size() && NodeText{new_caption}.caption == new_caption)
        return std::string{new_caption};
    return forms::quote_caption(new_caption) + cell_.substr(caption_end_);
}

} // namespace grid
