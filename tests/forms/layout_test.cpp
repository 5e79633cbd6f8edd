#include "canvas/pictures.hpp"
#include "drawing/interface_style.hpp"
#include "forms/container.hpp"
#include "forms/form_fixture.hpp"
#include "forms/layout/item.hpp"

namespace forms {
namespace {

using Layout = FormTest;

TEST_F(Layout, SharesTheRoom)
{
    struct Case {
        const char* layout;
        Size size;
        std::vector<Rect> places; // from id 11 on
    };
    const Case cases[] = {
        {"1,10:TH 11:SM,,-1 SM,,-1 SM,,-1", {100, 40}, {{0, 0, 33, 40}, {33, 0, 67, 40}, {67, 0, 100, 40}}},
        {"1 11:SM SM SM", {40, 100}, {{0, 0, 40, 33}, {0, 33, 40, 66}, {0, 66, 40, 100}}},
        {"1,TH 11:SM,,-1 SM,,-4", {100, 10}, {{0, 0, 20, 10}, {20, 0, 100, 10}}},
        // Fixed controls that do not fit yield from the left, down to 32 pixels.
        {"1,TH,,-1 11:SM,,40 SM,,30 SM,,50", {100, 10}, {{0, 0, 32, 10}, {32, 0, 62, 10}, {62, 0, 100, 10}}},
        // A fixed control is centred, unless a margin holds it.
        {"1 11:SM,,20,10 SM,,20:0,10 SM,,20::m,10",
         {100, 30},
         {{40, 0, 60, 10}, {0, 10, 20, 20}, {76, 20, 96, 30}}},
        {"1,TVm8:5 11:SMb3,,:2:m", {100, 50}, {{12, 10, 94, 48}}},
        {"1 11:SM,,-2:-1:-1", {100, 10}, {{25, 0, 75, 10}}},
    };
    for (const Case& c : cases) {
        open(c.layout, c.size);
        for (int i = 0; i < std::ssize(c.places); ++i)
            EXPECT_EQ(place_of(11 + i), c.places[i]) << c.layout << " #" << 11 + i;
    }
}

TEST_F(Layout, NumbersItemsAndFindsTheirContainers)
{
    open("1,5:TH 1000:PAC N PXYZ PCA PA 40000:S S\n"
         "1 20:TV 30:XML\n"
         "0 21:S,'two\nlines' PC.\n"
         "99 50:S\n"
         "20,TH S");
    EXPECT_EQ(form.get_child_text(1000), "Acepta");
    EXPECT_EQ(form.get_child_text(1002), "Cancela");
    EXPECT_EQ(form.get_child_text(1003), "Ayuda...");
    EXPECT_EQ(control(1004).parent->id, 5);
    EXPECT_EQ(control(21).parent->id, 20);
    EXPECT_EQ(form.get_child_text(21), "two\nlines");
    EXPECT_EQ(form.get_child_text(22), "Cierra...");
    for (int missing : {1001, 30, 50})
        EXPECT_EQ(form.find_by_id(missing), nullptr) << missing;
    EXPECT_EQ(control(21).get_name(), "test.21");
    EXPECT_EQ(control(40000).get_name(), "test.");
}

TEST_F(Layout, SizesAreExpressionsWithUnits)
{
    const drawing::Cdibfon& font = drawing::interface_font(1);
    const std::pair<const char*, int> cases[] = {{"20x0", 20 * drawing::interface_font(0).average_width()},
                                                 {"y1+2", font.line_height() + 2},
                                                 {"2x9", 2 * font.average_width()},
                                                 {"2m", 16},
                                                 {"d+m", 27},
                                                 {"(b-n)*2", 38},
                                                 {"-3", -3},
                                                 {"Z2", 32},
                                                 {"7q", 7},
                                                 {"99999999999m", largest_size},
                                                 {"", unset},
                                                 {"2+", unset}};
    for (auto [expression, pixels] : cases)
        EXPECT_EQ(layout_size(expression, 8), pixels) << expression;
}

TEST_F(Layout, AnyTextCanBeACaption)
{
    for (std::string text : {"l'eau' 99:B", "C:\\dir\\", "\\\\server\\'x", "a,b:c\n1 99:B", "\"(", ""}) {
        open("1 10:S," + quote_caption(text) + " B," + quote_caption(text) + ":'¡<0BAR2' S");
        EXPECT_EQ(form.get_child_text(10), text);
        EXPECT_EQ(form.get_child_text(11), text);
        EXPECT_EQ(form.content->children.size(), 3u) << text;
    }
}

TEST_F(Layout, SurvivesHostileTexts)
{
    std::string nested;
    for (int depth = 0; depth < 200; ++depth)
        nested += "0 " + std::to_string(depth + 2) + ":TV,,-1:999999:999999:999999\n";
    open(nested, {});
    EXPECT_NE(form.find_by_id(64), nullptr);
    EXPECT_EQ(form.find_by_id(65), nullptr);

    open("1 10:S,'open 11:S\n1,2147483647:TNt2 T S,,0,0\n1,TH S,,-999999999 S,,-1:::999999999", {});
    EXPECT_LE(form.window().rect().width(), 1280);
}

} // namespace
} // namespace forms
