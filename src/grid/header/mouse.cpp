#include "grid/header/header_list.hpp"

#include "forms/utilities.hpp"

#include <algorithm>

namespace grid {

namespace {

constexpr int hover_timer = 1;
constexpr int tick_of_the_hint = 10;
constexpr int last_tick_of_the_hint = 50;
constexpr int drop_marker_height = 11;

bool is_release(const EventMessage& event)
{
    return event.message == message::left_up || event.message == message::middle_up;
}

// Hands each move to `follow`, and answers the x of the release. Nothing when the user gives up.
std::optional<int> track(Window& window, const std::function<void(int x)>& follow)
{
    std::optional<int> released;
    this_desktop().track_mouse(window, [&](EventMessage& event) {
        if (event.message == message::mouse_move)
            follow(event.point.x);
        else if (is_release(event))
            released = event.point.x;
        return !released && !event.is_key_down(key::escape);
    });
    return released;
}

} // namespace

void CvenH::press(Point point)
{
    end_hover();
    // Headings take no focus, and another order or filter loads another record.
    if (!forms::end_focused_entry() || !window().is_alive())
        return;
    std::optional<HeadingHit> hit = headings_.hit_test(point.x);
    if (!hit)
        return;
    if (hit->is_border && grouped_id_ == 0)
        track_border(hit->position);
    else
        track_heading(hit->position, point.x);
}

void CvenH::track_border(Position position)
{
    auto show_line = [this](std::optional<int> x) {
        resize_line_ = x;
        invalidate();
    };
    show_line(headings_.visible(position).right);
    std::optional<int> x = track(window(), show_line);
    show_line({});
    if (x && headings_.hit_test(*x) != HeadingHit{position, true})
        resize_column(position, *x - headings_.placed(position).left);
}

void CvenH::track_heading(Position position, int pressed_x)
{
    constexpr int trembling = 5;
    bool moving = false;
    pressed_ = position;
    invalidate();
    auto follow = [&](int now) {
        moving |= movable_ && !headings_.is_fixed(position) && std::abs(now - pressed_x) > trembling;
        if (moving)
            drag_heading(now);
    };
    bool is_held = this_desktop().buttons() != 0; // else a message has taken the release
    std::optional<int> x = is_held ? track(window(), follow) : pressed_x;
    pressed_.reset();
    invalidate();
    if (moving)
        draw_drop_marker({});

    std::optional<HeadingHit> hit = x ? headings_.hit_test(*x) : std::nullopt;
    if (!hit)
        return;
    if (moving)
        move_column(position, *drop_place(*x));
    else if (grouped_id_ != 0)
        tell(header_code::group_clicked, hit->position.value + 1);
    else if (hit->position == position)
        click_heading(position);
}

void CvenH::drag_heading(int x)
{
    constexpr int scrolling_margin = 60;
    std::optional<HeadingHit> hit = headings_.hit_test(x);
    this_desktop().set_cursor(hit && headings_.is_fixed(hit->position) ? Cursor::forbidden
                                                                       : Cursor::drag_move);
    if (headings_.origin() < 0 && x < scrolling_margin)
        notify(header_code::auto_scroll, forms::scroll::line_back);
    else if (headings_.origin() + headings_.extent() > headings_.room &&
             x >= headings_.room - scrolling_margin)
        notify(header_code::auto_scroll, forms::scroll::line_forward);
    if (std::optional<Position> before = drop_place(x))
        draw_drop_marker(*before == Position{0} ? 0 : headings_.visible(*before - 1).right);
}

// At the nearer border of the heading there, but not among the fixed ones.
std::optional<Position> CvenH::drop_place(int x) const
{
    std::optional<HeadingHit> hit = headings_.hit_test(x);
    if (!hit)
        return {};
    Span span = headings_.visible(hit->position);
    Position before = x - span.left <= span.right - x ? hit->position : hit->position + 1;
    return std::max(before, Position{headings_.fixed});
}

void CvenH::draw_drop_marker(std::optional<int> x)
{
    CvenH* below = grouped();
    WindowRef rows = below ? below->marker_window_ : marker_window_;
    if (!rows)
        return;
    rows->invalidate({0, 0, rows->client().right, drop_marker_height});
    rows->update();
    if (!rows || !x)
        return;
    Cdibdc context{*rows};
    for (int y : {1, 3, 5})
        context.invert({*x - (y + 1) / 2, y, *x + (y + 1) / 2, y + 1});
    context.invert({*x, 6, *x + 1, drop_marker_height});
}

void CvenH::click_heading(Position position)
{
    int number = position.value + 1;
    request_sort(sort_column_ == number ? -number : sort_column_ == -number ? 0 : number);
}

void CvenH::fit_to_content(Position position)
{
    constexpr int narrowest = 32;
    resize_column(position, std::max(notify(header_code::wanted_width, position.value + 1), narrowest));
}

Cursor CvenH::cursor_at(int x) const
{
    constexpr int border_of_links = 3;
    std::optional<HeadingHit> hit = headings_.hit_test(x);
    if (hit && hit->is_border && grouped_id_ == 0)
        return Cursor::split_horizontal;
    return hit && border == border_of_links && headings_[hit->position].link ? Cursor::hand : Cursor::arrow;
}

void CvenH::start_hover()
{
    constexpr int tick = 100, a_moment = 400; // milliseconds
    if (window().cursor == Cursor::split_horizontal)
        return end_hover();
    if (hover_ticks_ != 0 || this_desktop().active() != &window().top() || active_filters().items.empty())
        return;
    bool was_just_shown = last_hover_ && this_desktop().now() - *last_hover_ < a_moment;
    hover_ticks_ = was_just_shown ? tick_of_the_hint - 1 : 1;
    window().set_timer(hover_timer, tick, [this] { count_hover(); });
}

void CvenH::count_hover()
{
    if (hover_ticks_ == tick_of_the_hint) {
        std::string lines = describe_filters(headings_, active_filters().items);
        std::erase(lines, '&');
        std::ranges::replace(lines, '\t', ' ');
        Point pointer = window().from_screen(this_desktop().pointer());
        forms::show_hint(window(), lines, pointer.x, pointer.y);
    }
    if (hover_ticks_++ < last_tick_of_the_hint) {
        last_hover_ = this_desktop().now();
        return;
    }
    forms::hide_hint();
    window().kill_timer(hover_timer);
}

void CvenH::end_hover()
{
    if (hover_ticks_ > tick_of_the_hint && hover_ticks_ <= last_tick_of_the_hint)
        forms::hide_hint();
    hover_ticks_ = 0;
    window().kill_timer(hover_timer);
}

} // namespace grid
