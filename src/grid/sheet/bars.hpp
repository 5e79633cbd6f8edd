#pragma once

#include "grid/framework.hpp"
#include "window/scroll_bar.hpp"

namespace forms {
class CvenO;
class CvenTAB;
class CvenTIP;
} // namespace forms

namespace grid {

// The scroll bars of a sheet: those of its window or, with tabs, one beside the cells and one in the tab
// strip.
class SheetBars {
public:
    explicit SheetBars(Cvencon& sheet)
        : sheet_(sheet)
    {
    }

    Rect room() const;                                 // that they leave to headings and cells
    bool set(Axis axis, const window::ScrollBar& bar); // whether that has changed the width of the room

    void show_tabs(const std::vector<std::string>& captions);
    void remove_tabs();
    bool have_tabs() const { return strip_ != nullptr; }
    bool is_strip(const WindowRef& window) const;
    int chosen_tab() const;
    void choose_tab(int tab) const;

    void show_tip(std::string_view text, const window::ScrollBar& bar, int top); // beside the thumb
    void hide_tip();

private:
    Cvencon& sheet_;
    forms::CvenTAB* strip_ = nullptr;
    forms::CvenO* vertical_ = nullptr;
    std::shared_ptr<forms::CvenTIP> tip_;
};

} // namespace grid
