#include "grid/list/options.hpp"

#include "core/files/file_types.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "grid/exports/macro.hpp"

namespace grid {

namespace {

using core::text_printf;

struct Option {
    int GridOptions::*member;
    forms::OptionLetter letter;
};

constexpr Option options[] = {
    {&GridOptions::selection_style,
     {'t', 0, 0, 0, 3, "selection: 0 several rows, 1 one row, 2 and 3 one that is not drawn as selected"}},
    {&GridOptions::no_appending_line, {'f', 0, 1, 0, 1, "has no empty last line, where records are added"}},
    {&GridOptions::font, {'l', 1, 1, 0, 5, "interface font"}},
    {&GridOptions::row_height, {'l', 16, 16, 0, 256, "height of a row", 1}},
    {&GridOptions::alternate_font, {'d', -1, -1, -1, 3, "other font, to which the form can switch"}},
    {&GridOptions::alternate_row_height, {'d', 32, 32, 0, 256, "height of a row in it", 1}},
    {&GridOptions::hover_cell, {'W', 0, 0, 0, 1, "the cell under the pointer is marked"}},
    {&GridOptions::selects_cells, {'w', 0, 0, 0, 1, "cells are selected, and not rows"}},
    {&GridOptions::reports_steps, {'n', 0, 0, 0, 1, "tells the form of steps to the next and previous row"}},
    {&GridOptions::companion_id,
     {'c', 0, 0, 0, 99999, "id of a control that shows which rows are selected, of how many: \"2 / 4\""}},
    {&GridOptions::focusable, {'g', 1, 1, 0, 1, "takes the focus"}},
    {&GridOptions::header_lines, {'h', 0, 1, 0, 2, "lines of the headings above the first"}},
    {&GridOptions::outside_header_id, {'o', 0, 0, 0, 99999, "id of the headings, when they stand elsewhere"}},
    {&GridOptions::row_height_mode, {'u', 1, 1, 0, 2, "rows: 1 of one height, 2 each of its own"}},
    {&GridOptions::cell_cursor, {'Z', 0, 1, 0, 1, "left and right move among the columns"}},
    {&GridOptions::hands_drag_over, {'r', 0, 0, 0, 1, "hands a drag over to the form"}},
    {&GridOptions::sort_mode,
     {'O', 1, 0, 0, 4, "sorting: 0 none, 1 by the form, 2 always some order, 3 by a dialog, 4 by the grid"}},
    {&GridOptions::scrolling,
     {'H', 0, 1, 0, 2, "columns keep their widths and scroll: 1 yes, 2 once the user switches it on"}},
    {&GridOptions::vertical_bar, {'V', 1, 0, 0, 1, "vertical scroll bar, and the export button above it"}},
    {&GridOptions::reports_editor_focus,
     {'a', 0, 1, 0, 1, "tells the form which of its fields has the focus"}},
    {&GridOptions::groups_id, {'C', 0, 0, 0, 99999, "id of the headings that group its own"}},
    {&GridOptions::frozen_columns, {'B', 0, 0, 0, 999, "columns that stay when the others scroll"}},
    {&GridOptions::fixed_row_height, {'A', 0, 0, 0, 999, "height of all rows"}},
    {&GridOptions::no_header, {'X', 0, 0, 0, 1, "hides its headings"}},
    {&GridOptions::row_style,
     {'L', 0, 0, 0, 99, "rows: 1 lines, 2 and 4 bands, 3 two colours, 99 as everywhere"}},
    {&GridOptions::link_columns, {'J', 0, 0, 0, 99, "columns that are links"}},
    {&GridOptions::opens_card, {'F', 0, 1, 0, 1, "activating a row opens the record card"}},
    {&GridOptions::filters, {'i', 0, 0, 0, 2, "2: the headings offer filters"}},
};
static_assert(core::has_no_twins(options, [](const Option& a, const Option& b) {
    return a.member == b.member || has_same_key(a.letter, b.letter);
}));

std::string export_button_item()
{
    bool uses_clipboard = !core::excel_installed() && has_script_host();
    return text_printf("20:Bf0b2a1,:'%s':%s,d,-1:::1", uses_clipboard ? "|BOLITA" : export_icon,
                       forms::quote_caption(core::translate(
                           uses_clipboard ? "Copia a portapapeles (para pegar en Excel)" : "Lista a Excel")));
}

std::string header_line(const GridOptions& grid, int grid_id)
{
    std::string height = grid.no_header      ? ",0:1:1:0"
                         : grid.header_lines ? text_printf(",%dz0+3", grid.header_lines + 1)
                                             : "";
    return text_printf("1,TH,,,1::2 2:Hl0I%do%dH%di%dC%dB%d,,:i%s %s\n", grid_id, grid.sort_mode,
                       grid.scrolling == 1, grid.filters == 2, grid.groups_id, grid.frozen_columns, height,
                       grid.vertical_bar ? export_button_item() : "");
}

} // namespace

forms::OptionLetters GridOptions::option_letters()
{
    static const std::vector<forms::OptionLetter> letters = [] {
        std::vector<forms::OptionLetter> list;
        for (const Option& each : options)
            list.push_back(each.letter);
        return list;
    }();
    return letters;
}

GridOptions::GridOptions(std::string_view letters)
{
    const forms::OptionReader option{option_letters(), letters};
    for (const Option& each : options)
        this->*each.member = option(each.letter.letter, each.letter.place);
}

// The margins make the insides of all three begin at the same x.
std::string GridOptions::content_layout(int grid_id) const
{
    return (outside_header_id == 0 ? header_line(*this, grid_id) : "") +
           text_printf("1 3:L%so%df%dl%d:%dd%d:%dc%dt%dr%dH%dV%dA%dJ%dF,,:i:%d\n",
                       selection_style == 0 ? "M" : "S", row_height_mode, focusable, font, row_height,
                       alternate_font, alternate_row_height, companion_id, std::max(selection_style - 1, 0),
                       hands_drag_over, scrolling, vertical_bar, fixed_row_height, link_columns,
                       vertical_bar ? 2 : 0) +
           text_printf("1 4:THl%d,,:3:h,1:2\n", font);
}

} // namespace grid
