#include "drawing/dxf/dxf.hpp"

#include "canvas/pictures.hpp"
#include "canvas/printers.hpp"
#include "core/error_record.hpp"
#include "core/settings/state.hpp"
#include "drawing/dxf/hatch_paths.hpp"
#include "drawing/images/image.hpp"
#include "shell.hpp"
#include "temporary_folder.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <sstream>

namespace drawing {

using namespace std::string_literals;

namespace {

// Codes and values between blanks.
std::string dxf(const std::string& entities, const std::string& blocks = "", const std::string& header = "")
{
    std::string text = "0 SECTION 2 HEADER " + header +
                       "0 ENDSEC 0 SECTION 2 TABLES 0 TABLE 2 LAYER 0 LAYER 2 azul 62 5 "
                       "0 LAYER 2 $ 62 4 0 LAYER 2 apagada 62 -2 0 LAYER 2 aislada 70 1 62 2 "
                       "0 LAYER 2 0 62 rojo 0 ENDTAB 0 ENDSEC 0 SECTION 2 BLOCKS " +
                       blocks + "0 ENDSEC 0 SECTION 2 ENTITIES " + entities + " 0 EOF";
    std::ranges::replace(text, ' ', '\n');
    return text;
}

class Plans : public testing::Test {
protected:
    Plans()
    {
        core::state_store().keep_in_memory();
        core::state_set_int("dxf", "mfon", 1);
        core::state_set_int("dxf", "byn", 0);
    }

    static Bitmap drawn(const std::string& text)
    {
        Cdxf plan;
        EXPECT_EQ(plan.read(text), 0);
        Cdibdc context;
        context.bitmap(100, 100);
        context.erase();
        EXPECT_EQ(plan.draw(context, {0, 0, 100, 100}, context.page()), 0);
        return context.picture();
    }
};

bool is_hatched(const DxfHatch& hatch, Vertex place)
{
    bool is_inside = false;
    for (auto rest = std::span{hatch.corners}; int size : hatch.paths) {
        for (int i = 0; i < size; ++i) {
            const Vertex from = rest[i], to = rest[(i + 1) % size];
            is_inside ^= (from.y > place.y) != (to.y > place.y) &&
                         place.x < std::lerp(from.x, to.x, (place.y - from.y) / (to.y - from.y));
        }
        rest = rest.subspan(size);
    }
    return is_inside;
}

std::vector<Vertex> box(double left, double low, double right, double high)
{
    return {{left, low}, {right, low}, {right, high}, {left, high}};
}

bool is_near(Rect first, Rect second, int tolerance)
{
    return std::max({std::abs(first.left - second.left), std::abs(first.top - second.top),
                     std::abs(first.right - second.right), std::abs(first.bottom - second.bottom)}) <=
           tolerance;
}

} // namespace

TEST_F(Plans, EntitiesCoverTheirPlace)
{
    const std::string blocks =
        "0 BLOCK 2 ! 0 LINE 10 0 20 0 11 99 21 99 0 ENDBLK 0 BLOCK 2 c 0 CIRCLE 40 10 0 ENDBLK "
        "0 BLOCK 2 t 0 TEXT 40 10 1 HHH 0 ENDBLK 0 BLOCK 2 a 0 POINT 0 INSERT 2 b 0 ENDBLK 0 BLOCK 2 b 0 "
        "INSERT 2 a 10 9 0 ENDBLK 0 BLOCK 2 o 0 CIRCLE 8 0 40 10 0 POINT 8 azul 0 ENDBLK ";
    const std::pair<const char*, Rect> cases[] = {
        {"0 LINE 10 10 20 20 11 90 21 20 0 LINE 10 nan 11 50 21 50", {10, 80, 90, 81}},
        {"0 INSERT 2 c 10 50 20 50 50 45", {40, 40, 61, 61}},
        {"0 INSERT 2 c 10 50 20 50 41 -2 42 1 50 90", {40, 30, 61, 71}},
        {"0 INSERT 2 c 10 20 20 20 70 3 71 2 44 30 45 40", {10, 30, 91, 91}},
        {"0 INSERT 2 c 10 50 20 20 50 90 70 2 44 30", {40, 40, 61, 91}},
        {"0 INSERT 2 t 10 50 20 20 50 90", {41, 53, 50, 79}},
        {"0 INSERT 2 a 10 5 20 5 0 INSERT 2 missing", {5, 95, 6, 96}},
        {"0 ARC 10 50 20 50 40 20 50 45 51 225", {30, 30, 65, 65}},
        {"0 ARC 10 50 20 50 40 20 50 0 51 0.1", {}},
        {"0 LWPOLYLINE 10 20 20 50 42 1 10 60 20 50", {20, 50, 61, 71}},
        {"0 LWPOLYLINE 10 -20 20 50 42 -1 10 -60 20 50 210 0 220 0 230 -1.0", {20, 50, 61, 71}},
        {"0 POLYLINE 10 0 20 0 70 1 0 VERTEX 10 10 20 10 70 0 0 VERTEX 10 30 20 40 0 SEQEND",
         {10, 60, 31, 91}},
        {"0 POLYLINE 70 4 0 VERTEX 10 0 20 0 70 16 0 VERTEX 10 50 20 50 70 8 0 VERTEX 10 60 20 50 70 8",
         {50, 49, 61, 50}},
        {"0 POLYLINE 70 64 71 3 72 1 0 VERTEX 10 50 20 50 70 192 0 VERTEX 10 60 20 50 70 192 0 VERTEX 10 60 "
         "20 90 "
         "70 192 0 VERTEX 10 0 20 0 70 128 71 1 72 -2 73 -3",
         {50, 49, 61, 50}},
        {"0 POLYLINE 70 16 71 2 72 2 0 VERTEX 10 50 20 50 70 64 0 VERTEX 10 60 20 50 70 64 0 VERTEX 10 50 20 "
         "90 "
         "70 64 0 VERTEX 10 60 20 90 70 64",
         {50, 10, 61, 51}},
        {"0 MLINE 71 1 73 2 11 20 21 50 13 0 23 1 74 2 41 5 41 0 74 2 41 -5 41 0 11 60 21 50 13 0 23 1 74 2 "
         "41 5 "
         "41 0 74 2 41 -5 41 0",
         {20, 45, 61, 56}},
        {"0 SOLID 10 10 20 10 11 30 21 10 12 10 22 40", {10, 60, 31, 91}},
        {"0 HATCH 10 0 20 0 92 2 72 0 10 10 20 10 10 30 20 10 10 30 20 40 75 1 10 99 20 99",
         {10, 60, 31, 91}},
        {"0 HATCH 0 VERTEX 10 10 20 10", {}},
        {"0 HATCH 92 2 10 10 20 10 10 30 20 10 10 30 20 40 92 10 10 60 20 10 10 90 20 10 10 90 20 90",
         {10, 60, 31, 91}}, // the second path goes around a text, where nothing is hatched
        {"0 HATCH 92 1 72 1 10 40 20 10 11 40 21 50 72 2 10 40 20 30 40 20 50 270 51 450 73 0 75 1",
         {40, 50, 61, 91}},
        {"0 HATCH 92 5 72 3 10 50 20 50 11 0 21 30 40 0.5 50 0 51 360 73 1", {35, 20, 66, 81}},
        {"0 HATCH 92 1 72 4 94 2 40 0 40 0 40 0 40 1 40 1 40 1 10 10 20 10 10 50 20 90 10 90 20 10",
         {10, 50, 91, 91}},
        {"0 HATCH 92 2 10 10 20 10 10 90 20 10 10 50 20 90 75 1 53 0 43 0 44 50 45 0 46 99 49 45 49 -99",
         {30, 49, 46, 51}},
        {"0 HATCH 92 2 10 10 20 10 10 90 20 10 10 50 20 90 75 1 53 0 43 0 44 50 45 0 46 1", {10, 10, 91, 91}},
        {"0 HATCH 2 ANSI31 70 0 92 2 10 10 20 10 10 90 20 10 10 50 20 90 75 1 52 45 41 15.748 78 0",
         {50, 10, 51, 91}},
        {"0 ELLIPSE 10 50 20 50 11 0 21 30 40 0.5 41 0 42 6.2831853072", {35, 20, 66, 81}},
        {"0 ELLIPSE 10 50 20 50 11 30 21 0 40 0.5 41 0 42 3.14159265 210 0 220 0 230 -1", {20, 50, 81, 66}},
        {"0 SPLINE 71 2 72 6 73 3 42 1e-7 40 0 40 0 40 0 40 1 40 1 40 1 10 10 20 10 10 50 20 90 10 90 20 10 "
         "11 0 21 0",
         {10, 50, 91, 91}},
        {"0 SPLINE 71 3 11 10 21 10 11 50 21 50 11 90 21 10", {10, 50, 91, 91}},
        {"0 LEADER 40 9 10 10 20 10 10 90 20 30", {10, 70, 91, 91}},
        {"0 INSERT 2 missing 66 1 0 ATTRIB 10 50 20 50 40 10 1 HHH 70 0 0 ATTRIB 10 0 20 0 40 9 1 H 70 1",
         {50, 41, 76, 50}},
        {"0 LINE 60 1 10 0 20 0 11 99 21 99", {}},
        {"0 LWPOLYLINE 10 10 20 50 10 50 20 50 40 20 41 0 10 80 20 50", {10, 40, 81, 61}},
        {"0 LWPOLYLINE 43 10 10 20 20 50 10 60 20 50", {15, 45, 66, 56}},
        {"0 ARC 10 -50 20 50 40 20 50 0 51 90 230 -1", {30, 30, 51, 51}},
        {"0 INSERT 2 t 10 -50 20 50 50 -90 230 -1", {41, 50, 50, 76}},
        {"0 TEXT 10 -50 20 20 40 10 1 HHH 230 -1", {24, 71, 50, 80}},
        {"0 TEXT 10 50 20 50 11 50 21 50 40 10 1 HHH 72 1", {37, 41, 63, 50}},
        {"0 TEXT 10 50 20 50 11 50 21 50 40 10 1 HHH 72 2 73 3", {24, 50, 50, 59}},
        {"0 ATTRIB 10 50 20 50 11 50 21 50 40 10 1 HHH 72 4 73 3 50 90", {45, 37, 54, 63}},
        {"0 TEXT 10 50 20 50 11 63 21 50 40 10 1 HHH 72 1", {50, 41, 76, 50}},
        {"0 TEXT 10 50 20 50 40 10 1 HHH 71 2", {24, 41, 50, 50}},
        {"0 MTEXT 10 50 20 20 40 10 1 HHH 50 90", {53, 53, 62, 79}},
        {"0 MTEXT 10 50 20 50 40 10 41 80 71 5 1 HH\\PHH", {42, 38, 58, 62}},
        {"0 MTEXT 10 50 20 50 40 10 71 3 1 \\~\\~\\~\\~\\~\\PH", {42, 68, 50, 77}},
        {"0 MTEXT 10 50 20 50 40 10 71 5 3 HH\\ 1 PHH 101 Embedded 10 9 40 90", {42, 38, 58, 62}},
        {"0 LINE 67 1 10 0 20 0 11 99 21 99", {}},
        {"0 LINE 8 apagada 10 0 20 0 11 99 21 99 0 INSERT 2 c 8 aislada 10 50 20 50", {}},
        {"0 INSERT 2 o 8 apagada 10 50 20 50", {50, 49, 51, 50}},
        {"0 MTEXT 10 50 20 50 40 10 71 5 42 3000 1 HH\\PHH", {42, 38, 58, 62}},
    };
    for (const auto& [entities, place] : cases) {
        const Rect inked = inked_area(drawn(dxf(entities, blocks)));
        EXPECT_TRUE(is_near(inked, place, 2)) << entities << ": " << testing::PrintToString(inked);
    }
}

// One lies in a room, two over each other across its edge and one of them across a thin wall.
TEST_F(Plans, AHatchLeavesRoomForItsTexts)
{
    const std::string text =
        dxf("0 POINT 10 0 20 0 0 POINT 10 100 20 100 0 HATCH 92 2 10 10 20 10 10 50 20 10 10 50 20 90 10 10 "
            "20 90 92 2 10 90 20 10 10 90 20 90 92 10 10 30 20 20 10 95 20 20 10 95 20 60 10 30 20 60 "
            "92 10 10 20 20 40 10 20 20 80 10 70 20 80 10 70 20 40 "
            "92 10 10 12 20 65 10 18 20 65 10 18 20 75 10 12 20 75 75 1");
    const std::pair<Point, bool> places[] = {{{15, 50}, true},  {{40, 15}, true},  {{40, 30}, false},
                                             {{40, 50}, false}, {{40, 70}, false}, {{40, 85}, true},
                                             {{60, 50}, false}, {{80, 30}, false}, {{90, 15}, true},
                                             {{90, 40}, false}, {{90, 70}, true},  {{15, 70}, false}};
    Cdxf plan;
    Cdibemf recording;
    ASSERT_EQ(plan.read(text), 0);
    ASSERT_EQ(plan.to_emf(recording), 0);
    Bitmap played = canvas::white_sheet(100, 100);
    recording.play(*canvas::bitmap_canvas(played), {-2, -3, 102, 101}); // with the room around the plan
    for (const Bitmap& picture : {drawn(text), played})
        for (auto [place, is_hatched] : places) {
            const Rect near = Rect::at({place.x - 1, 99 - place.y}, {3, 3});
            EXPECT_EQ(inked_area(picture.part(near)) != Rect{}, is_hatched) << place.x << ", " << place.y;
        }

    const Bitmap rooms = drawn(dxf("0 POINT 10 0 20 0 0 POINT 10 100 20 100 0 HATCH 92 2 10 10 20 5 10 90 20 "
                                   "5 92 2 10 10 20 10 10 90 20 10 10 90 20 90 10 10 20 90 "
                                   "92 2 10 20 20 20 10 50 20 20 10 50 20 80 10 20 20 80 "
                                   "92 2 10 50 20 20 10 80 20 20 10 80 20 80 10 50 20 80 "
                                   "92 10 10 12 20 12 10 16 20 12 10 16 20 16 10 12 20 16 75 1"));
    for (Point line : {Point{50, 50}, Point{50, 94}}) // between two rooms, and a wall below them
        EXPECT_NE(inked_area(rooms.part(Rect::at({line.x - 1, line.y - 1}, {3, 3}))), Rect{}) << line.y;
}

// Corners on a grid, so that texts touch, cover and repeat each other and the edges.
TEST_F(Plans, AHatchEndsAtAnyTexts)
{
    std::mt19937 random{1};
    const Matrix turned = canvas::matrix_rotate({.dx = 4.5e6, .dy = 4.5e6}, 0.5);
    auto corner = [&](double x, double y) { return canvas::transform_point(turned, {x, y}); };
    auto any = [&] { return static_cast<int>(random() % 8); };
    auto any_box = [&] {
        const int left = any(), right = any(), low = any(), high = any();
        return std::vector{corner(left, low), corner(right, low), corner(right, high), corner(left, high)};
    };
    for (int round = 0; round < 500; ++round) {
        DxfHatch whole;
        add_path(whole, any_box());
        add_path(whole, std::vector{corner(any(), any()), corner(any(), any()), corner(any(), any())});
        const std::vector texts{any_box(), any_box(), any_box()};
        DxfHatch hatch = whole;
        leave_room(hatch, texts);
        for (int i = 0; i < 49; ++i) {
            const Vertex place = corner(i % 7 + 0.43, i / 7 + 0.59);
            const bool is_covered = std::ranges::any_of(texts, [&](const auto& text) {
                return is_hatched({text, {4}}, place);
            });
            ASSERT_EQ(is_hatched(hatch, place), is_hatched(whole, place) && !is_covered)
                << round << ", " << i;
        }
    }
}

// Its outlines are seen, too: a text in a room gives it none, and one across a wall only cuts them.
TEST_F(Plans, ATextInARoomHasNoFrame)
{
    for (double left : {30, 10}) {
        DxfHatch walls;
        add_path(walls, box(0, 0, 100, 100));
        add_path(walls, box(20, 20, 80, 80));
        walls.pattern.emplace_back();
        leave_room(walls, {box(left, 40, left + 40, 60)});
        EXPECT_EQ(walls.paths.size(), 2u) << left;
    }
}

TEST_F(Plans, AHatchOfThousandsOfPathsLeavesRoomForItsTexts)
{
    constexpr int strips = 10'000;
    DxfHatch whole;
    for (int i = 0; i < strips; ++i)
        add_path(whole, box(i, 0, i + 0.9, 10));
    std::vector texts{box(100, 2, 120, 8), box(0, 12, 50, 18)}; // the second one above it
    for (bool is_intricate : {false, true}) {
        for (double low : {0.5, 2.5, 4.5, 6.5, 8.5})
            if (is_intricate)
                texts.push_back(box(200, low, 9000, low + 1));
        DxfHatch hatch = whole;
        leave_room(hatch, texts);
        for (Vertex place : {Vertex{110.4, 5}, {20.4, 15}})
            EXPECT_FALSE(is_hatched(hatch, place)) << place.x;
        for (Vertex place : {Vertex{50.4, 5}, {5000.4, 2}})
            EXPECT_TRUE(is_hatched(hatch, place)) << place.x;
        EXPECT_NE(is_hatched(hatch, {5000.4, 1}), is_intricate);
    }
}

TEST_F(Plans, ColoursComeFromLayersAndInserts)
{
    const std::string blocks = "0 BLOCK 2 k 0 POINT 8 0 62 ByBlock 0 ENDBLK 0 BLOCK 2 l 0 POINT 8 0 0 ENDBLK "
                               "0 BLOCK 2 n 0 INSERT 2 l 8 0 0 ENDBLK ";
    const std::pair<const char*, Colour> cases[] = {
        {"0 POINT 8 0", 0x0000FF},
        {"0 POINT 8 missing", 0xFF0000},
        {"0 POINT 62 300", 0},
        {"0 INSERT 2 k 8 0 62 3", 0x00FF00},
        {"0 INSERT 2 k 8 azul", 0xFF0000},
        {"0 INSERT 2 l 8 azul 62 3", 0xFF0000},
        {"0 INSERT 2 n 8 azul", 0xFF0000},
        {"0 INSERT 2 missing 8 azul 0 ATTRIB 8 0 40 1 1 HHHHH", 0xFF0000},
    };
    for (const auto& [entity, colour] : cases)
        EXPECT_EQ(drawn(dxf(entity + " 10 5 20 5"s, blocks)).colour_at(5, 95), colour) << entity;
    core::state_set_int("dxf", "byn", 1);
    EXPECT_EQ(drawn(dxf("0 POINT 62 1 10 5 20 5")).colour_at(5, 95), canvas::black);
}

TEST_F(Plans, AMonochromePrinterGetsThemInBlack)
{
    Cdxf plan;
    ASSERT_EQ(plan.read(dxf("0 LINE 62 1 10 0 20 0 11 9 21 0 0 LINE 62 1 10 0 20 4 11 9 21 4 0 LINE 62 1 10 "
                            "0 20 9 11 9 21 9")),
              0);
    auto has_red = [&](int colour) {
        canvas::PrinterSettings settings;
        settings.colour = colour;
        const auto paper = canvas::blind_canvas(canvas::paper_device(settings));
        const Cdibdc printer{*paper};
        Cdibemf recording;
        EXPECT_EQ(plan.to_emf(recording, &printer), 0);
        Bitmap sheet = canvas::white_sheet(100, 100);
        recording.play(*canvas::bitmap_canvas(sheet), {0, 0, 100, 100});
        return std::ranges::count(sheet.pixels(), canvas::pixel_of(canvas::rgb(255, 0, 0))) > 0;
    };
    EXPECT_TRUE(has_red(canvas::PrinterSettings::in_colour));
    EXPECT_FALSE(has_red(canvas::PrinterSettings::monochrome));
}

TEST_F(Plans, TextsLoseTheirCodes)
{
    const std::pair<const char*, const char*> cases[] = {
        {"%%c25 50%%%", "ø25 50%"},
        {"{\\fArial|b0;Hola}\\Pmundo", "Hola\r\nmundo"},
        {"\\S1^2;\\", "1/2\\"},
        {"1.^ICal^M^J m^ 2", "1.  Cal\r\n m^2"},
        {"2\\S1/2; m%%178", "2 1/2 m²"},
        {"24,50 m\\S2^ ; H\\S^ 2;O", "24,50 m2 H2O"},
        {"\\pxqc;25\\~m\\{2\\} C:\\\\U+0394 \\U+0394", "25\u00A0m{2} C:\\U+0394 Δ"}};
    for (const auto& [coded, plain] : cases)
        EXPECT_EQ(plain_dxf_paragraph(coded), plain);
    Cdxf plan;
    ASSERT_EQ(plan.read(dxf("0 TEXT 1 a\xA4o", "", "9 $DWGCODEPAGE 3 DOS850 ")), 0);
    EXPECT_EQ(std::get<DxfText>(plan.model().drawing.entities.at(0).figure).text, "año");
}

TEST_F(Plans, ExtentsAreMeasuredWhereThereIsSomething)
{
    const std::string old = "9 $EXTMIN 10 10 20 5 9 $EXTMAX 10 20 20 10 ";
    Cdxf empty;
    ASSERT_EQ(empty.read(dxf("", "", old)), 0);
    EXPECT_EQ(empty.extents().width(), 10);

    const std::string text = dxf("0 LINE 10 0 20 0 11 40 21 20", "", old);
    Cimagen image;
    ASSERT_EQ(image.open("plano.dxf", text), 0);
    EXPECT_EQ(image.extents(), (Rect{-1000, 20500, 41000, -500}));
    TemporaryFolder folder;
    ASSERT_EQ(image.open(folder.write("plano.dxf", text)), 0);
    EXPECT_EQ(image.type(), ImageType::metafile);
    EXPECT_EQ(image.extents(), (Rect{0, 4096, 16384, 12288}));
}

TEST_F(Plans, NothingDrawnLiesOutsideTheExtents)
{
    const std::pair<const char*, WorldRect> cases[] = {
        {"0 LWPOLYLINE 70 1 10 0 20 0 10 60 20 0 42 1 10 60 20 30", {0, 0, 75, 30}},
        {"0 ARC 10 50 20 50 40 20 50 45 51 225", {30, 35.857, 64.142, 70}},
        {"0 HATCH 92 2 10 5 20 5 10 35 20 5 10 35 20 20", {5, 5, 35, 20}},
        {"0 MTEXT 10 50 20 50 40 0.1 71 5 1 HH", {49.906, 49.925, 50.094, 50.075}},
        {"0 LWPOLYLINE 43 4 10 0 20 0 10 60 20 0", {-2, -2, 62, 2}},
        {"0 LINE 10 0 20 9 11 60 21 9", {0, 3, 60, 15}},
    };
    for (const auto& [entities, drawn] : cases) {
        Cdxf plan;
        ASSERT_EQ(plan.read(dxf(entities)), 0);
        const auto [left, top, right, bottom] = scale_drect(plan.extents(), 1 / 1.05);
        EXPECT_NEAR(left, drawn.left, 0.01) << entities;
        EXPECT_NEAR(top, drawn.top, 0.01) << entities;
        EXPECT_NEAR(right, drawn.right, 0.01) << entities;
        EXPECT_NEAR(bottom, drawn.bottom, 0.01) << entities;
    }
}

TEST_F(Plans, OtherFilesAreAnError)
{
    for (const std::string& text : {"hola\n"s, "\x89PNG\r\n\x1A\n"s, "\x1A\0\0\0SECTION\0"s})
        EXPECT_EQ(Cdxf{}.read(text), -1);
}

TEST_F(Plans, BlocksWithoutEndAreAnError)
{
    for (auto [levels, inserts] : {std::pair{70, 1}, {12, 10}}) {
        std::string blocks;
        for (int level = 0; level < levels; ++level) {
            blocks += "0 BLOCK 2 b" + std::to_string(level) + " ";
            for (int i = 0; i < inserts; ++i)
                blocks += "0 INSERT 2 b" + std::to_string(level + 1) + " ";
            blocks += "0 ENDBLK ";
        }
        EXPECT_EQ(Cdxf{}.read(dxf("0 INSERT 2 b0", blocks)), -1);
        EXPECT_TRUE(core::last_error().message.starts_with("Demasiados bloques"));
    }
}

// The other program says where the corners of its nested, turned and mirrored blocks lie.
TEST_F(Plans, APlanOfAnotherProgramLooksAsItIsMeant)
{
    TemporaryFolder folder;
    const ShellResult points =
        shell("/usr/bin/python3 tests/drawing/dxf/write_plan.py " + folder / "plan.dxf");
    ASSERT_EQ(points.status, 0);
    const Bitmap picture = drawn(folder.read("plan.dxf"));
    std::istringstream numbers{points.output};
    Rect all;
    for (Point point; numbers >> point.x >> point.y;) {
        const Rect near = Rect::at({point.x, 100 - point.y}, {1, 1});
        EXPECT_NE(inked_area(picture.part(near.grown(1, 1))), Rect{}) << point.x << ", " << point.y;
        all = all.united(near);
    }
    EXPECT_TRUE(is_near(inked_area(picture), all, 2));
}

} // namespace drawing
