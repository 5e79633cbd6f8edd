#pragma once

#include "forms/requests.hpp"
#include "grid/sheet/row_source.hpp"
#include "grid/sort_order_host.hpp"

namespace forms {
class CvenO;
class CvenTAB;
class CvenTIP;
} // namespace forms

namespace grid {

// A sheet's look as its settings hold it. An empty text leaves its part as it is.
struct SheetAppearance {
    std::string sub_name = {}; // sets apart the stored columns of sheets of one name
    std::string font = {};
    std::string text_colour = {}; // "255 0 0"
    std::string background = {};
};

// Type code X: a table that paints its own headings, lines and cells, and asks its row source and its window
// for what they hold. The window may bind other columns while it answers, so whoever asks works on a copy of
// the column.
class Csheet : public Cvencon, public forms::ListInterface, public SortOrderHost {
public:
    Csheet(Cvencon& parent, int id, std::string_view options, std::string_view caption);
    ~Csheet() override;

    // As a control (sheet.cpp).
    void measure() override;
    void enable(bool editable) override { set_editing(editable); }
    void commit_pending() override;
    int handle_event(EventMessage&) override { return pass_on; }

    // As a list.
    Cveni& owner() override { return *this; }
    int select(int row, int mode = forms::select_mode::only) override;
    int get_selection() override { return has_row(current_row_) ? current_row_ : -1; }
    int count() override { return rows_; }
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
    void set_editing(bool editable) { editable_ = editable; }
    void set_edits_on_click(bool on) { edits_on_click_ = on; }
    void set_popup_menu(forms::Cmenu* menu, int owner_value); // it stays the window's
    SortOrder& sort_order() override { return order_; }
    SheetDirection sort_direction() const { return sort_direction_; }
    void sort_by(int position, SheetDirection direction, const SheetHit& hit = {});

    // Its source (binding.cpp). A layout line gives its columns (column_set.hpp), perhaps behind "$2", the
    // number under which they are stored; or ":" and its tabs, which get a line of columns each; or "@" and
    // the columns that the window can sort by; or "&" and their first order.
    void apply_layout(std::string_view line, int unit) override;
    bool bind_row_source(std::shared_ptr<SheetRowSource> source); // null unbinds
    const std::shared_ptr<SheetRowSource>& row_source() const { return source_; }
    bool rebind_columns();
    SheetColumnSet& columns() const { return *columns_; }
    SheetViewState view_state() const;
    void set_view_state(const SheetViewState& state);

    // Its view (geometry.cpp, painting.cpp).
    enum class Refresh { at_once, sliding };
    void refresh(Refresh how = Refresh::at_once); // counts the rows anew
    void layout_columns();                        // and scrolls back to the first
    void invalidate_cell(int row, int key);       // -1 is every one
    const drawing::Cdibfon& font() const { return look_.font; }
    int row_height() const { return row_height_; }
    int first_row() const { return first_row_; }

    // Its settings (settings.cpp).
    SheetAppearance appearance_texts() const;
    void apply_appearance(const SheetAppearance& appearance);
    std::string column_layout_text(int tab) const;
    void apply_column_layout(std::string_view text, int tab);

protected:
    struct Look {
        drawing::Cdibfon font;
        Colour text = canvas::black;
        Colour background = canvas::white;
        Colour lines = 0xC0C0C0;
        bool horizontal_lines = true;
        bool vertical_lines = true;
        bool headings = true;
        bool row_header = true;
        bool raised = true;
        bool alternate_rows = false;
    };
    static constexpr int margin = 2; // around the text of a cell

    Csheet(Cvencon& parent, int id, char type, std::string_view options);

    // sheet.cpp
    int handle_message(EventMessage& event) override;
    std::vector<forms::Interface*> lent_interfaces() override { return {columns_.get()}; }
    virtual int ask_row_count();
    bool has_row(int row) const { return row >= 0 && row < rows_; }
    void set_current_row(int row);
    void clear_selection();

    // geometry.cpp
    void recount();
    virtual bool fills_width() const { return false; }

    // painting.cpp
    virtual Rect cell_area(int row, const SheetColumn& column) const;
    virtual void paint_cell(Cdibdc& context, int row, const SheetColumn& column);
    SheetRequest ask_to_paint(Cdibdc& context, int row, const SheetColumn& column, int check = 0);
    static void paint_text(Cdibdc& context, Rect area, std::string_view text, SheetAlignment alignment);

    // pointer.cpp, keys.cpp, commands.cpp
    bool take_focus(); // false when an entry or a new row is refused, and the user must go on with it
    void note_press(const SheetHit& hit); // with Alt or option d, moving the pointer will drag the row away
    virtual void on_left_down(const SheetHit& hit);
    virtual void on_left_up(const SheetHit& hit);
    virtual void on_double_click(const SheetHit& hit);
    virtual void on_key_down(EventMessage& event);
    virtual void fill_cell_menu(forms::Cmenu& menu, const SheetHit& hit);
    virtual void on_command(int command);
    void add_view_items(forms::Cmenu& menu) const;

    Look look_;
    int first_row_ = 0;
    int first_column_ = 0;
    int current_row_ = 0;

private:
    using Code = SheetRequest::Code;
    enum class Drag { none, heading_pressed, column, border, row_pressed, rows, waiting };
    enum class Entry { keep, drop };
    enum class OnVeto { stay, cancel };

    struct Edit {
        WindowRef editor;
        int row;
        SheetColumn column;
        bool refused = false; // it stays open, though the focus has left it
    };
    struct Slide {
        canvas::Bitmap picture; // of the form, with the rows as they were
        Rect rows;              // those of them that are still to be seen
        int step = 0;
    };

    // sheet.cpp
    int ask(SheetRequest& request); // answers its result
    void tell(SheetRequest request) { ask(request); }
    SheetRequest about_cell(Code code, int row, const SheetColumn& column) const;
    bool is_selected(int row) const;
    void select_range(int from, int to);
    static void beep();

    // binding.cpp
    void add_source(std::string_view line);
    bool bind(std::shared_ptr<SheetRowSource> source);
    void add_tabs(std::string_view captions);
    void create_tab_strip();
    void destroy_tab_strip();
    void show_tab(int tab);
    void show_next_tab();

    // geometry.cpp
    void set_font(const drawing::Cdibfon& font);
    Rect area() const; // of headings and cells
    int cells_top() const { return look_.headings ? row_height_ : 0; }
    int whole_rows() const;
    Rect row_band(int row) const;
    void count_rows();
    void place_columns();
    void place_editor(Window& editor, int row, const SheetColumn& column) const;
    void place_open_editor() const;
    SheetHit hit_test(Point point) const;
    void slide_on();

    // scrolling.cpp
    const window::ScrollBar& bar(Axis axis) const;
    void set_bar(Axis axis, const window::ScrollBar& bar);
    void place_tab_strip();
    void on_scroll(const EventMessage& event);
    void scroll_to_row(int row);
    void show_row(int row);
    void scroll_columns(int code, int thumb = 0);
    void bring_column_into_view(int position);
    void show_record_tip();
    void hide_record_tip();

    // painting.cpp
    Colour row_colour(int row) const;
    Colour heading_ink() const;
    void paint();
    void paint_row(Cdibdc& context, int row);
    void paint_row_header(Cdibdc& context, int row) const;
    void paint_headings(Cdibdc& context) const;
    void paint_button(Cdibdc& context, Rect area, bool pressed) const;

    // pointer.cpp
    int handle_mouse(EventMessage& event);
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
    void key_move(int pressed);
    void tell_key(int key_code);
    void escape();
    bool on_editor_key(int pressed); // whether it is the sheet's
    void edit_next_cell(int row, int position, int step);
    void edit_next_row(int row, int position, int step);

    // commands.cpp
    void on_command_message(const EventMessage& event);
    void click_corner(const SheetHit& hit);
    void show_menu(const forms::Cmenu& menu, Point point);
    void show_sort_menu(Point point);
    void choose_order();
    void field_calculator(int row, int position);
    [[nodiscard]] int export_to_spreadsheet();

    // editing.cpp. These answer whether it could be done.
    bool edit_or_insert(int row, int position, std::optional<Point> click = {});
    bool begin_edit(int row, int position, std::optional<Point> click = {});
    void open_editor(int row, const SheetColumn& column, std::optional<Point> click);
    int handle_editor_message(Window& editor, EventMessage& event);
    bool end_edit(Entry entry);
    bool finish_entry(); // a refused one gets the focus back
    bool finish_row();
    bool insert_pending() const { return source_ && source_->insert_pending(); }
    bool insert_row(int row);
    bool commit_row(OnVeto on_veto);
    void cancel_row();
    void delete_row(int row);

    // settings.cpp
    void choose_font();
    void choose_colour(Colour& colour);
    std::string row_set_key(std::string_view infix, int tab) const;
    void read_settings();
    void write_settings();

    std::shared_ptr<SheetRowSource> source_;
    std::shared_ptr<SheetColumnSet> columns_;
    SortOrder order_;
    SheetDirection sort_direction_ = SheetDirection::none;
    int rows_ = 0;
    bool current_row_fell_ = false; // with the count, and the window has not heard of it
    int row_height_ = 0;            // also the height of the headings and the width of the row header
    std::vector<int> selection_;

    bool selection_follows_ = false;
    bool drags_without_alt_ = false;
    bool deletes_always_ = false;
    bool edits_on_click_ = false;
    bool editable_ = false;
    std::optional<Edit> edit_;

    std::vector<std::string> tab_captions_;
    forms::CvenTAB* tab_strip_ = nullptr; // with it, these two children take the place of the window's bars
    forms::CvenO* vertical_bar_ = nullptr;
    int tab_ = 0;

    bool own_record_text_ = false;
    std::shared_ptr<forms::CvenTIP> record_tip_;
    std::optional<Slide> slide_;

    Drag drag_ = Drag::none;
    SheetHit pressed_;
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

} // namespace grid
