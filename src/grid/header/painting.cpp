#include "grid/header/header_list.hpp"

#include "drawing/interface_style.hpp"
#include "drawing/text_measures.hpp"
#include "forms/backgrounds.hpp"

#include <algorithm>

namespace grid {

namespace {

constexpr std::string_view unpainted_mark = "¨";
constexpr std::string_view filter_icon = "¡¡04001010BAR10";
constexpr Colour second_part_colour = 0xC00000;
constexpr int mark_width = 14;
constexpr int rank_width = 8;

// Behind a "~" it goes on in another colour. Answers where it ends.
int paint_caption(Cdibdc& context, Point centre, std::string_view caption)
{
    std::size_t tilde = caption.find('~');
    if (tilde == caption.npos) {
        context.text(centre.x, centre.y, caption, "hv");
        return centre.x + drawing::text_block_size(context, caption).width / 2;
    }
    std::string_view first = caption.substr(0, tilde), second = caption.substr(tilde + 1);
    int first_width = context.font.text_width(first), second_width = context.font.text_width(second);
    int left = centre.x - (first_width + second_width) / 2;
    context.text(left, centre.y, first, "h0v");
    context.text_colour = second_part_colour;
    context.text(left + first_width, centre.y, second, "h0v");
    return left + first_width + second_width;
}

void paint_sort_mark(Cdibdc& context, Point centre, bool descending)
{
    int tip = descending ? 2 : -2;
    const Point corners[] = {centre + Point{-4, -tip}, centre + Point{4, -tip}, centre + Point{0, tip}};
    context.pen.alta(canvas::PenStyle::solid, 1, system_colour::grey_text);
    context.brush.alta(system_colour::grey_text);
    context.polygon(corners);
}

} // namespace

void CvenH::paint()
{
    constexpr int narrow = 3;
    Cdibdc context{window()};
    forms::paint_control_background(*this, context);
    context.font = drawing::interface_font(font_);
    Rect client = window().client();
    for (Position position : headings_.positions()) {
        Span span = headings_.visible(position);
        Rect area{span.left, 0, span.right, client.bottom};
        if (span.width() > narrow && !area.intersected(client).empty() &&
            !headings_[position].caption.starts_with(unpainted_mark))
            paint_heading(context, position, area);
    }
    if (resize_line_)
        context.focus_frame({*resize_line_, 0, *resize_line_ + 1, client.bottom});
}

void CvenH::paint_heading(Cdibdc& context, Position position, Rect area) const
{
    const HeaderColumn& column = headings_[position];
    bool is_pressed = position == pressed_ || position == open_filter_;
    canvas::SavedState saved{*context.canvas()};
    context.canvas()->clip(area);
    if (is_pressed)
        context.fill(area, forms::look::pressed_face);
    context.fill({area.right - 1, area.top, area.right, area.bottom}, forms::look::outline);

    // In a sort by several columns, each mark tells its rank.
    std::vector<int> sorted = sort_list_.empty() ? std::vector{sort_column_} : sort_positions();
    auto mark = std::ranges::find_if(sorted, [&](int each) { return std::abs(each) == position.value + 1; });
    bool is_sorted = mark != sorted.end(), is_ranked = is_sorted && sorted.size() > 1;
    int marks_width = mark_width * (column.has_filter() + is_sorted) + (is_ranked ? rank_width : 0);

    Point next = area.centre() + Point{is_pressed - marks_width / 2, is_pressed};
    context.text_colour = column.text_colour != 0 ? column.text_colour : text_colour;
    if (column.icon.empty()) {
        next.x = paint_caption(
            context, next, drawing::text_fit_width(context, column.caption, area.width() - marks_width - 4));
    } else {
        context.draw_icon_in_rect({area.left, area.top, area.right - marks_width, area.bottom}, column.icon);
        next.x += 8;
    }
    if (column.has_filter()) {
        context.draw_icon(filter_icon, next.x + 3, next.y - 5);
        next.x += mark_width;
    }
    if (is_sorted)
        paint_sort_mark(context, {next.x + mark_width / 2, next.y}, *mark < 0);
    if (is_ranked)
        context.text(next.x + mark_width, next.y, std::to_string(mark - sorted.begin() + 1), "h0v");
}

} // namespace grid
