/*
 * Holds one corner of a window by wrapping its procedure: after a sizing, the two edges that meet
 * there are put back, until a move with unchanged size ends this.
 */
#include "window/anchor.hpp"

namespace window {

namespace {

Rect with_corner_of(Rect placed, Corner corner, Rect rect)
{
    const auto side = corner == Corner::top_right ? &Rect::right : &Rect::left;
    const auto level = corner == Corner::bottom_left ? &Rect::bottom : &Rect::top;
    rect.*side = placed.*side;
    rect.*level = placed.*level;
    return rect;
}

} // namespace

void anchor_corner(Window& top, Corner corner)
{
    top.procedure = [&top, corner, placed = std::optional{top.rect()},
                     before = std::move(top.procedure)](EventMessage& event) mutable {
        if (placed && top.rect() != *placed &&
            (event.message == message::move || event.message == message::size)) {
            // The new rectangle is stored in placed before top.move runs, so the messages sent by
            // that move find nothing left to correct.
            if (top.rect().size() == placed->size())
                placed.reset();
            else
                top.move(*(placed = with_corner_of(*placed, corner, top.rect())));
        }
        return before ? before(event) : top.handle(event);
    };
}

} // namespace window
