/*
 * Tests the chart engines directly, then the control and the window built on them. The engine
 * tests set data, draw, and ask the engine where a point lies or which point lies at a place. The
 * window tests run scripts of clicks, keys and file choices through the form fixture and read the
 * outcome from the control, the clipboard, the saved files and the stored state. The engines that
 * count as loaded are shared by the tests, so the fixture sets them back.
 */
#include "canvas/clipboard.hpp"
#include "canvas/pictures.hpp"
#include "chart/chart_window.hpp"
#include "drawing/images/image.hpp"
#include "forms/form_fixture.hpp"
#include "forms/upper_rooms.hpp"
#include "temporary_folder.hpp"

#include <cmath>

namespace chart {
namespace {

// Asks value for each series and point in turn, so all series get as many values as there are
// categories; an engine draws nothing when they differ.
Cdibgrf chart_of(int series, int categories, const std::function<double(int, int)>& value)
{
    Cdibgrf data;
    for (int point = 0; point < categories; ++point)
        data.categories.push_back("c" + std::to_string(point));
    for (int i = 0; i < series; ++i) {
        ChartSeries& added = data.add_series("s" + std::to_string(i));
        for (int point = 0; point < categories; ++point)
            added.values.push_back(value(i, point));
    }
    return data;
}

// Points add at most 9 while series lie 22 apart, so the series never cross and no two points
// share a value. The lowest is 100 - 88 = 12.
const Cdibgrf sample = chart_of(5, 4, [](int series, int point) { return 100.0 - 22 * series + 3 * point; });

// Each flat type, then the surface.
std::unique_ptr<Engine> drawn(int kind, const Cdibgrf& data, Cdibdc& context)
{
    std::unique_ptr<Engine> engine = kind < flat_type_count ? make_flat_engine() : make_surface_engine();
    engine->options.type = FlatType{kind};
    engine->set_data(data);
    context.bitmap(500, 400);
    context.erase(context.page());
    EXPECT_EQ(engine->draw(context, context.page()), 0);
    return engine;
}

TEST(Engines, FindEachPointWhereTheyDrewIt)
{
    // The limit is included: the kind equal to flat_type_count makes drawn choose the surface
    // engine.
    for (int kind = 0; kind <= flat_type_count; ++kind) {
        Cdibdc context;
        const std::unique_ptr<Engine> engine = drawn(kind, sample, context);
        for (DataPoint point; point.series < 5; ++point.series)
            for (point.point = 0; point.point < 4; ++point.point)
                EXPECT_EQ(engine->pick(engine->unpick(point).value()), point) << kind << " " << point.series;
        EXPECT_EQ(engine->pick({1, 1}), std::nullopt);
        EXPECT_EQ(engine->unpick({5, 0}), std::nullopt);
    }
}

TEST(Engines, DrawAnyValuesButNoRaggedSeries)
{
    Cdibgrf ragged = sample;
    // Series 1 now has five values for four categories.
    ragged.series[1].values.push_back(1);
    // The distance from -1e308 to 1e308 is too large for a double and becomes infinity. Taking (a
    // + b) % 5 starts each series one value further on, so the extremes also meet within a
    // category.
    const double extremes[] = {INFINITY, NAN, 1e308, -1e308, 0};
    for (int kind = 0; kind <= flat_type_count; ++kind) {
        Cdibdc context;
        for (const Cdibgrf& data : {chart_of(1, 1, [](int, int) { return 0; }),
                                    chart_of(4, 5, [&](int a, int b) { return extremes[(a + b) % 5]; })})
        {
            drawn(kind, data, context);
            EXPECT_FALSE(canvas::inked_area(context.picture()).empty()) << kind;
        }
        drawn(kind, ragged, context);
        // draw still returns 0 for ragged data, as drawn checks; the refusal shows only in the
        // empty picture.
        EXPECT_TRUE(canvas::inked_area(context.picture()).empty()) << kind;
    }
}

TEST(Engines, CountLargeValuesInThousands)
{
    const std::unique_ptr<Engine> engine = make_flat_engine();
    // The limit goes by magnitude: -10001 is shown in thousands as -10.001, while exactly 10000
    // stays as it is and has no header. The engine's data then hold the divided values.
    for (const auto& [value, header, shown] :
         {std::tuple{-10001.0, "datos en miles", -10.001}, {25e6, "datos en millones", 25}, {1e4, "", 1e4}})
    {
        engine->set_data(chart_of(1, 1, [given = value](int, int) { return given; }));
        EXPECT_EQ(engine->header(), header);
        EXPECT_DOUBLE_EQ(engine->data().series[0].values[0], shown);
    }
}

struct ChartWindow : forms::FormTest {
    ChartWindow() { forms::upper_rooms().chart = chart_type(); }
    // One test turns the engines off; without this reset the tests that run after it would find
    // none.
    ~ChartWindow() override { loaded_engines() = {}; }
};

TEST_F(ChartWindow, TheControlLabelsPointsAndRemembersItsLook)
{
    open("1 10:Ug1", {500, 400});
    Cdibgrf data = sample;
    form.send_to_child(10, forms::message::application, 0, 0, &data);
    // Painted before the engine is asked where a point lies.
    picture();
    const Point place = control<CvenCH>(10).engine().unpick({1, 2}).value();
    play(core::text_printf("move 10 %d %d", place.x, place.y));
    // Series 1, point 2 of the sample is 100 - 22 + 6 = 84, written with a decimal comma.
    EXPECT_EQ(control<CvenCH>(10).value_label(), "[s1] c2: 84,00");

    play("click 10\nkey ctrl+3\nkey ctrl+c\nsend 10 273 25018");
    EXPECT_EQ(canvas::clipboard().content().bitmap.size(), (canvas::Size{500, 400}));
    // Opened anew, so the look checked below must have been remembered outside the first control.
    open("1 10:Ug1");
    EXPECT_FALSE(control<CvenCH>(10).options().effect_3d);
    EXPECT_EQ(control<CvenCH>(10).options().type, FlatType::radar);
}

TEST_F(ChartWindow, KeepsItsDataInBothModesAndSavesFiveKindsOfFile)
{
    TemporaryFolder folder;
    Cchart chart;
    chart.data = sample;
    chart.titles.title = "Ventas";
    // The data are loaded before click 1004, so the check of the title shows that they pass over
    // to the control which that click brings up.
    chart.load_data();
    play("click 1004");
    ASSERT_NE(chart.find_by_id(310), nullptr);
    EXPECT_EQ(chart.control()->engine().data().options.title, "Ventas");
    for (std::string type : {"bmp", "wmf", "emf", "jpg", "png"}) {
        // The / binds tighter than the +, so each path is joined before it enters the script.
        play("wait 1000\nclick 1001\nchoose " + folder / "a.txt" + "\nclick 1000\nchoose " +
             folder / ("a." + type));
        drawing::Cimagen image;
        // Opening the file again shows that it is a readable picture; the width rules out an
        // almost empty one.
        EXPECT_TRUE(image.open(folder / ("a." + type)) == 0 && image.width() > 100) << type;
    }
    // Just the folder is remembered, without the name of the file.
    EXPECT_EQ(core::state_store().get("chart_graba"), folder.path);
    EXPECT_EQ(chart.save_image(folder / "none/deeper/a.png"), -1);
}

TEST_F(ChartWindow, DrawsByItselfWithoutEngines)
{
    loaded_engines() = {.flat = false, .surface = false};
    Cchart chart;
    // Taken before there are data, as the ground for the comparison at the end.
    const canvas::Bitmap empty = picture();
    chart.data = sample;
    chart.load_data();
    EXPECT_EQ(chart.control(), nullptr);
    EXPECT_FALSE(chart.get_child_hwnd(1004)->is_enabled());
    // With no control to draw the chart, the window has to do it. More than 1000 changed pixels is
    // far more than a title or a button would need.
    EXPECT_GT(canvas::differing_pixels(empty, picture()), 1000);
}

} // namespace
} // namespace chart
