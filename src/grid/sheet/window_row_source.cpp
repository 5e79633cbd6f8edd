#include "grid/sheet/window_row_source.hpp"

#include "core/translation/translation.hpp"
#include "grid/dialogs/prompts.hpp"
#include "grid/dialogs/sheet_forms.hpp"
#include "grid/rules/shortcuts.hpp"
#include "grid/sheet/sheet_cells.hpp"

namespace grid {

namespace {

using core::translate;

std::string entry_in(Window& editor, const SheetColumn& column)
{
    return column.kind == SheetColumn::Kind::check ? std::to_string(editor.send(message::get_value))
                                                   : editor.text();
}

SheetAlignment alignment_of(const forms::CellRequest& cell, const SheetColumn& column)
{
    using enum SheetAlignment;
    constexpr SheetAlignment answers[] = {left, centre, right};
    if (cell.alignment >= 0 && cell.alignment < std::ssize(answers))
        return answers[cell.alignment];
    if (column.kind == SheetColumn::Kind::number)
        return right;
    if (cell.value.type() == core::Cvar::Type::empty)
        return of_column;
    return cell.value.type() == core::Cvar::Type::text ? left : right;
}

} // namespace

WindowRowSource::WindowRowSource(Csheet& sheet, std::string_view columns_line)
    : sheet_(sheet)
    , columns_(std::make_shared<SheetColumnSet>(sheet, columns_line))
{
}

bool WindowRowSource::handle_request(SheetRequest& request)
{
    if (!answer(request))
        return false;
    if (request.result == 0)
        request.result = 1;
    return true;
}

bool WindowRowSource::answer(SheetRequest& request)
{
    using enum SheetRequest::Code;
    switch (request.code) {
    case bind:
        request.columns = columns_;
        return true;
    case tab_changed:
        sheet_.report_cell(request.tab, row_event::tab_changed);
        return true;
    case heading_clicked:
        return sort(request);
    case read_rows: {
        EventMessage event{.message = order_chosen_message, .wparam = sheet_.id};
        sheet_.tell_parent(event);
        return true;
    }
    case row_count: // the window may still give another
        request.row_count = state_.is_saved() ? sheet_.count() : 0;
        return false;
    case cell:
        if (!state_.is_saved())
            return false;
        fill_cell(request);
        return true;
    case SheetRequest::Code::begin_edit:
        this->begin_edit(request);
        return true;
    case SheetRequest::Code::end_edit:
        this->end_edit(request);
        return true;
    case delete_row:
        request.row_deleted = sheet_.report_cell(request.row, row_event::remove) == 0;
        return true;
    case insert_row:
        request.veto = sheet_.report_cell(request.row, row_event::insert) != 0;
        insert_pending_ = !request.veto;
        return true;
    case commit_row:
        request.row_added = std::exchange(insert_pending_, false);
        return true;
    case cancel_row:
        insert_pending_ = false;
        request.row_deleted = request.row >= 0 && sheet_.report_cell(request.row, row_event::remove) == 0;
        return true;
    default:
        return false;
    }
}

SheetColumn WindowRowSource::column_of(const SheetRequest& request) const
{
    int position = columns_->find_key(request.key);
    return position >= 0 ? columns_->all[position] : SheetColumn{request.key, request.control_id};
}

void WindowRowSource::fill_cell(SheetRequest& request)
{
    forms::CellRequest cell{.row = request.row,
                            .field = request.control_id,
                            .check = request.check,
                            .context = request.context,
                            .cell = request.cell};
    sheet_.notify(notification::cell_request, 0, &cell);
    SheetColumn column = column_of(request);
    if (column.kind == SheetColumn::Kind::check)
        request.check = cell.value.to_int();
    else
        request.text = cell.value.format();
    request.alignment = alignment_of(cell, column);
    if (cell.text_colour != 0)
        request.text_colour = cell.text_colour;
}

bool WindowRowSource::sort(const SheetRequest& request)
{
    constexpr std::string_view words[] = {"", "ASC", "DESC"};
    if (request.text.empty())
        return true;
    window::Cwait_cursor waiting;
    if (sheet_.report_cell(request.control_id, row_event::sort, words[static_cast<int>(request.direction)]) !=
        0)
        return false;
    columns_->set_sort_mark(request.key, request.direction);
    return true;
}

void WindowRowSource::begin_edit(const SheetRequest& request)
{
    SheetColumn column = column_of(request);
    core::Cvar value = SheetCells{sheet_}.cell(ViewRow{request.row}, SheetCells::column_of(column)).value;
    if (!request.editor)
        return;
    if (column.kind == SheetColumn::Kind::check)
        request.editor->send(message::set_value, value.to_int() != 0);
    else
        request.editor->set_text(value.format());
    entry_before_ = entry_in(*request.editor, column);
}

void WindowRowSource::end_edit(SheetRequest& request)
{
    std::optional<std::string> before = std::exchange(entry_before_, {});
    if (request.ended_by_scrolling || !request.editor)
        return;
    SheetColumn own = column_of(request);
    std::string entry = entry_in(*request.editor, own);
    if (entry == before) // a cell may hold more than it shows, such as further decimals
        return;
    SheetCells cells{sheet_};
    Column column = SheetCells::column_of(own);
    ViewRow row{request.row};
    request.result =
        cells.report(row, column, expand_shortcut(cells, row, column, entry, CountingOn::from_text_above));
    request.value_changed = true;
}

void WindowRowSource::save_view_state()
{
    state_ = sheet_.view_state();
}

void WindowRowSource::restore_view_state()
{
    if (state_.is_saved())
        sheet_.set_view_state(state_);
    else
        sheet_.rebind_columns();
}

void WindowRowSource::activate(int)
{
    restore_view_state();
    sheet_.refresh();
    sheet_.layout_columns();
}

void WindowRowSource::move(Move move)
{
    int last = sheet_.count() - 1;
    int row = move == Move::first  ? 0
              : move == Move::last ? last
                                   : current_row_ + (move == Move::next ? 1 : -1);
    current_row_ = std::min(std::max(row, 0), last);
}

core::Cvar WindowRowSource::cell_value(int control_id, int row)
{
    forms::CellRequest cell{.row = row, .field = control_id};
    sheet_.notify(notification::cell_request, 0, &cell);
    return std::move(cell.value);
}

void WindowRowSource::find_text(int position)
{
    if (!columns_->has(position))
        return;
    SheetCells cells{sheet_};
    if (std::optional<ViewRow> row =
            ask_and_find(sheet_.window(), cells, SheetCells::column_of(columns_->all[position]),
                         ViewRow{sheet_.get_selection()}, sheet_search))
        sheet_.select(row->value);
}

void WindowRowSource::compute_statistics()
{
    SheetCells cells{sheet_};
    std::vector<ViewRow> selection(sheet_.selected_rows()->begin(), sheet_.selected_rows()->end());
    core::ProgressScope progress{translate("Calculando estadisticas...")};
    auto totals = column_totals(cells, selection, Summands::numeric_texts, [](int done, int rows) {
        return done % 10 == 0 && core::progress_printf("%s %d%%", translate("Calculando ..."),
                                                       static_cast<int>(100.0 * done / rows)) != 0;
    });
    progress.end();
    if (!totals || !sheet_.window().is_alive())
        return;
    std::erase_if(*totals,
                  [](const Total& total) { return !total.is_numeric || is_negligible(total.all_rows); });
    open_statistics_form(sheet_.window(), *totals, std::ssize(selection));
}

} // namespace grid
