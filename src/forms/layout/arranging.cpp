#include "core/temporarily.hpp"
#include "forms/container.hpp"
#include "forms/layout/axes.hpp"
#include "forms/utilities.hpp"

#include <cmath>

namespace forms {

namespace {

constexpr int narrowest_squeezed = 32;
constexpr int deepest_arranging = 2; // a scroll bar that comes changes the width, and so arranges again

// A row rounds the running sum of its weights and squeezes what is fixed when it must; a column rounds
// each share on its own. The last weight takes what is left. What scrolls is not squeezed.
void share(const std::vector<Cveni*>& controls, const AxisFields& axis, int start, int room, bool scrolls)
{
    const bool is_row = axis.size == widths.size;
    std::int64_t free = room, weights = 0, wanted = 0;
    for (const Cveni* control : controls) {
        free -= std::max(control->*axis.size, 0);
        weights -= std::min(control->*axis.size, 0);
        wanted += control->*axis.size < 0 ? std::abs((control->*axis.outer)()) : 0;
    }
    const bool overflows = scrolls && free < wanted;
    const double factor = static_cast<double>(free) / static_cast<double>(std::max<std::int64_t>(weights, 1));
    std::int64_t deficit = is_row ? std::max<std::int64_t>(-free, 0) : 0;
    std::int64_t weighed = 0, given = 0, cursor = start;
    for (Cveni* control : controls) {
        std::int64_t length = control->*axis.size;
        if (length < 0 && overflows) {
            length = std::abs((control->*axis.outer)());
        } else if (length < 0) {
            weighed -= length;
            length = weighed == weights ? free - given
                     : is_row           ? std::llround(weighed * factor) - given
                                        : std::llround(-length * factor);
            length = std::max<std::int64_t>(length, 0);
            given += length;
        } else {
            const std::int64_t yielded =
                std::min(deficit, std::max<std::int64_t>(length - narrowest_squeezed, 0));
            length -= yielded;
            deficit -= yielded;
        }
        control->*axis.start = limited_size(cursor);
        control->*axis.length = limited_size(length);
        cursor += length;
    }
}

// Negative margins are weights: they share what a fixed control leaves, or the slot with a weighted one.
void place_in_slot(Cveni& control, const AxisFields& axis)
{
    const std::int64_t slot = control.*axis.length;
    const int outer = (control.*axis.outer)();
    const std::int64_t size = control.*axis.size <= 0 && outer > 0 ? outer : control.*axis.size;
    std::int64_t before = control.*axis.margin_before, after = control.*axis.margin_after;
    if (size > 0 && before < 0 && after < 0) {
        before = before * (slot - size) / (before + after);
        after = slot - size - before;
    } else if (size > 0 && before < 0) {
        before = slot - size - after;
    } else if (size > 0 && after < 0) {
        after = slot - size - before;
    } else if (size < 0 && before < 0 && after < 0) {
        const std::int64_t weights = before + after + size;
        before = slot * before / weights;
        after = slot * after / weights;
    } else if (size < 0 && before < 0) {
        before = before * (slot - after) / (before + size);
    } else if (size < 0 && after < 0) {
        after = after * (slot - before) / (after + size);
    }
    before = std::max<std::int64_t>(before, 0);
    after = std::max<std::int64_t>(after, 0);
    control.*axis.start = limited_size(control.*axis.start + before + control.border_width());
    control.*axis.length = std::max(limited_size(slot - before - after - 2 * control.border_width()), 0);
}

void set_slot(Cveni& control, Rect slot)
{
    control.x = slot.left;
    control.y = slot.top;
    control.w = slot.width();
    control.h = slot.height();
}

} // namespace

void CvenT::arrange()
{
    if (arranging_ >= deepest_arranging)
        return;
    window::HandlerRunning running{window()};
    core::Temporarily nested{arranging_, arranging_ + 1};
    const Rect area{padding_.left, padding_.top, w - padding_.right, h - padding_.bottom};
    std::vector<Cveni*> shown;
    for (const std::unique_ptr<Cveni>& child : children)
        if (!child->hidden && kind != 'P')
            set_slot(*shown.emplace_back(child.get()), area);

    if (kind == 'H')
        share(shown, widths, area.left, area.width(), false);
    else if (kind == 'V')
        share(shown, heights, area.top, area.height(), scrolls_);
    else if (kind == 'N' && !children.empty())
        arrange_notebook(area);
    for (Cveni* child : shown) {
        place_in_slot(*child, widths);
        place_in_slot(*child, heights);
    }
    if (scrolls_)
        update_scroll_range();
    move_children();
}

void CvenT::arrange_notebook(Rect area)
{
    const int bar_height = tab_style_ < 0 ? 0 : std::max(children.front()->size_h, 0);
    area.top += bar_height;
    for (std::size_t i = 0; i < children.size(); ++i) {
        set_slot(*children[i], i == 0 ? Rect{0, 0, w, bar_height} : area);
        children[i]->window().show(i == 0 ? tab_style_ >= 0 : std::cmp_equal(i, page_));
    }
}

Point CvenT::offset_of(std::size_t index) const
{
    return {std::cmp_less(index, frozen_index_) ? 0 : offset_.x, offset_.y};
}

void CvenT::move_children()
{
    window().invalidate();
    for (std::size_t i = 0; i < children.size(); ++i) {
        Cveni& child = *children[i];
        const Rect place =
            child.hidden ? Rect{} : Rect::at({child.x, child.y}, {child.w, child.h}).moved(offset_of(i));
        move_window(child.window(), place.left, place.top, place.width(), place.height());
    }
}

void CvenT::update_scroll_range()
{
    window::ScrollBar bar = window().bar(Axis::vertical);
    bar.maximum = 0;
    for (const std::unique_ptr<Cveni>& child : children)
        if (!child->hidden && child->window().is_alive())
            bar.maximum = child->y + child->h;
    bar.page = h + 1;
    window().set_bar(Axis::vertical, bar);
    offset_.y = -window().bar(Axis::vertical).position;
}

} // namespace forms
