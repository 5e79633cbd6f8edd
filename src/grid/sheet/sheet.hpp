#pragma once

#include "forms/layout/options.hpp"
#include "forms/requests.hpp"
#include "grid/sheet/bars.hpp"
#include "grid/sheet/entry.hpp"
#include "grid/sheet/look.hpp"
#include "grid/sheet/row_source.hpp"
#include "grid/sheet/viewport.hpp"
#include "grid/sort_order_host.hpp"

namespace grid {

struct EditorLook;

// Type code X: a table that paints its own headings, lines and cells, and asks its row source and its window
// for what they hold. What is in view and where is known to its viewport, and what is being entered to its
// entry. The window may bind other columns while it answers, so whoever asks works on a copy of the column.
class Csheet : public Cvencon, public forms::ListInterface, public SortOrderHost {
public:
    Csheet(Cvencon& parent, int id, std::string_view options, std::string_view caption);
    ~Csheet() override;

    // As a control (sheet.cpp).
    void measure() override;
    void enable(bool editable) override { set_editing(editable); }
    void commit_pending() override { entry_.finish_row(); }
    bool end_entry() override { return entry_.finish_row() && !entry_.was_refused(); }
    int handle_event(EventMessage&) override { return pass_on; }

    // As a list.
    Cveni& owner() override { return *this; }
    int select(int row, int mode = forms::select_mode::only) override;
    int get_selection() override { return view_.has_row(current_row_) ? current_row_ : -1; }
    int count() override { return view_.rows; }
    int select_previous(bool tell = false) override;
    int select_next(bool tell = false) override;
    int set_count(int count, int row, int flags) override;
    int refresh_item(int row, bool to_the_end = false) override;
    std::vector<int>* selected_rows() override { return &selection_; }
    void use_selection_list(std::vector<int>* rows) override;

    // Its cells.
    core::Cvar cell_value(int position, int row); // empty with a source for each tab
    virtual int row_for_window(int row, int /*field*/) const { return row; }
    int report_cell(int row, int field, std::string_view text = {}); // the window's answer
    // The window's value of a cell as the user sees it, and what the user makes of it.
    virtual core::Cvar shown_value(core::Cvar value, int /*field*/) const { return value; }
    virtual int report_entry(int row, int field, std::string_view text)
    {
        return report_cell(row_for_window(row, field), field, text);
    }
    void set_editing(bool editable) { editable_ = editable; }
    bool is_editable() const { return editable_; }
    void set_edits_on_click(bool on) { edits_on_click_ = on; }
    void set_popup_menu(forms::Cmenu* menu, int owner_value); // it stays the window's
    SortOrder& sort_order() override { return order_; }
    SheetDirection sort_direction() const { return sort_direction_; }
    void sort_by(int position, SheetDirection direction, const SheetHit& hit = {});
    void field_calculator(int row, int position);

    // Its source (binding.cpp). A layout line gives its columns (column_set.hpp), perhaps behind "$2", the
    // number under which they are stored; or ":" and its tabs, which get a line of columns each; or "@" and
    // the columns that the window can sort by; or "&" and their first order.
    void apply_layout(std::string_view line, int unit) override;
    bool bind_row_source(std::shared_ptr<SheetRowSource> source); // null unbinds
    const std::shared_ptr<SheetRowSource>& row_source() const { return source_; }
    bool appends_at_end() const { return source_ && source_->appends_at_end(); }
    bool rebind_columns();
    SheetColumnSet& columns() const { return *view_.columns; }
    SheetViewState view_state() const;
    void set_view_state(const SheetViewState& state);

    // What it asks its source, and its window where that leaves it.
    int ask(SheetRequest& request); // answers its result
    void tell(SheetRequest request) { ask(request); }
    SheetRequest about_cell(SheetRequest::Code code, int row, const SheetColumn& column) const;

    // Its rows (rows.cpp).
    enum class Refresh { at_once, sliding };
    void refresh(Refresh how = Refresh::at_once); // counts the rows anew
    void recount();
    void follow_change(int rows_before, int step); // of their number, by the window
    int current_row() const { return current_row_; }
    void set_current_row(int row);
    void show_row(int row); // and makes it the current one
    void delete_row(int row);
    void move_by_key(int pressed);
    static void beep();

    // Its view (scrolling.cpp, painting.cpp).
    const SheetViewport& view() const { return view_; }
    void scroll_to_row(int row);
    void show_column(int position);
    void layout_columns();                  // and scrolls back to the first
    void invalidate_cell(int row, int key); // -1 is every one
    const drawing::Cdibfon& font() const { return look_.font; }
    int row_height() const { return view_.row_height; }
    int first_row() const { return view_.first_row(); }
    EditorLook editor_look(int row) const;
    Rect editor_place(int row, const SheetColumn& column) const;

    // Its settings (settings.cpp).
    SheetAppearance appearance_texts() const;
    void apply_appearance(const SheetAppearance& appearance);
    std::string column_layout_text(int tab) const;
    void apply_column_layout(std::string_view text, int tab);

protected:
    Csheet(Cvencon& parent, int id, char type, const forms::OptionReader& option);

    int handle_message(EventMessage& event) override;
    std::vector<forms::Interface*> lent_interfaces() override { return {view_.columns.get()}; }
    virtual int ask_row_count();
    virtual bool fills_width() const { return false; }
    void clear_selection();
    void go_to_top(); // without a word to the window
    bool has_open_entry() const { return entry_.is_open(); }

    // painting.cpp
    virtual Rect cell_area(int row, const SheetColumn& column) const { return view_.cell(row, column); }
    virtual void paint_cell(Cdibdc& context, int row, const SheetColumn& column);
    SheetRequest ask_to_paint(Cdibdc& context, int row, const SheetColumn& column, int check = 0);
    static void paint_text(Cdibdc& context, Rect area, std::string_view text, SheetAlignment alignment);

    // pointer.cpp, keys.cpp, commands.cpp
    bool take_focus(); // false when an entry or a new row is refused, and the user must go on with it
    bool was_refused() const { return press_ == Press::refused; } // the last press of the mouse
    void note_press(const SheetHit& hit); // with Alt or option d, moving the pointer will drag the row away
    virtual void on_left_down(const SheetHit& hit);
    virtual void on_left_up(const SheetHit& hit);
    virtual void on_double_click(const SheetHit& hit);
    virtual void on_key_down(EventMessage& event);
    virtual void fill_cell_menu(forms::Cmenu& menu, const SheetHit& hit);
    virtual void on_command(int command);
    void add_view_items(forms::Cmenu& menu) const;

private:
    using Code = SheetRequest::Code;
    enum class Drag { none, heading_pressed, column, border, row_pressed, rows, waiting };

    struct Slide {
        canvas::Bitmap picture; // of the form, with the rows as they were
        Rect rows;              // those of them that are still to be seen
        int step = 0;
    };

    // binding.cpp
    void add_source(std::string_view line);
    bool bind(std::shared_ptr<SheetRowSource> source);
    void add_tabs(std::string_view captions);
    void show_tab(int tab);
    void show_next_tab();

    // rows.cpp
    void go_to_row(int row); // without the selection
    bool is_selected(int row) const;
    void select_range(int from, int to);
    void count_rows();
    void slide_on();

    // scrolling.cpp
    void show_view(Axis axis);
    void on_scroll(const EventMessage& event);
    void scroll_columns(int code, int thumb = 0);
    void show_record_tip();

    // painting.cpp
    Colour heading_ink() const;
    void paint();
    void paint_row(Cdibdc& context, int row);
    void paint_row_header(Cdibdc& context, int row) const;
    void paint_headings(Cdibdc& context) const;
    void paint_button(Cdibdc& context, Rect area, bool pressed) const;

    // pointer.cpp
    int handle_mouse(EventMessage& event);
    bool ends_press();
    SheetHit hit_test(Point point) const;
    Cursor cursor_at(const SheetHit& hit) const;
    void hover_over_corner(bool over);
    void on_mouse_move(const SheetHit& hit);
    void on_right_down(const SheetHit& hit);
    void on_right_up(const SheetHit& hit);
    void end_resize(int x);
    void fit_column(int position);
    void click_row(const SheetHit& hit);
    bool accepts_click(const SheetHit& hit);

    // keys.cpp
    void tell_key(int key_code);

    // commands.cpp
    void on_command_message(const EventMessage& event);
    void click_corner(const SheetHit& hit);
    void show_menu(const forms::Cmenu& menu, Point point);
    void show_sort_menu(Point point);
    void choose_order();
    [[nodiscard]] int export_to_spreadsheet();

    // settings.cpp
    void set_look(const SheetLook& look);
    void choose_font();
    void choose_colour(Colour& colour);
    std::string row_set_key(std::string_view infix, int tab) const;
    void read_settings();
    void write_settings();

    std::shared_ptr<SheetRowSource> source_;
    SheetViewport view_;
    SheetEntry entry_{*this};
    SheetBars bars_{*this};
    SheetLook look_;
    SortOrder order_;
    SheetDirection sort_direction_ = SheetDirection::none;
    int current_row_ = 0;
    bool current_row_fell_ = false; // with the count, and the window has not heard of it
    std::vector<int> selection_;

    bool selection_follows_ = false;
    bool drags_without_alt_ = false;
    bool deletes_always_ = false;
    bool edits_on_click_ = false;
    bool editable_ = false;

    std::vector<std::string> tab_captions_;
    int tab_ = 0;

    bool own_record_text_ = false;
    std::optional<Slide> slide_;

    Drag drag_ = Drag::none;
    SheetHit pressed_;
    enum class Press { none, taken, refused } press_ = Press::none;
    int anchor_row_ = 0;
    int resize_line_ = 0;
    std::int64_t press_time_ = 0;
    bool corner_hovered_ = false;

    forms::Cmenu* window_menu_ = nullptr;
    int menu_owner_ = 0;
    int menu_column_ = 0;

    std::string settings_name_; // empty until they are read
    std::string sub_name_;
    std::vector<int> row_sets_; // the number under which each source of the layout is stored
};

forms::ControlType sheet_type();

} // namespace grid
