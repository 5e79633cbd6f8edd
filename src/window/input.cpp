#include "core/text/characters.hpp"
#include "window/desktop.hpp"
#include "window/presenter.hpp"

namespace window {

namespace {

constexpr int double_click_milliseconds = 400;
constexpr int double_click_distance = 4;

struct Button {
    int down, up, flag;
};
constexpr Button mouse_buttons[] = {{message::left_down, message::left_up, mouse::left},
                                    {message::right_down, message::right_up, mouse::right},
                                    {message::middle_down, message::middle_up, mouse::middle}};

std::string typed_by(const Input& input)
{
    const bool types_itself = input.value == key::backspace || input.value == key::tab ||
                              input.value == key::enter || input.value == key::escape;
    if (input.message == message::key_up)
        return {};
    if (types_itself && input.text.empty() && !input.modifiers.control)
        return std::string(1, static_cast<char>(input.value));
    return input.text;
}

// A press on one of the window's own scroll bars.
void follow_press_on_bar(Window& window, Point point)
{
    HandlerRunning running{window};
    for (Axis axis : {Axis::horizontal, Axis::vertical}) {
        if (!window.bar_area(axis).contains(point))
            continue;
        const int number = axis == Axis::horizontal ? message::horizontal_scroll : message::vertical_scroll;
        track_scroll_bar(
            window, window.bar_area(axis), axis, point, [&] { return window.bar(axis); },
            [&](int code, int position) { window.send(number, code, position); });
        return;
    }
}

} // namespace

// Of several moves in a row only the last counts.
void Desktop::add_input(Input input)
{
    if (input.message == message::mouse_move && !inputs_.empty() && inputs_.back().message == input.message)
        inputs_.pop_back();
    if (input.message == message::key_down || input.message == message::key_up)
        std::erase(keys_down_, input.value);
    if (input.message == message::key_down)
        keys_down_.push_back(input.value);
    inputs_.push_back(std::move(input));
}

void Desktop::press_key(int key, std::string_view text, Modifiers modifiers)
{
    add_input({message::key_down, key, std::string{text}, modifiers});
    add_input({message::key_up, key, {}, modifiers});
}

bool Desktop::escape_pressed()
{
    presenter_->poll();
    return std::erase_if(inputs_, [](const Input& input) {
               return input.message == message::key_down && input.value == key::escape;
           }) > 0;
}

bool Desktop::is_key_down(int key)
{
    presenter_->poll();
    return std::ranges::count(keys_down_, key) > 0;
}

void Desktop::take_input(const Input& input, const MessageFilter& filter)
{
    if (input.message == message::mouse_leave) {
        hover(nullptr);
        return;
    }
    modifiers_ = input.modifiers;
    if (message::is_key(input.message))
        take_key(input, filter);
    else
        take_mouse(input, filter);
}

// What a key types goes to the window that got the key, wherever its handler sends the focus.
void Desktop::take_key(const Input& input, const MessageFilter& filter)
{
    const WindowRef target = focus_ ? focus_ : active_ ? active_ : capture_;
    if (!target || (!target->top().is_enabled() && !capture_))
        return;
    const bool has_key = input.message != message::character;
    EventMessage event{.window = target, .message = input.message, .wparam = input.value};
    const bool is_taken = has_key && filter && filter(event);
    // The menu of the window hears it wherever the focus is.
    const bool is_letter = input.value >= '0' && input.value <= 'Z';
    if (input.message == message::key_down && input.modifiers.alt && is_letter && !is_taken &&
        target->top().send(message::menu_letter, input.value) != 0)
        return;
    const std::string text = typed_by(input);
    for (std::size_t position = 0; position < text.size() && target;) {
        EventMessage typed{.window = target,
                           .message = message::character,
                           .wparam = static_cast<int>(core::next_character(text, position))};
        if (is_taken)
            filter(typed);
        else
            target->post(typed);
    }
    if (has_key && !is_taken)
        dispatch(event, {});
}

void Desktop::take_mouse(const Input& input, const MessageFilter& filter)
{
    pointer_ = input.point;
    buttons_ = input.no_button_down ? 0 : buttons_;
    bool is_press = false;
    for (const Button& button : mouse_buttons) {
        is_press = is_press || input.message == button.down;
        buttons_ |= input.message == button.down ? button.flag : 0;
        buttons_ &= input.message == button.up ? ~button.flag : ~0;
    }
    const WindowRef target = mouse_target(input);
    hover(target.get());
    const bool is_wheel = input.message == message::wheel || input.message == message::horizontal_wheel;
    if ((is_press || is_wheel) && !capture_)
        turn_to(target.get());
    if (target && is_press && !capture_)
        activate(&target->top());
    if (!target)
        return;

    EventMessage event{.window = target,
                       .message = input.message,
                       .wparam = buttons_ | (modifiers_.shift ? mouse::shift : 0) |
                                 (modifiers_.control ? mouse::control : 0),
                       .lparam = input.value,
                       .point = target->from_screen(pointer_)};
    // Over a scroll bar, the window is only there to have the bar pressed or the wheel turned.
    if (!capture_ && !target->client().contains(event.point)) {
        set_cursor(Cursor::arrow);
        if (input.message == message::left_down)
            follow_press_on_bar(*target, event.point);
        if (!is_wheel)
            return;
    }
    if (input.message == message::mouse_move && !capture_)
        target->send({.message = message::set_cursor, .point = event.point});
    if (input.message == message::left_down && is_double_click(*target))
        event.message = message::left_double_click;
    dispatch(event, filter);
}

// Most of what can be pressed or scrolled takes no focus, so that popups would not learn of it.
void Desktop::turn_to(const Window* pressed)
{
    std::vector<std::shared_ptr<Window>> others = windows_;
    // Asked before any is told: a handler may close what was pressed.
    std::erase_if(others, [&](const auto& top) { return !top->frame().popup || top->holds(pressed); });
    for (const std::shared_ptr<Window>& top : others)
        if (top->is_shown())
            top->send({.message = message::turned_away, .other = hovered_});
}

Window* Desktop::mouse_target(const Input& input)
{
    if (capture_)
        return capture();
    Window* window =
        input.top ? &input.top->window_at(input.top->from_screen(pointer_)) : window_at(pointer_);
    if (!window || window->top().is_enabled())
        return window;
    set_cursor(Cursor::forbidden);
    return nullptr;
}

void Desktop::hover(Window* window)
{
    if (const WindowRef before = std::exchange(hovered_, window); before && before != hovered_)
        before->send(message::mouse_leave);
}

bool Desktop::is_double_click(Window& window)
{
    const Click before = std::exchange(last_click_, {window, pointer_, now()});
    const bool is_double =
        window.wants_double_clicks && before.window.get() == &window &&
        now() - before.time < double_click_milliseconds &&
        Rect::at(before.point, {}).grown(double_click_distance, double_click_distance).contains(pointer_);
    if (is_double)
        last_click_ = {};
    return is_double;
}

bool shift_held()
{
    return this_desktop().modifiers().shift;
}

bool control_held()
{
    return this_desktop().modifiers().control;
}

bool alt_held()
{
    return this_desktop().modifiers().alt;
}

} // namespace window
