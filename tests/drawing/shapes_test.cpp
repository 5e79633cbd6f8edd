/*
 * Pins down which pixels the drawing calls touch, how pens and colours are read from text, and how
 * rectangles are mapped and fitted. Shapes are drawn on a tiny erased bitmap and compared as text
 * or by their inked area, so a shift of one pixel fails. The remaining tests compare returned
 * values, with numbers chosen to show rounding and empty input.
 */
#include "canvas/pictures.hpp"
#include "core/error_record.hpp"
#include "drawing/context.hpp"
#include "drawing/geometry.hpp"

#include <gtest/gtest.h>

namespace drawing {

using canvas::black;
using canvas::rgb;

TEST(Shapes, LandOnTheirPixels)
{
    const struct {
        void (*draw)(Cdibdc&);
        // Four rows of seven pixels, parted by '|': '#' is black, 'r' the red brush and '.' blank.
        // The first line runs from x = 5 to 1 and inks 5 to 2, leaving out its end. A framed
        // rectangle includes its right and bottom edges and takes its corners in either order;
        // without a pen it stops one pixel short of them.
        std::string picture;
    } cases[] = {
        {[](Cdibdc& c) { c.line(5, 1, 1, 1); }, ".......|..####.|.......|......."},
        {[](Cdibdc& c) { c.rectangle(5, 3, 1, 0); }, ".#####.|.#rrr#.|.#rrr#.|.#####."},
        {[](Cdibdc& c) { c.pen.alta_text("r0"), c.rectangle(1, 0, 5, 3); },
         ".rrrr..|.rrrr..|.rrrr..|......."},
        {[](Cdibdc& c) { c.rectangle(1, 0, 5, 3, FrameMode::sides_without_corners); },
         "..###..|.#...#.|.#...#.|..###.."},
        {[](Cdibdc& c) { c.pen.alta(PenStyle::dash, 1, black, 1), c.line(6, 0, 0, 0), c.line(3, 2, 3, 2); },
         "##.#.#.|.......|.......|......."},
        {[](Cdibdc& c) { c.pen.alta(PenStyle::dot, 1, black, -2), c.line(0, 0, 6, 0); },
         "#..#..#|.......|.......|......."},
        {[](Cdibdc& c) { c.arc(0, 0, 1, 50, {}, {}); }, ".......|.......|.......|......."},
        {[](Cdibdc& c) {
             c.focus_frame({0, 0, 5, 3});
         },
         "#.#.#..|.......|#.#.#..|......."},
        {[](Cdibdc& c) {
             // The two areas share x = 2, which is inverted twice and so ends up blank.
             c.invert({0, 0, 3, 1}), c.invert({2, 0, 4, 1});
         },
         "##.#...|.......|.......|......."},
    };
    for (const auto& [draw, picture] : cases) {
        Cdibdc context;
        context.bitmap(7, 4);
        context.erase();
        // Set before the shape is drawn, so that filled pixels differ from the pen's.
        context.brush.alta(rgb(255, 0, 0));
        draw(context);
        EXPECT_EQ(sketch(context.picture()), picture);
    }
}

TEST(Shapes, ArcsRunAnticlockwiseAndAreWholeBetweenEqualEnds)
{
    // Seen from the centre (20, 20), the start is to the right and the first end is straight up.
    // Anticlockwise that is the upper right quarter; clockwise it would be the other three. The
    // inked area ends one past the last pixel, hence 31.
    for (auto [end, inked] :
         {std::pair{Point{20, 0}, Rect{20, 10, 31, 21}}, {Point{40, 20}, Rect{10, 10, 31, 31}}})
    {
        Cdibdc context;
        context.bitmap(40, 40);
        context.erase();
        context.pie(10, 10, 30, 30, {40, 20}, end);
        EXPECT_EQ(inked_area(context.picture()), inked);
    }
}

TEST(Context, WithoutATargetNothingIsDrawn)
{
    Cdibdc context;
    EXPECT_EQ(context.printer("no such printer", PrinterMode::measure), -1);
    EXPECT_EQ(core::last_error().message, "Impresora incorrecta (no such printer)");
    // In this mode an unknown name is accepted, and line() below still reports success.
    EXPECT_EQ(context.printer("any", PrinterMode::a4), 0);
    EXPECT_EQ(context.printable(), (Rect{124, 150, 4796, 6894}));
    EXPECT_EQ(context.line(0, 0, 5, 5), 1);
    EXPECT_EQ(context.bitmap(60'000, 60'000), -1);
}

TEST(Pens, AreReadFromTexts)
{
    using canvas::Pen;
    // A missing colour part repeats the one before it: 255:7 gives 255, 7, 7. Letters around the
    // pen's part, as in the fourth text, are passed over.
    const std::pair<const char*, Pen> pens[] = {
        {"", canvas::no_pen},
        {"r0", canvas::no_pen},
        {"rx", {}},
        {"nr1:2:255:0:9c", {PenStyle::dot, 2, rgb(255, 0, 9)}},
        {"r1:1:128", {PenStyle::dot, 1, rgb(128, 128, 128)}},
        {"r1:1:255:7", {PenStyle::dot, 1, rgb(255, 7, 7)}},
        {"r:3", {PenStyle::solid, 3}},
        {"r4", {PenStyle::dash, 0}},
    };
    for (const auto& [text, expected] : pens) {
        Cdibpen pen;
        pen.alta_text(text);
        EXPECT_EQ(pen.value(), expected) << text;
    }
    // Red is the lowest byte, and a part above 255 wraps: 300 − 256 = 44.
    const std::pair<const char*, Colour> colours[] = {{"16777215", 0xFFFFFF},
                                                      {"10:20:30", 0x1E140A},
                                                      {"300:0:0", 44},
                                                      {"1:2", 0x201},
                                                      {"COLOR_WINDOW", system_colour::button_face}};
    for (const auto& [text, colour] : colours)
        EXPECT_EQ(parse_color(text), colour) << text;
}

TEST(Geometry, MapsAndFitsRectangles)
{
    const Rect square{0, 0, 100, 100}, wide{0, 0, 200, 100};
    // Halving 31 gives 15.5, which rounds to 16.
    EXPECT_EQ(map_rect_between(square, {0, 0, 50, 50}, {10, 10, 30, 31}), (Rect{5, 5, 15, 16}));
    // A source without width maps to x = 0 instead of dividing by zero.
    EXPECT_EQ(map_rect_between({5, 0, 5, 100}, wide, square), (Rect{0, 0, 0, 100}));
    EXPECT_EQ(fit_rect_aspect(square, wide, Fit::grow), (Rect{-50, 0, 150, 100}));
    EXPECT_EQ(fit_rect_aspect(square, wide, Fit::shrink), (Rect{0, 25, 100, 75}));
    EXPECT_EQ(fit_rect_aspect(square, wide, Fit::keep_width), (Rect{0, 0, 100, 50}));
    // 50 × 1.1 adds 2.5 above and below, and both halves round outwards: −3 and 53.
    EXPECT_EQ(scale_rect({0, 0, 100, 50}, 1.1), (Rect{-5, -3, 105, 53}));

    Cgeo view; // 300 m in millimetres
    ASSERT_EQ(view.set_drawing_view({0, 0, 300'000, 300'000}, square), 0);
    // World y points up and device y down, so y = 0 lies on the bottom edge, 100.
    EXPECT_EQ(transform_point_int(view.to_device, {300'000, 0}), (Point{100, 100}));
    EXPECT_NEAR(view.to_world({50, 0}).y, 300'000, 1e-6);
    EXPECT_FALSE(matrix_invert(canvas::matrix_zero));
}

} // namespace drawing
