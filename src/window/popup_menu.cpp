#include "window/popup_menu.hpp"

#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "window/desktop.hpp"
#include "window/presenter.hpp"

namespace window {

namespace {

constexpr int padding = 2;         // above the first item and below the last
constexpr int room_for_arrow = 20; // of a submenu
constexpr int pixels_for_a_notch = 48;
constexpr int click_reach = 4;
constexpr int none = -1;

// One open menu. It shows a copy of the items, for timers may change the menu meanwhile.
class MenuWindow : public Window {
public:
    int selected = none;

    explicit MenuWindow(const Menu& menu)
        : menu_(menu)
        , items_(menu.items)
    {
        int y = padding;
        for (const MenuItem& item : items_) {
            const Size size = menu.measure(item);
            width_ = std::max(width_, size.width + room_for_arrow);
            tops_.push_back(y);
            y += size.height;
        }
        tops_.push_back(y);
    }

    // At the right of an area when there is room, else at its left. What the screen is too low for scrolls.
    void open_beside(Rect area)
    {
        const Rect screen = this_desktop().presenter().screen();
        const Size size{width_ + 2, std::min(tops_.back() + padding + 2, screen.height())};
        const int x = area.right + size.width <= screen.right ? area.right : area.left - size.width;
        const int y = std::min(area.top, screen.bottom - size.height);
        set_border(true);
        move(Rect::at({std::max(x, screen.left), std::max(y, screen.top)}, size));
        show();
    }

    const Menu& menu() const { return menu_; }
    int count() const { return static_cast<int>(items_.size()); }
    Rect area_of(int position) const
    {
        return Rect{0, tops_[position], width_, tops_[position + 1]}.moved({0, -scrolled_});
    }
    const MenuItem* selected_item() const
    {
        return selected != none && items_[selected].can_be_chosen() ? &items_[selected] : nullptr;
    }

    int position_at(Point point) const
    {
        for (int position = 0; position < count(); ++position)
            if (area_of(position).contains(point) && !items_[position].text.empty())
                return position;
        return none;
    }

    void select(int position)
    {
        if (std::exchange(selected, position < count() ? position : none) != position)
            invalidate();
    }

    void scroll_by(int distance)
    {
        const int last = std::max(tops_.back() + padding - client().height(), 0);
        const int wanted = std::clamp(scrolled_ + distance, 0, last);
        if (std::exchange(scrolled_, wanted) != wanted)
            invalidate();
    }

    Rect bring_into_view(int position)
    {
        const Rect area = area_of(position).grown(0, padding);
        scroll_by(std::min(area.top, std::max(area.bottom - client().height(), 0)));
        return area_of(position);
    }

    void step(int direction)
    {
        int position = selected == none && direction < 0 ? 0 : selected;
        for (int tries = count(); tries > 0; --tries) {
            position = (position + direction + count()) % count();
            if (items_[position].can_be_chosen()) {
                bring_into_view(position);
                return select(position);
            }
        }
    }

    std::optional<Rect> part(int id) override
    {
        for (int position = 0; position < count(); ++position)
            if (items_[position].id == id && !items_[position].hidden)
                return bring_into_view(position);
        return std::nullopt;
    }

    std::optional<Rect> area_of_text(std::string_view text)
    {
        for (int position = 0; position < count(); ++position) {
            std::string shown{core::trim_view(
                std::string_view{items_[position].text}.substr(0, items_[position].text.find('\t')))};
            if ((shown == text || (std::erase(shown, '&') > 0 && shown == text)) && !items_[position].hidden)
                return bring_into_view(position);
        }
        return std::nullopt;
    }

    int handle(EventMessage& event) override
    {
        if (event.message != message::paint)
            return Window::handle(event);
        canvas().fill(client(), canvas::system_colour::menu);
        for (int position = 0; position < count(); ++position)
            if (!items_[position].hidden)
                menu_.draw(canvas(), area_of(position), items_[position], position == selected);
        return 0;
    }

private:
    const Menu& menu_;
    std::vector<MenuItem> items_;
    std::vector<int> tops_;
    int width_ = 0;
    int scrolled_ = 0; // pixels
};

// A menu and its open submenus. The operations answer whether the menu stays open.
class OpenMenus {
public:
    int chosen = 0;

    OpenMenus(const Menu& menu, Window& owner, Point point) { open(menu, owner, Rect::at(point, {})); }
    ~OpenMenus() { levels_.front()->destroy(); }

    Window& first() { return *levels_.front(); }

    bool take(const EventMessage& event)
    {
        const bool types_nothing = alt_held() && event.wparam >= '0' && event.wparam <= 'Z';
        if (event.message == message::key_down)
            return types_nothing ? take_letter(event.wparam) : take_key(event.wparam);
        if (event.message == message::character && event.wparam > ' ')
            return take_letter(event.wparam);
        return !message::is_mouse(event.message) || take_mouse(event);
    }

private:
    MenuWindow& last() { return *levels_.back(); }

    void open(const Menu& menu, Window& owner, Rect beside)
    {
        levels_.push_back(Window::create_top<MenuWindow>(popup_frame, owner, menu));
        last().open_beside(beside);
    }

    void close_last()
    {
        last().destroy();
        levels_.pop_back();
    }

    bool open_submenu()
    {
        const MenuItem* item = last().selected_item();
        if (!item || !item->submenu)
            return false;
        open(*item->submenu, last(),
             last().area_of(last().selected).moved(last().to_screen({0, -padding - 1})));
        return true;
    }

    bool choose()
    {
        const MenuItem* item = last().selected_item();
        if (open_submenu())
            last().step(1);
        else if (item)
            chosen = item->id;
        return !item || item->submenu;
    }

    bool take_key(int pressed)
    {
        if (pressed == key::up || pressed == key::down)
            last().step(pressed == key::up ? -1 : 1);
        else if (pressed == key::right && open_submenu())
            last().step(1);
        else if ((pressed == key::left || pressed == key::escape) && levels_.size() > 1)
            close_last();
        else if (pressed == key::enter)
            return choose();
        else
            return pressed != key::escape && pressed != key::alt;
        return true;
    }

    bool take_letter(char32_t letter)
    {
        const int position = last().menu().position_of_letter(letter);
        if (position == none)
            return true;
        last().bring_into_view(position); // with its submenu
        last().select(position);
        return choose();
    }

    bool take_mouse(const EventMessage& event)
    {
        const Point pointer = this_desktop().pointer();
        const bool is_release = event.message == message::left_up || event.message == message::right_up;
        is_used_ = is_used_ || (message::is_mouse_button(event.message) && !is_release) ||
                   !Rect::at(opened_at_, {}).grown(click_reach, click_reach).contains(pointer);
        if (is_release && !is_used_) // by the click that has opened a high menu over itself
            return true;
        auto under = std::find_if(levels_.rbegin(), levels_.rend(),
                                  [&](const auto& level) { return level->rect().contains(pointer); });
        if (under == levels_.rend())
            return is_release || !message::is_mouse_button(event.message);
        MenuWindow& menu = **under;
        if (event.message == message::wheel)
            menu.scroll_by(-pixels_for_a_notch * event.lparam);
        const int position = menu.position_at(menu.from_screen(pointer));
        if (position != menu.selected || &menu == &last()) {
            while (&last() != &menu)
                close_last();
            menu.select(position);
            if (!open_submenu() && is_release)
                return choose();
        }
        return true;
    }

    std::vector<std::shared_ptr<MenuWindow>> levels_;
    const Point opened_at_ = this_desktop().pointer();
    bool is_used_ = false;
};

} // namespace

int Menu::position_of_letter(char32_t letter) const
{
    for (std::size_t position = 0; position < items.size(); ++position)
        if (items[position].can_be_chosen() && has_marked_letter(items[position].text, letter))
            return static_cast<int>(position);
    return none;
}

bool has_marked_letter(std::string_view text, char32_t letter)
{
    for (std::size_t at = text.find('&'); at != text.npos && ++at < text.size(); at = text.find('&', at))
        if (core::upper_character(core::next_character(text, at)) == core::upper_character(letter))
            return true;
    return false;
}

std::optional<Rect> menu_item_area(Window& window, std::string_view text)
{
    auto* menu = dynamic_cast<MenuWindow*>(&window);
    return menu ? menu->area_of_text(text) : std::nullopt;
}

int run_popup_menu(const Menu& menu, Window& owner, Point on_screen)
{
    if (!owner.is_alive() || menu.items.empty())
        return 0;
    OpenMenus menus{menu, owner, on_screen};
    this_desktop().set_cursor(Cursor::arrow);
    this_desktop().track_menu(menus.first(), [&](EventMessage& event) { return menus.take(event); });
    return menus.chosen;
}

} // namespace window
