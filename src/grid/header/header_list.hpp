#pragma once

#include "forms/layout/options.hpp"
#include "forms/menu.hpp"
#include "grid/framework.hpp"
#include "grid/header/filter_request.hpp"
#include "grid/header/stored_layout.hpp"

namespace grid {

namespace header_command {
constexpr int ascending = 25000;
constexpr int descending = 25001;
constexpr int no_order = 25002;
constexpr int choose_order = 25003;
constexpr int first_custom = 25010;
constexpr int default_layout = 25020;
constexpr int proportional_widths = 25022;
constexpr int manual_width = 25023;
constexpr int field_selector = 25025;
constexpr int record_card = 25026;
constexpr int restore_order = 25027;
constexpr int filter = 25030; // lparam: a position from 1, in place of that of the menu
constexpr int remove_filters = 25031;
constexpr int hide = 25050;
constexpr int first_show = 25051;
} // namespace header_command

// Which items of sorting the menu has; the numbers are those of option o.
enum class SortMode { none, by_window, always_sorted, by_dialog, by_list };

// Type code H: the headings above a list, with their widths, order, marks of sorting and filters, and menu.
// It holds no rows: whether a sort or a filter is carried out is up to its parent. With option V its headings
// are groups over those of a grid.
class CvenH : public Cveni, public forms::HeaderInterface {
public:
    CvenH(Cvencon& parent, int id, std::string_view options, std::string_view caption);
    ~CvenH() override;

    // Columns and their layout (header_list.cpp).
    void apply_layout(std::string_view text, int unit) override;
    void define(std::vector<HeaderColumn> columns);
    void measure() override;
    const Headings& headings() const { return headings_; }
    void read_layout(std::string_view name);
    void write_layout() const;
    const std::string& current_layout_name() const { return layout_.name; }
    int copy_widths_from(int header_id); // 1 without such a header
    void set_caption(Position position, std::string_view caption);
    void set_text_colour(std::optional<Position> position, Colour colour); // of all without one
    void set_width(Position position, int width) { headings_.set_width(position, width); }
    void set_visible(Position position, bool visible); // the user cannot undo it
    void show_column(Position position, bool shown);
    void take_weighted_widths();
    void move_column(Position from, Position before);
    void set_scrolling(bool scrolls) { headings_.scrolls = scrolls; }
    void scroll_to(int offset);
    enum class NarrowOnes { stay, are_hidden };
    void relayout(NarrowOnes narrow_ones = NarrowOnes::are_hidden);
    CvenH* groups();                         // the header above it
    std::string group_of(Position position); // the caption there, if any
    Cveni* list();                           // that it serves
    void set_marker_list(Window& list) { marker_window_ = list; }

    // For forms, which count columns as defined and from 1 (geometry.cpp).
    int column_count() override { return headings_.count(); }
    int column_offset(int column, int kind) override;
    std::vector<int> column_geometry(int kind) override;
    bool is_flat() override { return sort_column_ != 0; }
    int column_at_x(int x) const; // from 0; -1
    Span column_span(int column) const;
    enum class Part { whole = -1, left, middle, right };
    bool hit_column_part(int column, int x, Part part, int margin) const;

    // Marks of sorting and filters (marks.cpp).
    int sort_column() const { return sort_column_; } // a signed position
    void set_sort_column(int signed_position);
    void request_sort(int signed_position);
    void sort_by_list(std::vector<int> signed_positions);
    void remember_sort();
    // A column may have several filters, which all hold; the user sets the last one.
    void add_filter(Position position, FilterSetting filter);
    void set_filter(Position position, FilterSetting filter);
    void set_open_filter(std::optional<Position> position); // it is drawn pressed
    void apply_filter();                                    // once more, and then the remembered sort
    FilterRequest active_filters() const { return filter_request(headings_, Position{-1}); }
    void set_filters(FilterRequest request);

    // The menu (menu.cpp).
    void add_menu_item(std::string_view text, std::string_view icon = {});
    int enable_menu_item(int number, bool enabled); // 1 without such an item
    void run_command(int command, int position = 0);

protected:
    int handle_message(EventMessage& event) override;

private:
    enum class Widths { stored, by_default };
    void read_stored_layout(Widths widths);
    void arrange(NarrowOnes narrow_ones);
    void resize_column(Position position, int pixels);
    void change_order(const std::function<void()>& reorder, int change);
    CvenH* find_header(int header_id);
    CvenH* grouped();
    int handle_command(EventMessage& event);
    int tell(int code, int lparam = 0, std::any data = {}); // as a `value` message

    int handle_marks(EventMessage& event);
    std::vector<int> sort_positions() const;
    void report_sort_list(int code);
    void clear_filters();
    void remove_filters();
    void open_filter(Position position);

    void show_menu(Point point);
    void add_list_items(forms::Cmenu& menu) const;
    void add_layout_items(forms::Cmenu& menu) const;
    void run_layout_command(int command);
    void ask_width();

    // mouse.cpp
    void press(Point point);
    void track_border(Position position);
    void track_heading(Position position, int pressed_x);
    void drag_heading(int x);
    void draw_drop_marker(std::optional<int> x);
    std::optional<Position> drop_place(int x) const;
    void click_heading(Position position);
    void fit_to_content(Position position);
    Cursor cursor_at(int x) const;
    void start_hover();
    void count_hover();
    void end_hover();

    // painting.cpp
    void paint();
    void paint_heading(Cdibdc& context, Position position, Rect area) const;

    int font_;
    SortMode sort_mode_;
    bool movable_;
    bool offers_filters_;
    int grouped_id_; // of the grid
    int groups_id_;
    int list_id_;

    Headings headings_;
    StoredLayout layout_;
    int sort_column_ = 0;
    std::vector<int> sort_list_; // signed columns
    int remembered_column_ = 0;
    std::vector<int> remembered_list_;
    std::vector<forms::MenuItem> custom_items_;
    Position menu_position_{-1};
    std::optional<Position> pressed_, open_filter_;
    std::optional<int> resize_line_;
    WindowRef marker_window_;
    int hover_ticks_ = 0;
    std::optional<std::int64_t> last_hover_;
};

forms::ControlType header_type();

} // namespace grid
