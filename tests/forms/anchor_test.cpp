/*
 * A window with an anchored corner keeps it when resized, and a move of the same size lets it go.
 */
#include "window/anchor.hpp"

#include <gtest/gtest.h>

namespace window {

TEST(Anchor, HoldsACornerUntilTheWindowIsMoved)
{
    const std::pair<Corner, Rect> cases[] = {{Corner::top_left, {100, 100, 230, 240}},
                                             {Corner::top_right, {90, 100, 200, 240}},
                                             {Corner::bottom_left, {100, 80, 230, 200}}};
    constexpr Rect larger{90, 80, 230, 240};
    // Held edges stay while the others follow: top_right keeps top 100 and right 200, and takes
    // left 90 and bottom 240.
    for (const auto& [corner, held] : cases) {
        const auto top = Window::create_top({}, {});
        top->move({100, 100, 200, 200});
        anchor_corner(*top, corner);
        top->move(larger);
        EXPECT_EQ(top->rect(), held);
        top->move(held.moved({5, 5}));
        top->move(larger);
        EXPECT_EQ(top->rect(), larger);
        top->destroy();
    }
}

} // namespace window
