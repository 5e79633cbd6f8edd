#pragma once

#include "forms/requests.hpp"
#include "grid/header/header_list.hpp"
#include "grid/list/columns.hpp"
#include "grid/list/options.hpp"
#include "grid/protocol.hpp"
#include "grid/row_view.hpp"
#include "grid/sort_order_host.hpp"

namespace forms {
class CvenL;
class CvenT;
struct DrawItem;
struct TipRequest;
} // namespace forms

namespace grid {

class GridCells;
struct Filter;

// A cell as the user points at it: a column as it was defined, from 0, and a row.
struct CellPlace {
    int column = -1;
    ViewRow row{-1};

    bool operator==(const CellPlace&) const = default;
};

// Type code VCAM: a header, a list, and below it a strip with an editor for each column of the current row.
// It owns no data: it asks its window for every cell (`CellRequest`) and reports every change (`CellReport`),
// always by source row and field. Its list interface takes view rows, and gives source rows.
class CvenVCAM : public forms::Cvencom,
                 public forms::ListInterface,
                 public forms::RowEditorHost,
                 public SortOrderHost {
public:
    CvenVCAM(Cvencon& parent, int id, std::string_view options);

    // As a control (grid.cpp). Its layout lines: the columns (columns.hpp), "@" and the columns that the
    // window can sort by, "&" and their first order.
    void apply_layout(std::string_view text, int unit) override;
    void measure() override;
    void enable(bool enabled) override { set_editing(enabled); }
    Cveni* find_by_id(int wanted) override;
    Cveni* find_by_hwnd(const Window* wanted) override;
    Cveni* find_first_focus(forms::FocusCandidates& candidates) override;
    bool focus_next(int after) override;
    int handle_event(EventMessage& event) override; // events.cpp

    // Its columns, by their index as they were defined (grid.cpp).
    CvenH* header() const; // null once it is closed
    const Headings& headings() const;
    const GridColumn& column(int index) const; // an empty one where there is none
    FieldId field_at(int index) const { return column(index).field; }
    int column_of_field(FieldId field) const; // -1
    void scroll_to_column(int number);        // from 1

    // Its rows (rows.cpp).
    Cveni& owner() override;
    int select(int row, int mode = forms::select_mode::only) override;
    int get_selection() override;
    int count() override { return view_.source_rows(); }
    int set_count(int count, int row, int flags) override;
    void set_current_column(int index) override;
    int current_column() override { return current_column_; }
    int select_previous(bool tell = false) override;
    int select_next(bool tell = false) override;
    int refresh_item(int row, bool reselect = false) override;
    void show_selection() override;
    void set_companion(int companion, int offset) override;
    bool alternate_font() override;
    void set_alternate_font(bool on) override;
    std::vector<int>* selected_rows() override;
    void use_selection_list(std::vector<int>* rows) override;
    void set_drag_zone(int column, int limit) override;
    void reinsert_row(int row) override;
    const RowView& view() const { return view_; }
    ViewRow current_row() const { return current_row_; }
    std::vector<ViewRow> selected_view_rows() const;               // in the order of their selection
    std::vector<std::pair<int, SourceRow>> cell_selection() const; // columns and rows, with option w
    void move_to(ViewRow row);                                     // selects it and tells the window
    int insert_row(ViewRow row);                                   // 0, or -1 when it is refused
    int delete_rows();                                             // the selected ones; the same

    // Its cells (cells.cpp). Both answer what the window does, or -1 for a row that it does not have.
    int request_cell(SourceRow row, const GridColumn& column, forms::CellRequest& request);
    int report_cell(SourceRow row, FieldId field, std::string_view text, const core::Cvar* value = nullptr);
    std::optional<core::Cvar> cell_value(Position position, ViewRow row);

    // Editing (editors.cpp).
    void set_editing(bool editing);
    bool is_editing() const { return editing_; }
    int set_editor_shown(FieldId field, bool shown); // 1 without such a field
    bool editor_shown(FieldId field) const;
    void focus_column_editor(int index);
    void set_row_editor(int editor_id, Link link) override;

    // Order and filters (ordering.cpp). Fields and positions are signed as those of the header.
    SortOrder& sort_order() override { return sort_order_; }
    void sort_rows(int signed_field);
    void sort(const std::vector<int>& signed_positions);
    bool is_filtered() const { return filtered_; }
    // Narrows the view by a column, from 1; column 0 removes all filters. Without a value and an operator the
    // user is asked. Answers 1 when interrupted.
    int quick_filter(int number, std::optional<std::string_view> value,
                     std::optional<std::string_view> operator_name);

    // The commands of its menu and keys (commands.cpp, export.cpp).
    void find_text(Position position);
    void start_incremental_search();
    void replace_in_column(Position position);
    void show_totals(Position position);
    void field_calculator(Position position);
    [[nodiscard]] int export_grid(); // 0, 1 when interrupted, or an error

protected:
    int handle_message(EventMessage& event) override;
    std::vector<forms::Interface*> lent_interfaces() override;

private:
    friend std::unique_ptr<Cveni> create_grid(Cvencon&, int, std::string_view, std::string_view);

    // What the window gave to `set_count` while it was inserting or deleting.
    struct Count {
        int count, row, flags;
    };

    bool find_parts();
    void build_columns(std::string_view text);
    const GridColumn& column_at(Position position) const { return column(index_at(position)); }
    int index_at(Position position) const
    {
        return headings().has(position) ? headings().index_at(position) : -1;
    }
    void follow_headings();
    void scroll_to(int offset);
    void reveal(Position position);

    bool has_appending_line() const { return !options_.no_appending_line && !filtered_; }
    int lines() const { return view_.rows() + has_appending_line(); }
    void show_lines(int row, int flags);
    int after_step(int result, bool tell);
    int ask_to_change(int event, int source_row);
    bool follow_announced_count();

    int reported_row(ViewRow row) const;
    int report_event(int event, int source_row);
    int report_row(int event, ViewRow row) { return report_event(event, reported_row(row)); }
    bool ask_for_cell(CellPlace place, forms::CellRequest& request);
    void activate_row(ViewRow row);

    // events.cpp
    int pass_to_window(EventMessage event);
    int handle_header_event(EventMessage& event);
    int handle_header_command(EventMessage& event);
    int handle_list_event(EventMessage& event);
    int handle_list_command(EventMessage& event);
    int handle_list_key(EventMessage& event);
    void step_column(int step);
    void first_letter_search(int key); // commands.cpp

    // pointer.cpp
    CellPlace place_at(Point point) const;
    int handle_pointer_move(EventMessage& event);
    int handle_button(EventMessage& event);
    void track_left_button(const EventMessage& event, CellPlace place);
    bool is_over_link(CellPlace place, int x);
    void set_hot(CellPlace place);
    void select_cell(CellPlace place);
    void fill_tip(forms::TipRequest& tip);

    // painting.cpp
    void paint_row(const forms::DrawItem& item);
    void paint_cell(Cdibdc& context, CellPlace place, Rect area, bool selected);
    const drawing::Cdibfon& row_font() const;
    int column_content_width(Position position);
    void invalidate_row(ViewRow row);

    // editors.cpp, entries.cpp
    void show_strip();
    void load_editors();
    void load_editor(int index);
    void place_editors();
    int handle_editor_event(int index, EventMessage& event);
    int handle_editor_key(int index, EventMessage& event);
    int commit_entry(int index, const EventMessage& event);
    void step_editor(Position from, int step);
    bool focus_editor_from(Position position, int step);

    // ordering.cpp
    int sort_by_heading(int signed_position);
    void sort_view(const std::vector<int>& signed_positions);
    void show_new_order();
    int choose_order(const std::vector<int>& signed_positions);
    std::string order_key() const;
    void filter(FilterRequest& request);
    void show_filtered(const GridCells& cells, const std::vector<ViewRow>& rows);
    void show_all_rows();
    void filter_column(GridCells& cells, FilterRequest& request, std::span<const Filter> others);

    GridOptions options_;
    WindowRef header_;
    forms::CvenL* list_ = nullptr;
    forms::CvenT* strip_ = nullptr;
    std::vector<GridColumn> columns_;
    SortOrder sort_order_;
    bool measured_ = false;

    RowView view_;
    bool filtered_ = false;
    bool can_reverse_ = false; // the view is in the order of the header's mark
    bool changing_rows_ = false;
    std::optional<Count> announced_;
    ViewRow current_row_{-1};
    int current_column_ = 0;
    std::vector<int> selected_sources_; // for `selected_rows`
    std::vector<CellPlace> selected_cells_;

    CellPlace hot_;
    std::optional<Point> pressed_at_;
    std::pair<int, int> drag_zone_; // a column from 1, and a limit

    bool editing_ = false;
    int edited_column_ = -1; // whose editor has the focus
};

// The factory of the type code.
std::unique_ptr<Cveni> create_grid(Cvencon& parent, int id, std::string_view options,
                                   std::string_view caption);

} // namespace grid
