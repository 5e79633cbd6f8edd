#include "grid/sheet/sheet_cells.hpp"

#include "core/translation/translation.hpp"
#include "grid/dialogs/prompts.hpp"
#include "grid/dialogs/sheet_forms.hpp"
#include "grid/dialogs/sort_order_form.hpp"
#include "grid/exports/macro.hpp"
#include "grid/exports/report_script.hpp"
#include "grid/exports/texts.hpp"
#include "grid/exports/workbook.hpp"
#include "grid/rules/calculator.hpp"
#include "grid/sheet/cell_editors.hpp"

namespace grid {

namespace {

using core::translate;

namespace command {
constexpr int font = 40001;
constexpr int background = 40002;
constexpr int columns = 40003;
constexpr int horizontal_lines = 40004;
constexpr int vertical_lines = 40005;
constexpr int line_colour = 40006;
constexpr int ascending = 40020;
constexpr int descending = 40021;
constexpr int no_order = 40022;
constexpr int order_by = 40023;
constexpr int find = 40030;
constexpr int totals = 40031;
constexpr int spreadsheet = 40032;
} // namespace command

void add_order_item(forms::Cmenu& menu)
{
    menu.add_item(command::order_by, translate("Ordena por..."), "¡00ordsig");
}

} // namespace

void Csheet::set_popup_menu(forms::Cmenu* menu, int owner_value)
{
    window_menu_ = menu;
    menu_owner_ = owner_value;
}

void Csheet::fill_cell_menu(forms::Cmenu& menu, const SheetHit&)
{
    if (&menu != window_menu_)
        add_view_items(menu);
}

void Csheet::add_view_items(forms::Cmenu& menu) const
{
    auto tick = [](bool on) { return on ? "¡70BAR3" : ""; };
    if (!menu.items.empty())
        menu.add_separator();
    menu.add_item(command::font, translate("Fuentes..."), "¡10ordsig");
    menu.add_item(command::background, translate("Fondo..."), "¡20ordsig");
    menu.add_item(command::columns, translate("Columnas..."), "¡30ordsig");
    menu.add_separator();
    menu.add_item(command::horizontal_lines, translate("Rayado horizontal"), tick(look_.horizontal_lines));
    menu.add_item(command::vertical_lines, translate("Rayado vertical"), tick(look_.vertical_lines));
    menu.add_item(command::line_colour, translate("Color de rayado..."));
    menu.add_separator();
    menu.add_item(command::totals, translate("Calcular totales..."), "¡:2BAR3");
    menu.add_item(command::spreadsheet, translate("Excel"), "¡¡00011010BAR10");
    if (!order_.entries.empty())
        add_order_item(menu);
}

void Csheet::show_menu(const forms::Cmenu& menu, Point point)
{
    if (int chosen = menu.choose(window(), point))
        on_command(chosen);
}

void Csheet::show_sort_menu(Point point)
{
    forms::Cmenu menu;
    if (order_.entries.empty()) {
        menu.add_item(command::ascending, translate("Ordena ascendente"), "¡;0BAR3");
        menu.add_item(command::descending, translate("Ordena descendente"), "¡;1BAR3");
        menu.add_item(command::no_order, translate("Sin orden"));
    } else {
        add_order_item(menu);
    }
    menu.add_item(command::find, translate("Buscar..."));
    show_menu(menu, point);
}

void Csheet::click_corner(const SheetHit& hit)
{
    SheetRequest request{.code = Code::corner_clicked, .hit = hit};
    if (ask(request) != 0 || !window().is_alive())
        return;
    forms::Cmenu menu;
    add_view_items(menu);
    show_menu(menu, {1, 1});
}

void Csheet::on_command_message(const EventMessage& event)
{
    if (bars_.is_strip(event.other))
        return show_tab(bars_.chosen_tab());
    if (event.code() <= editor_notification::row_chosen)
        return event.other ? void(notify(event.id)) : on_command(event.id);
    entry_.tell(event.code());
}

void Csheet::on_command(int chosen)
{
    std::shared_ptr<SheetRowSource> source = source_;
    switch (chosen) {
    case command::font:
        return choose_font();
    case command::background:
        return choose_colour(look_.background);
    case command::line_colour:
        return choose_colour(look_.lines);
    case command::columns:
        return choose_visible_columns(*this);
    case command::horizontal_lines:
        look_.horizontal_lines = !look_.horizontal_lines;
        return invalidate();
    case command::vertical_lines:
        look_.vertical_lines = !look_.vertical_lines;
        return invalidate();
    case command::ascending:
        return sort_by(menu_column_, SheetDirection::ascending);
    case command::descending:
        return sort_by(menu_column_, SheetDirection::descending);
    case command::no_order:
        return sort_by(menu_column_, SheetDirection::none);
    case command::order_by:
        return choose_order();
    case command::find:
        return source ? source->find_text(menu_column_) : void();
    case command::totals:
        return source ? source->compute_statistics() : void();
    case command::spreadsheet:
        if (export_to_spreadsheet() < 0)
            forms::show_last_error(window());
        return;
    default:
        notify(chosen);
    }
}

void Csheet::sort_by(int position, SheetDirection direction, const SheetHit& hit)
{
    window::HandlerRunning running{window()};
    if (!entry_.finish_row() || !columns().has(position))
        return;
    sort_direction_ = direction;
    SheetRequest request = about_cell(Code::heading_clicked, -1, columns().all[position]);
    request.hit = hit;
    request.direction = direction;
    request.text = columns().all[position].sort_text;
    ask(request);
}

void Csheet::choose_order()
{
    if (!edit_sort_order(window(), order_))
        return;
    tell({.code = Code::read_rows, .order_changed = true});
    if (source_)
        source_->save_view_state();
    sort_direction_ = SheetDirection::none;
    columns().clear_sort_mark();
}

void Csheet::field_calculator(int row, int position)
{
    std::string entry;
    show_row(row);
    if (!columns().has(position) ||
        ask_for_formula(window(),
                        "Se asigna a la variable 'a' el contenido del campo,\n"
                        "a 'a1','a2',.. los campos de las columnas siguientes,\n"
                        "a 'a_1','a_2',... los campos de las columnas anteriores,\n"
                        "y a la variable 'i' el número de línea\n\n"
                        ".¿[Operador(+*-/^=)]  Expresión  [Número_de_líneas]?",
                        {"#PAC"}, entry) != 0 ||
        !columns().has(position))
        return;
    SheetCells cells{*this};
    Formula formula{entry};
    std::vector<ViewRow> rows = formula.rows_from(ViewRow{row}, cells);
    if (calculate(cells, Position{position}, formula, rows, sheet_calculator) != 0)
        forms::show_last_error(window());
    invalidate();
}

int Csheet::export_to_spreadsheet()
{
    SheetCells cells{*this};
    ExportTable table{cells};
    if (has_export_script())
        return run_export_script(table);
    if (!has_script_host())
        return export_grid_workbook(table);
    core::ProgressScope progress{translate("Conectando con Microsoft Excel")};
    std::optional<std::string> lines = plain_separated_text(table);
    return lines ? hand_to_spreadsheet_macro(*lines) : export_interrupted;
}

} // namespace grid
