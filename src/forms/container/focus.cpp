#include "core/text/text.hpp"
#include "drawing/interface_style.hpp"
#include "forms/container.hpp"
#include "forms/requests.hpp"

namespace forms {

namespace {

constexpr int characters_in_view = 10; // of a field that gets the focus

bool is_usable(const Cveni& control)
{
    return control.window().is_visible() && control.window().is_enabled() && !control.hidden;
}

bool is_candidate(const Cveni& control)
{
    return control.tab_stop == TabStop::always && control.w > 0 && control.h > 0 && is_usable(control);
}

bool holds_others(const Cveni& control)
{
    return control.role() == Role::container || dynamic_cast<const Cvencom*>(&control);
}

} // namespace

Cveni* CvenT::find_first_focus(FocusCandidates& candidates)
{
    if (default_focus_ && is_usable(*default_focus_))
        return default_focus_;
    for (const std::unique_ptr<Cveni>& child : children) {
        if (!is_candidate(*child))
            continue;
        if (Cveni* marked = holds_others(*child) ? child->find_first_focus(candidates) : nullptr)
            return marked;
        const bool is_preferred =
            (child->role() == Role::field && !child->is_read_only()) || child->id == first_function_key_id;
        if (Cveni*& slot = is_preferred ? candidates.preferred : candidates.any;
            !slot && child->role() != Role::container)
            slot = child.get();
    }
    return nullptr;
}

bool CvenT::focus_next(int after, TabOrder order)
{
    window::HandlerRunning running{window()};
    const bool backwards = order == TabOrder::backwards;
    const int step = backwards ? -1 : 1;
    const int start = after == 0 ? -1 : index_of_child(after);
    int i = start >= 0 ? start + step : backwards ? static_cast<int>(children.size()) - 1 : 0;
    for (; i >= 0 && i < std::ssize(children); i += step)
        if (offer_focus(*children[i], order))
            return true;
    return after != 0 && parent && parent->focus_next(id, order);
}

bool CvenT::offer_focus(Cveni& child, TabOrder order)
{
    if (!is_candidate(child) || child.is_read_only())
        return false;
    if (holds_others(child))
        return child.focus_next(0, order);
    if (kind == 'H' && w > 0)
        ask_to_show(child, order);
    focus_in_view(child.window());
    return true;
}

// Only the form knows what else must scroll with this row.
void CvenT::ask_to_show(const Cveni& child, TabOrder order)
{
    const bool backwards = order == TabOrder::backwards;
    const int index = index_of_child(child.id);
    if (index < frozen_index_ || !parent)
        return;
    const int reach = characters_in_view * drawing::interface_font(1).average_width();
    const int left = child.x + offset_.x;
    if (left >= frozen_width_ && (backwards || left + std::min(child.w, reach) <= w))
        return;
    const int beyond = index + 1 == std::ssize(children) ? child.w + 1 : 0;
    EventMessage request =
        command_event(notification::scroll_request, id, backwards ? child.x : child.x + reach + beyond);
    request.window = window();
    if (auto* outer = dynamic_cast<CvenT*>(parent))
        outer->dispatch(request);
}

void CvenT::scroll_to_show(const Window& inner)
{
    constexpr int border = 2;
    const window::ScrollBar& bar = window().bar(Axis::vertical);
    if (!scrolls_ || !bar.can_scroll())
        return;
    const int top = window().from_screen(inner.screen_rect().corner()).y - border;
    const int below = top + inner.rect().height() + 2 * border - window().client().height();
    if (const int distance = std::min(top, std::max(below, 0)); distance != 0)
        scroll_to(Axis::vertical, bar.clamped(std::int64_t{bar.position} + distance));
}

void focus_in_view(Window& target)
{
    for (Window* outer = target.parent(); outer; outer = outer->parent())
        if (auto* column = dynamic_cast<CvenT*>(control_of(outer)))
            column->scroll_to_show(target);
    target.set_focus();
}

} // namespace forms
