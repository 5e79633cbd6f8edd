#include "grid/sheet/sheet.hpp"

#include "core/text/numbers.hpp"
#include "core/text/tokens.hpp"
#include "drawing/text_measures.hpp"
#include "grid/definition_text.hpp"

namespace grid {

namespace {

constexpr int left = 0, centre = 1, right = 2;
constexpr std::string_view check_icon = "¡70BAR3";

void paint_triangle(Cdibdc& context, Point base, Point across, Point tip, Colour colour)
{
    const Point corners[] = {base - across, base + across, base + tip};
    context.pen.alta(canvas::PenStyle::solid, 1, colour);
    context.brush.alta(colour);
    context.polygon(corners);
}

std::string last_image(std::string_view items)
{
    std::string image;
    while (std::optional<std::string_view> item = core::str_token_quoted(items, 0))
        image = next_part(*item);
    return image;
}

int alignment_of(const forms::CellRequest& request, const SheetColumn& column)
{
    if (request.alignment >= left && request.alignment <= right)
        return request.alignment;
    core::Cvar::Type type = request.value.type();
    bool is_text = type == core::Cvar::Type::text || type == core::Cvar::Type::empty;
    return is_text && column.kind != SheetColumn::Kind::number ? left : right;
}

} // namespace

void Csheet::paint()
{
    Cdibdc context{window()};
    Rect area = window().paint_area();
    context.fill(area, look_.background);
    for (int row = first_row_; row_band(row).top < area.bottom && row <= first_row_ + whole_rows(); ++row) {
        if (row_band(row).bottom > area.top)
            paint_row(context, row);
    }
    if (look_.headings)
        paint_headings(context);
    if (drag_ == Drag::border)
        context.invert({resize_line_, 0, resize_line_ + 1, area.bottom});
}

Rect Csheet::cell_area(int row, const SheetColumn& column) const
{
    Rect band = row_band(row);
    return {column.x, band.top, column.right() - 1, band.bottom - 1};
}

void Csheet::paint_row(Cdibdc& context, int row)
{
    Rect band = row_band(row);
    if (look_.horizontal_lines)
        context.fill({band.left, band.bottom - 1, band.right, band.bottom}, look_.lines);
    for (int position = first_column_; columns_.has(position); ++position) {
        SheetColumn column = columns_.all[position];
        if (!column.visible || column.x >= band.right)
            continue;
        if (look_.vertical_lines)
            context.fill({column.right() - 1, band.top, column.right(), band.bottom}, look_.lines);
        if (!has_row(row))
            continue;
        Rect cell = cell_area(row, column);
        canvas::SavedState saved{*context.canvas()};
        context.canvas()->clip({cell.left, band.top, cell.right, band.bottom});
        paint_cell(context, row, column);
    }
    if (is_selected(row))
        context.invert({band.left, band.top, band.right, band.bottom - 1});
    if (!look_.row_header)
        return;
    Rect header{0, band.top, row_height_, band.bottom};
    paint_button(context, header, false);
    if (row == current_row_ && has_row(row))
        paint_triangle(context, header.centre() - Point{2, 1}, {0, 4}, {4, 0},
                       window().has_focus() ? canvas::black : system_colour::grey_text);
}

// The window may draw in the cell itself, and choose another font for it.
forms::CellRequest Csheet::ask_to_paint(Cdibdc& context, int row, const SheetColumn& column, int check)
{
    context.font = look_.font;
    forms::CellRequest request{.check = check, .context = &context, .cell = cell_area(row, column)};
    ask_cell(row, column, request);
    context.text_colour = request.text_colour != 0 ? request.text_colour : look_.text;
    return request;
}

void Csheet::paint_cell(Cdibdc& context, int row, const SheetColumn& column)
{
    forms::CellRequest request = ask_to_paint(context, row, column);
    Rect cell = cell_area(row, column);
    std::string text = request.value.format();
    if (column.kind == SheetColumn::Kind::check) {
        if (core::text_to_int(text) != 0)
            context.draw_icon(check_icon, cell.left + 1, cell.centre().y - 8);
        return;
    }
    if (column.kind == SheetColumn::Kind::image) {
        context.draw_icon(last_image(text), cell.left, cell.top);
        return;
    }
    int alignment = alignment_of(request, column);
    paint_text(context, {cell.left + margin + 1, cell.top, cell.right - 1, cell.bottom}, text, alignment);
    if (int position = columns_.find_key(column.key); position >= 0 && !text.empty())
        columns_.all[position].alignment = alignment;
}

void Csheet::paint_text(Cdibdc& context, Rect area, std::string_view text, int alignment)
{
    namespace format = drawing::text_format;
    int side = alignment == centre ? format::centre : alignment == right ? format::right : 0;
    context.draw_text(area, drawing::text_fit_width(context, text, std::max(area.width(), 0)),
                      side | format::single_line | format::vertical_centre | format::no_prefix |
                          format::no_clip);
}

void Csheet::paint_button(Cdibdc& context, Rect area, bool pressed) const
{
    constexpr int flat = 1, raised = 2, sunken = 3;
    context.fill(area, system_colour::button_face);
    context.frame_3d(area.left, area.top, area.right - 1, area.bottom - 1,
                     pressed        ? sunken
                     : look_.raised ? raised
                                    : flat);
}

void Csheet::paint_headings(Cdibdc& context)
{
    constexpr int mark_width = 14;
    Colour ink = window().has_focus() ? canvas::black : system_colour::grey_text;
    context.font = look_.font;
    context.text_colour = ink;
    paint_button(context, {0, 0, window().client().right, row_height_}, false);
    for (int position = first_column_; columns_.has(position); ++position) {
        const SheetColumn& column = columns_.all[position];
        if (!column.visible)
            continue;
        Rect area{column.x, 0, column.right(), row_height_};
        bool is_held = drag_ == Drag::heading_pressed || drag_ == Drag::column;
        paint_button(context, area, is_held && pressed_.column == position);
        area = area.grown(-2 * margin, 0);
        if (column.key == sorted_key_) {
            int tip = sorted_ascending_ ? -4 : 4;
            paint_triangle(context, {area.right - 5, area.centre().y - tip / 2}, {4, 0}, {0, tip}, ink);
            area.right -= mark_width;
        }
        paint_text(context, area, column.caption, column.alignment);
    }
}

} // namespace grid
