#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "forms/container.hpp"
#include "forms/layout/item.hpp"

namespace forms {

using namespace core;

namespace {

std::string_view take_token(std::string_view& line)
{
    line = trim_view(line);
    return take_piece(line, ' ');
}

void take_sizes(Cveni& control, const LayoutItem& item)
{
    control.size_w = item.width.size;
    control.margin_before_w = item.width.margin_before;
    control.margin_after_w = item.width.margin_after;
    control.inner_w = item.width.inner;
    control.size_h = item.height.size;
    control.margin_before_h = item.height.margin_before;
    control.margin_after_h = item.height.margin_after;
    control.inner_h = item.height.inner;
}

std::string_view tab_code(int tab_style)
{
    constexpr std::string_view from_the_third[] = {"BNb3", "Bb3", "B", "BRb0"};
    return tab_style >= 3 ? from_the_third[tab_style - 3] : "BN";
}

} // namespace

// Each line is "PARENT[,ITEM] ITEM ITEM…": an item behind the comma takes the rest of the line.
void CvenT::apply_layout(std::string_view text, int unit)
{
    window::HandlerRunning running{window()};
    CvenT* current = this;
    while (!text.empty()) {
        std::string_view line = take_piece(text, '\n');
        std::string_view head = take_token(line);
        const int parent_id = text_to_int_plain(take_piece(head, ','));
        Cveni* target = parent_id == 0 ? current : find_by_id(parent_id);
        if (auto* container = dynamic_cast<CvenT*>(target); container && !head.empty())
            target = container->add_item(parse_layout_item(head, unit));
        if (auto* container = dynamic_cast<CvenT*>(target))
            container->add_items(line, unit, current);
        else if (target && !trim_view(line).empty())
            target->apply_layout(trim_view(line), unit);
    }
}

// An item without an id follows the one before it; placeholders do not count.
void CvenT::add_items(std::string_view line, int unit, CvenT*& last_container)
{
    int previous = 0;
    while (!line.empty()) {
        LayoutItem item = parse_layout_item(take_token(line), unit);
        if (item.code.empty())
            continue;
        const bool counts = !item.code.starts_with('N');
        if (item.id == 0 && counts && previous != 0)
            item.id = previous + 1;
        if (counts && item.id != 0 && item.id < first_automatic_id)
            previous = item.id;
        if (auto* container = dynamic_cast<CvenT*>(add_item(std::move(item))))
            last_container = container;
    }
}

Cveni* CvenT::add_item(LayoutItem item)
{
    if (item.code.empty())
        return nullptr;
    if (look_ >= 0 && !item.code.starts_with('T'))
        item.code += text_printf("l%d", look_);
    const bool is_page = kind == 'N' && !children.empty();
    const bool is_indented = is_page && std::erase(item.caption, '\t') > 0;
    std::unique_ptr<Cveni> made =
        create_control(*this, item.id != 0 ? item.id : next_auto_id(), item.code, item.caption);
    if (!made)
        return nullptr;
    Cveni& control = *children.emplace_back(std::move(made));
    take_sizes(control, item);
    if (item.code.find('*') != item.code.npos)
        default_focus_ = &control;
    if (auto* container = dynamic_cast<CvenT*>(&control))
        container->add_tab_bar();
    if (is_page)
        add_tab(control, {.caption = item.caption, .width = {.margin_before = is_indented ? 16 : unset}});
    return &control;
}

void CvenT::add_tab_bar()
{
    if (kind == 'N')
        add_item({.code = "T", .height = {.size = 1}});
}

void CvenT::add_tab(const Cveni& page, LayoutItem tab)
{
    auto* bar = dynamic_cast<CvenT*>(children.front().get());
    if (!bar)
        return;
    tab.id = id + tab_button_offset + static_cast<int>(bar->children.size()) + 1;
    tab.code = text_printf("%sl%d", tab_code(tab_style_), std::max(look_, 0));
    if (auto* container = dynamic_cast<const CvenT*>(&page); container && container->tab_colour_ != 0)
        tab.code += text_printf("c%d", container->tab_colour_);
    tab.height.size = -1;
    bar->add_item(std::move(tab));
}

} // namespace forms
