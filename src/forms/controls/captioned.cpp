#include "forms/controls/captioned.hpp"

#include "drawing/interface_style.hpp"
#include "drawing/text_measures.hpp"
#include "forms/layout/axes.hpp"

namespace forms {

using drawing::Cdibfon;

Captioned::Captioned(Cvencon& parent, int id, char type, int alignment)
    : Cveni(parent, id, type)
    , alignment_(alignment)
{
}

int Captioned::handle_message(EventMessage& event)
{
    if (event.message == message::set_options)
        read_options({option_letters(), event.text()});
    else if (event.message == message::set_font_letters)
        font_letters_ = event.text();
    else
        return default_processing(event);
    invalidate();
    return 0;
}

void Captioned::read_options(const OptionReader& option)
{
    font_number_ = option.changed('l', font_number_);
    alignment_ = option.changed('j', alignment_);
}

Cdibfon Captioned::font(std::string_view own_letters) const
{
    Cdibfon chosen = drawing::interface_font(font_number_);
    if (const std::string letters = std::string{own_letters} + font_letters_; !letters.empty())
        chosen.modify(letters);
    return chosen;
}

Size Captioned::caption_size(const Cdibfon& font) const
{
    const std::string caption = window().text();
    if (caption.empty())
        return {1, font.character_height()};
    const Size block = text_block_size_font(font, caption);
    return {limited_size(block.width), limited_size(std::int64_t{block.height} * font.character_height() /
                                                    std::max(font.line_height(), 1))};
}

} // namespace forms
