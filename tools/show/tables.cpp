#include "tables.hpp"

#include "core/error_record.hpp"
#include "core/text/splitting.hpp"
#include "core/text/tokens.hpp"
#include "grid/list/grid.hpp"
#include "grid/tree/tree.hpp"
#include "options.hpp"

namespace show {

using namespace core;

namespace {

// In the order of the view.
std::vector<int> source_rows(forms::Cveni& list)
{
    auto* grid = list.get_interface<grid::CvenVCAM>();
    const grid::RowView view =
        grid ? grid->view() : grid::RowView{list.get_interface<forms::ListInterface>()->count()};
    std::vector<int> rows;
    for (grid::ViewRow row; row.value < view.rows(); ++row)
        rows.push_back(view.source(row).value_or(grid::SourceRow{-1}).value);
    return rows;
}

// Every row of a tree is a top node, with its number as its id.
void show_rows(forms::Cveni& list, int count, int current)
{
    if (auto* tree = list.get_interface<grid::Carbol>()) {
        std::vector<forms::TreeNode> nodes;
        for (int row = 0; row < count; ++row)
            nodes.push_back({row});
        tree->set_top_nodes(std::move(nodes));
    }
    list.get_interface<forms::ListInterface>()->set_count(count, current, 0);
}

template <typename Items, typename ToJson>
std::string json_list(const Items& items, ToJson to_json)
{
    std::string text;
    for (const auto& item : items)
        text += (text.empty() ? "" : ",") + to_json(item);
    return "[" + text + "]";
}

} // namespace

int Tables::fill(forms::Cven& form, int list, std::string_view text)
{
    if (!form.get_child_interface<forms::ListInterface>(list))
        return error_printf("--table: there is no list %d", list);
    Table& table = tables_[list] = {.rows = {}, .columns = form.get_header_column_count(list)};
    while (std::optional<std::string_view> line = str_token(text, '\n')) {
        std::vector<std::string>& cells = table.rows.emplace_back(1);
        for (char c : line->substr(0, line->size() - line->ends_with('\r'))) {
            if (c == '\t')
                cells.emplace_back();
            else
                cells.back() += c;
        }
    }
    form.find_by_id(list)->enable(true);
    show_rows(*form.find_by_id(list), std::ssize(table.rows), 0);
    return 0;
}

bool Tables::answer(const forms::EventMessage& event)
{
    auto found = tables_.find(event.id);
    auto* request = event.record<forms::CellRequest>();
    auto* report = event.record<forms::CellReport>();
    if (found == tables_.end() || (!request && !report))
        return false;
    Table& table = found->second;
    if (request) {
        const std::size_t row = request->row, column = request->field - event.id - 1;
        request->value =
            row < table.rows.size() && column < table.rows[row].size() ? table.rows[row][column] : "";
    } else if (report->field < 0) {
        const std::size_t rows_before = table.rows.size();
        table.apply(report->row, report->field);
        // Each tab of a sheet shows the same rows, and a tree does not count its own.
        forms::Cveni* list = forms::control_of(event.window.get());
        if (list && (list->type == 'X' ? report->field == forms::row_event::tab_changed
                                       : list->type == 'A' && table.rows.size() != rows_before))
            show_rows(*list, std::ssize(table.rows), -1);
        table.columns =
            list ? std::max(table.columns, list->get_header_column_count(list->id)) : table.columns;
    } else if (std::string* cell = table.cell(report->row, report->field - event.id - 1)) {
        *cell = report->text;
    }
    return true;
}

std::string* Tables::Table::cell(int row, int column)
{
    if (row < 0 || row >= std::ssize(rows) || column < 0)
        return nullptr;
    if (column >= std::ssize(rows[row]) && column < columns)
        rows[row].resize(column + 1);
    return column < std::ssize(rows[row]) ? &rows[row][column] : nullptr;
}

void Tables::Table::apply(int row, int event)
{
    const bool exists = row >= 0 && row < std::ssize(rows);
    if (event == grid::row_event::insert)
        rows.emplace(exists ? rows.begin() + row : rows.end(), columns);
    else if (event == grid::row_event::remove && exists)
        rows.erase(rows.begin() + row);
}

void Tables::print(forms::Cven& form) const
{
    for (const auto& [id, table] : tables_) {
        print_line(
            text_printf(R"({"view":%d,"rows":[%s]})", id, ints_to_text(source_rows(*form.find_by_id(id)))));
        print_line(text_printf(R"({"table":%d,"cells":%s})", id, json_list(table.rows, [](const auto& row) {
                                   return json_list(row, json_text);
                               })));
    }
}

} // namespace show
