#include "grid/sheet/sheet_cells.hpp"

#include "core/translation/translation.hpp"
#include "grid/dialogs/prompts.hpp"
#include "grid/dialogs/sheet_forms.hpp"
#include "grid/dialogs/sort_order_form.hpp"
#include "grid/exports/macro.hpp"
#include "grid/exports/report_script.hpp"
#include "grid/exports/texts.hpp"

#include <algorithm>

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

Column Csheet::SheetCells::column_of(const SheetColumn& column)
{
    return {FieldId{column.control_id}, column.caption, column.width};
}

SheetColumn Csheet::SheetCells::own_column(const Column& column) const
{
    return {.key = column.field.value - sheet_.id - 1, .control_id = column.field.value};
}

std::vector<Column> Csheet::SheetCells::columns() const
{
    std::vector<Column> columns;
    for (const SheetColumn& column : sheet_.columns_.all)
        columns.push_back(column_of(column));
    return columns;
}

std::optional<Cell> Csheet::SheetCells::value(ViewRow row, const Column& column, Purpose)
{
    forms::CellRequest request;
    sheet_.ask_cell(row.value, own_column(column), request);
    return Cell{std::move(request.value)};
}

int Csheet::SheetCells::report(ViewRow row, const Column& column, std::string_view text)
{
    if (!has(row))
        return 0;
    return sheet_.report_cell(sheet_.row_for_window(row.value, own_column(column)), column.field.value, text);
}

void Csheet::set_popup_menu(forms::Cmenu* menu, int owner_value)
{
    window_menu_ = menu;
    menu_owner_ = owner_value;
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
    SheetRequest request{.code = SheetRequest::Code::corner_clicked, .hit = hit};
    if (ask(request) != 0 || !window().is_alive())
        return;
    forms::Cmenu menu;
    add_view_items(menu);
    show_menu(menu, {1, 1});
}

void Csheet::on_command(int chosen)
{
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
    case command::descending:
    case command::no_order:
        sort_direction_ = (chosen - command::ascending + 1) % 3;
        return sort_by({SheetHit::Kind::heading, menu_column_});
    case command::order_by:
        return choose_order();
    case command::find:
        return find_text(menu_column_);
    case command::totals:
        return compute_statistics();
    case command::spreadsheet:
        if (export_to_spreadsheet() < 0)
            forms::show_last_error(window());
        return;
    default:
        notify(chosen);
    }
}

void Csheet::sort_by(const SheetHit& hit)
{
    constexpr std::string_view directions[] = {"", "ASC", "DESC"};
    if (!columns_.has(hit.column) || columns_.all[hit.column].caption.empty())
        return;
    SheetColumn column = columns_.all[hit.column];
    window::Cwait_cursor waiting;
    if (report_cell(column.control_id, sheet_event::sort, directions[sort_direction_]) == 0) {
        sorted_key_ = sort_direction_ != 0 ? column.key : -1;
        sorted_ascending_ = sort_direction_ == 1;
        return invalidate();
    }
    SheetRequest request{.code = SheetRequest::Code::heading_clicked,
                         .hit = hit,
                         .column = hit.column,
                         .key = column.key,
                         .direction = sort_direction_,
                         .text = column.caption};
    ask(request);
}

void Csheet::choose_order()
{
    if (!edit_sort_order(window(), order_))
        return;
    EventMessage read_rows{.message = order_chosen_message, .wparam = id};
    tell_parent(read_rows);
    sort_direction_ = 0;
    sorted_key_ = -1;
    invalidate();
}

void Csheet::find_text(int position)
{
    if (!columns_.has(position))
        return;
    SheetCells cells{*this};
    Column column = SheetCells::column_of(columns_.all[position]);
    if (std::optional<ViewRow> row =
            ask_and_find(window(), cells, column, ViewRow{current_row_}, sheet_search))
        select(row->value);
}

void Csheet::compute_statistics()
{
    SheetCells cells{*this};
    std::vector<ViewRow> selection(selection_.begin(), selection_.end());
    core::ProgressScope progress{translate("Calculando estadisticas...")};
    auto totals = column_totals(cells, selection, Summands::numeric_texts, [](int done, int rows) {
        return done % 10 == 0 && core::progress_printf("%s %d%%", translate("Calculando ..."),
                                                       static_cast<int>(100.0 * done / rows)) != 0;
    });
    progress.end();
    if (!totals || !window().is_alive())
        return;
    std::erase_if(*totals, [&](const Total& total) {
        return !total.is_numeric || is_negligible(total.all_rows) || !columns_.has(total.position.value) ||
               !columns_.all[total.position.value].visible;
    });
    open_statistics_form(window(), *totals, std::ssize(selection));
}

int Csheet::export_to_spreadsheet()
{
    SheetCells cells{*this};
    ExportTable table{cells};
    if (has_export_script())
        return run_export_script(table);
    core::ProgressScope progress{translate("Conectando con Microsoft Excel")};
    std::optional<std::string> lines = plain_separated_text(table);
    return lines ? hand_to_spreadsheet_macro(*lines) : export_interrupted;
}

} // namespace grid
