/*
 * Shows a `Cmenu` as a horizontal bar and turns a click or a menu letter into a command. Both lead
 * to `open`, which runs the item's popup, if it has one, and posts the chosen id to the top-level
 * window. Positions are indexes into the menu's items, and areas are worked out from the texts on
 * each use, so a changed menu needs only a repaint.
 */
#include "forms/menu_bar.hpp"

#include "core/system/library_environment.hpp"
#include "drawing/interface_style.hpp"
#include "forms/backgrounds.hpp"

namespace forms {

class MenuBar : public Window {
public:
    explicit MenuBar(Cmenu& menu)
        : menu_(menu)
    {
    }

    // From here on, changes to the menu repaint this bar. A menu remembers one bar, so linking
    // another replaces the first.
    void link() { menu_.bar_ = this; }

    int handle(EventMessage& event) override
    {
        if (event.message == message::paint)
            paint();
        else if (event.message == message::left_down || event.message == message::left_double_click)
            open(position_at(event.point));
        else if (event.message == message::menu_letter)
            return open(menu_.position_of_letter(event.wparam));
        else
            return Window::handle(event);
        return 0;
    }

private:
    static constexpr int padding = 7;
    static constexpr int sunken = 3;

    // Adds up the widths before the item, so `position` must be a valid index. Texts 30 and 40
    // wide give 0 to 44 and 44 to 98, with 7 pixels on each side; a hidden item has no width.
    Rect area_of(int position) const
    {
        Rect area{0, 0, 0, menu_bar_height()};
        for (const MenuItem& item : std::span{menu_.items}.first(position + 1)) {
            area.left = area.right;
            area.right += item.hidden ? 0 : Cmenu::text_size(item).width + 2 * padding;
        }
        return area;
    }

    int position_at(Point point) const
    {
        for (int position = 0; position < std::ssize(menu_.items); ++position)
            if (area_of(position).contains(point) && menu_.items[position].can_be_chosen())
                return position;
        return -1;
    }

    // Tells whether the position led to an item, which `handle` returns for a menu letter. It is
    // also true when the opening is given up because the entry could not be ended.
    bool open(int position)
    {
        if (position < 0)
            return false;
        // A command finds what was typed. Its report may change the menu, or close the form.
        if (!end_focused_entry() || !is_alive() || position >= std::ssize(menu_.items))
            return true;
        // A copy, because the menu's items may change while the popup runs.
        const MenuItem item = menu_.items[position];
        const Rect area = area_of(position);
        // Set before the popup starts, so that the item is painted sunken for as long as it is
        // open.
        opened_ = position;
        invalidate();
        const int id = item.submenu
                           ? run_popup_menu(*item.submenu, *this, to_screen({area.left, area.bottom}))
                           : item.id;
        opened_ = -1;
        invalidate();
        // An id of 0 means that nothing was chosen. The command is posted, so it is handled after
        // this method has finished.
        if (id != 0)
            top().post(command_event(0, id));
        return true;
    }

    void paint()
    {
        Cdibdc context{*this};
        if (core::library_environment().textured_menus)
            paint_background_rect(*this, context, client());
        else
            context.fill(client(), system_colour::menu);
        context.font = drawing::interface_font(0);
        for (int position = 0; position < std::ssize(menu_.items); ++position) {
            const MenuItem& item = menu_.items[position];
            const Rect area = area_of(position);
            if (position == opened_)
                context.frame_3d(area.left, area.top, area.right, area.bottom, sunken);
            if (!item.hidden)
                context.text_in_rect(area, item.text, item.enabled ? "h1s1" : "h1s1f4",
                                     drawing::text_format::no_clip);
        }
    }

    Cmenu& menu_;
    int opened_ = -1;
};

// The link is made once the bar exists as a child of the window.
std::shared_ptr<Window> add_menu_bar(Window& top, Cmenu& menu)
{
    const std::shared_ptr<MenuBar> bar = top.add_child<MenuBar>(-1, menu);
    bar->link();
    return bar;
}

// At least 20: a line height of 13 gives 20, one of 18 gives 22.
int menu_bar_height()
{
    return std::max(drawing::interface_font(0).line_height() + 4, 20);
}

} // namespace forms
