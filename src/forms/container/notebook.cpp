#include "core/settings/state.hpp"
#include "forms/container.hpp"
#include "forms/form.hpp"

namespace forms {

Cveni* CvenT::current_page() const
{
    return kind == 'N' && page_ >= 1 && page_ <= page_count() ? children[page_].get() : nullptr;
}

Cveni* CvenT::tab_of(int page) const
{
    return kind == 'N' && page >= 1 && page <= page_count()
               ? children.front()->find_by_id(id + tab_button_offset + page)
               : nullptr;
}

// A checked tab reports it, which shows its page; tabs that are plain or radio buttons do not.
void CvenT::check_tab(int page)
{
    if (Cveni* tab = tab_of(page)) {
        tab->window().send(message::set_value, 1);
        show_page(page);
    }
}

void CvenT::show_page(int page)
{
    if (page == page_ || page < 1 || page > page_count())
        return;
    window::HandlerRunning running{window()};
    Cveni* before = current_page();
    Cveni& next = *children[page];
    page_ = page;
    core::state_set_int("venTN", get_name(), page);
    if (before)
        before->window().show(false);
    next.window().show();
    window().invalidate();
    if (window().is_visible()) {
        auto* container = dynamic_cast<Cvencon*>(&next);
        Window* first = container ? container->first_focus_window() : nullptr;
        if (!first && next.role() != Role::container && next.tab_stop != TabStop::never)
            first = &next.window();
        if (Cveni* tab = tab_of(page); !first && tab && tab->window().is_visible())
            first = &tab->window();
        if (first)
            first->set_focus();
    }
    if (Cven* form = get_window())
        form->collect_open_pages();
    report(next.id);
}

void CvenT::turn_page(bool backwards)
{
    const int count = page_count();
    for (int steps = 1; steps < count; ++steps) {
        const int page = (std::max(page_, 1) - 1 + (backwards ? count - steps : steps)) % count + 1;
        if (const Cveni* tab = tab_of(page); tab && !tab->hidden)
            return check_tab(page);
    }
}

void CvenT::select_page(int page_id)
{
    if (const int page = index_of_child(page_id); page != page_)
        check_tab(page);
}

void CvenT::set_page_hidden(int page_id, bool hide)
{
    window::HandlerRunning running{window()};
    const int page = index_of_child(page_id);
    Cveni* tab = tab_of(page);
    if (!tab)
        return;
    for (int other = 1; hide && page == page_ && other <= page_count(); ++other)
        if (const Cveni* other_tab = tab_of(other); other != page && other_tab && !other_tab->hidden)
            check_tab(other);
    if (tab->hidden == hide)
        return;
    tab->window().show(!hide);
    tab->set_hidden(hide);
}

int CvenT::current_page_value() const
{
    return current_page() ? current_page()->id : 0;
}

int CvenT::page_tab_id(int page_id) const
{
    const int page = index_of_child(page_id);
    return page >= 1 ? id + tab_button_offset + page : 0;
}

void CvenT::collect_open_pages(std::vector<int>& pages) const
{
    if (current_page())
        pages.push_back(current_page()->id);
    for (const std::unique_ptr<Cveni>& child : children)
        if (auto* inner = dynamic_cast<CvenT*>(child.get());
            inner && (kind != 'N' || inner == current_page()))
            inner->collect_open_pages(pages);
}

} // namespace forms
