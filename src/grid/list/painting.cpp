#include "grid/list/grid.hpp"

#include "core/text/text.hpp"
#include "drawing/interface_style.hpp"
#include "forms/backgrounds.hpp"
#include "forms/lists/list.hpp"
#include "forms/lists/row_drawing.hpp"
#include "grid/list/cell_painting.hpp"

#include <algorithm>

namespace grid {

namespace {

constexpr int no_colour_code = 255;
constexpr Colour edit_frame_colour = canvas::rgb(255, 160, 0);

void paint_frozen_edge(Cdibdc& context, Rect row, int x)
{
    context.fill({x - 1, row.top, x, row.bottom}, 0xFF8080);
    context.fill({x, row.top, x + 1, row.bottom}, 0x804040);
}

void paint_edit_frame(Cdibdc& context, Rect cell)
{
    constexpr int thickness = 2;
    for (Rect side : {Rect{cell.left, cell.top, cell.right, cell.top + thickness},
                      Rect{cell.left, cell.bottom - thickness, cell.right, cell.bottom},
                      Rect{cell.left, cell.top, cell.left + thickness, cell.bottom},
                      Rect{cell.right - thickness, cell.top, cell.right, cell.bottom}})
        context.fill(side, edit_frame_colour);
}

} // namespace

const drawing::Cdibfon& CvenVCAM::row_font() const
{
    return drawing::interface_font(list_->alternate_font() ? options_.alternate_font : options_.font);
}

void CvenVCAM::invalidate_row(ViewRow row)
{
    if (row.is_among(list_->count()))
        list_->box().invalidate_row(row.value);
}

void CvenVCAM::paint_row(const forms::DrawItem& item)
{
    ViewRow row{item.row};
    if (!view().source(row))
        return;
    Cdibdc& context = *item.context;
    int width = list_->window().client().width();
    for (Position position; headings().has(position); ++position) {
        Span visible = headings().visible(position);
        if (visible.width() <= 0 || visible.right <= 0 || visible.left >= width)
            continue;
        Span whole = headings().placed(position);
        canvas::SavedState saved{*context.canvas()};
        context.canvas()->clip({visible.left, item.area.top, visible.right, item.area.bottom});
        paint_cell(context, {index_at(position), row},
                   {whole.left, item.area.top, whole.right, item.area.bottom},
                   item.selected && options_.selection_style < 2);
    }
    if (int edge = headings().fixed_width(); edge > 0)
        paint_frozen_edge(context, item.area, edge);
}

void CvenVCAM::paint_cell(Cdibdc& context, CellPlace place, Rect area, bool selected)
{
    if (selected_cells_.has(place)) {
        selected = true;
        context.fill(area, system_colour::highlight);
    }
    paint_row_style(context, area, options_.row_style, place.row.value, selected);

    context.font = row_font();
    forms::CellRequest request{
        .colour_code = no_colour_code, .context = &context, .cell = area, .selected = selected};
    if (!ask_for_cell(place, request))
        return;
    const GridColumn& defined = column(place.column);
    int alignment = !defined.items.empty()  ? 0
                    : request.alignment < 0 ? static_cast<int>(request.value.default_alignment())
                                            : std::min(request.alignment, 2);
    // A window that changes `selected` has painted the background itself, and wants its own colour.
    paint_cell_text(context, request, defined.items.text_of(request.value), alignment, text_colour,
                    selected && request.selected);
    if (place == CellPlace{editors_.framed_column(), current_row()})
        paint_edit_frame(context, area);
}

int CvenVCAM::column_content_width(Position position)
{
    constexpr int margins = 8, icon = 18;
    int widest = 0;
    for (ViewRow row; row.value < view().rows(); ++row) {
        forms::CellRequest request;
        if (!ask_for_cell({index_at(position), row}, request))
            continue;
        std::string text = column_at(position).items.text_of(request.value);
        std::string line = core::str_flatten_lines(before_icon(text));
        int width =
            line.empty() ? 0 : row_font().text_width(line) + margins + (line.size() < text.size() ? icon : 0);
        widest = std::max({widest, request.min_width, width});
    }
    return widest;
}

} // namespace grid
