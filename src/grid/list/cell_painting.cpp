#include "grid/list/cell_painting.hpp"

#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "drawing/interface_style.hpp"
#include "drawing/text_measures.hpp"
#include "grid/exports/table.hpp"

namespace grid {

namespace {

using canvas::rgb;

constexpr int padding = 2;
constexpr int icon_size = 16;
constexpr int left = 0, centre = 1, right = 2;

constexpr int first_colour_code = 100;
constexpr int first_starred_colour_code = 110;

bool is_code(int code, int first)
{
    constexpr int colours = 6;
    return code >= first && code < first + colours;
}

Colour asked_colour(const forms::CellRequest& request)
{
    for (int first : {first_colour_code, first_starred_colour_code}) {
        if (request.text_colour == 0 && is_code(request.colour_code, first))
            return drawing::interface_colour(request.colour_code - first);
    }
    return request.text_colour;
}

// No cell is wide enough for more.
std::string one_line(std::string_view text)
{
    constexpr int most_characters = 1000;
    std::string line = core::str_left(text, most_characters);
    return line.find_first_of("\r\n\t") == line.npos
               ? line
               : substituted(line, {{"\r", "¶"}, {"\n", " "}, {"\t", " "}});
}

int write(Cdibdc& context, Rect area, std::string_view text, int alignment)
{
    if (text.empty())
        return 0;
    constexpr std::string_view letters[] = {"h0v1", "h1v1", "h2v1"};
    std::string fitted = drawing::text_fit_width(context, one_line(text), std::max(area.width(), 0));
    int x = alignment == left ? area.left : alignment == centre ? area.centre().x : area.right;
    context.text(x, area.centre().y, fitted, letters[alignment],
                 drawing::text_format::no_clip | drawing::text_format::no_prefix);
    return alignment == left ? context.font.text_width(fitted) : 0;
}

// At the side that the text leaves free, which it then may not use.
void paint_icon(Cdibdc& context, Rect& area, std::string_view icon, int alignment, bool is_alone)
{
    constexpr int room = icon_size + 2 * padding;
    int x = area.left;
    if (alignment == left) {
        x = area.right - icon_size;
        area.right -= room;
    } else if (alignment == centre && is_alone) {
        x = area.centre().x - icon_size / 2;
    } else {
        area.left += room;
    }
    context.draw_icon(icon, x, area.centre().y - icon_size / 2);
}

} // namespace

void paint_row_style(Cdibdc& context, Rect cell, int style, int row, bool selected)
{
    enum : int { lines = 1, bands, two_tones, framed_bands, usual = 99 };
    struct Tones {
        int style;
        Colour even, odd;
    };
    constexpr Tones tones[] = {
        {bands, rgb(226, 236, 248), rgb(244, 248, 253)},
        {two_tones, canvas::white, 0xF2F7FF},
        {framed_bands, rgb(236, 239, 242), rgb(246, 247, 249)},
        {usual, canvas::white, rgb(245, 247, 250)},
    };
    for (const Tones& each : tones) {
        if (each.style == style && !selected)
            context.fill(cell, row % 2 == 0 ? each.even : each.odd);
    }
    if (style != lines && style != framed_bands)
        return;
    Colour colour = style == lines ? 0xE8E8E8 : canvas::white;
    int thickness = style == lines ? 1 : 2;
    context.fill({cell.right - thickness, cell.top, cell.right, cell.bottom}, colour);
    context.fill({cell.left, cell.bottom - thickness, cell.right, cell.bottom}, colour);
}

void paint_cell_text(Cdibdc& context, const forms::CellRequest& request, std::string_view text, int alignment,
                     Colour usual_colour, bool highlighted)
{
    Colour colour = asked_colour(request);
    context.text_colour = highlighted ? system_colour::highlight_text : colour != 0 ? colour : usual_colour;
    Rect area = request.cell.grown(-padding, 0);

    std::vector<std::string> parts = core::split_to_list(text, icon_mark);
    parts.resize(std::max<std::size_t>(parts.size(), 2));
    std::string& main = parts.size() > 2 ? parts[2] : parts[0];
    if (parts.size() > 2) {
        area.left += write(context, area, parts[0], left) + padding;
        alignment = right;
    }
    if (!parts[1].empty()) {
        paint_icon(context, area, parts[1], alignment, main.empty());
        alignment = alignment == centre ? left : alignment;
    }
    if (request.text_colour == 0 && is_code(request.colour_code, first_starred_colour_code))
        main.insert(0, "* ");
    write(context, area, main, alignment);
}

} // namespace grid
