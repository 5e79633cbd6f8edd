#pragma once

#include "forms/types.hpp"
#include "window/popup_menu.hpp"

namespace forms {

using window::MenuItem;

// A menu whose items carry icons: a popup, or the bar of a form (`Cven::set_menu`).
class Cmenu : public window::Menu {
public:
    Cmenu() = default;
    Cmenu(const Cmenu&) = delete;
    Cmenu& operator=(const Cmenu&) = delete;

    // The item may be changed until the next is added.
    MenuItem& add_item(int id, std::string_view text, std::string_view icon = {});
    void add_separator();
    Cmenu& add_submenu(int id, std::string_view text, std::string_view icon = {});
    void add_popup(int id, Cmenu& submenu, std::string_view text,
                   std::string_view icon = {}); // stays the caller's
    void clear();

    // These answer 0, or 1 without such an item. Commands are also found in submenus.
    MenuItem* find_command(int id);
    int delete_item(int id);
    int enable_command(int id, bool enabled);
    int enable_item(bool enabled); // the one that leads to this submenu

    // Shows it at a point in a window's client area: the id of the item chosen, or 0.
    int choose(Window& window, Point point) const;
    // The same, but the choice is posted to the owner as a command.
    void track_popup(Window& owner, Window& window, Point point) const;

    Size measure(const MenuItem& item) const override;
    void draw(canvas::Canvas& canvas, Rect area, const MenuItem& item, bool selected) const override;

private:
    friend class MenuBar;

    static Size text_size(const MenuItem& item);
    void enable(MenuItem& item, bool enabled);
    void changed();

    Cmenu* parent_ = nullptr;
    WindowRef bar_;
    std::vector<std::unique_ptr<Cmenu>> own_submenus_;
};

} // namespace forms
