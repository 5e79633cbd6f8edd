#pragma once

#include "forms/requests.hpp"
#include "grid/cells.hpp"
#include "grid/sheet/column_set.hpp"
#include "grid/sheet/request.hpp"
#include "grid/sort_order_host.hpp"

namespace grid {

// A table that paints its own headings, lines and cells, and asks its window for what they hold. The window
// may define other columns while it answers, so whoever asks works on a copy of the column.
class Csheet : public Cvencon, public forms::ListInterface, public SortOrderHost {
public:
    ~Csheet() override;

    void apply_layout(std::string_view line, int unit) override;
    void measure() override;
    void enable(bool editable) override { editable_ = editable; }
    int handle_event(EventMessage&) override { return pass_on; }

    Cveni& owner() override { return *this; }
    int select(int row, int mode = forms::select_mode::only) override;
    int get_selection() override { return current_row_; }
    int count() override { return rows_; }
    int select_previous(bool tell = false) override;
    int select_next(bool tell = false) override;
    int set_count(int count, int row, int flags) override;
    int refresh_item(int row, bool to_the_end = false) override;
    std::vector<int>* selected_rows() override { return &selection_; }
    void use_selection_list(std::vector<int>* rows) override;

    SortOrder& sort_order() override { return order_; }
    const SheetColumnSet& columns() const { return columns_; }
    int row_height() const { return row_height_; }
    void set_popup_menu(forms::Cmenu* menu, int owner_value); // it stays the window's
    void show_column(int position, bool visible);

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
    };
    static constexpr int margin = 2; // around the text of a cell

    Csheet(Cvencon& parent, int id, char type, std::string_view options);

    // sheet.cpp
    int handle_message(EventMessage& event) override;
    std::vector<forms::Interface*> lent_interfaces() override { return {&columns_}; }
    virtual int ask_row_count();
    virtual int row_for_window(int row, const SheetColumn&) const { return row; }
    int ask(SheetRequest& request); // answers its result
    void ask_cell(int row, const SheetColumn& column, forms::CellRequest& request);
    int report_cell(int row, int field, std::string_view text = {});
    bool has_row(int row) const { return row >= 0 && row < rows_; }
    void set_current_row(int row);
    void clear_selection();

    // geometry.cpp
    void recount();
    void layout_columns();
    virtual bool fills_width() const { return false; }
    Rect row_band(int row) const;
    SheetHit hit_test(Point point) const;

    // painting.cpp
    virtual Rect cell_area(int row, const SheetColumn& column) const;
    virtual void paint_cell(Cdibdc& context, int row, const SheetColumn& column);
    forms::CellRequest ask_to_paint(Cdibdc& context, int row, const SheetColumn& column, int check = 0);
    static void paint_text(Cdibdc& context, Rect area, std::string_view text, int alignment);

    // pointer.cpp, keys.cpp, commands.cpp
    virtual void on_left_down(const SheetHit& hit);
    virtual void on_left_up(const SheetHit& hit);
    virtual void on_double_click(const SheetHit& hit);
    virtual void on_key_down(EventMessage& event);
    virtual void fill_cell_menu(forms::Cmenu& menu, const SheetHit& hit) = 0;
    virtual void on_command(int command);
    void add_view_items(forms::Cmenu& menu) const;

    Look look_;
    SheetColumnSet columns_;
    int first_row_ = 0;
    int first_column_ = 0;
    int current_row_ = 0;

private:
    class SheetCells;
    enum class Drag { none, heading_pressed, column, border, row_pressed, rows, waiting };

    enum class Entry { keep, drop };
    struct Edit {
        WindowRef box;
        int row;
        SheetColumn column;
    };

    void bind(std::string_view line);
    int handle_mouse(EventMessage& event);
    bool is_selected(int row) const;
    void select_range(int from, int to);

    void set_font(const drawing::Cdibfon& font);
    int cells_top() const { return look_.headings ? row_height_ : 0; }
    int whole_rows() const;
    void scroll_to_row(int row);
    void show_row(int row);
    void place_columns();
    void scroll_columns(int code, int thumb = 0);

    void paint();
    void paint_row(Cdibdc& context, int row);
    void paint_headings(Cdibdc& context);
    void paint_button(Cdibdc& context, Rect area, bool pressed) const;

    void on_mouse_move(const SheetHit& hit);
    void on_right_down(const SheetHit& hit);
    void on_right_up(const SheetHit& hit);
    void end_resize(int x);
    void fit_column(int position);
    void click_row(const SheetHit& hit);
    bool accepts_click(const SheetHit& hit);
    void click_corner(const SheetHit& hit);
    void sort_by(const SheetHit& hit);

    void tell_key(int key_code);
    void delete_current_row();

    void show_menu(const forms::Cmenu& menu, Point point);
    void show_sort_menu(Point point);
    void choose_order();
    void find_text(int position);
    void compute_statistics();
    [[nodiscard]] int export_to_spreadsheet();

    // editing.cpp
    int typed_column(int from, int step) const;
    bool begin_edit(int row, int position); // whether that cell can be edited
    void open_editor(int row, const SheetColumn& column, std::string_view text);
    void end_edit(Entry entry);
    void store(int row, const SheetColumn& column, std::string_view entry);
    bool on_editor_key(int pressed);
    void insert_row();
    void field_calculator(int position);

    // settings.cpp
    void choose_font();
    void choose_colour(Colour& colour);
    std::string row_set_key(std::string_view infix) const;
    void read_settings();
    void write_settings() const;

    bool selection_follows_ = false;
    bool drags_without_alt_ = false;
    bool deletes_always_ = false;

    bool editable_ = false;
    std::optional<Edit> edit_;

    int rows_ = 0;
    int row_height_ = 0; // also the height of the headings and the width of the row header
    std::vector<int> selection_;

    SortOrder order_;
    int sort_direction_ = 0;
    int sorted_key_ = -1;
    bool sorted_ascending_ = true;

    Drag drag_ = Drag::none;
    SheetHit pressed_;
    int anchor_row_ = 0;
    int resize_line_ = 0;
    std::int64_t press_time_ = 0;

    forms::Cmenu* window_menu_ = nullptr;
    int menu_owner_ = 0;
    int menu_column_ = 0;

    std::string settings_name_; // empty until they are read
    int row_set_ = 0;
};

} // namespace grid
