#include "grid/sheet/bars.hpp"

#include "forms/controls/tab_strip.hpp"
#include "forms/tooltip.hpp"

namespace grid {

using window::scroll_bar_thickness;

Rect SheetBars::room() const
{
    Rect room = sheet_.window().client();
    if (strip_) {
        room.right -= vertical_->range().can_scroll() ? std::min(scroll_bar_thickness, room.right) : 0;
        room.bottom -= std::min(scroll_bar_thickness, room.bottom);
    }
    return room;
}

bool SheetBars::set(Axis axis, const window::ScrollBar& bar)
{
    if (!strip_) {
        sheet_.window().set_bar(axis, bar); // which tells of a new size itself
        return false;
    }
    if (axis == Axis::horizontal) {
        strip_->scroll_bar().set_range(bar);
        strip_->update_scroll_bar();
        return false;
    }
    bool was_needed = vertical_->range().can_scroll();
    vertical_->set_range(bar);
    Rect cells = room(), client = sheet_.window().client();
    strip_->window().move({0, cells.bottom, cells.right, client.bottom});
    vertical_->window().move({cells.right, 0, client.right, cells.bottom});
    vertical_->window().show(bar.can_scroll());
    return bar.can_scroll() != was_needed;
}

void SheetBars::show_tabs(const std::vector<std::string>& captions)
{
    constexpr int vertical_bar_id = 0xFFFD;
    auto strip = std::make_unique<forms::CvenTAB>(sheet_);
    auto vertical = std::make_unique<forms::CvenO>(sheet_, vertical_bar_id, "Vb0");
    strip->set_tabs(captions);
    strip_ = strip.get();
    vertical_ = vertical.get();
    sheet_.children.push_back(std::move(strip));
    sheet_.children.push_back(std::move(vertical));
    sheet_.window().set_bar(Axis::horizontal, {});
    sheet_.window().set_bar(Axis::vertical, {});
    sheet_.window().send(message::size);
}

void SheetBars::remove_tabs()
{
    if (!std::exchange(strip_, nullptr))
        return;
    vertical_ = nullptr;
    for (std::unique_ptr<Cveni>& child : std::exchange(sheet_.children, {}))
        Cvencon::discard(std::move(child));
    sheet_.window().send(message::size);
}

bool SheetBars::is_strip(const WindowRef& window) const
{
    return strip_ && window.get() == &strip_->window();
}

int SheetBars::chosen_tab() const
{
    return strip_->current_tab();
}

void SheetBars::choose_tab(int tab) const
{
    strip_->select_tab(tab);
}

void SheetBars::show_tip(std::string_view text, const window::ScrollBar& bar, int top)
{
    constexpr Colour colour = 0xC4FFFF;
    if (!tip_)
        tip_ = forms::CvenTIP::create(sheet_.window(), colour, forms::CvenTIP::Placement::ends_at_the_point);
    Rect frame = sheet_.window().screen_rect();
    std::int64_t track = frame.height() - 2 * scroll_bar_thickness;
    int thumb = static_cast<int>(bar.position * track / (std::int64_t{bar.maximum} + 1));
    tip_->show_text(text, Point{frame.right - 2 * scroll_bar_thickness, frame.top + top + thumb});
}

void SheetBars::hide_tip()
{
    if (std::shared_ptr<forms::CvenTIP> tip = std::exchange(tip_, nullptr))
        tip->destroy();
}

} // namespace grid
