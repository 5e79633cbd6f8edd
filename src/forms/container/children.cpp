#include "core/settings/state.hpp"
#include "core/text/text.hpp"
#include "drawing/interface_style.hpp"
#include "drawing/text_measures.hpp"
#include "forms/container.hpp"
#include "forms/form.hpp"
#include "forms/layout/options.hpp"

namespace forms {

using namespace core;

namespace {

CvenT* as_container(const std::unique_ptr<Cveni>& control)
{
    return control->role() == Role::container ? static_cast<CvenT*>(control.get()) : nullptr;
}

// The container, then its children, then what lies deeper.
template <typename Test>
Cveni* find_among(CvenT& container, const Test& is_wanted)
{
    if (is_wanted(container))
        return &container;
    for (const std::unique_ptr<Cveni>& child : container.children)
        if (is_wanted(*child))
            return child.get();
    for (const std::unique_ptr<Cveni>& child : container.children)
        if (CvenT* inner = as_container(child))
            if (Cveni* found = find_among(*inner, is_wanted))
                return found;
    return nullptr;
}

constexpr OptionLetter letters[] = {
    {'l', -1, 1, -1, 5, "interface font of the labels and buttons in it"},
    {'b', 0, 2, -256, 255, "frame around it: 0 none, 1 to 6 a style"},
    {'m', 0, 4, 0, 255, "margin inside, in pixels"},
    {'m', 15, 15, 0, 15, "its sides, added up: 1 left, 2 right, 4 top, 8 bottom", 1},
    {'t', 0, 1, -1, 6, "N: look of the tabs; -1 hides them"},
    {'r', 0, 1, 0, 3, "shows its caption as a title"},
    {'c', 0, 1, 0, 0xFFFFFF, "colour of its tab, as a page"},
    {'v', 0, 1, 0, 1, "V: scrolls when it is too high"},
    {'N', 0, 1, 0, 1, "N: Ctrl+Tab does not turn the page"},
};

} // namespace

std::unique_ptr<Cveni> create_container(Cvencon& parent, int id, std::string_view options,
                                        std::string_view caption)
{
    int depth = 0;
    for (const Cveni* outer = &parent; outer; outer = outer->parent)
        depth += outer->role() == Role::container;
    return depth < CvenT::deepest_nesting ? std::make_unique<CvenT>(parent, id, options, caption) : nullptr;
}

CvenT::CvenT(Cvencon& parent, int id, std::string_view options, std::string_view caption)
    : Cvencon(parent, id, 'T')
{
    kind = take_kind(options, "HVNP", 'H');
    const OptionReader option{letters, options};
    look_ = option('l');
    border = option('b');
    tab_style_ = option('t');
    titled_ = option('r') != 0;
    tab_colour_ = option('c');
    scrolls_ = kind == 'V' && option('v');
    keeps_page_on_control_tab_ = option('N');

    const int margin = option('m'), sides = option('m', 1);
    auto padding = [&](int side) { return (kind == 'N' ? 2 : 0) + (sides & side ? margin : 0); };
    padding_ = {.left = padding(1), .top = padding(4), .right = padding(2), .bottom = padding(8)};

    create_window().store_text(caption_text(caption));
    if (titled_)
        padding_.top += drawing::text_block_size_font(drawing::interface_font(0), window().text()).height;
    if (kind == 'N')
        page_ = state_get_int("venTN", get_name(), 1);
}

void CvenT::rebuild(std::string_view layout, bool arrange_parent)
{
    window::HandlerRunning running{window()};
    const bool had_focus = window().holds(this_desktop().focus());
    default_focus_ = nullptr;
    for (std::unique_ptr<Cveni>& child : std::exchange(children, {}))
        discard(std::move(child));
    add_tab_bar();
    apply_layout(layout, 0);
    measure();
    if (arrange_parent && parent)
        parent->arrange();
    arrange();
    if (Cven* form = get_window())
        form->collect_open_pages();
    if (Window* first = had_focus && !this_desktop().focus() ? first_focus_window() : nullptr)
        first->set_focus();
}

CvenT& CvenT::outermost_container()
{
    auto* outer = dynamic_cast<CvenT*>(parent);
    return outer ? outer->outermost_container() : *this;
}

int CvenT::index_of_child(int child_id) const
{
    auto found = std::ranges::find(children, child_id, &Cveni::id);
    return found == children.end() ? -1 : static_cast<int>(found - children.begin());
}

void CvenT::collect_controls(std::vector<Cveni*>& controls, int flags)
{
    for (const std::unique_ptr<Cveni>& child : children) {
        using enum Role;
        const bool is_choice = is_one_of(child->role(), check_box, radio_button, choice, list);
        if ((is_choice && (flags & choices)) || (child->role() == field && (flags & fields)))
            controls.push_back(child.get());
        else if (CvenT* inner = as_container(child))
            inner->collect_controls(controls, fields | choices);
    }
}

std::vector<int> CvenT::collect_control_ids(int flags)
{
    std::vector<Cveni*> controls;
    collect_controls(controls, flags);
    std::vector<int> ids;
    for (const Cveni* control : controls)
        ids.push_back(control->id);
    return ids;
}

int CvenT::checked_radio()
{
    for (std::size_t i = 0; i < children.size() && children[i]->role() == Role::radio_button; ++i)
        if (children[i]->window().send(message::get_value) != 0)
            return static_cast<int>(i) + 1;
    return 0;
}

void CvenT::check_radio(int number)
{
    for (std::size_t i = 0; i < children.size() && children[i]->role() == Role::radio_button; ++i)
        children[i]->window().send(message::set_value, std::cmp_equal(i + 1, number));
}

void CvenT::set_colour(Colour Cveni::*which, Colour colour)
{
    this->*which = colour;
    for (const std::unique_ptr<Cveni>& child : children) {
        *child.*which = colour;
        if (CvenT* inner = as_container(child))
            inner->set_colour(which, colour);
    }
    window().invalidate();
}

void CvenT::set_background_image(std::string_view reference)
{
    background_image_ = reference;
    window().invalidate();
}

Cveni* CvenT::find_by_id(int wanted)
{
    return find_among(*this, [&](const Cveni& control) { return control.id == wanted; });
}

Cveni* CvenT::find_by_hwnd(const Window* wanted)
{
    return find_among(*this, [&](const Cveni& control) { return &control.window() == wanted; });
}

Cveni* CvenT::find_by_accelerator(char32_t letter)
{
    for (const std::unique_ptr<Cveni>& child : children)
        if (Cveni* found = child->find_by_accelerator(letter))
            return found;
    return nullptr;
}

void CvenT::dump(std::string& lines)
{
    Cveni::dump(lines);
    for (std::size_t i = 0; i < children.size(); ++i)
        children[i]->dump(lines);
}

// The pages of a disabled notebook can still be read.
void CvenT::enable(bool enabled)
{
    window::HandlerRunning running{window()};
    for (std::size_t i = 0; i < children.size(); ++i)
        if (children[i]->role() != Role::tab)
            children[i]->enable(enabled);
}

int CvenT::collapse_child(const Window* child_window, bool collapse)
{
    auto found =
        std::ranges::find_if(children, [&](const auto& child) { return &child->window() == child_window; });
    if (found == children.end())
        return 1;
    Cveni& child = **found;
    child.size_w = collapse ? 0 : child.inner_w > 0 ? child.outer_width() : -1;
    child.size_h = collapse ? 0 : child.inner_h > 0 ? child.outer_height() : -1;
    arrange();
    if (collapse)
        child.pass_focus_on();
    return 0;
}

ControlType container_type()
{
    return {create_container,
            "a row (H), a column (V), a notebook (N) whose children are pages, or a panel that the form "
            "arranges (P)",
            letters};
}

} // namespace forms
