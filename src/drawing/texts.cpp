#include "core/temporarily.hpp"
#include "core/text/characters.hpp"
#include "core/text/tokens.hpp"
#include "drawing/text_measures.hpp"

#include <numeric>

namespace drawing {

using canvas::saturated;
using core::modifier_value;

namespace {

constexpr int characters_between_tabs = 8;

enum class TextFrame { none, box, round_box, circle, engraved, shadowed };

struct Line {
    std::string text;
    std::optional<std::size_t> underlined = {}; // the character
    std::vector<int> advances = {};             // where they are not the font's own
    int width = 0;
};

Line without_prefixes(std::string_view text)
{
    Line line;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '&' && ++i == text.size())
            break;
        if (i > 0 && text[i - 1] == '&' && text[i] != '&' && !line.text.ends_with('&'))
            line.underlined = core::character_count(line.text);
        line.text += text[i];
    }
    return line;
}

// Tabs reach the next stop, and each blank gets its share of what a justified text lacks.
void measure(const Cdibdc& context, Line& line, int format, int spare)
{
    bool has_tabs = (format & text_format::expand_tabs) && line.text.find('\t') != line.text.npos;
    if (!has_tabs && spare == 0 && !line.underlined) {
        line.width = text_extent(context, line.text).width;
        return;
    }
    line.advances = canvas::text_advances(context.font.value(), line.text);
    const int tab = characters_between_tabs * context.font.average_width();
    auto blanks = std::ranges::count(line.text, ' ');
    std::size_t position = 0;
    for (int& advance : line.advances) {
        char32_t character = core::next_character(line.text, position);
        advance += context.character_extra;
        if (character == '\t' && has_tabs) {
            advance = tab - line.width % tab;
        } else if (character == ' ') {
            int share = static_cast<int>(spare / blanks--);
            advance += share;
            spare -= share;
        }
        line.width = saturated(1LL * line.width + advance);
    }
}

std::vector<Line> lines_of(const Cdibdc& context, std::string_view text, int width, int format, int spare)
{
    const bool is_single = format & text_format::single_line;
    std::string wrapped;
    if ((format & text_format::word_break) && !is_single)
        text = wrapped = wrap_text(&context, Wrapping::at_blanks, text, std::max(width, 1)).text;
    std::vector<Line> lines;
    while (!text.empty()) {
        std::string_view piece = text.substr(0, is_single ? text.npos : text.find_first_of("\r\n"));
        text.remove_prefix(piece.size());
        text.remove_prefix(text.starts_with("\r\n") ? 2 : !text.empty());
        Line line = format & text_format::no_prefix ? Line{std::string{piece}} : without_prefixes(piece);
        if (format & text_format::end_ellipsis)
            line.text = text_fit_width(context, line.text, width);
        measure(context, line, format, spare);
        lines.push_back(std::move(line));
    }
    return lines;
}

void underline(Cdibdc& context, Point corner, const Line& line)
{
    if (*line.underlined >= line.advances.size())
        return;
    auto character = line.advances.begin() + *line.underlined;
    Point start{saturated(std::accumulate(line.advances.begin(), character, 0LL)),
                context.font.read_metrics().ascent + 1};
    context.fill(Rect::at(start, {*character, 1}).moved(corner), context.text_colour);
}

void draw_frame(Cdibdc& context, Rect area, TextFrame frame)
{
    Rect box = area.grown(area.height() / 4, 1);
    if (frame == TextFrame::box) {
        context.rectangle(box.left, box.top, box.right, box.bottom);
    } else if (frame == TextFrame::round_box) {
        context.round_box(box.left, box.top, box.right, box.bottom);
    } else if (frame == TextFrame::circle) {
        std::int64_t excess = 1LL * area.width() - area.height();
        std::int64_t margin = std::abs(excess) < 4 ? 3 - std::abs(excess) / 2 : 1;
        box = area.grown(std::max<std::int64_t>(-excess / 2, 0) + margin,
                         std::max<std::int64_t>(excess / 2, 0) + margin);
        context.ellipse(box.left, box.top, box.right, box.bottom);
    }
}

} // namespace

void Cdibdc::write_line(Point corner, std::string_view line, std::span<const int> advances)
{
    if (!canvas_ || line.empty())
        return;
    std::vector<int> spaced;
    if (advances.empty() && character_extra != 0) {
        spaced = canvas::text_advances(font.value(), line);
        for (int& advance : spaced)
            advance = saturated(1LL * advance + character_extra);
        advances = spaced;
    }
    if (background == Background::opaque && font.value().escapement == 0) {
        int width = advances.empty() ? font.text_width(line)
                                     : saturated(std::accumulate(advances.begin(), advances.end(), 0LL));
        fill(Rect::at(corner, {width, font.read_metrics().height()}), background_colour);
    }
    canvas_->text(corner, line, font.value(), text_colour, advances);
}

int Cdibdc::draw_text(Rect area, std::string_view text, int format)
{
    if (!canvas_ || text.empty())
        return 1;
    const int height = font.read_metrics().height();
    std::int64_t y = area.top;
    if ((format & text_format::single_line) && (format & text_format::vertical_centre))
        y += (1LL * area.height() - height) / 2;
    else if ((format & text_format::single_line) && (format & text_format::bottom))
        y = 1LL * area.bottom - height;

    const std::vector<Line> lines = lines_of(*this, text, area.width(), format, spare_width_);
    std::optional<canvas::SavedState> unclipped;
    auto sticks_out = [&](const Line& line) { return line.width > area.width(); };
    if (!(format & text_format::no_clip) && (y < area.top || y + std::ssize(lines) * height > area.bottom ||
                                             std::ranges::any_of(lines, sticks_out)))
    {
        unclipped.emplace(*canvas_);
        canvas_->clip(area);
    }
    for (const Line& line : lines) {
        std::int64_t spare = 1LL * area.width() - line.width;
        std::int64_t indent = format & text_format::centre  ? spare / 2
                              : format & text_format::right ? spare
                                                            : 0;
        Point corner{saturated(area.left + indent), saturated(y)};
        write_line(corner, line.text, line.advances);
        if (line.underlined)
            underline(*this, corner, line);
        y += height;
    }
    return 0;
}

int Cdibdc::text_in_rect(Rect area, std::string_view text, std::string_view letters, int format)
{
    using namespace text_format;
    if (!canvas_ || text.empty())
        return 1;
    constexpr int horizontal[] = {0, centre, right};
    constexpr int vertical[] = {0, single_line, single_line | vertical_centre, single_line | bottom};
    format |= horizontal[modifier_value(letters, 'h', 0, 1, 0, 2)] |
              vertical[modifier_value(letters, 's', -1, 1, -1, 2) + 1];
    background = Background{modifier_value(letters, 'o', 0, 1, 0, 1)};

    auto frame = TextFrame{modifier_value(letters, 'f', 0, 1, 0, 5)};
    draw_frame(*this, area, frame);
    if (frame != TextFrame::engraved && frame != TextFrame::shadowed)
        return draw_text(area, text, format);
    bool is_engraved = frame == TextFrame::engraved;
    core::Temporarily colour{text_colour,
                             is_engraved ? system_colour::button_highlight : system_colour::button_shadow};
    draw_text(area.moved({1, 1}), text, format);
    text_colour = is_engraved ? system_colour::button_shadow : canvas::black;
    return draw_text(area, text, format);
}

int Cdibdc::text(int x, int y, std::string_view text, std::string_view letters, int format)
{
    if (!canvas_ || text.empty())
        return 1;
    Size size = text_block_size(*this, text);
    const canvas::FontMetrics metrics = font.read_metrics();
    const int leading = metrics.external_leading;
    const int down[] = {leading, leading - size.height / 2, leading - size.height, -metrics.ascent};
    const int across[] = {0, -size.width / 2, -size.width};
    Point shift{across[modifier_value(letters, 'h', 0, 1, 0, 2)],
                down[modifier_value(letters, 'v', 0, 1, 0, 3)]};

    int spare = 0;
    if (int width = modifier_value(letters, 'j', 0, 0, 0, 10000); width != 0) {
        std::string_view blanks = text.substr(0, text.find_first_not_of(' '));
        text.remove_prefix(blanks.size());
        if (text.find(' ') != text.npos)
            spare = width - size.width;
        shift.x += font.text_width(blanks);
        size.width += spare - font.text_width(blanks);
    }
    core::Temporarily justified{spare_width_, spare};
    return text_in_rect(Rect::at({x, y}, size).moved(shift), text, letters, format);
}

int Cdibdc::text_aligned(int x, int y, std::string_view text, int horizontal, int vertical, int frame)
{
    std::string letters;
    for (auto [letter, value] : {std::pair{'h', horizontal}, {'v', vertical}, {'f', frame}})
        if (value != 0)
            letters += letter + std::to_string(value);
    return this->text(x, y, text, letters);
}

} // namespace drawing
