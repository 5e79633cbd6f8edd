/*
 * Exports the grid as a workbook, through a report script, or as lines of text for a spreadsheet
 * macro or the clipboard. export_grid asks the window first and checks the permission next, and
 * only then builds the table of rows and columns that the routes share. The route depends on the
 * program, on Shift and on which scripts are available. An answer of 0 means done, also when the
 * window did the export itself.
 */
#include "grid/list/commands.hpp"

#include "core/dates/date_pattern.hpp"
#include "core/error_record.hpp"
#include "core/files/file_types.hpp"
#include "core/progress.hpp"
#include "core/settings/state.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/collation.hpp"
#include "core/translation/translation.hpp"
#include "forms/dialogs.hpp"
#include "forms/utilities.hpp"
#include "grid/controls.hpp"
#include "grid/exports/macro.hpp"
#include "grid/exports/report_script.hpp"
#include "grid/exports/texts.hpp"
#include "grid/exports/workbook.hpp"
#include "grid/list/grid_cells.hpp"

namespace grid {

namespace {

using core::translate;

// This right and the action below are both checked and shown in the refusal, as VCAMEXPORTA.A, so
// that the user can name them to the administrator.
constexpr std::string_view export_right = "VCAMEXPORTA";
constexpr char export_action = 'A';

// The one program whose usual export is the workbook. For all, Shift chooses the other route.
bool prefers_workbooks()
{
    return core::same_in_any_case(core::library_environment().program_name, "kestrimo");
}

int refuse_export()
{
    return core::error_printf("%s\n\n(%s:%s.%c)",
                              translate("No tiene permisos para realizar esta acción\n"
                                        "Póngase en contacto con el administrador de la base de datos."),
                              translate("Acción"), export_right, export_action);
}

// Of columns that scroll, scripts get the right edges in place of the widths.
void give_right_edges(ExportTable& table)
{
    // A running sum: widths of 50, 30 and 20 become 50, 80 and 100. It changes the table in place,
    // so it must run once only.
    for (int edge = 0; Column & column : table.columns)
        column.width = edge += column.width;
}

int export_lines(Window& owner, const ExportTable& table, Captions captions)
{
    bool has_spreadsheets = core::excel_installed();
    core::ProgressScope progress{translate("Conectando con Microsoft Excel")};
    // The macro gets bars between the cells; the clipboard gets tabs, which a spreadsheet splits
    // into cells when they are pasted.
    std::optional<std::string> lines = separated_text(table, has_spreadsheets ? '|' : '\t', captions);
    // Ended before the message or the macro, so that the progress display does not stay up during
    // either. No lines at all means that the user interrupted.
    progress.end();
    if (!lines)
        return export_interrupted;
    if (has_spreadsheets) {
        // Only the first letter changes: "ID|Name" becomes "iD|Name".
        if (lines->starts_with("ID")) // would be taken for a file of another format
            lines->front() = 'i';
        return hand_to_spreadsheet_macro(*lines, table.has_groups ? 2 : 1);
    }
    forms::clipboard_put({.text = std::move(*lines)});
    forms::show_information(owner, translate("Aviso"),
                            translate("Se han copiado los datos al portapapeles\n"
                                      "Abra Excel o un documento nuevo y pege los datos\n(CONTROL+V)"));
    return 0;
}

} // namespace

int export_grid(CvenVCAM& grid)
{
    window::HandlerRunning running{grid.window()};
    // The answer is kept, as it can also limit the export to the selection further down.
    int answer = grid.notify(notification::may_export);
    if (answer == export_answer::done_by_window)
        return 0;
    if (!is_permitted(export_right, export_action))
        return refuse_export();
    core::state_set_int("VCAM", "excel", -1);
    grid.content->send_to_child(grid_part::export_button, message::set_hint, 0, 0,
                                translate("Exportación de la lista"));
    grid.content->send_to_child(grid_part::export_button, message::set_image, 0, 0, std::string{export_icon});

    const GridOptions& options = grid.options();
    GridCells cells{grid};
    ExportTable table{cells};
    table.has_groups = options.groups_id != 0;
    // Otherwise the table keeps the rows it was built with. The selected ones come in the order in
    // which they were selected.
    if (answer == export_answer::only_the_selection)
        table.rows = grid.selected_view_rows();
    bool has_other_route = has_export_script() || has_script_host();
    // Shift reverses the preference: the program that prefers workbooks gets one without Shift,
    // the others with it. Where there is no script of either kind, the workbook is used
    // regardless.
    if (prefers_workbooks() != forms::shift_held() || !has_other_route)
        return export_grid_workbook(table);

    // Lives until the function returns, so the dates of both remaining routes follow it while the
    // workbook's do not.
    core::DatePatternScope dates{core::excel_installed() ? "aaaa/mm/dd" : ""};
    if (has_export_script()) {
        if (grid.headings().scrolls && !prefers_workbooks())
            give_right_edges(table);
        return run_export_script(table, core::excel_installed() ? '|' : '\t',
                                 [&] { grid.notify(notification::script_starts); });
    }
    // With a cell cursor the first column holds the headings of the rows, not data. It is in the
    // table only while it is shown; erasing without that test would drop a data column.
    if (options.cell_cursor && grid.headings()[Position{0}].is_shown())
        table.columns.erase(table.columns.begin());
    return export_lines(grid.window(), table, options.cell_cursor ? Captions::without : Captions::with);
}

} // namespace grid
