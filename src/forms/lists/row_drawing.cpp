/*
 * Helpers for drawing and ordering rows: they paint a background, split a caption, sort by index
 * and choose a text colour.
 */
#include "forms/lists/row_drawing.hpp"

#include "core/text/splitting.hpp"
#include "forms/control.hpp"

#include <numeric>

namespace forms {

// Unselected with a hollow brush, the area is left as it is.
void paint_item_background(Cdibdc& context, Rect area, bool selected)
{
    if (selected)
        context.text_colour = system_colour::highlight_text;
    if (selected || !context.brush.value().hollow)
        context.fill(area, selected ? system_colour::highlight : context.brush.value().colour);
}

std::vector<std::string> rows_of_caption(std::string_view caption)
{
    std::vector<std::string> rows = core::split_to_list(caption_text(caption), '|');
    // Without a semicolon `find` gives `npos`, and the minimum keeps the whole row.
    for (std::string& row : rows)
        row.resize(std::min(row.size(), row.find(';')));
    return rows;
}

// Equal texts keep their order: "b", "A", "a" sorted gives 1, 2, 0.
std::vector<int> order_of(std::span<const std::string> texts, bool sorted)
{
    std::vector<int> order(texts.size());
    std::iota(order.begin(), order.end(), 0);
    if (sorted)
        std::ranges::stable_sort(order, [&](int a, int b) {
            return core::str_compare(texts[a], texts[b], core::CompareMode::ignore_case) < 0;
        });
    return order;
}

// A grey of 127 still gets white, 128 gets black.
Colour colour_to_read_on(Colour background)
{
    return canvas::grey_of(background) > 127 ? canvas::black : canvas::white;
}

} // namespace forms
