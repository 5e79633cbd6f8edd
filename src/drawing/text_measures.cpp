#include "drawing/text_measures.hpp"

#include "core/text/characters.hpp"
#include "core/text/text_fitting.hpp"

namespace drawing {

namespace {

core::TextMeasure measure_of(const Cdibdc& context)
{
    return [&context](std::string_view line) { return text_extent(context, line).width; };
}

} // namespace

Size text_extent(const Cdibdc& context, std::string_view line)
{
    std::int64_t width = context.font.text_width(line);
    if (context.character_extra != 0)
        width += context.character_extra * static_cast<std::int64_t>(core::character_count(line));
    return {canvas::saturated(width), context.font.read_metrics().height()};
}

Size text_block_size(const Cdibdc& context, std::string_view text)
{
    auto [width, height] =
        core::text_block_size(text, context.font.read_metrics().line_height(), measure_of(context));
    return {width, height};
}

Size text_block_size_font(const Cdibfon& font, std::string_view text, std::string_view letters)
{
    Cdibdc screen;
    screen.font.alta_handle(font);
    if (!letters.empty())
        screen.font.modify(letters);
    return text_block_size(screen, text);
}

std::string text_fit_width(const Cdibdc& context, std::string_view text, int width)
{
    return core::text_fit_width(text, width, measure_of(context));
}

} // namespace drawing
