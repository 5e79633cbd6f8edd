#include "grid/tree/tree.hpp"

#include "core/translation/translation.hpp"
#include "grid/tree/node_text.hpp"

#include <algorithm>

namespace grid {

namespace {

using forms::TreeNode;
using forms::TreeRequest;

// Selecting may be slow, so it waits until the user has stopped moving.
constexpr int selection_timer = 0;
constexpr int delay_after_key = 400;
constexpr int delay_after_click = 100;

constexpr int copy_files_command = 40040;
constexpr int move_files_command = 40041;

constexpr forms::OptionLetter letters[] = {
    {'l', 1, 1, 0, 3, "interface font"},
    {'v', 1, 1, 0, 1, "vertical lines"},
    {'h', 1, 1, 0, 1, "horizontal lines"},
    {'L', 1, 1, 0, 1, "raised headings"},
    {'i', 0, 0, 0, 1, "column of row numbers"},
    {'t', 0, 0, 0, 1, "headings"},
    {'a', 0, 0, 0, 1, "a single column is as wide as the tree"},
    {'s', 0, 0, 0, 1, "the selected row follows the current one"},
    {'d', 0, 0, 0, 1, "rows are dragged without Alt"},
    {'b', 0, 0, 0, 1, "Delete works although nothing can be edited"},
    {'z', 0, 0, 0, 1, "selecting an open node reads its children again"},
};

} // namespace

Carbol::Carbol(Cvencon& parent, int id, std::string_view options, std::string_view)
    : Csheet(parent, id, 'A', forms::OptionReader{letters, options})
{
    const forms::OptionReader option{letters, options};
    fills_width_ = option('a');
    refreshes_on_select_ = option('z');
}

void Carbol::set_top_nodes(std::vector<TreeNode> nodes)
{
    awaits_selection_ = false;
    nodes_ = std::move(nodes);
    go_to_top();
    recount();
}

int Carbol::row_for_window(int row, int field) const
{
    return is_node_field(field) && has_node(row) ? nodes_[row].id : row;
}

core::Cvar Carbol::shown_value(core::Cvar value, int field) const
{
    return is_node_field(field) ? core::Cvar{NodeText{value.format()}.caption} : value;
}

int Carbol::report_entry(int row, int field, std::string_view text)
{
    std::shared_ptr<SheetRowSource> source = row_source();
    if (!is_node_field(field) || !has_node(row) || !source)
        return Csheet::report_entry(row, field, text);
    int node = nodes_[row].id;
    NodeText before{source->shown_source().cell_value(field, node).format()};
    return report_cell(node, field, before.with_caption(text));
}

std::optional<TreeRequest> Carbol::ask_about(int row, int code)
{
    if (!has_node(row))
        return {};
    TreeNode node = nodes_[row];
    TreeRequest request{node.id, code, code == tree_request::collapsed ? 0 : node.level};
    notify(notification::tree_request, 0, &request);
    if (!window().is_alive() || !has_node(row) || nodes_[row].id != node.id)
        return {};
    return request;
}

bool Carbol::has_children(int row)
{
    std::optional<TreeRequest> answer = ask_about(row, tree_request::has_children);
    return answer && answer->result != 0;
}

void Carbol::highlight(int row)
{
    if (!has_node(row))
        return;
    for (TreeNode& node : nodes_)
        node.highlighted = &node == &nodes_[row];
    invalidate();
}

void Carbol::replace_descendants(int row, std::span<const TreeNode> children)
{
    auto first = nodes_.begin() + row + 1;
    auto end = std::find_if(first, nodes_.end(),
                            [&](const TreeNode& node) { return node.level <= nodes_[row].level; });
    nodes_.insert(nodes_.erase(first, end), children.begin(), children.end());
    recount();
}

void Carbol::select_node(int row, Children children)
{
    window::HandlerRunning running{window()};
    row = row < 0 ? current_row() : row;
    highlight(row);
    std::optional<TreeRequest> answer = ask_about(row, tree_request::selected);
    if (!answer)
        return;
    if (refreshes_on_select_ && children == Children::refresh && nodes_[row].expanded)
        replace_descendants(row, answer->children);
    else if (refreshes_on_select_ && answer->result == 0)
        return clear_selection();
    select(row);
}

void Carbol::toggle(int row)
{
    window::HandlerRunning running{window()};
    row = row < 0 ? current_row() : row;
    if (!has_children(row))
        return;
    if (nodes_[row].expanded) {
        nodes_[row].expanded = false;
        replace_descendants(row, {});
        if (!ask_about(row, tree_request::collapsed))
            return;
        select_node(row, Children::keep);
    } else if (std::optional<TreeRequest> answer = ask_about(row, tree_request::expand)) {
        nodes_[row].expanded = true;
        replace_descendants(row, answer->children);
        highlight(row);
    } else {
        return;
    }
    select(row);
}

int Carbol::handle_message(EventMessage& event)
{
    const bool is_timer = event.message == message::timer && event.wparam == selection_timer;
    const int answer = is_timer ? handled : Csheet::handle_message(event);
    // What is typed elsewhere next belongs to the node.
    if (is_timer || (event.message == message::kill_focus && !window().holds(event.other.get())))
        select_waiting();
    return answer;
}

void Carbol::select_later(int delay)
{
    awaits_selection_ = true;
    window().set_timer(selection_timer, delay);
}

void Carbol::select_waiting()
{
    window().kill_timer(selection_timer);
    // Who is already typing into the node would lose the entry with its row.
    if (std::exchange(awaits_selection_, false))
        select_node(current_row(), has_open_entry() ? Children::keep : Children::refresh);
}

void Carbol::on_key_down(EventMessage& event)
{
    constexpr int moving_keys[] = {key::page_up, key::page_down, key::end, key::home, key::up, key::down};
    bool moves = std::ranges::count(moving_keys, event.wparam) > 0;
    Csheet::on_key_down(event);
    if (!moves || !has_node(current_row()))
        return;
    highlight(current_row());
    select_later(delay_after_key);
}

// Nothing unless the hit is in the row of a node, and the nodes are in view.
std::optional<Rect> Carbol::expander_of(const SheetHit& hit) const
{
    int row = first_row() + hit.row, position = columns().find_key(0);
    if (!hit.is_in_cell() || !has_node(row) || position < view().first_column() ||
        !columns().all[position].visible)
        return {};
    Rect cell = cell_area(row, columns().all[position]);
    int x = branch_x(cell, nodes_[row].level);
    return Rect{x - indent / 2, cell.top, x + indent / 2, cell.bottom};
}

void Carbol::on_left_down(const SheetHit& hit)
{
    if (!hit.is_in_row())
        return Csheet::on_left_down(hit);
    if (int row = first_row() + hit.row; take_focus() && has_node(row)) {
        note_press(hit);
        highlight(row);
        set_current_row(row);
    }
}

void Carbol::on_left_up(const SheetHit& hit)
{
    // The sheet holds the mouse while a heading or its border is dragged.
    std::optional<Rect> expander = expander_of(hit);
    if (!expander || hit.point.x < expander->left || this_desktop().capture() == &window())
        Csheet::on_left_up(hit);
    else if (hit.point.x <= expander->right)
        toggle(first_row() + hit.row);
    else
        select_later(delay_after_click);
}

void Carbol::on_double_click(const SheetHit& hit)
{
    std::optional<Rect> expander = expander_of(hit);
    if (!expander || hit.point.x < expander->right || !is_node_column(columns().all[hit.column]))
        return Csheet::on_double_click(hit);
    if (was_refused())
        return on_left_down(hit);
    if (!take_focus())
        return;
    toggle(first_row() + hit.row);
    report_cell(current_row(), row_event::activated);
}

void Carbol::fill_cell_menu(forms::Cmenu& menu, const SheetHit& hit)
{
    int row = first_row() + hit.row;
    menu_node_.reset();
    if (has_node(row) && columns().has(hit.column)) {
        menu_node_ = nodes_[row].id;
        FilesQuestion question{columns().all[hit.column].control_id};
        notify(notification::cell_report, 0, &question);
        if (question.offers_files) {
            menu.add_item(copy_files_command, core::translate("Copia archivos"), "¡30BAR1");
            menu.add_item(move_files_command, core::translate("Mueve archivos"), "¡20BAR1");
        }
    }
    add_view_items(menu);
}

void Carbol::on_command(int command)
{
    if (command != copy_files_command && command != move_files_command)
        Csheet::on_command(command);
    else if (menu_node_)
        report_cell(*menu_node_,
                    command == copy_files_command ? tree_event::copy_files : tree_event::move_files);
}

forms::ControlType tree_type()
{
    return {forms::make_control<Carbol>, "a sheet whose first column is a tree", letters};
}

} // namespace grid
