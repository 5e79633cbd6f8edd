#pragma once

#include "drawing/images/transparent_bitmap.hpp"
#include "forms/controls/scroll_bar.hpp"

namespace forms {

// Type code Y, the foot of a sheet: four buttons that scroll its tabs, the tabs, a grip and a scroll bar.
// Its parent's window gets the command `tab_chosen`, and the messages of the bar.
class CvenTAB : public Cvencon {
public:
    static constexpr int tab_chosen = 2024;
    static constexpr int embedded_id = 0xFFFE;

    CvenTAB(Cvencon& parent, int id = embedded_id, std::string_view options = {},
            std::string_view caption = {});

    void set_tabs(std::vector<std::string> captions); // as many as before keep the current one
    void select_tab(int index);                       // tells nobody
    int current_tab() const { return current_; }
    int first_visible_tab() const { return first_; }
    CvenO& scroll_bar() const { return static_cast<CvenO&>(*children.front()); }
    void update_scroll_bar(); // after a change of its range: it is shown only when needed
    int grip() const;

    void measure() override { set_inner_size(-1, scroll_bar_thickness); }
    int handle_event(EventMessage&) override { return pass_on; }

protected:
    int handle_message(EventMessage& event) override;

private:
    enum Button { first, previous, next, last };

    int count() const { return static_cast<int>(captions_.size()); }
    Rect tab_area(int index) const;
    bool is_on_tab(int index, Point point) const;
    bool is_on_grip(Point point) const;
    static std::optional<Button> button_at(Point point);
    void press(Point point);
    void press_button(Button button);
    void scroll_until_seen(int index);
    void paint();
    void paint_buttons();
    void paint_tab(int index);

    std::vector<std::string> captions_;
    std::vector<int> starts_{0}; // of each tab, and the end of the last
    int current_ = 0;
    int first_ = 0;
    std::optional<int> grip_;
    std::optional<Button> pressed_;
    drawing::TransparentBitmap arrows_{"TSDir"};
};

} // namespace forms
