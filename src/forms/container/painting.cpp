#include "drawing/interface_style.hpp"
#include "forms/backgrounds.hpp"
#include "forms/container.hpp"

namespace forms {

void CvenT::paint()
{
    Cdibdc context{window()};
    paint_control_background(*this, context);
    if (!background_image_.empty())
        tile_image(context, window().client(), background_image_);
    if (kind == 'N') {
        paint_page_frame(context);
    } else if (titled_) {
        context.font = drawing::interface_font(0);
        context.text_colour = context.font.record.colour;
        context.text(padding_.left, 0, window().text());
    }
    paint_borders(context);
}

void CvenT::paint_borders(Cdibdc& context)
{
    const Rect wanted = window().paint_area();
    for (std::size_t i = 0; i < children.size(); ++i) {
        const Cveni& child = *children[i];
        const Rect place = child.window().rect();
        const Rect frame = place.grown(child.border_width(), child.border_width());
        if (child.border <= 0 || !child.window().is_shown() || place.empty() ||
            frame.intersected(wanted).empty())
            continue;
        canvas::SavedState saved{*context.canvas()};
        if (frozen_width_ > 0 && std::cmp_greater_equal(i, frozen_index_))
            context.canvas()->clip({frozen_width_, 0, w, h});
        paint_border(context, frame, child.border);
    }
}

// The current tab opens into its page.
void CvenT::paint_page_frame(Cdibdc& context)
{
    if (tab_style_ < 0 || children.empty())
        return;
    const Rect bar = children.front()->window().rect();
    context.canvas()->shape({.box = {0, bar.bottom, w, h}}, {.colour = look::outline}, canvas::no_brush);
    if (const Cveni* tab = tab_of(page_); tab && tab->kind == 'N') {
        const Rect place = tab->window().rect().moved(bar.corner());
        paint_control_background(background_style(), window(), context,
                                 {place.left + 1, bar.bottom, place.right - 1, bar.bottom + 2}, back_colour);
    }
}

} // namespace forms
