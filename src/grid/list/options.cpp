#include "grid/list/options.hpp"

#include "core/files/file_types.hpp"
#include "core/text/tokens.hpp"
#include "core/translation/translation.hpp"
#include "forms/control.hpp"
#include "grid/exports/macro.hpp"

namespace grid {

namespace {

using core::text_printf;

struct Option {
    int GridOptions::*member;
    char letter;
    int absent, bare, minimum, maximum;
    int skip = 0; // numbers before its own
};

constexpr Option options[] = {
    {&GridOptions::selection_style, 't', 0, 0, 0, 3},
    {&GridOptions::no_appending_line, 'f', 0, 1, 0, 1},
    {&GridOptions::font, 'l', 1, 1, 0, 5},
    {&GridOptions::row_height, 'l', 16, 16, 0, 256, 1},
    {&GridOptions::alternate_font, 'd', -1, -1, -1, 3},
    {&GridOptions::alternate_row_height, 'd', 32, 32, 0, 256, 1},
    {&GridOptions::hover_cell, 'W', 0, 0, 0, 1},
    {&GridOptions::selects_cells, 'w', 0, 0, 0, 1},
    {&GridOptions::reports_steps, 'n', 0, 0, 0, 1},
    {&GridOptions::companion_id, 'c', 0, 0, 0, 99999},
    {&GridOptions::focusable, 'g', 1, 1, 0, 1},
    {&GridOptions::header_lines, 'h', 0, 1, 0, 2},
    {&GridOptions::outside_header_id, 'o', 0, 0, 0, 99999},
    {&GridOptions::row_height_mode, 'u', 1, 1, 0, 2},
    {&GridOptions::cell_cursor, 'Z', 0, 1, 0, 1},
    {&GridOptions::hands_drag_over, 'r', 0, 0, 0, 1},
    {&GridOptions::sort_mode, 'O', 1, 0, 0, 4},
    {&GridOptions::scrolling, 'H', 0, 1, 0, 2},
    {&GridOptions::vertical_bar, 'V', 1, 0, 0, 1},
    {&GridOptions::reports_editor_focus, 'a', 0, 1, 0, 1},
    {&GridOptions::groups_id, 'C', 0, 0, 0, 99999},
    {&GridOptions::frozen_columns, 'B', 0, 0, 0, 999},
    {&GridOptions::fixed_row_height, 'A', 0, 0, 0, 999},
    {&GridOptions::no_header, 'X', 0, 0, 0, 1},
    {&GridOptions::row_style, 'L', 0, 0, 0, 99},
    {&GridOptions::link_columns, 'J', 0, 0, 0, 99},
    {&GridOptions::opens_card, 'F', 0, 1, 0, 1},
    {&GridOptions::filters, 'i', 0, 0, 0, 2},
};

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

GridOptions::GridOptions(std::string_view letters)
{
    for (const Option& each : options)
        this->*each.member = core::modifier_value(letters, each.letter, each.absent, each.bare, each.minimum,
                                                  each.maximum, each.skip);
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
