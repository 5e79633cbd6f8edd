/*
 * Builds menus as a tree of items, finds and changes commands in it, and measures and draws each
 * item for the popup that shows it. An item points to its submenu and the submenu back to its
 * parent; only those made by `add_submenu` belong to the menu. Changes to the items through these
 * methods go through `changed`, which repaints the bar if the menu is linked to one.
 */
#include "forms/menu.hpp"

#include "core/system/library_environment.hpp"
#include "drawing/interface_style.hpp"
#include "drawing/text_measures.hpp"
#include "forms/backgrounds.hpp"

namespace forms {

using namespace drawing;

namespace {

constexpr int separator_height = 10;
constexpr int lowest_item = 18;
constexpr int icon_column = 20;
constexpr std::string_view check_mark = "¡60BAR3";

// The texture is that of the active form; without one, or for a selected item, the area gets a
// plain colour.
void draw_background(Cdibdc& context, Rect area, bool selected)
{
    const Window* form = this_desktop().active();
    if (selected || !form || !core::library_environment().textured_menus)
        return static_cast<void>(
            context.fill(area, selected ? system_colour::highlight : system_colour::menu));
    paint_background_rect(*form, context, area);
    context.fill({area.left, area.top, icon_column + 1, area.bottom}, system_colour::button_light);
}

// Four columns of 1, 3, 5 and 7 pixels, from right to left, make a triangle that points right.
void draw_submenu_arrow(Cdibdc& context, Rect area)
{
    for (int column = 0; column < 4; ++column)
        context.fill(Rect{-column, -column, 1 - column, column + 1}.moved({area.right - 6, area.centre().y}),
                     context.text_colour);
}

} // namespace

MenuItem& Cmenu::add_item(int id, std::string_view text, std::string_view icon)
{
    changed();
    return items.emplace_back(MenuItem{id, std::string{text}, std::string{icon}});
}

// The empty text is what makes a separator for `measure` and `draw`; with id 0 no search finds it.
void Cmenu::add_separator()
{
    add_item(0, {});
}

// Each submenu is allocated on its own, so the pointer in its item stays valid when the vector of
// owners grows.
Cmenu& Cmenu::add_submenu(int id, std::string_view text, std::string_view icon)
{
    Cmenu& submenu = *own_submenus_.emplace_back(std::make_unique<Cmenu>());
    add_popup(id, submenu, text, icon);
    return submenu;
}

// The submenu has to live as long as the item. It knows one parent, so adding it to a second menu
// makes `enable_item` act there.
void Cmenu::add_popup(int id, Cmenu& submenu, std::string_view text, std::string_view icon)
{
    add_item(id, text, icon).submenu = &submenu;
    submenu.parent_ = this;
}

void Cmenu::clear()
{
    changed();
    items.clear();
    own_submenus_.clear();
}

// Searches depth first, an item before its submenu, so the first of several equal ids wins. The
// cast requires every submenu to be a `Cmenu`. The pointer holds until items are added or removed.
MenuItem* Cmenu::find_command(int id)
{
    for (MenuItem& item : items) {
        if (item.id == id && id != 0)
            return &item;
        if (MenuItem* inner = item.submenu ? static_cast<Cmenu*>(item.submenu)->find_command(id) : nullptr)
            return inner;
    }
    return nullptr;
}

// Looks only among this menu's own items, not in submenus. For id 0 nothing is deleted and the
// answer is 0. An owned submenu of the deleted item lives on until `clear`.
int Cmenu::delete_item(int id)
{
    auto item = std::ranges::find(items, id, &MenuItem::id);
    if (id == 0 || item == items.end())
        return id != 0;
    items.erase(item);
    changed();
    return 0;
}

int Cmenu::enable_command(int id, bool enabled)
{
    MenuItem* item = find_command(id);
    if (!item)
        return 1;
    // The item may lie in a submenu, but it is this menu that reports the change, so its bar is
    // repainted.
    enable(*item, enabled);
    return 0;
}

void Cmenu::enable(MenuItem& item, bool enabled)
{
    item.enabled = enabled;
    changed();
}

// Answers 1 for a menu without a parent and -1 if the parent no longer has an item for it.
int Cmenu::enable_item(bool enabled)
{
    if (!parent_)
        return 1;
    auto item = std::ranges::find(parent_->items, this, &MenuItem::submenu);
    if (item == parent_->items.end())
        return -1;
    parent_->enable(*item, enabled);
    return 0;
}

void Cmenu::changed()
{
    if (bar_)
        bar_->invalidate();
}

int Cmenu::choose(Window& window, Point point) const
{
    return run_popup_menu(*this, window, window.to_screen(point));
}

// The owner can be destroyed while the popup is open, so it is held by a reference that is tested
// before posting.
void Cmenu::track_popup(Window& owner, Window& window, Point point) const
{
    const WindowRef receiver = owner;
    if (const int id = choose(window, point); id != 0 && receiver)
        receiver->post(command_event(0, id));
}

// Measures the text as one line: "&Open\tCtrl+O" counts as "Open Ctrl+O". The height is at least
// 18.
Size Cmenu::text_size(const MenuItem& item)
{
    std::string text = item.text;
    if (const std::size_t tab = text.find('\t'); tab != text.npos)
        text[tab] = ' ';
    if (const std::size_t mark = text.find('&'); mark != text.npos)
        text.erase(mark, 1);
    const Size size = text_block_size_font(interface_font(0), text, item.bold ? "n" : "");
    return {size.width, std::max(size.height, lowest_item)};
}

// A hidden item takes no room at all, while a separator has a height but no width of its own.
Size Cmenu::measure(const MenuItem& item) const
{
    if (item.hidden || item.text.empty())
        return {0, item.hidden ? 0 : separator_height};
    const Size size = text_size(item);
    return {size.width + 26, size.height};
}

void Cmenu::draw(canvas::Canvas& canvas, Rect area, const MenuItem& item, bool selected) const
{
    Cdibdc context{canvas};
    // A disabled item under the pointer is drawn without the highlight.
    selected = selected && item.enabled;
    draw_background(context, area, selected);
    if (item.text.empty()) {
        context.fill({area.left + icon_column + 2, area.top + 4, area.right, area.top + 5},
                     system_colour::button_shadow);
        return;
    }
    // A check mark takes the place of the item's icon.
    if (item.checked || !item.icon.empty())
        context.draw_icon(item.checked ? check_mark : item.icon, area.left + 1, area.centre().y - 8,
                          item.enabled ? IconMode::normal : IconMode::disabled);
    context.font = interface_font(0);
    if (item.bold)
        context.font.modify("n");
    context.text_colour = !item.enabled ? system_colour::button_shadow
                          : selected    ? system_colour::highlight_text
                                        : system_colour::menu_text;
    // The text begins to the right of the icon column, and 16 pixels at the right edge are left
    // out for the arrow.
    const Rect line{area.left + icon_column + 3, area.top, area.right - 16, area.bottom};
    // What follows the tab, such as a shortcut, is drawn separately in the same rectangle.
    const std::size_t tab = item.text.find('\t');
    const std::string letters = item.enabled ? "s1" : "s1f4"; // engraved
    context.text_in_rect(line, item.text.substr(0, tab), letters, text_format::no_clip);
    if (tab != item.text.npos)
        context.text_in_rect(line, item.text.substr(tab + 1), "h2" + letters, text_format::no_clip);
    // Comes after the text colour is set, since the arrow is filled with it.
    if (item.submenu)
        draw_submenu_arrow(context, area);
}

} // namespace forms
