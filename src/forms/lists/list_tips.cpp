#include "drawing/text_measures.hpp"
#include "forms/lists/list.hpp"
#include "forms/tooltip.hpp"

namespace forms {

namespace {

constexpr int hover_timer = 1;
constexpr int tick_length = 100;
constexpr int ticks_to_show = 10;
constexpr int ticks_to_close = 100;
constexpr int icon_room = 24;
constexpr Colour tip_colour = 0xC4FFFF;

// Once the pointer has rested on a list, the next tip comes at once.
constexpr int soon_after = 400;
thread_local std::optional<std::int64_t> last_tick;

} // namespace

TipRequest CvenL::ask_for_tip()
{
    TipRequest request{.row = box_.row_at(hover_.point.y), .cell = hover_.point.x};
    if (request.row >= 0 && request.row < count())
        notify(notification::tip_request, 0, &request);
    return request;
}

bool CvenL::close_tip()
{
    const WindowRef tip = std::exchange(tip_, {});
    if (!tip)
        return false;
    tip->destroy();
    return true;
}

// False for a move that means nothing to the tips.
bool CvenL::hover_moved(Point point)
{
    if (uses_alternate_font_ || std::exchange(hover_.point, point) == point)
        return false;
    if (close_tip() || hover_.row >= 0)
        if (const TipRequest here = ask_for_tip(); here.row != hover_.row || here.cell != hover_.cell)
            hover_.row = hover_.cell = -1;
    const std::int64_t now = this_desktop().now(); // each presenter has a clock of its own
    hover_.ticks = last_tick && now >= *last_tick && now - *last_tick < soon_after ? ticks_to_show - 1 : 1;
    box_.set_timer(hover_timer, tick_length, [this] { hover_tick(); });
    return true;
}

void CvenL::hover_tick()
{
    if (!box_.client().contains(box_.from_screen(this_desktop().pointer()))) {
        box_.kill_timer(hover_timer);
        close_tip();
        hover_ = {};
        return;
    }
    if (++hover_.ticks >= ticks_to_show)
        last_tick = this_desktop().now();
    if (hover_.ticks == ticks_to_show)
        show_tip();
    if (hover_.ticks == ticks_to_close)
        remember_tip();
}

// The same tip does not come back until the pointer has left its cell.
bool CvenL::remember_tip()
{
    box_.kill_timer(hover_timer);
    if (!close_tip())
        return false;
    const TipRequest seen = ask_for_tip();
    hover_.row = seen.row;
    hover_.cell = seen.cell;
    return true;
}

void CvenL::hover_pressed()
{
    if (remember_tip())
        notify(notification::selection_changed, most_recent());
}

void CvenL::show_tip()
{
    const TipRequest request = ask_for_tip();
    const std::string text = request.text.format();
    const bool fits =
        text_block_size_font(font(), text).width <= request.cell_width - (request.has_icon ? icon_room : 0);
    if (!request.has_tip || text.empty() || (fits && !request.force) ||
        (request.row == hover_.row && request.cell == hover_.cell) || this_desktop().active() != &box_.top())
        return;
    const Rect row = box_.row_area(request.row);
    const Point corner{request.cell - 1,
                       options_.owner_draw == 2 ? row.bottom - row.height() / 2 - 8 : row.top};
    const std::shared_ptr<CvenTIP> tip = CvenTIP::create(box_, tip_colour);
    tip->show_text(text, box_.to_screen(corner), &font());
    tip_ = *tip;
}

} // namespace forms
