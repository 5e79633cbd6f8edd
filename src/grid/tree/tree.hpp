#pragma once

#include "grid/sheet/sheet.hpp"

namespace grid {

// The codes of a `TreeRequest`.
namespace tree_request {
constexpr int has_children = -1; // the result
constexpr int expand = -2;       // the children
constexpr int selected = -4;     // with option z also the children, and a result of 0 refuses
constexpr int collapsed = -6;
} // namespace tree_request

// In place of the field of a `CellReport`.
namespace tree_event {
constexpr int copy_files = -10; // the row is the node
constexpr int move_files = -11;
} // namespace tree_event

// Comes as a `cell_report` before the menu of a node opens: may files be copied or moved there?
struct FilesQuestion {
    int field = 0;
    bool offers_files = false;
};

// A sheet whose rows are the visible nodes of a tree. It keeps only those; its window gives the children of a
// node, and its cell in the first column, "caption,image", for which it is asked by the id of the node.
class Carbol : public Csheet {
public:
    Carbol(Cvencon& parent, int id, std::string_view options, std::string_view caption);

    void set_top_nodes(std::vector<forms::TreeNode> nodes);
    const std::vector<forms::TreeNode>& nodes() const { return nodes_; } // by row

    int row_for_window(int row, int field) const override;
    core::Cvar shown_value(core::Cvar value, int field) const override;
    int report_entry(int row, int field, std::string_view text) override;

    // A negative row is the current one.
    enum class Children { keep, refresh };
    void select_node(int row, Children children);
    void toggle(int row);

private:
    static constexpr int indent = 16;
    static bool is_node_column(const SheetColumn& column) { return column.key == 0; }

    int handle_message(EventMessage& event) override;
    int ask_row_count() override { return std::ssize(nodes_); }
    bool fills_width() const override { return fills_width_ && columns().all.size() == 1; }
    void on_key_down(EventMessage& event) override;
    void on_left_down(const SheetHit& hit) override;
    void on_left_up(const SheetHit& hit) override;
    void on_double_click(const SheetHit& hit) override;
    void fill_cell_menu(forms::Cmenu& menu, const SheetHit& hit) override;
    void on_command(int command) override;

    bool is_node_field(int field) const { return field == id + 1; }
    bool has_node(int row) const { return row >= 0 && row < std::ssize(nodes_); }
    std::optional<forms::TreeRequest> ask_about(int row, int code); // nothing when the node has left its row
    bool has_children(int row);
    void highlight(int row);
    void select_later(int delay); // the current row
    void select_waiting();
    void replace_descendants(int row, std::span<const forms::TreeNode> children);
    std::optional<Rect> expander_of(const SheetHit& hit) const;

    // painting.cpp
    Rect cell_area(int row, const SheetColumn& column) const override;
    void paint_cell(Cdibdc& context, int row, const SheetColumn& column) override;
    void paint_lines(Cdibdc& context, int row, Rect cell) const;
    static int branch_x(Rect cell, int level); // of the line that joins the nodes of a level

    std::vector<forms::TreeNode> nodes_;
    std::optional<int> menu_node_;
    bool fills_width_ = false;
    bool refreshes_on_select_ = false;
    bool awaits_selection_ = false;
};

forms::ControlType tree_type();

} // namespace grid
