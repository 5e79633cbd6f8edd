#pragma once

#include "window/window.hpp"

namespace window {

class Menu;

struct MenuItem {
    int id = 0;
    std::string text = {}; // none for a separator; "&" marks its letter, a tab begins the name of its key
    std::string icon = {};
    bool enabled = true;
    bool checked = false;
    bool hidden = false;
    bool bold = false;
    Menu* submenu = nullptr;

    bool can_be_chosen() const { return enabled && !hidden && !text.empty(); }
};

// The items of a menu; how they look is a matter of the class that derives from it.
class Menu {
public:
    std::vector<MenuItem> items;

    virtual ~Menu() = default;
    virtual Size measure(const MenuItem& item) const = 0;
    virtual void draw(canvas::Canvas& canvas, Rect area, const MenuItem& item, bool selected) const = 0;

    int position_of_letter(char32_t letter) const; // -1 when no item has it
};

bool has_marked_letter(std::string_view text, char32_t letter); // behind a "&", in any case

// Shows a menu at a point of the screen until the user chooses: the id of the item, or 0.
int run_popup_menu(const Menu& menu, Window& owner, Point on_screen);

// Where a window that is an open menu shows the item of a text.
std::optional<Rect> menu_item_area(Window& window, std::string_view text);

} // namespace window
