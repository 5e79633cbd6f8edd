#pragma once

#include "forms/requests.hpp"
#include "grid/header/header_list.hpp"
#include "grid/list/cell_selection.hpp"
#include "grid/list/grid_lines.hpp"
#include "grid/list/options.hpp"
#include "grid/list/row_editors.hpp"
#include "grid/protocol.hpp"
#include "grid/sort_order_host.hpp"

namespace forms {
class CvenL;
struct DrawItem;
struct TipRequest;
} // namespace forms

namespace grid {

class GridCells;
struct Filter;

// Type code VCAM: a header, a list, and below it a strip with an editor for each column of the current row.
// It owns no data: it asks its window for every cell (`CellRequest`) and reports every change (`CellReport`),
// always by source row and field. Its list interface takes view rows, and gives source rows. Which rows it
// shows is known to its lines, and what is being entered to its editors.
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
    bool chooses_by_letter() const override; // once it is sorted
    Cveni* find_by_id(int wanted) override;
    Cveni* find_by_hwnd(const Window* wanted) override;
    Cveni* find_first_focus(forms::FocusCandidates& candidates) override;
    bool focus_next(int after, forms::TabOrder order) override;
    int handle_event(EventMessage& event) override; // events.cpp
    int pass_to_window(EventMessage event);         // as an event of the grid itself
    const GridOptions& options() const { return options_; }

    // Its columns, by their index as they were defined (grid.cpp).
    CvenH* header() const; // null once it is closed
    const Headings& headings() const;
    const GridColumn& column(int index) const; // an empty one where there is none
    FieldId field_at(int index) const { return column(index).field; }
    int column_of_field(FieldId field) const; // -1
    void scroll_to_column(int number);        // from 1
    void reveal(Position position);

    // Its rows (rows.cpp).
    Cveni& owner() override;
    int select(int row, int mode = forms::select_mode::only) override;
    int get_selection() override;
    int count() override { return view().source_rows(); }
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
    const RowView& view() const { return lines_.rows; }
    ViewRow current_row() const { return lines_.current; }
    std::vector<ViewRow> selected_view_rows() const;               // in the order of their selection
    std::vector<std::pair<int, SourceRow>> cell_selection() const; // columns and rows, with option w
    void move_to(ViewRow row);                                     // selects it and tells the window
    int insert_row(ViewRow row);                                   // 0, or -1 when it is refused
    bool append_row();                                             // and makes it the current one
    int delete_rows();                                             // the selected ones; as `insert_row`
    int report_row(int event, ViewRow row) { return report_event(event, lines_.reported(row)); }

    // Its cells (cells.cpp). Those with a number answer what the window does, or -1 for a row that it does
    // not have.
    int request_cell(SourceRow row, const GridColumn& column, forms::CellRequest& request);
    int report_cell(SourceRow row, FieldId field, std::string_view text, const core::Cvar* value = nullptr);
    std::optional<core::Cvar> cell_value(Position position, ViewRow row);
    bool ask_for_cell(CellPlace place, forms::CellRequest& request);
    void show_cells_anew(); // in the list and the editors

    // Editing (editing.cpp).
    void set_editing(bool editing);
    bool is_editing() const { return editors_.are_on(); }
    void load_editors();
    int set_editor_shown(FieldId field, bool shown); // 1 without such a field
    bool editor_shown(FieldId field) const;
    void focus_column_editor(int index) const { editors_.focus(index); }
    void set_row_editor(int editor_id, Link link) override;

    // Order and filters (ordering.cpp). Fields and positions are signed as those of the header.
    SortOrder& sort_order() override { return sort_order_; }
    void sort_rows(int signed_field);
    void sort(const std::vector<int>& signed_positions);
    bool is_filtered() const { return lines_.filtered; }
    // Narrows the view by a column, from 1; column 0 removes all filters. Without a value and an operator the
    // user is asked. Answers 1 when interrupted.
    int quick_filter(int number, std::optional<std::string_view> value,
                     std::optional<std::string_view> operator_name);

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

    void show_lines(int row, int flags);
    void highlight(ViewRow row, int mode);
    int after_step(int result, bool tell);
    int ask_to_change(int event, int source_row);
    bool follow_announced_count();
    int report_event(int event, int source_row);
    void report_current();
    void activate_row(ViewRow row);
    void show_strip(); // editing.cpp

    // events.cpp
    int handle_header_event(EventMessage& event);
    int handle_header_command(EventMessage& event);
    int handle_list_event(EventMessage& event);
    int handle_list_command(EventMessage& event);
    int handle_list_key(EventMessage& event);
    void step_column(int step);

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

    // ordering.cpp
    int sort_by_heading(int signed_position);
    void sort_view(const std::vector<int>& signed_positions);
    void show_in_order(RowView rows);
    int choose_order(const std::vector<int>& signed_positions);
    std::string order_key() const;
    void filter(FilterRequest& request);
    void show_records_anew();
    void show_filtered(const GridCells& cells, const std::vector<ViewRow>& rows);
    void show_all_rows();
    void show_in_place();
    void filter_column(GridCells& cells, FilterRequest& request, std::span<const Filter> others);

    const GridOptions options_;
    WindowRef header_;
    forms::CvenL* list_ = nullptr;
    std::vector<GridColumn> columns_;
    RowEditors editors_{*this};
    SortOrder sort_order_;
    bool measured_ = false;

    GridLines lines_;
    bool can_reverse_ = false; // the view is in the order of the header's mark
    bool changing_rows_ = false;
    std::optional<Count> announced_;
    int current_column_ = 0;
    std::vector<int> selected_sources_; // for `selected_rows`
    CellSelection selected_cells_;

    CellPlace hot_;
    std::optional<Point> pressed_at_;
    bool refused_press_ = false;
    std::pair<int, int> drag_zone_; // a column from 1, and a limit
};

// The factory of the type code.
std::unique_ptr<Cveni> create_grid(Cvencon& parent, int id, std::string_view options,
                                   std::string_view caption);

} // namespace grid
