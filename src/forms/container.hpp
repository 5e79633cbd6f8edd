#pragma once

#include "forms/control.hpp"

namespace forms {

struct LayoutItem;

// Type code T, the container of the layout language: a row (H), a column (V), a notebook (N) whose first
// child is its bar of tabs, or a free panel (P) whose form sees its messages first.
class CvenT : public Cvencon {
public:
    static constexpr int deepest_nesting = 64;
    enum : int { fields = 1, choices = 2 }; // what `collect_controls` takes

    CvenT(Cvencon& parent, int id, std::string_view options, std::string_view caption);

    Role role() const override { return Role::container; }

    // Its children (container/children.cpp).
    void rebuild(std::string_view layout, bool arrange_parent = false);
    CvenT& outermost_container(); // the content of its form, or of the compound control that it is a part of
    int index_of_child(int child_id) const; // -1
    void collect_controls(std::vector<Cveni*>& controls, int flags);
    std::vector<int> collect_control_ids(int flags);
    int checked_radio(); // among the radio buttons that it begins with, from 1; or 0
    void check_radio(int number);
    void set_back_color(Colour colour) { set_colour(&Cveni::back_colour, colour); }
    void set_text_color(Colour colour) { set_colour(&Cveni::text_colour, colour); }
    void set_background_image(std::string_view reference);
    Cveni* find_by_id(int wanted) override;
    Cveni* find_by_hwnd(const Window* wanted) override;
    Cveni* find_by_accelerator(char32_t letter) override;
    void dump(std::string& lines) override;
    void enable(bool enabled) override;
    int collapse_child(const Window* child_window, bool collapse) override;

    // layout/reading.cpp, measuring.cpp and arranging.cpp.
    void apply_layout(std::string_view text, int unit) override;
    void measure() override;
    void arrange() override;

    // Messages, keys and the focus (container/events.cpp, focus.cpp).
    int dispatch(EventMessage& event) { return handle_message(event); }
    int handle_event(EventMessage& event) override;
    Cveni* find_first_focus(FocusCandidates& candidates) override;
    bool focus_next(int after, TabOrder order) override;
    void scroll_to_show(const Window& inner);
    void scroll_when_needed() { scrolls_ = true; }

    // Pages, by the ids of their controls (container/notebook.cpp).
    void select_page(int page_id);
    void set_page_hidden(int page_id, bool hide);
    int current_page_value() const;
    int page_tab_id(int page_id) const;
    void collect_open_pages(std::vector<int>& pages) const;

protected:
    int handle_message(EventMessage& event) override;

private:
    void set_colour(Colour Cveni::*which, Colour colour);
    void add_items(std::string_view line, int unit, CvenT*& last_container);
    Cveni* add_item(LayoutItem item);
    void add_tab_bar();
    void add_tab(const Cveni& page, LayoutItem tab);
    void mark_tab_stops();
    Point offset_of(std::size_t index) const;
    void arrange_notebook(Rect area);
    void move_children();
    void update_scroll_range();

    int handle_command(EventMessage& event);
    int handle_scroll(EventMessage& event);
    int handle_form_key(EventMessage& event);
    void scroll_to(Axis axis, int position);
    bool offer_focus(Cveni& child, TabOrder order);
    void ask_to_show(const Cveni& child, TabOrder order);
    void paint();
    void paint_borders(Cdibdc& context);
    void paint_page_frame(Cdibdc& context);

    int page_count() const { return std::max(static_cast<int>(children.size()) - 1, 0); }
    Cveni* current_page() const;
    Cveni* tab_of(int page) const;
    void check_tab(int page);
    void turn_page(bool backwards);
    void show_page(int page);

    int look_ = -1;
    int tab_style_ = 0;
    bool titled_ = false;
    int tab_colour_ = 0;
    Rect padding_;
    bool scrolls_ = false;
    bool keeps_page_on_control_tab_ = false;
    int frozen_index_ = 0;
    int frozen_width_ = 0;
    Cveni* default_focus_ = nullptr;
    int page_ = 0; // from 1
    Point offset_; // added to the places of its children
    int arranging_ = 0;
    std::string background_image_;
};

// Keys and forms may choose a control that is scrolled away: the user sees where he types.
void focus_in_view(Window& target);

std::unique_ptr<Cveni> create_container(Cvencon& parent, int id, std::string_view options,
                                        std::string_view caption);

} // namespace forms
