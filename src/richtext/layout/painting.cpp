#include "core/text/characters.hpp"
#include "drawing/context.hpp"
#include "richtext/layout.hpp"

#include <numeric>

namespace richtext {

namespace {

using canvas::Canvas;
using canvas::Point;
using canvas::Rect;
using canvas::saturated;

constexpr std::string_view leader_texts[] = {"", ".", "-", "_"};
constexpr int selected_line_end_width = 4;
constexpr int lightest_dark_ground = 63;

// Paints lines of one paragraph, in their order.
class LinePainter {
public:
    LinePainter(Canvas& canvas, Measures& measures, const Look& look, int index, const Paragraph& paragraph,
                const SetParagraph& set)
        : canvas_(canvas)
        , measures_(measures)
        , text_colour_(look.text)
        , paragraph_(paragraph)
        , set_(set)
        , selection_first_(bound(look.selection.from, index))
        , selection_end_(bound(look.selection.to, index))
    {
    }

    void paint(const Line& line, int left, Length top)
    {
        left_ = left;
        box_top_ = top;
        line_ = &line;
        if (character_ != line.first)
            go_to(line);
        if (paragraph_.format.shading)
            paint_shading(*paragraph_.format.shading);
        if (line.first == 0 && paragraph_.format.bullet)
            paint_bullet();
        x_ = line.left;
        while (character_ < line.end)
            paint_piece();
        if (&line == &set_.lines.back() && is_selected(line.end))
            canvas_.fill(box(selected_line_end_width), canvas::system_colour::highlight);
    }

private:
    static int bound(Position position, int index)
    {
        return position.paragraph == index ? position.character : position.paragraph < index ? 0 : INT32_MAX;
    }

    bool is_selected(int character) const
    {
        return character >= selection_first_ && character < selection_end_;
    }

    Rect box(Length width) const
    {
        return {saturated(left_ + x_), saturated(box_top_), saturated(left_ + x_ + width),
                saturated(box_top_ + line_->height)};
    }

    void paint_shading(Colour colour)
    {
        const ParagraphFormat& format = paragraph_.format;
        const int indent = format.left_indent + std::min(0, format.first_line_indent);
        const Length left = left_ + set_.column.left, right = left + set_.column.width;
        canvas_.fill({saturated(left + std::max(0, measures_.pixels(indent))), saturated(box_top_),
                      saturated(right - measures_.pixels(format.right_indent)),
                      saturated(box_top_ + line_->height)},
                     colour);
    }

    // On a dark ground, text that has no colour is white.
    Colour colour_of(const CharacterFormat& format) const
    {
        const std::optional<Colour>& ground = format.marker               ? format.marker
                                              : paragraph_.format.shading ? paragraph_.format.shading
                                                                          : set_.column.ground;
        const bool is_dark = ground && canvas::grey_of(*ground) <= lightest_dark_ground;
        return format.colour.value_or(is_dark ? canvas::white : text_colour_);
    }

    void go_to(const Line& line)
    {
        character_ = line.first;
        byte_ = line.first_byte;
        for (run_ = 0; byte_ > paragraph_.runs[run_].text.size(); ++run_)
            byte_ -= paragraph_.runs[run_].text.size();
    }

    // The next characters of one run before an end; a control character comes alone.
    std::string_view take(int end)
    {
        if (byte_ == paragraph_.runs[run_].text.size()) {
            ++run_;
            byte_ = 0;
        }
        const std::string_view text = paragraph_.runs[run_].text;
        const std::size_t start = byte_;
        auto is_control = [&](std::size_t at) { return static_cast<unsigned char>(text[at]) < ' '; };
        do {
            core::next_character(text, byte_);
            ++character_;
        } while (character_ < end && byte_ < text.size() && !is_control(start) && !is_control(byte_));
        return text.substr(start, byte_ - start);
    }

    void paint_piece()
    {
        const int first = character_;
        const bool selected = is_selected(first);
        const int edge = selected ? selection_end_ : first < selection_first_ ? selection_first_ : INT32_MAX;
        const std::string_view text = take(std::min(line_->end, edge));
        const Run& run = paragraph_.runs[run_];
        const auto advances = std::span{set_.advances}.subspan(first, character_ - first);
        const Length width = std::accumulate(advances.begin(), advances.end(), Length{0});

        if (selected)
            canvas_.fill(box(width), canvas::system_colour::highlight);
        else if (run.format.marker)
            canvas_.fill(box(width), *run.format.marker);
        const Colour colour = selected ? canvas::system_colour::highlight_text : colour_of(run.format);
        if (run.picture)
            paint_picture(run, advances.front(), selected);
        else if (text == "\t")
            paint_tab(run.format, colour, advances.front());
        else if (line_->kind == Line::Kind::marker)
            write(x_, page_marker, run.format, colour);
        else if (static_cast<unsigned char>(text.front()) >= ' ')
            write(x_, text, run.format, colour, advances);
        x_ += width;
    }

    Length baseline(const CharacterFormat& format) const
    {
        return box_top_ + line_->ascent - measures_.pixels(format.offset);
    }

    void write(Length x, std::string_view text, const CharacterFormat& format, Colour colour,
               std::span<const int> advances = {})
    {
        const MeasuredFont& measured = measures_.font(format);
        canvas::Font font = measured.font();
        font.underline = format.underline;
        font.strike_out = format.strike_out;
        const std::string capitals = format.capitals ? core::str_upper(text) : "";
        canvas_.text({saturated(left_ + x), saturated(baseline(format) - measured.metrics().ascent)},
                     format.capitals ? capitals : text, font, colour, advances);
    }

    void paint_picture(const Run& run, int width, bool selected)
    {
        if (run.is_unseen())
            return;
        const canvas::Size size = measures_.picture_size(run.picture, width);
        const Rect area =
            Rect::at({saturated(left_ + x_), saturated(baseline(run.format) - size.height)}, size);
        measures_.draw_picture(canvas_, run.picture, area);
        if (selected)
            canvas_.shape({.box = area}, {.width = 2, .colour = canvas::system_colour::highlight},
                          canvas::no_brush);
    }

    void paint_tab(const CharacterFormat& format, Colour colour, int width)
    {
        if (format.underline || format.strike_out)
            write(x_, " ", format, colour, {&width, 1});
        const Tab* stop = tab_stop_after(x_ - set_.column.left, paragraph_.format, measures_);
        if (!stop || stop->leader == Tab::Leader::none)
            return;
        const std::string_view sign = leader_texts[static_cast<int>(stop->leader)];
        const int step = std::max(1, canvas::text_width(measures_.font(format).font(), sign));
        write(x_ + width % step, std::string(width / step, sign.front()), format, colour);
    }

    void paint_bullet()
    {
        CharacterFormat format = paragraph_.runs.front().format;
        format.underline = format.strike_out = false;
        format.marker.reset(); // it begins behind the bullet
        const int room = std::max(measures_.pixels(-paragraph_.format.first_line_indent),
                                  2 * canvas::text_width(measures_.font(format).font(), bullet_text));
        write(std::max(set_.column.left, line_->left - room), bullet_text, format, colour_of(format));
    }

    Canvas& canvas_;
    Measures& measures_;
    const Colour text_colour_;
    const Paragraph& paragraph_;
    const SetParagraph& set_;
    const int selection_first_, selection_end_;

    std::size_t run_ = 0, byte_ = 0; // where the next character stands
    int character_ = 0;
    const Line* line_ = nullptr;
    Length left_ = 0, box_top_ = 0, x_ = 0;
};

} // namespace

void RichLayout::draw(drawing::Cdibdc& context, Point corner, Position from, Position to) const
{
    if (context.canvas())
        draw(*context.canvas(), corner, {from, to});
}

void RichLayout::draw(Canvas& canvas, Point corner, Range lines, const Look& look) const
{
    const Length shift = corner.y - exact_top_of(lines.from);
    const Line* const last = lines.to < end() ? &line_of(lines.to) : nullptr;
    visit_stretches(lines.from, [&](std::span<Strip> all) {
        const std::span<Strip> strips{all.begin(), std::ranges::find(all, last, &Strip::line)};
        if (strips.empty())
            return false;
        if (const Shared<TableRow>& row = document_.paragraphs[strips.front().paragraph].row)
            draw_row(canvas, *row, corner.x, saturated(strips.front().top + shift),
                     saturated(strips.back().bottom + shift));

        std::ranges::stable_sort(strips, {}, &Strip::paragraph);
        for (auto strip = strips.begin(); strip != strips.end();) {
            const int index = strip->paragraph;
            LinePainter painter{canvas, measures_, look, index, document_.paragraphs[index], placed_[index]};
            for (; strip != strips.end() && strip->paragraph == index; ++strip)
                painter.paint(*strip->line, corner.x, placed_[index].block_top + strip->line->top + shift);
        }
        return strips.size() == all.size();
    });
}

void RichLayout::draw_row(Canvas& canvas, const TableRow& row, int left, int top, int bottom) const
{
    const std::vector<int> edges = edges_of(row);
    auto box_of = [&](std::size_t cell) {
        return Rect{edges[cell], top, edges[cell + 1], bottom}.moved({left, 0});
    };
    auto draw_border = [&](const Border& border, Point from, Point to) {
        if (border.style != canvas::PenStyle::none)
            canvas.line(from, to, {border.style, measures_.pixels(border.width), border.colour});
    };
    // The first row of pixels is left to the bottom border of the row above.
    for (std::size_t cell = 0; cell < row.cells.size(); ++cell)
        if (Rect box = box_of(cell); row.cells[cell].shading)
            canvas.fill({box.left, saturated(box.top + 1LL), box.right, saturated(box.bottom + 1LL)},
                        *row.cells[cell].shading);
    for (std::size_t index = 0; index < row.cells.size(); ++index) {
        const TableCell& cell = row.cells[index];
        const Rect box = box_of(index);
        draw_border(cell.top, {box.left, top}, {box.right, top});
        draw_border(cell.right, {box.right, top}, {box.right, bottom});
        draw_border(cell.bottom, {box.right, bottom}, {box.left, bottom});
        draw_border(cell.left, {box.left, bottom}, {box.left, top});
    }
}

} // namespace richtext
