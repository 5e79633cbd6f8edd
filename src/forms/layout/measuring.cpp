#include "forms/container.hpp"
#include "forms/layout/axes.hpp"

namespace forms {

namespace {

using Controls = std::span<const std::unique_ptr<Cveni>>;

constexpr int tab_padding = 12;
constexpr int restore_splitter = 10000;

// Afterwards a size is pixels or a weight. Weighted margins centre a fixed control in its slot.
void normalise(Cveni& control, const AxisFields& axis)
{
    int& size = control.*axis.size;
    int& inner = control.*axis.inner;
    if (inner == unset)
        inner = -1;
    if (size > 1)
        size += 2 * control.border_width();
    else if (size == 1 || (size == unset && inner > 0))
        size = std::abs((control.*axis.outer)());
    else if (size == unset)
        size = -1;
    for (int* margin : {&(control.*axis.margin_before), &(control.*axis.margin_after)})
        if (*margin == unset)
            *margin = size > 0 ? -1 : 0;
}

// One behind the other, with enough to share that each weight gets its natural size.
std::int64_t sum_of(Controls controls, const AxisFields& axis)
{
    std::int64_t fixed = 0, weights = 0, shared = 0;
    for (const auto& control : controls)
        (*control.*axis.size < 0 ? weights : fixed) += std::abs(*control.*axis.size);
    for (const auto& control : controls)
        if (const int size = *control.*axis.size; size < 0)
            shared = std::max(shared, weights * std::abs((*control.*axis.outer)()) / -size);
    return fixed + shared;
}

std::int64_t largest_of(Controls controls, const AxisFields& axis)
{
    int largest = 0;
    for (const auto& control : controls) {
        const int size = *control.*axis.size;
        largest = std::max(largest, size >= 0 ? size : std::abs((*control.*axis.outer)()));
    }
    return largest;
}

std::int64_t needed(char kind, Controls controls, const AxisFields& axis)
{
    if (kind == 'P' || controls.empty())
        return 0;
    if (kind == 'N')
        return largest_of(controls.subspan(1), axis) + std::max(*controls.front().*axis.size, 0);
    return (kind == 'H') == (axis.size == widths.size) ? sum_of(controls, axis) : largest_of(controls, axis);
}

// Style 2 shares the bar by the natural widths plus half their average; the others but 0 keep their own.
void size_tabs(Controls tabs, int style)
{
    std::int64_t sum = 0;
    for (const auto& tab : tabs)
        sum += std::abs(tab->outer_width());
    for (const auto& tab : tabs) {
        const int natural = std::abs(tab->outer_width());
        if (style == 2)
            tab->size_w = limited_size(-natural - sum / (2 * std::ssize(tabs)));
        else if (style > 0)
            tab->size_w = natural + tab_padding;
    }
}

} // namespace

// Handlers may change the children meanwhile: the loops that send messages go by index.
void CvenT::measure()
{
    window::HandlerRunning running{window()};
    tab_stop = TabStop::never;
    for (std::size_t i = 0; i < children.size(); ++i) {
        Cveni& child = *children[i];
        child.measure();
        tab_stop = std::max(tab_stop, child.tab_stop);
        normalise(child, widths);
        normalise(child, heights);
    }
    if (kind == 'N' && !children.empty()) {
        page_ = std::clamp(page_, std::min(1, page_count()), page_count());
        if (auto* bar = dynamic_cast<CvenT*>(children.front().get()))
            size_tabs(bar->children, tab_style_);
        check_tab(page_);
    }
    for (auto [axis, padding] :
         {std::pair{widths, padding_.left + padding_.right}, {heights, padding_.top + padding_.bottom}})
    {
        const int size = limited_size(needed(kind, children, axis) + padding);
        const bool stretches =
            std::ranges::any_of(children, [field = axis.size](auto& child) { return *child.*field < 0; });
        if (int& inner = this->*axis.inner; inner == unset || inner == 0)
            inner = stretches ? -size : size;
    }
    for (std::size_t i = 0; i < children.size(); ++i)
        if (children[i]->role() == Role::splitter)
            children[i]->window().send(message::set_value, restore_splitter);
    mark_tab_stops();
}

void CvenT::mark_tab_stops()
{
    bool in_run = false;
    for (const std::unique_ptr<Cveni>& child : children) {
        if (child->role() == Role::placeholder)
            continue;
        const bool is_member = child->tab_stop == TabStop::in_group;
        if (is_member && !in_run)
            tab_stop = child->tab_stop = TabStop::always;
        in_run = is_member;
    }
}

} // namespace forms
