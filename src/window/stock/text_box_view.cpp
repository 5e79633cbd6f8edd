#include "core/text/characters.hpp"
#include "window/stock/text_box.hpp"

namespace window {

namespace {

constexpr int margin = 2;
constexpr char32_t password_dot = U'•';
constexpr int blanks_of_a_tab = 8;

} // namespace

int TextBox::line_height() const
{
    return std::max(font_metrics(style_.font).height(), 1);
}

std::string TextBox::shown(Range range) const
{
    std::string text;
    for (char32_t character : std::u32string_view{text_}.substr(range.start, range.end - range.start)) {
        if (character == '\t' && !style_.password)
            text.append(blanks_of_a_tab, ' ');
        else
            core::append_character(text, style_.password ? password_dot : character);
    }
    return text;
}

int TextBox::width_of(Range range) const
{
    return text_width(style_.font, shown(range));
}

void TextBox::lay_out()
{
    const int room = style_.multiline && !style_.scrolls_sideways && client().width() > 4 * margin
                         ? client().width() - 2 * margin - 1
                         : INT32_MAX;
    lines_.clear();
    widest_ = 0;
    std::size_t start = 0, last_word = 0;
    std::int64_t width = 0;
    for (std::size_t at = 0; at < length(); ++at) {
        const bool ends_line = style_.multiline && text_[at] == '\n';
        if (at > start && text_[at - 1] == ' ')
            last_word = at;
        width += width_of({at, at + 1});
        if (ends_line) {
            lines_.push_back({start, at - (at > start && text_[at - 1] == '\r')});
            start = at + 1;
            width = 0;
        } else if (width > room && at > start && text_[at] > ' ') {
            lines_.push_back({start, last_word > start ? last_word : at});
            start = lines_.back().end;
            width = width_of({start, at + 1});
        }
        widest_ = std::max(widest_, canvas::saturated(width));
    }
    lines_.push_back({start, length()});
    if (const auto [first, last] = selection(); first < last && last - first == length())
        scroll_to(offset_);
    else
        show_caret();
}

std::size_t TextBox::line_of(std::size_t position) const
{
    return std::ranges::upper_bound(lines_, position, {}, &Range::start) - lines_.begin() - 1;
}

// The end of a wrapped line is the start of the next.
std::size_t TextBox::last_position_in(std::size_t line) const
{
    const std::size_t end = lines_[line].end;
    return end - (line + 1 < lines_.size() && lines_[line + 1].start == end);
}

int TextBox::line_left(Range line)
{
    const int spare = style_.alignment == 0 ? 0 : std::max(0, client().width() - 2 * margin - width_of(line));
    return margin - offset_.x + spare * style_.alignment / 2;
}

Point TextBox::place_of(std::size_t position)
{
    const std::size_t index = line_of(position);
    const Range line = lines_[index];
    return {line_left(line) + width_of({line.start, std::min(position, line.end)}),
            (static_cast<int>(index) - offset_.y) * line_height()};
}

std::size_t TextBox::position_at(Point point)
{
    const std::int64_t row =
        offset_.y + (point.y >= 0 ? point.y : point.y - line_height() + 1LL) / line_height();
    const std::size_t index = std::clamp<std::int64_t>(row, 0, lines_.size() - 1);
    const Range line = lines_[index];
    const std::size_t last = last_position_in(index);
    std::size_t position = line.start;
    for (int x = line_left(line); position < last; ++position) {
        const int width = width_of({position, position + 1});
        if (width > 0 && x + width / 2 >= point.x)
            break;
        x += width;
    }
    return position;
}

void TextBox::show_caret()
{
    const int rows = std::max(client().height() / line_height(), 1);
    const int line = static_cast<int>(line_of(caret_));
    const int x = place_of(caret_).x;
    const int beyond = x < margin ? x - margin : std::max(0, x - (client().width() - margin));
    scroll_to({offset_.x + beyond, std::clamp(offset_.y, line - rows + 1, line)});
}

void TextBox::scroll_to(Point offset)
{
    using enum ScrollBar::Shown;
    const bool wraps = style_.multiline && !style_.scrolls_sideways;
    ScrollBar across{style_.multiline && !wraps ? always : never, 0, wraps ? 0 : widest_ + 2 * margin - 1,
                     std::max(client().width(), 1)};
    ScrollBar down{style_.multiline ? always : never, 0, static_cast<int>(lines_.size()) - 1,
                   std::max(client().height() / line_height(), 1)};
    offset_ = {across.position = across.clamped(offset.x), down.position = down.clamped(offset.y)};
    set_bar(Axis::vertical, down);
    set_bar(Axis::horizontal, across);
    set_caret(Rect::at(place_of(caret_), {1, line_height()}));
    invalidate();
}

void TextBox::paint()
{
    namespace colours = canvas::system_colour;
    canvas::Canvas& out = canvas();
    out.fill(client(), style_.background);
    const Range selected = has_focus() || style_.keeps_selection_shown ? selection() : Range{};
    int y = 0;
    for (std::size_t index = offset_.y; index < lines_.size() && y < client().bottom;
         ++index, y += line_height()) {
        const Range line = lines_[index];
        const Point corner{line_left(line), y};
        out.text(corner, shown(line), style_.font, is_enabled() ? style_.text_colour : colours::grey_text);
        const Range marked{std::clamp(selected.start, line.start, line.end),
                           std::clamp(selected.end, line.start, line.end)};
        if (marked.empty())
            continue;
        const Point start = corner + Point{width_of({line.start, marked.start}), 0};
        out.fill(Rect::at(start, {width_of(marked), line_height()}), colours::highlight);
        out.text(start, shown(marked), style_.font, colours::highlight_text);
    }
}

} // namespace window
