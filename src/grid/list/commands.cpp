#include "grid/list/commands.hpp"

#include "core/progress.hpp"
#include "core/translation/translation.hpp"
#include "forms/dialogs.hpp"
#include "grid/dialogs/incremental_search.hpp"
#include "grid/dialogs/prompts.hpp"
#include "grid/dialogs/totals_form.hpp"
#include "grid/list/grid_cells.hpp"
#include "grid/rules/calculator.hpp"
#include "grid/rules/replacing.hpp"

#include <algorithm>

namespace grid {

namespace {

using core::translate;

void warn(Window& owner, std::string_view text)
{
    forms::show_warning(owner, translate("Aviso"), translate(text));
}

bool warns_of_read_only(CvenVCAM& grid, Position position)
{
    const bool is_read_only = grid.column(grid.headings().index_at(position)).read_only;
    if (is_read_only)
        warn(grid.window(), "La columna es de sólo lectura.\nNo se puede ejecutar la operación.");
    return is_read_only;
}

bool confirms(Window& owner, const Replacement& replacement, int rows, int matching)
{
    std::string question = core::text_printf(
        "%s (%d)\n\n%s  ->  %s\n\n%s",
        translate(
            "Se va a cambiar la cadena origen por la cadena destino,\npara todas las líneas de la lista"),
        rows, replacement.origin, *replacement.destination, translate("¿Desea continuar con la operación?"));
    if (replacement.is_pattern)
        question += "\n\n" +
                    core::translate_printf("NOTA: El origen es un patrón. SE SUSTITUIRÁN %d TEXTOS COMPLETOS",
                                           matching);
    else if (replacement.whole_cells)
        question += "\n\n" +
                    translate("NOTA: Se han detectado números en la columna. SE UTILIZARÁ EL CAMPO COMPLETO");
    return forms::ask_question(owner, translate("Confirmación"), question) == 0;
}

std::optional<Replacement> ask_for_replacement(Window& owner, Cells& cells, const Column& column)
{
    std::string entry;
    std::string question =
        core::text_printf("%s %s:\n%s", translate("Sustituir en el campo"), column.caption,
                          translate("Texto_origen Texto_destino\n(entre comillas si hay espacios)"));
    if (forms::ask_text(owner, translate("Reemplaza"), question, entry) != 0 || entry.empty())
        return {};
    Replacement replacement = Replacement::parse(entry);
    if (replacement.origin.empty() || !replacement.destination) {
        warn(owner, replacement.origin.empty() ? "Debe especificar una cadena origen"
                                               : "Debe especificar una cadena destino");
        return {};
    }
    replacement.whole_cells = holds_numbers(cells, column);
    const int matching = settle_pattern(replacement, cells, column);
    return confirms(owner, replacement, cells.rows(), matching) ? std::optional{replacement} : std::nullopt;
}

bool shows_totals_progress(int done, int rows)
{
    return done % 1000 == 0 && core::progress_printf("%s / %s", core::int_to_text_grouped(done),
                                                     core::int_to_text_grouped(rows)) != 0;
}

} // namespace

void find_by_first_letter(CvenVCAM& grid, int pressed)
{
    bool is_letter = (pressed >= 'A' && pressed <= 'Z') || (pressed >= '0' && pressed <= '9');
    int sorted = grid.header() ? grid.header()->sort_column() : 0;
    if (!is_letter || sorted == 0 || forms::control_held() || forms::alt_held())
        return;
    GridCells cells{grid};
    SortColumn column{cells.column(Position{std::abs(sorted) - 1}),
                      sorted < 0 ? Direction::descending : Direction::ascending};
    if (std::optional<ViewRow> row =
            find_first_letter(cells, column, static_cast<char>(pressed), grid.current_row()))
        grid.move_to(*row);
}

void find_text(CvenVCAM& grid, Position position)
{
    GridCells cells{grid};
    if (std::optional<ViewRow> row =
            ask_and_find(grid.window(), cells, cells.column(position), grid.current_row(), grid_search))
        grid.move_to(*row);
}

void start_incremental_search(CvenVCAM& grid)
{
    if (grid.header() && grid.header()->sort_column() > 0)
        search_incrementally(grid, Position{grid.header()->sort_column() - 1});
    else
        warn(grid.window(), "Para realizar una búsqueda incremental es necesario\nque una columna esté "
                            "ordenada ascendentemente");
}

void replace_in_column(CvenVCAM& grid, Position position)
{
    if (!grid.is_editing())
        return warn(grid.window(), "La lista no está en edición.\nNo se puede ejecutar la operación.");
    GridCells cells{grid};
    Column column = cells.column(position);
    if (column.caption.empty() || warns_of_read_only(grid, position))
        return;
    std::optional<Replacement> replacement = ask_for_replacement(grid.window(), cells, column);
    if (replacement && replace_in_column(cells, column, *replacement) != 0)
        forms::show_last_error(grid.window());
    grid.show_cells_anew();
}

void show_totals(CvenVCAM& grid, Position position)
{
    GridCells cells{grid};
    std::vector<ViewRow> selection = grid.selected_view_rows();
    core::ProgressScope progress{translate("Calculando"), translate("Calculando totales")};
    auto totals = column_totals(cells, selection, Summands::values, shows_totals_progress);
    progress.end();
    if (!totals || !cells.is_current())
        return;
    std::erase_if(*totals,
                  [&](const Total& total) { return !total.is_numeric && total.position != position; });
    open_totals_form(grid.window(), *totals, position, std::ssize(selection));
}

void field_calculator(CvenVCAM& grid, Position position)
{
    constexpr int from_current_row = 0, on_selection = 1;
    if (!grid.is_editing() || warns_of_read_only(grid, position))
        return;
    forms::commit_focused_edit(); // it may add the row to calculate
    GridCells cells{grid};
    std::vector<ViewRow> rows = grid.selected_view_rows();
    std::ranges::sort(rows);
    std::string entry;
    int button =
        ask_for_formula(grid.window(),
                        "Se asigna a la variable 'a' el contenido del campo,\n"
                        "a 'a1','a2',.. los campos de las columnas siguientes,\n"
                        "a 'a_1','a_2',... los campos de las columnas anteriores,\n"
                        "y a la variable 'i' el número de línea.\n\n"
                        "NOVEDAD: Puede aplicarse sobre la selección\n\n"
                        "¿[Operador +*-/^=]  Expresión  [Número_de_líneas]?",
                        {"#PAC", core::text_printf("%s (%d)", translate("Selección"), rows.size())}, entry);
    if (button != from_current_row && button != on_selection)
        return;
    Formula formula{entry};
    if (button == from_current_row)
        rows = formula.rows_from(grid.current_row(), cells);
    if (calculate(cells, position, formula, rows, grid_calculator) != 0)
        forms::show_last_error(grid.window());
    grid.show_cells_anew();
}

} // namespace grid
