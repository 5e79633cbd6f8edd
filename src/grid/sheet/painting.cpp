/*
 * Paints the sheet from the back to the front: background, rows, the sliding picture of the old
 * rows, headings and last the line of a column being resized. The text and look of each cell are
 * asked for while it is painted, so a handler runs in the middle of the drawing and may draw the
 * cell itself. Parts that the paint area does not touch are skipped, which spares their questions.
 * Editors take their place and colours from here too, so that they match the cells beneath.
 */
#include "grid/sheet/sheet.hpp"

#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "drawing/images/transparent_bitmap.hpp"
#include "drawing/text_measures.hpp"
#include "forms/backgrounds.hpp"
#include "grid/definition_text.hpp"
#include "grid/sheet/cell_editors.hpp"

namespace grid {

namespace {

void paint_triangle(Cdibdc& context, Point base, Point across, Point tip, Colour colour)
{
    // The base runs from one side of the middle point to the other, and the tip is given relative
    // to that middle.
    const Point corners[] = {base - across, base + across, base + tip};
    context.pen.alta(canvas::PenStyle::solid, 1, colour);
    context.brush.alta(colour);
    context.polygon(corners);
}

std::string last_image(std::string_view items)
{
    std::string image;
    // Each item overwrites the one before, so the last one wins; without items the name stays
    // empty and nothing is drawn.
    while (std::optional<std::string_view> item = core::str_token_quoted(items, 0))
        image = next_part(*item);
    return image;
}

// What is no icon names a bitmap of the program, which takes the colour of the text.
void paint_image(Cdibdc& context, Point corner, std::string_view name, Colour ink)
{
    if (name.starts_with('!') || name.starts_with('*') || name.starts_with("¡"))
        context.draw_icon(name, corner.x, corner.y);
    else if (!name.empty())
        drawing::TransparentBitmap{name}.draw(context, Rect::at(corner, {}), 0, ink);
}

} // namespace

void Csheet::paint()
{
    Cdibdc context{window()};
    Rect wanted = window().paint_area();
    context.fill(wanted, system_colour::button_face); // stays where the tabs and the bar meet
    context.canvas()->clip(view_.area);
    context.fill(wanted, look_.background);
    // The bound is inclusive, so that the partly shown row at the bottom is painted: 20 whole rows
    // from row 10 gives rows 10 to 30. Rows past the last one get their colour and lines as well.
    // The test against INT32_MAX ends the loop before the row overflows.
    for (int row = first_row(); row - first_row() <= view_.whole_rows() && row < INT32_MAX; ++row) {
        if (!view_.row_band(row).intersected(wanted).empty())
            paint_row(context, row);
    }
    // Drawn over the new rows but under the headings. As the top of the source rectangle moves
    // down, what is left of the picture is still drawn from cells_top(), and so seems to move up.
    if (slide_)
        context.draw_bitmap(slide_->picture, {0, view_.cells_top()}, slide_->rows.size(), slide_->rows);
    if (view_.has_headings)
        paint_headings(context);
    if (drag_ == Drag::border)
        context.invert({resize_line_, 0, resize_line_ + 1, wanted.bottom});
}

// A row of -1 stands for all cells, a key of -1 for the whole row. A column that is hidden,
// unknown or scrolled out needs no painting.
void Csheet::invalidate_cell(int row, int key)
{
    int position = columns().find_key(key);
    if (row == -1)
        window().invalidate(view_.area);
    else if (key == -1)
        refresh_item(row);
    else if (position >= view_.first_column() && columns().all[position].visible)
        window().invalidate(cell_area(row, columns().all[position]).intersected(view_.area));
}

EditorLook Csheet::editor_look(int row) const
{
    return {look_.font.value(), look_.text, look_.row_colour(row)};
}

Rect Csheet::editor_place(int row, const SheetColumn& column) const
{
    if (column.x < row_height()) // scrolled out, it would lie over the row header
        return {};
    Rect cells = view_.area;
    cells.top = view_.cells_top();
    return editor_rect(column, cell_area(row, column)).intersected(cells);
}

Colour Csheet::heading_ink() const
{
    return window().holds(this_desktop().focus()) ? canvas::black : system_colour::grey_text;
}

void Csheet::paint_row(Cdibdc& context, int row)
{
    Rect band = view_.row_band(row), wanted = window().paint_area();
    context.fill(band, look_.row_colour(row));
    if (look_.horizontal_lines)
        context.fill({band.left, band.bottom - 1, band.right, band.bottom}, look_.lines);
    for (int position = view_.first_column(); columns().has(position); ++position) {
        // A copy, because the handler asked by paint_cell() may change the columns while this one
        // is still in use.
        SheetColumn column = columns().all[position];
        if (!column.visible)
            continue;
        if (look_.vertical_lines)
            context.fill({column.right() - 1, band.top, column.right(), band.bottom}, look_.lines);
        Rect cell = cell_area(row, column);
        // While the old rows slide away the cells stay empty and nothing is asked for them; the
        // bands and lines are painted all the same.
        if (!view_.has_row(row) || slide_ || cell.right <= wanted.left ||
            cell.left >= std::min(wanted.right, band.right))
            continue;
        // Restored at the end of each pass, also after an exception, so that the clip of one cell
        // does not reach the next.
        canvas::SavedState saved{*context.canvas()};
        context.canvas()->clip({cell.left, band.top, cell.right, band.bottom});
        try {
            paint_cell(context, row, column);
        } catch (const std::exception&) { // a cell that the window cannot give stays empty
        }
    }
    // Inverted after the cells, so that it covers them, and before the row header, which keeps its
    // own colours. The line at the bottom is left out.
    if (is_selected(row))
        context.invert({band.left, band.top, band.right, band.bottom - 1});
    if (view_.has_row_header)
        paint_row_header(context, row);
}

void Csheet::paint_row_header(Cdibdc& context, int row) const
{
    Rect header = Rect::at(view_.row_band(row).corner(), {row_height(), row_height()});
    paint_button(context, header,
                 drag_ == Drag::row_pressed && pressed_.kind == SheetHit::Kind::row_header &&
                     row == anchor_row_);
    // Points to the right: for a header of 20 the corners are (8, 5), (8, 13) and (12, 9), seen
    // from its own corner.
    if (row == current_row_ && view_.has_row(row))
        paint_triangle(context, header.centre() - Point{2, 1}, {0, 4}, {4, 0}, heading_ink());
}

// Whoever answers may draw in the cell itself. The context gets the font and the colour of the answer.
SheetRequest Csheet::ask_to_paint(Cdibdc& context, int row, const SheetColumn& column, int check)
{
    SheetRequest request = about_cell(Code::cell, row_for_window(row, column.control_id), column);
    request.check = check;
    // The handler may put another font here; comparing the pointers below shows whether it has.
    // The context already holds the sheet's font before asking, for a handler that draws the cell
    // itself.
    request.font = &look_.font;
    request.context = &context;
    request.cell = cell_area(row, column);
    context.font = look_.font;
    // An answer of 0 gives an empty request, so that nothing half filled in gets painted.
    if (ask(request) == 0)
        return {Code::cell};
    if (request.font && request.font != &look_.font)
        context.font = *request.font;
    context.text_colour = request.text_colour.value_or(look_.text);
    return request;
}

void Csheet::paint_cell(Cdibdc& context, int row, const SheetColumn& column)
{
    SheetRequest answer = ask_to_paint(context, row, column);
    Rect cell = cell_area(row, column);
    if (column.kind == SheetColumn::Kind::check)
        return paint_check_box(context, editor_rect(column, cell), answer.check != 0, look_.text);
    if (column.kind == SheetColumn::Kind::image)
        return paint_image(context, cell.corner(), last_image(answer.text), look_.text);
    SheetAlignment alignment =
        answer.alignment == SheetAlignment::of_column ? column.alignment : answer.alignment;
    paint_text(context, {cell.left + SheetViewport::margin + 1, cell.top, cell.right - 1, cell.bottom},
               answer.text, alignment);
    // An alignment that the answer has changed is kept in the column, so that the heading follows.
    // It is found by key, as this column is a copy. The next cell then finds both equal and
    // invalidates nothing, unless its own answer differs again.
    if (int position = columns().find_key(column.key); position >= 0 && alignment != column.alignment) {
        columns().all[position].alignment = alignment;
        window().invalidate({column.x, 0, column.right(), view_.cells_top()});
    }
}

void Csheet::paint_text(Cdibdc& context, Rect area, std::string_view text, SheetAlignment alignment)
{
    namespace format = drawing::text_format;
    int side = alignment == SheetAlignment::centre  ? format::centre
               : alignment == SheetAlignment::right ? format::right
                                                    : 0;
    // Line breaks are flattened first, as the cell shows a single line. In a very narrow column
    // the margins leave a negative width, which counts as 0.
    context.draw_text(
        area, drawing::text_fit_width(context, core::str_flatten_lines(text), std::max(area.width(), 0)),
        side | format::single_line | format::vertical_centre | format::no_prefix | format::no_clip);
}

void Csheet::paint_button(Cdibdc& context, Rect area, bool pressed) const
{
    constexpr int flat = 1, raised = 2, sunken = 3;
    forms::paint_background_rect(window(), context, area);
    context.frame_3d(area.left, area.top, area.right - 1, area.bottom - 1,
                     pressed        ? sunken
                     : look_.raised ? raised
                                    : flat);
}

void Csheet::paint_headings(Cdibdc& context) const
{
    constexpr int mark_width = 14;
    Colour ink = heading_ink();
    context.font = look_.font;
    context.text_colour = ink;
    // One button over the full width first, so that the part right of the last column is covered
    // too.
    paint_button(context, {0, 0, view_.area.right, row_height()}, false);
    if (view_.has_row_header && source_) {
        Rect corner{0, 0, row_height(), row_height()};
        paint_button(context, corner, false);
        context.draw_icon_in_rect(corner, corner_hovered_ ? "¡00BOLITAU" : "¡00BOLITA");
    }
    for (int position = view_.first_column(); columns().has(position); ++position) {
        const SheetColumn& column = columns().all[position];
        if (!column.visible)
            continue;
        Rect area{column.x, 0, column.right(), row_height()};
        bool is_held = drag_ == Drag::heading_pressed || drag_ == Drag::column;
        paint_button(context, area, is_held && pressed_.column == position);
        area = area.grown(-2 * SheetViewport::margin, 0);
        if (column.key == columns().sorted_key()) {
            // Ascending points up: the base lies 2 below the centre and the tip 4 above the base.
            // Descending is the reverse.
            int tip = columns().sorted_direction() == SheetDirection::ascending ? -4 : 4;
            paint_triangle(context, {area.right - 5, area.centre().y - tip / 2}, {4, 0}, {0, tip}, ink);
            // The caption must end before the mark.
            area.right -= mark_width;
        }
        paint_text(context, area, column.caption, column.alignment);
    }
}

} // namespace grid
