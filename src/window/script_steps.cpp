#include "window/script_steps.hpp"

#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "window/desktop.hpp"
#include "window/popup_menu.hpp"

#include <charconv>

namespace window {

using namespace core;

namespace {

struct NamedKey {
    std::string_view name;
    int key;
    std::string_view text = {};
};
// clang-format off
constexpr NamedKey named_keys[] = {
    {"backspace", key::backspace}, {"tab", key::tab}, {"enter", key::enter}, {"escape", key::escape},
    {"space", key::space, " "}, {"pageup", key::page_up}, {"pagedown", key::page_down}, {"end", key::end},
    {"home", key::home}, {"left", key::left}, {"up", key::up}, {"right", key::right}, {"down", key::down},
    {"insert", key::insert}, {"delete", key::del}, {"menu", key::menu}, {"capslock", key::caps_lock},
    {"multiply", key::multiply, "*"}, {"add", key::add, "+"}, {"subtract", key::subtract, "-"},
    {"decimal", key::decimal, "."}, {"divide", key::divide, "/"},
};
// clang-format on

struct Click {
    std::string_view name;
    int down, up;
};
constexpr Click clicks[] = {{"click", message::left_down, message::left_up},
                            {"right-click", message::right_down, message::right_up},
                            {"rightclick", message::right_down, message::right_up},
                            {"middle-click", message::middle_down, message::middle_up},
                            {"move", 0, 0}};

// A control, or a part of a window.
struct Target {
    Window* window;
    Rect area;

    Point at(int x, int y) const
    {
        return window->to_screen(Rect::at({x, y}, {}).moved(area.corner()).corner());
    }
    Point middle() const { return window->to_screen(area.centre()); }
};

Modifiers take_modifiers(std::string_view& word)
{
    constexpr std::pair<std::string_view, bool Modifiers::*> names[] = {
        {"ctrl+", &Modifiers::control}, {"shift+", &Modifiers::shift}, {"alt+", &Modifiers::alt}};
    for (auto [name, held] : names)
        if (str_lower(word).starts_with(name)) {
            Modifiers modifiers = take_modifiers(word = word.substr(name.size()));
            modifiers.*held = true;
            return modifiers;
        }
    return {.caps_lock = this_desktop().modifiers().caps_lock};
}

int key_of(char32_t character)
{
    if (character >= 'a' && character <= 'z')
        return static_cast<int>(character - 'a' + 'A');
    const bool is_its_own = (character >= 'A' && character <= 'Z') || (character >= '0' && character <= '9');
    return is_its_own || character == ' ' ? static_cast<int>(character) : key::other;
}

bool press(std::string_view word)
{
    Modifiers modifiers = take_modifiers(word);
    const std::string name = str_lower(word);
    const std::string letter = modifiers.shift ? str_upper(word) : std::string{word};
    const int function = name.starts_with('f') ? text_to_int_plain(name.substr(1)) : 0;
    NamedKey pressed{};
    if (auto named = std::ranges::find(named_keys, name, &NamedKey::name); named != std::end(named_keys))
        pressed = *named;
    else if (function >= 1 && function <= 24)
        pressed.key = key::function(function);
    else if (character_count(word) == 1)
        pressed = {word, key_of(static_cast<unsigned char>(word[0])), letter};
    else
        return false;
    modifiers.caps_lock ^= pressed.key == key::caps_lock;
    this_desktop().press_key(pressed.key, modifiers.control || modifiers.alt ? "" : pressed.text, modifiers);
    return true;
}

bool type(std::string_view text)
{
    for (std::size_t position = 0; position < text.size();) {
        const std::size_t start = position;
        const int key = key_of(next_character(text, position));
        this_desktop().press_key(key, text.substr(start, position - start),
                                 {.caps_lock = this_desktop().modifiers().caps_lock});
    }
    return true;
}

std::vector<int> whole_numbers(std::string_view words)
{
    std::vector<int> numbers;
    while (std::optional<std::string_view> word = str_token(words, 0)) {
        const char* end = word->data() + word->size();
        auto [stop, error] = std::from_chars(word->data(), end, numbers.emplace_back());
        if (stop != end || error != std::errc{})
            return {};
    }
    return numbers;
}

// A tip or a drop-down does not hide the ids of the window below it.
std::optional<Target> find_target(int id)
{
    const auto& tops = this_desktop().windows();
    for (auto i = tops.rbegin(); i != tops.rend(); ++i) {
        Window& top = **i;
        if (!top.is_shown())
            continue;
        if (Window* window = id == 0 ? &top : top.find(id))
            return Target{window, window->client()};
        if (std::optional<Rect> part = top.part(id))
            return Target{&top, *part};
        if (top.frame().caption || top.frame().modal)
            break;
    }
    return std::nullopt;
}

// "100.2" is control 2 inside control 100.
std::optional<Target> find_target(std::string_view path)
{
    std::optional<Target> target;
    while (std::optional<std::string_view> word = str_token(path, '.')) {
        const std::vector<int> id = whole_numbers(*word);
        if (id.size() == 1 && !target)
            target = find_target(id[0]);
        else if (Window* inner = id.size() == 1 ? target->window->find(id[0]) : nullptr)
            target = {inner, inner->client()};
        else
            target.reset();
        if (!target)
            break;
    }
    return target;
}

bool use_mouse(std::string_view verb, const Target& target, std::span<const int> numbers)
{
    const Modifiers modifiers = take_modifiers(verb);
    auto add = [&](int message, Point point, int value = 0) {
        if (message != 0)
            this_desktop().add_input({message, value, {}, modifiers, target.window->top(), point});
    };
    const Click* click = std::ranges::find(clicks, verb, &Click::name);
    if (click != std::end(clicks) && (numbers.empty() || numbers.size() == 2)) {
        const Point point = numbers.empty() ? target.middle() : target.at(numbers[0], numbers[1]);
        for (int message : {message::mouse_move, click->down, click->up})
            add(message, point);
    } else if (verb == "drag" && numbers.size() == 4) {
        for (int message : {message::mouse_move, message::left_down})
            add(message, target.at(numbers[0], numbers[1]));
        for (int message : {message::mouse_move, message::left_up})
            add(message, target.at(numbers[2], numbers[3]));
    } else if (verb == "wheel" && numbers.size() == 1) {
        add(message::wheel, target.middle(), numbers[0]);
    } else {
        return false;
    }
    return true;
}

bool choose_menu_item(std::string_view text)
{
    const auto& tops = this_desktop().windows();
    for (auto top = tops.rbegin(); top != tops.rend(); ++top)
        if (std::optional<Rect> area = menu_item_area(**top, text))
            return use_mouse("click", {top->get(), *area}, {});
    return false;
}

bool visit_another_program()
{
    const WindowRef before = this_desktop().active();
    this_desktop().activate(nullptr);
    if (before && before->is_enabled() && !this_desktop().active())
        this_desktop().activate(before.get());
    return true;
}

} // namespace

bool play_input_step(std::string_view step)
{
    const std::string_view verb = str_token(step, ' ').value_or("");
    if (!this_desktop().topmost())
        return false;
    if (verb == "type")
        return type(step);
    if (verb == "key")
        return press(str_token(step, 0).value_or(""));
    if (verb == "menu")
        return choose_menu_item(trim_view(step));
    if (verb == "away")
        return visit_another_program();

    const std::optional<Target> target = find_target(str_token(step, 0).value_or(""));
    const std::vector<int> numbers = whole_numbers(step);
    if (!target || (numbers.empty() && !trim_view(step).empty()))
        return false;
    if (verb != "send")
        return target->window->is_visible() && use_mouse(verb, *target, numbers);
    if (numbers.size() == 2)
        target->window->post(numbers[0], numbers[1]);
    return numbers.size() == 2;
}

} // namespace window
