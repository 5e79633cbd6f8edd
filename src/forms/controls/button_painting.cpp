#include "drawing/images/image_reference.hpp"
#include "drawing/text_measures.hpp"
#include "forms/backgrounds.hpp"
#include "forms/controls/button.hpp"
#include "forms/requests.hpp"

namespace forms {

using namespace drawing;

namespace {

constexpr int mark_size = 13;
constexpr int room_for_mark = 20;
constexpr int room_for_arrow = 10;
constexpr int gap = 4; // at the edges, and between image and caption
constexpr int lowest_button = 24;

void draw_round_box(Cdibdc& context, Rect area, Colour outline, Colour face)
{
    context.canvas()->shape({.kind = canvas::Shape::Kind::round_box, .box = area, .corner = {4, 4}},
                            {.colour = outline}, {face});
}

void draw_arrow(Cdibdc& context, Point tip, Colour colour)
{
    for (int row = 0; row < 3; ++row)
        context.fill(Rect{-row, -row, row + 1, 1 - row}.moved(tip), colour);
}

} // namespace

void CvenB::measure()
{
    Size size = caption_size(font());
    if (!image_.empty())
        image_size_ = image_reference_size(image_);
    if (has_mark()) {
        size = {size.width + room_for_mark, std::max(size.height + 1, 16)};
    } else {
        size.width += !image_.empty() || reserves_image_ ? image_size_.width + 3 * gap : 2 * gap;
        size.height = std::max(size.height + 5, lowest_button);
    }
    const bool is_only_image = window().text().empty() && !image_.empty();
    if (is_only_image)
        size = {image_size_.width + 5, image_size_.height + 5};
    if (kind == 'N')
        size = {size.width + 4, size.height + 1};
    set_inner_size(is_only_image || follows_caption_ ? size.width : -size.width, size.height);
    tab_stop = !takes_focus_               ? TabStop::never
               : has_mark() && kind == 'C' ? TabStop::always
                                           : TabStop::in_group;
}

void CvenB::paint()
{
    Cdibdc context{window()};
    paint_control_background(*this, context);
    if (kind == 'N')
        paint_tab(context);
    else if (has_mark())
        paint_mark(context);
    else
        paint_face(context);

    const Rect client = window().client();
    const bool has_image = !image_.empty() || is_drawn_by_form_;
    Rect area = has_mark() ? Rect{room_for_mark - 1, 0, client.right, client.bottom} : client.grown(-gap, 0);
    if (has_arrow_) {
        draw_arrow(context, {client.right - 8, client.centre().y + 1}, system_colour::grey_text);
        area.right -= room_for_arrow;
    }
    if (looks_pressed() && !has_mark())
        area = area.moved({1, 1});
    if (window().text().empty()) {
        if (has_image)
            paint_image(context, area);
    } else if (has_image || reserves_image_) {
        const bool at_the_right = follows_caption_ && !is_drawn_by_form_ && alignment() == 2;
        const int left = at_the_right ? area.right - image_size_.width : area.left;
        paint_image(context, {left, area.top, left + image_size_.width, area.bottom});
        (at_the_right ? area.right : area.left) = at_the_right ? left - gap : left + image_size_.width + gap;
    }
    paint_caption(context, area);
    const bool frame_shows_focus = frame_ == Frame::always && kind != 'N';
    if (takes_focus_ && window().has_focus() && !frame_shows_focus)
        context.focus_frame(has_mark() ? Rect{room_for_mark - 3, 0, client.right, client.bottom}
                                       : client.grown(-3, -3));
}

void CvenB::paint_face(Cdibdc& context)
{
    const Rect client = window().client();
    const bool is_down = looks_pressed() || (checked_ && kind != 'P');
    const bool is_lit = window().is_enabled() && (is_down || hover_ticks_ != 0);
    if (frame_ == Frame::styled && frame_style_ != 0)
        paint_border(context, client, frame_style_);
    if (frame_ == Frame::none || (frame_ != Frame::always && frame_ != Frame::flat && !is_lit && !is_down))
        return;
    const Colour outline = !window().is_enabled()                             ? look::faint_outline
                           : is_lit || (takes_focus_ && window().has_focus()) ? look::accent
                           : frame_ == Frame::flat                            ? look::faint_outline
                                                                              : look::outline;
    const Colour face = back_colour != 0         ? back_colour
                        : is_down                ? look::pressed_face
                        : !window().is_enabled() ? system_colour::button_face
                        : is_lit                 ? look::hovered_face
                                                 : look::face;
    draw_round_box(context, client.height() > 20 && client.width() > 30 ? client.grown(-1, -1) : client,
                   outline, face);
}

void CvenB::paint_tab(Cdibdc& context)
{
    const Rect client = window().client();
    const Rect tab{0, checked_ ? 0 : 3, client.right, client.bottom + 1};
    if (!checked_)
        context.fill(tab, hover_ticks_ != 0 ? look::hovered_face : system_colour::button_light);
    context.canvas()->shape({.box = tab}, {.colour = checked_ ? look::outline : look::faint_outline},
                            canvas::no_brush);
    if (checked_)
        context.fill({0, 0, client.right, 2}, look::accent);
}

void CvenB::paint_mark(Cdibdc& context)
{
    const Point corner{2, (window().client().height() - mark_size) / 2};
    const Colour ink = !window().is_enabled()          ? look::outline
                       : checked_ || hover_ticks_ != 0 ? look::accent
                                                       : system_colour::grey_text;
    const Colour face = looks_pressed() ? look::pressed_face : look::face;
    if (kind == 'R') {
        context.draw_bitmap(smooth_disc(mark_size, ink), corner);
        context.draw_bitmap(smooth_disc(mark_size - 2, face), corner + Point{1, 1});
        if (checked_)
            context.draw_bitmap(smooth_disc(mark_size - 6, ink), corner + Point{3, 3});
        return;
    }
    draw_round_box(context, Rect::at(corner, {mark_size, mark_size}), ink, checked_ ? ink : face);
    for (int column = 0; checked_ && column < 7; ++column)
        context.fill(Rect::at(corner + Point{3 + column, 7 - std::abs(column - 2)}, {1, 3}), canvas::white);
}

void CvenB::paint_image(Cdibdc& context, Rect area)
{
    CellRequest request{.field = id, .context = &context, .cell = area};
    if ((is_drawn_by_form_ && notify(notification::cell_request, 0, &request) == handled) || image_.empty())
        return;
    const IconMode mode = !window().is_enabled()                  ? IconMode::disabled
                          : is_grey_at_rest_ && hover_ticks_ == 0 ? IconMode::grey
                                                                  : IconMode::normal;
    context.draw_icon_in_rect(area, image_, Alignment::centre, mode);
}

void CvenB::paint_caption(Cdibdc& context, Rect area)
{
    const std::string caption = window().text();
    context.font = font();
    if (kind == 'N' && checked_)
        context.font.modify("n");
    // The mark of a letter takes no room.
    const int marks = static_cast<int>(std::ranges::count(caption, '&')) * context.font.text_width("&");
    const std::string shown = text_fit_width(context, caption, area.width() + marks);
    caption_is_cut_ = shown != caption && shown.find("..") != shown.npos;
    context.text_colour = window().is_enabled() ? text_colour : system_colour::button_shadow;
    area.top += (area.height() - text_block_size(context, shown).height) / 2 + (kind == 'N' && !checked_);
    context.text_in_rect(area, shown, "h" + std::to_string(has_mark() ? 0 : alignment()),
                         text_format::no_clip | text_format::expand_tabs);
}

} // namespace forms
