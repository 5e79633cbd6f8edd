#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "forms/controls/button.hpp"
#include "forms/utilities.hpp"

namespace forms {

using namespace core;

namespace {

constexpr int hover_timer = 1;
constexpr int tick_milliseconds = 100;
constexpr int tick_that_shows = 10;
constexpr int tick_that_hides = 50;
constexpr int milliseconds_of_habit = 400; // so soon after one hint, the next comes at once

thread_local std::optional<std::int64_t> last_hint_time;

// " (F2)", " (Cambio+F2)" or nothing.
std::string function_key_of(int id)
{
    constexpr std::string_view held[] = {"", "Cambio", "Control"};
    if (id < first_function_key_id || id >= first_function_key_id + 24)
        return {};
    const auto [bank, number] = std::div(id - first_function_key_id, 8);
    return text_printf(" (%sF%d)", bank == 0 ? "" : translate(held[bank], "+"), number + 1);
}

} // namespace

void CvenB::begin_hover()
{
    if (hover_ticks_ != 0 || this_desktop().active() != &window().top())
        return;
    const std::int64_t now = this_desktop().now();
    const bool is_habit =
        last_hint_time && now >= *last_hint_time && now - *last_hint_time < milliseconds_of_habit;
    hover_ticks_ = is_habit ? tick_that_shows : 1;
    window().set_timer(hover_timer, tick_milliseconds, [this] { count_hover(); });
    invalidate();
}

void CvenB::count_hover()
{
    const Point pointer = window().from_screen(this_desktop().pointer());
    if (!window().client().contains(pointer) || !window().is_visible())
        return end_hover();
    if (const std::string text = hint_text(); hover_ticks_ == tick_that_shows && !text.empty())
        show_hint(window(), quote_caption(text), pointer.x, pointer.y);
    if (hover_ticks_ >= tick_that_shows)
        last_hint_time = this_desktop().now();
    if (hover_ticks_++ == tick_that_hides) {
        hide_hint();
        window().kill_timer(hover_timer);
    }
}

void CvenB::end_hover()
{
    if (hover_ticks_ > tick_that_shows && hover_ticks_ <= tick_that_hides)
        hide_hint();
    if (std::exchange(hover_ticks_, 0) == 0)
        return;
    window().kill_timer(hover_timer);
    invalidate();
}

std::string CvenB::hint_text() const
{
    const std::string key = function_key_of(id);
    if (hint_.empty() && !caption_is_cut_ && key.empty())
        return {};
    std::string text = hint_.empty() ? window().text() : hint_;
    std::erase(text, '&');
    std::ranges::replace(text, '\t', ' ');
    return text + key;
}

} // namespace forms
