#include "core/text/characters.hpp"
#include "drawing/text_measures.hpp"

namespace drawing {

using canvas::saturated;

namespace {

constexpr char part_separator = '\b';
constexpr int longest_leader = 10000;

std::string repeated(char32_t character, int count)
{
    std::string text;
    for (int i = 0; i < std::min(count, longest_leader); ++i)
        core::append_character(text, character);
    return text;
}

void write_parts(Cdibfon& font, Rect area, int y, std::string_view text)
{
    std::size_t first = text.find(part_separator);
    std::size_t second = text.find(part_separator, first + 1);
    font.text_out(area.left, y, text.substr(0, first));
    if (second != text.npos)
        font.text_out(area.centre().x, y, text.substr(first + 1, second - first - 1), Alignment::centre);
    font.text_out(area.right, y, text.substr((second != text.npos ? second : first) + 1), Alignment::right);
}

void write_aligned(Cdibfon& font, Rect area, int y, std::string_view line, Alignment alignment)
{
    const int anchors[] = {area.left, area.centre().x, area.right};
    font.text_out(anchors[std::clamp(static_cast<int>(alignment), 0, 2)], y, line, alignment);
}

void write_with_leader(Cdibfon& font, Rect area, int y, std::string_view line, Alignment alignment,
                       char32_t fill)
{
    int fill_width = canvas::character_width(font.value(), fill);
    int count = fill_width == 0 ? 0 : (std::abs(area.width()) - font.text_width(line)) / fill_width - 1;
    if (alignment == Alignment::centre && count > 1) {
        int before = (count - 1) / 2;
        return font.text_out(area.left, y,
                             repeated(fill, before) + " " + std::string{line} + " " +
                                 repeated(fill, count - 1 - before));
    }
    if (alignment != Alignment::centre)
        write_aligned(font, area, y, repeated(fill, count),
                      alignment == Alignment::left ? Alignment::right : Alignment::left);
    write_aligned(font, area, y, line, alignment);
}

} // namespace

void Cdibfon::text_out(int x, int y, std::string_view text, Alignment alignment, int justify_width)
{
    if (!owner_ || !owner_->canvas() || text.empty())
        return;
    std::int64_t left = x;
    if (alignment != Alignment::left)
        left -= text_extent(*owner_, text).width / (alignment == Alignment::centre ? 2 : 1);
    if (justify_width == 0)
        return owner_->write_line({saturated(left), y}, text);

    std::size_t first = text.find_first_not_of(' ');
    if (first == text.npos)
        return;
    left += text_width(text.substr(0, first));
    text = text.substr(first, text.find_last_not_of(' ') + 1 - first);
    std::vector<int> advances = canvas::text_advances(made_, text);
    const int count = static_cast<int>(advances.size());
    if (int spare = saturated(1LL * justify_width - text_width(text)); spare > 0)
        for (int i = 0; i < count; ++i)
            advances[i] += spare / count + (i >= count - spare % count);
    owner_->write_line({saturated(left), y}, text, advances);
}

void Cdibfon::text_block(Rect area, std::string_view text, Alignment horizontal, VerticalAlignment vertical,
                         Justify justify, char32_t fill)
{
    if (!owner_ || !owner_->canvas())
        return;
    const int width = std::abs(area.width());
    if (text.empty()) {
        if (int fill_width = fill != 0 ? canvas::character_width(made_, fill) : 0)
            text_out(area.left, area.top, repeated(fill, width / fill_width));
        return;
    }
    int y = area.top;
    if (vertical == VerticalAlignment::centre)
        y = saturated(1LL * area.centre().y - text_block_size(*owner_, text).height / 2);
    else if (vertical == VerticalAlignment::bottom)
        y = saturated(1LL * area.bottom - text_block_size(*owner_, text).height);
    if (text.find(part_separator) != text.npos)
        return write_parts(*this, area, y, text);

    for (const int step = line_height(); !text.empty(); y = saturated(1LL * y + step)) {
        std::string_view line = text.substr(0, text.find_first_of("\r\n"));
        text.remove_prefix(line.size());
        bool ends_in_line_feed = text.starts_with('\n') || text.starts_with("\r\n");
        text.remove_prefix(!text.empty());
        text.remove_prefix(text.starts_with('\n'));
        if (justify == Justify::all_lines ||
            (justify == Justify::lines_before_a_line_feed && ends_in_line_feed))
            text_out(area.left, y, line, Alignment::left, width);
        else if (fill != 0)
            write_with_leader(*this, area, y, line, horizontal, fill);
        else
            write_aligned(*this, area, y, line, horizontal);
    }
}

} // namespace drawing
