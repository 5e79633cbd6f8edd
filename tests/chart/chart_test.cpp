/*
 * Draws charts into small bitmaps and checks single pixels, strips or the rectangle around the
 * ink, so the expected positions depend on the bitmap sizes chosen here. A chart is filled with
 * options, categories and series first, the context gets its bitmap and is erased to white, and
 * only then is the chart drawn. ChartLayout is asked for the same areas the drawing uses when a
 * test needs the legend or the plot. Axis steps, thinning of names and colour texts are tested
 * without drawing.
 */
#include "canvas/pictures.hpp"
#include "chart/chart_layout.hpp"
#include "drawing/text_measures.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace chart {

namespace {

// Red sits in the lowest byte of a Colour, the reverse of the usual hexadecimal text.
constexpr Colour red = 0x0000FF, green = 0x00FF00;

// The number of categories is passed apart from the values so that a test can make them disagree.
// Even then draw must return 0.
canvas::Bitmap drawn(ChartType type, const std::vector<double>& values, std::size_t categories)
{
    Cdibgrf chart;
    chart.options = {.type = type, .in_colour = true, .legend = Legend::none};
    chart.categories.assign(categories, "a");
    chart.add_series("s").values = values;
    Cdibdc context;
    context.bitmap(200, 200);
    context.erase();
    EXPECT_EQ(chart.draw(context, context.page()), 0);
    return context.picture();
}

} // namespace

TEST(ValueAxis, RunsInRoundSteps)
{
    using enum ValueAxis::Foot;
    // For example, 400 to 900 with the foot at zero: the axis starts at 0, but the room above is a
    // twentieth of the 500 between the values, so it ends at 925. Two equal values still get an
    // axis with some length.
    const struct {
        double least, most;
        ValueAxis::Foot foot;
        double minimum, maximum, step;
    } cases[] = {
        {0, 100, with_room, -5, 105, 20},  {0, 100, at_zero, 0, 105, 20},    {5, 5, with_room, 4.75, 5.25, 1},
        {-15, -3, at_zero, -16.5, 0.5, 2}, {400, 900, at_zero, 0, 925, 100},
    };
    for (const auto& [least, most, foot, minimum, maximum, step] : cases) {
        const ValueAxis axis{least, most, foot};
        EXPECT_NEAR(axis.minimum(), minimum, 1e-9) << least;
        EXPECT_EQ(std::pair(axis.maximum(), axis.step()), std::pair(maximum, step)) << least;
    }
    // Near 1e300 a small step is lost in rounding, and a loop that adds it would never reach the
    // end; the number of ticks must stay bounded.
    EXPECT_LT(ValueAxis(1e300, 1e300, with_room).ticks().size(), 30u);
    EXPECT_EQ(ValueAxis(0, 0.6, at_zero).label(0.3), "0,3");
}

TEST(Charts, LongTitlesStayInTheirArea)
{
    const Rect area{100, 100, 300, 250};
    for (ChartType type : {ChartType::lines, ChartType::bars, ChartType::pie}) {
        // One word without spaces, so there is no place to break the line and the title has to be
        // cut or shrunk to fit.
        const std::string title(99, 'x');
        Cdibgrf chart;
        chart.options = {.type = type, .title = "a\n" + title, .x_title = title, .y_title = title};
        chart.categories = {"a", "b"};
        chart.add_series(title).values = {1, 2};
        Cdibdc context;
        context.bitmap(400, 400);
        context.erase();
        chart.draw(context, area);
        // Joining the ink with the area gives the area back only if no ink lies outside it.
        EXPECT_EQ(canvas::inked_area(context.picture()).united(area), area) << static_cast<int>(type);
    }
}

TEST(Charts, APieGoesClockwiseFromTheTop)
{
    // With 25 and 75 the first slice fills the quarter from the top to the right, and the second
    // the rest. Two negative values divide the circle like positive ones, and adding -60 and
    // infinity changes neither sampled colour. A sum of zero, as with 5 and -5, draws no pie.
    const std::tuple<std::vector<double>, Colour, Colour> cases[] = {
        {{25, 75}, red, green},
        {{-25, -75}, red, green},
        {{25, 75, -60, INFINITY}, red, green},
        {{5}, red, red},
        {{5, -5}, canvas::white, canvas::white},
    };
    for (const auto& [values, top_right, bottom_left] : cases) {
        const canvas::Bitmap picture = drawn(ChartType::pie, values, values.size());
        // The centre is near 100, 100, so this point lies in the top right quarter and the next in
        // the bottom left.
        EXPECT_EQ(picture.colour_at(130, 70), top_right) << testing::PrintToString(values);
        EXPECT_EQ(picture.colour_at(70, 130), bottom_left) << testing::PrintToString(values);
    }
}

TEST(Charts, APieLeavesRoomForItsValues)
{
    // Cuts out the legend alone. If the ten-digit values ran into it, the cutting with labels
    // would differ from the one without.
    auto legend_beside = [](ValueLabels labels) {
        Cdibgrf chart;
        chart.options = {.type = ChartType::pie, .in_colour = true, .value_labels = labels};
        chart.categories = {"Obra", "Reforma"};
        chart.add_series("").values = {1234567890, 987654321};
        Cdibdc context;
        context.bitmap(300, 200);
        context.erase();
        EXPECT_EQ(chart.draw(context, context.page()), 0);
        // A pie has no axis, but the layout function asks for one.
        const ValueAxis unused{0, 1, ValueAxis::Foot::at_zero};
        return context.picture().part(ChartLayout::scale_axes(chart, context, context.page(), unused).legend);
    };
    EXPECT_EQ(legend_beside(ValueLabels::values), legend_beside(ValueLabels::none));
}

TEST(Charts, BarsRiseFromTheBottomAndIncompleteDataIsNotDrawn)
{
    // The bar for -10 also rises from the bottom: it is red at row 168 and has ended before row
    // 100. The NAN in third place must not keep the others from being drawn.
    const canvas::Bitmap bars = drawn(ChartType::bars, {-10, 100, NAN}, 3);
    EXPECT_EQ(bars.colour_at(65, 168), red);
    EXPECT_EQ(bars.colour_at(65, 100), canvas::white);
    EXPECT_EQ(bars.colour_at(118, 40), red);
    // Equal values leave no range between them, yet the bars must still reach the middle.
    EXPECT_EQ(drawn(ChartType::bars, {7, 7}, 2).colour_at(65, 100), red);
    // Two values for three categories count as incomplete, and the picture stays white.
    EXPECT_EQ(inked_area(drawn(ChartType::bars, {1, 2}, 3)), Rect{});
}

TEST(Charts, ASinglePointIsSeen)
{
    const canvas::Bitmap picture = drawn(ChartType::lines, {7}, 1);
    int dots = 0;
    // One point gives no line to draw, so a mark must stand in its place. The whole column is
    // searched because the height of the mark is not what matters here.
    for (int y = 0; y < 200; ++y)
        dots += picture.colour_at(111, y) == red;
    EXPECT_GT(dots, 3);
}

TEST(Charts, ABarDoesNotCoverTheLabelBesideIt)
{
    auto high_bar = [](ValueLabels labels) {
        Cdibgrf chart;
        chart.options = {
            .type = ChartType::bars, .in_colour = true, .legend = Legend::none, .value_labels = labels};
        chart.categories = {"a"};
        chart.add_series("low").values = {5000000000};
        chart.add_series("high").values = {9000000000};
        Cdibdc context;
        context.bitmap(300, 200);
        context.erase();
        EXPECT_EQ(chart.draw(context, context.page()), 0);
        // This strip lies inside the high bar, where the label of the low bar beside it reaches
        // across.
        return context.picture().part({200, 50, 220, 150});
    };
    // Shows first that the bar's ink spans the whole strip; without that, a difference in the next
    // check could come from a bar that had moved.
    EXPECT_EQ(inked_area(high_bar(ValueLabels::none)).size(), (canvas::Size{20, 100}));
    EXPECT_NE(high_bar(ValueLabels::none), high_bar(ValueLabels::values));
}

TEST(Charts, ALegendStaysInsideTheChartAndOffThePlot)
{
    for (const auto& [type, entries] :
         {std::pair{ChartType::bars, 2}, {ChartType::bars, 60}, {ChartType::lines, 60}})
    {
        Cdibgrf chart;
        chart.options = {.type = type, .in_colour = true};
        chart.categories = {"one wide slot"};
        for (int i = 0; i < entries; ++i)
            chart.add_series("Certificado").values = {3.0 + i};
        Cdibdc context;
        context.bitmap(600, 300);
        context.erase();
        // The area is 140 high, too little for 60 entries one below the other at a readable size,
        // and leaves white above and below where an overflow would show.
        const Rect area{0, 80, 600, 220};
        const Rect plot =
            ChartLayout::scale_axes(chart, context, area, {3, 5, ValueAxis::Foot::at_zero}).plot;
        ASSERT_EQ(chart.draw(context, area), 0);
        // The strip starts one column past the plot but keeps the full height, so its rows equal
        // those of the picture while its columns count from the plot. A missing legend gives an
        // empty rectangle at 0 and fails the checks as well.
        const Rect legend = inked_area(context.picture().part({plot.right + 1, 0, 600, 300}));
        EXPECT_GE(legend.left, 3) << entries;
        EXPECT_GE(legend.top, area.top) << entries;
        EXPECT_LE(legend.bottom, area.bottom) << entries;
    }
}

TEST(Charts, NamesAreLeftOutOnlyWhereTheyWouldOverlap)
{
    Cdibdc context;
    context.bitmap(9, 9);
    std::vector<std::string> names(4, "Oeste");
    const int width = drawing::text_extent(context, "Oeste").width;
    // Four names fit exactly into four widths. One unit less and every second name is emptied, not
    // removed, so the others keep their places.
    thin_out(names, context, 4 * width, width);
    EXPECT_EQ(names, std::vector<std::string>(4, "Oeste"));
    thin_out(names, context, 4 * width - 1, width);
    EXPECT_EQ(names, (std::vector<std::string>{"Oeste", "", "Oeste", ""}));
}

TEST(Charts, NothingIsDrawnWithoutRoom)
{
    Cdibgrf chart;
    chart.categories = {"a", "b"};
    chart.add_series("s").values = {10, 25};
    for (ChartType type : {ChartType::lines, ChartType::bars, ChartType::pie}) {
        chart.options.type = type;
        Cdibdc context;
        context.bitmap(200, 200);
        context.erase();
        // Top and bottom are both 150, so the area has no height; that is no error, but nothing
        // may be drawn.
        ASSERT_EQ(chart.draw(context, {0, 150, 200, 150}), 0);
        EXPECT_EQ(inked_area(context.picture()), Rect{});
    }
}

TEST(Charts, ColoursAreReadFromTexts)
{
    Cdibgrf chart;
    // Six digits are red, green, blue, so "FF8040" becomes 0x4080FF. Two digits are used for all
    // three channels, which gives a grey, and lower-case digits are not accepted and give 0.
    for (auto [text, colour] :
         {std::pair{"FF8040", 0x4080FFu}, {"FF", 0xFFFFFFu}, {"12", 0x121212u}, {"ff8040", 0u}})
    {
        chart.set_background_color(text);
        EXPECT_EQ(chart.options.background, colour) << text;
    }
    EXPECT_EQ(chart.series_color(13), red);
    // Here the components are decimal, so 7,8,9 becomes 0x090807. The entry with two numbers must
    // not stop the one after it from being read.
    chart.set_palette("1,2,3|4,5|7,8,9");
    EXPECT_EQ(chart.series_color(3), 0x090807u);
}

} // namespace chart
