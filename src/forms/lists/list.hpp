#pragma once

#include "forms/lists/list_control.hpp"
#include "forms/lists/row_drawing.hpp"
#include "forms/requests.hpp"
#include "window/stock/list_box.hpp"

namespace forms {

constexpr int drag_handed_over = 0xA04D; // posted to the form, with option r; wparam: the list's id

// Flags of `set_count`.
constexpr int keep_view = 1;
constexpr int keep_remembered_count = 100; // added to the others

// The form says what a cell under the resting pointer holds; it is shown when it does not fit.
struct TipRequest {
    bool has_tip = false;
    bool has_icon = false;
    bool force = false;
    int row = 0;
    int cell = 0; // the pointer's x; the form answers the cell's left edge
    int cell_width = 0;
    core::Cvar text = {};
};

struct DragRecord {
    enum class Effect { none, copy, move };

    std::vector<int> rows;
    std::any payload;
    bool over_own_list = false;
    int drop_row = -1;
    Effect effect = Effect::none;
};
DragRecord& drag_record(); // of this thread

// Type code L: a list of texts or, with option o, of rows that the form draws (`DrawItem`, `MeasureItem`).
class CvenL : public ListControl {
public:
    CvenL(Cvencon& parent, int id, std::string_view options, std::string_view caption);
    ~CvenL() override;

    Role role() const override { return Role::list; }
    bool chooses_by_letter() const override { return !box_.texts().empty(); }
    window::ListBox& box() const { return box_; } // rows, their places and the top one

    int select(int row, int mode = select_mode::only) override;
    int get_selection() override;
    int count() override { return box_.count(); }
    int select_previous(bool = false) override { return step(-1); }
    int select_next(bool = false) override { return step(1); }
    std::string get_text(int row) override;
    int set_items(std::span<const std::string> texts, int row) override;
    int set_count(int count, int row, int flags) override;
    int refresh_item(int row, bool reselect = false) override;
    void show_selection() override;
    void set_companion(int companion, int offset) override;
    bool alternate_font() override { return uses_alternate_font_; }
    void set_alternate_font(bool on) override;
    std::vector<int>* selected_rows() override { return selection_; }
    void use_selection_list(std::vector<int>* list) override { selection_ = list ? list : &own_selection_; }
    void set_drag_zone(int first, int second) override;
    void reinsert_row(int row) override;
    void measure_rows(); // once others stand in their places

    int insert_string(std::string_view text, int row = -1); // at the end, or in order; answers its row
    void delete_string(int row);

    void measure() override;

protected:
    int handle_message(EventMessage& event) override;

private:
    struct Options {
        int look, font, owner_draw, row_height, alternate_font, alternate_row_height, sorted, keeps_bar,
            companion, companion_offset, focusable, hands_drag_over, sideways, vertical_bar, fixed_row_height,
            tells_steps, fills, tells_moves, selects_last_too;
    };
    struct Hover {
        int ticks = 0;
        int row = -1; // whose tip has been seen
        int cell = -1;
        Point point = {-1, -1};
    };
    enum class Order { anew, kept };

    // list.cpp
    static Options read_options(std::string_view text);
    const drawing::Cdibfon& font() const;
    void apply_style() override;
    int measured_height(int row);
    void draw_row(int row, Rect area);
    int step(int direction);
    void bring_in_step(Order order);
    void selection_changed();
    int most_recent() const { return selection_->empty() ? -1 : selection_->back(); }
    void scroll_into_view(int row);

    // list_events.cpp
    int handle_key(EventMessage& event);
    int handle_button(EventMessage& event);
    int handle_command(EventMessage& event);
    void scroll_sideways(EventMessage event);
    bool starts_drag(Point point) const;
    bool drag(EventMessage& press);
    void follow_drag();

    // list_tips.cpp
    bool hover_moved(Point point);
    void hover_tick();
    void hover_pressed();
    TipRequest ask_for_tip();
    void show_tip();
    bool close_tip();
    bool remember_tip();

    const Options options_;
    window::ListBox& box_;
    bool is_measured_ = false;
    bool uses_alternate_font_ = false;
    std::vector<int> own_selection_;
    std::vector<int>* selection_ = &own_selection_;
    WindowRef companion_;
    int companion_offset_;
    int remembered_count_ = 0;
    int drag_zone_ = 0;
    Hover hover_;
    WindowRef tip_;
};

} // namespace forms
