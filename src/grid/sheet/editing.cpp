#include "grid/sheet/sheet_cells.hpp"

#include "core/text/numbers.hpp"
#include "grid/dialogs/prompts.hpp"
#include "grid/protocol.hpp"
#include "grid/rules/calculator.hpp"
#include "grid/rules/shortcuts.hpp"
#include "window/stock/text_box.hpp"

#include <algorithm>

namespace grid {

namespace {

bool takes_typing(const SheetColumn& column)
{
    return column.visible && column.editable && column.kind != SheetColumn::Kind::check;
}

} // namespace

// The next column in a direction that takes typing, or -1.
int Csheet::typed_column(int from, int step) const
{
    for (int position = from + step; columns_.has(position); position += step) {
        if (takes_typing(columns_.all[position]))
            return position;
    }
    return -1;
}

bool Csheet::begin_edit(int row, int position)
{
    if (!editable_ || !has_row(row) || !columns_.has(position) || !columns_.all[position].editable)
        return false;
    SheetCells cells{*this};
    SheetColumn column = columns_.all[position];
    show_row(row);
    std::string text = cells.text(ViewRow{row}, SheetCells::column_of(column));
    if (!cells.has(ViewRow{row}) || !columns_.has(position))
        return true;
    if (column.kind == SheetColumn::Kind::check) {
        store(row, column, core::text_to_int(text) != 0 ? "0" : "1");
        return true;
    }
    if (position < first_column_ || column.right() > window().client().right) {
        first_column_ = position;
        place_columns();
    }
    open_editor(row, columns_.all[position], text);
    return true;
}

void Csheet::open_editor(int row, const SheetColumn& column, std::string_view text)
{
    auto box = window().add_child<window::TextBox>(column.control_id);
    box->set_style({.font = look_.font.value(), .text_colour = look_.text, .background = look_.background});
    box->move(cell_area(row, column).intersected(window().client()));
    box->set_text(text);
    box->select_all();
    box->procedure = [this, &own = *box](EventMessage& event) {
        if (event.message == message::key_down && on_editor_key(event.wparam))
            return handled;
        if (event.message == message::kill_focus && edit_ && edit_->box.get() == &own)
            end_edit(Entry::keep);
        return own.handle(event);
    };
    edit_ = {*box, row, column};
    box->set_focus();
}

void Csheet::end_edit(Entry entry)
{
    std::optional<Edit> edit = std::exchange(edit_, {});
    if (!edit || !edit->box)
        return;
    std::string text = edit->box->text();
    if (edit->box->has_focus())
        window().set_focus();
    if (edit->box)
        edit->box->destroy();
    if (entry == Entry::keep)
        store(edit->row, edit->column, text);
}

void Csheet::store(int row, const SheetColumn& own, std::string_view entry)
{
    SheetCells cells{*this};
    Column column = SheetCells::column_of(own);
    cells.report(ViewRow{row}, column, expand_shortcut(cells, ViewRow{row}, column, entry));
    SheetRequest changed{.code = SheetRequest::Code::value_changed, .row = row, .key = own.key};
    ask(changed);
    invalidate();
}

bool Csheet::on_editor_key(int pressed)
{
    constexpr int own_keys[] = {key::tab, key::enter, key::escape, key::up, key::down, key::function(9)};
    if (!edit_ || std::ranges::count(own_keys, pressed) == 0)
        return false;
    int row = edit_->row, position = columns_.find_key(edit_->column.key);
    end_edit(pressed == key::escape ? Entry::drop : Entry::keep);
    if (pressed == key::function(9)) {
        field_calculator(position);
    } else if (pressed == key::up || pressed == key::down) {
        begin_edit(row + (pressed == key::up ? -1 : 1), position);
    } else if (pressed != key::escape) {
        int step = forms::shift_held() ? -1 : 1;
        if (!begin_edit(row, typed_column(position, step)))
            begin_edit(row + step, typed_column(step > 0 ? -1 : columns_.column_count(), step));
    }
    return true;
}

void Csheet::insert_row()
{
    int row = current_row_, before = rows_;
    if (report_cell(row, row_event::insert) != 0)
        return;
    if (rows_ == before) // else the window has set the count itself
        ++rows_;
    recount();
    SheetRequest added{.code = SheetRequest::Code::row_added, .row = row};
    ask(added);
    begin_edit(row, typed_column(-1, 1));
}

void Csheet::field_calculator(int position)
{
    std::string entry;
    if (!columns_.has(position) ||
        ask_for_formula(window(),
                        "Se asigna a la variable 'a' el contenido del campo,\n"
                        "a 'a1','a2',.. los campos de las columnas siguientes,\n"
                        "a 'a_1','a_2',... los campos de las columnas anteriores,\n"
                        "y a la variable 'i' el número de línea\n\n"
                        ".¿[Operador(+*-/^=)]  Expresión  [Número_de_líneas]?",
                        {"#PAC"}, entry) != 0)
        return;
    SheetCells cells{*this};
    Formula formula{entry};
    std::vector<ViewRow> rows = formula.rows_from(ViewRow{current_row_}, cells);
    if (calculate(cells, Position{position}, formula, rows, sheet_calculator) != 0)
        forms::show_last_error(window());
    invalidate();
}

} // namespace grid
