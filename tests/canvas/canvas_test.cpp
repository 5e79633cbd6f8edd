/*
 * Draws small scenes on white bitmaps through the canvas interface and compares the ink with exact
 * expectations, either as a bounding rectangle or as a sketch in characters. Text measures, PDF
 * files written from several threads and the byte block of printer settings are checked by their
 * results. A canvas from bitmap_canvas draws into the sheet it was given, so the tests read the
 * sheet itself afterwards.
 */
#include "canvas/canvas.hpp"

#include "canvas/pdf_document.hpp"
#include "canvas/printers.hpp"
#include "pictures.hpp"
#include "shell.hpp"
#include "temporary_folder.hpp"

#include <gtest/gtest.h>

#include <numeric>
#include <thread>

namespace canvas {

TEST(Canvas, FarCoordinatesNeitherVanishNorFlood)
{
    // With the larger value the line is 4'000'000'000 long, more than a 32-bit int holds, so a
    // length taken in int would overflow.
    for (int far : {10'000'000, 2'000'000'000}) {
        for (int width : {1, 3}) {
            Bitmap sheet = white_sheet(20, 20);
            bitmap_canvas(sheet)->line({-far, 10}, {far, 10}, {.width = width});
            // Width 3 inks rows 9 to 11, as 3 / 2 adds one row on either side of row 10; width 1
            // inks row 10 alone.
            EXPECT_EQ(inked_area(sheet), (Rect{0, 10 - width / 2, 20, 11 + width / 2})) << far;
        }
        Bitmap sheet = white_sheet(20, 20);
        const Point corners[] = {{-far, 15}, {far, 15}, {0, far}};
        bitmap_canvas(sheet)->shape({.kind = Shape::Kind::polygon, .points = corners}, no_pen, {black});
        // Text this far away must leave no ink; a coordinate that wrapped round could land on the
        // sheet and widen the rectangle.
        bitmap_canvas(sheet)->text({far, far}, "lejos", {}, black);
        EXPECT_EQ(inked_area(sheet), (Rect{0, 15, 20, 20})) << far;
    }
}

TEST(Canvas, APartPaintedAloneMatchesTheWhole)
{
    // The line and the ellipse cross x = 17, where the two parts meet. The dots must be counted
    // from the line's own start at x = -7, not from the edge of the clip, or the halves would not
    // fit together.
    auto draw = [](Canvas& canvas) {
        canvas.line({-7, 3}, {45, 28}, {PenStyle::dot});
        canvas.shape({.kind = Shape::Kind::ellipse, .box = {2, 2, 37, 29}}, {}, no_brush);
        canvas.text({3, 10}, "Año 12", {.underline = true}, black);
    };
    Bitmap whole = white_sheet(40, 30), parts = whole; // the copy must not see the drawing
    draw(*bitmap_canvas(whole));
    EXPECT_EQ(inked_area(parts), Rect{});
    for (Rect part : {Rect{0, 0, 17, 30}, Rect{17, 0, 40, 30}}) {
        const auto canvas = bitmap_canvas(parts);
        canvas->clip(part);
        draw(*canvas);
    }
    EXPECT_EQ(sketch(parts), sketch(whole));
}

TEST(Canvas, AWidePenHasItsDashesAndDots)
{
    // For width 3 a dash is 9 long, a gap 6 and a dot 3, so 9 + 6 + 3 + 6 + 9 fills the 33 pixels.
    // Round ends reach one pixel further out, so that line starts at 3 to give the same row.
    for (const auto& [ends, start] : {std::pair{PenEnds::flat, 2}, {PenEnds::round, 3}}) {
        Bitmap sheet = white_sheet(37, 3);
        bitmap_canvas(sheet)->line({start, 1}, {35, 1}, {PenStyle::dash_dot, 3, black, ends});
        EXPECT_EQ(sketch(sheet.part({0, 1, 37, 2})), "..#########......###......#########..");
    }
}

TEST(Fonts, WidthsAddUp)
{
    const Font font{.face = "Arial", .height = -40};
    int sum = 0;
    for (char letter : std::string_view{"AVATAR office To"})
        sum += character_width(font, letter);
    // Holds only if letters are neither kerned, as "AV" could be, nor joined, as "ffi" could be.
    EXPECT_EQ(text_width(font, "AVATAR office To"), sum);
    EXPECT_EQ(text_width(font, "e\u0301"), text_width(font, "é"));
    // Three characters have four caret places, and the one between the e and its accent is closed.
    EXPECT_EQ(caret_stops("e\u0301x"), (std::vector<bool>{true, false, true, true}));
}

TEST(Fonts, InvalidTextDoesNotStopTheNext)
{
    Bitmap sheet = white_sheet(60, 40);
    const auto canvas = bitmap_canvas(sheet);
    canvas->text({0, 0}, "\xF1\xFF\u0301\n", {}, black);
    canvas->text({0, 20}, "bien", {}, black);
    EXPECT_GT(inked_area(sheet).bottom, 25);
}

TEST(PdfThreads, EachDocumentIsItsOwnAndAppearsOnlyWhenFinished)
{
    TemporaryFolder folder;
    auto write = [&](int number) {
        PdfDocument document;
        ASSERT_EQ(document.open(folder / std::to_string(number)), 0);
        document.begin_page(a4_device).text({600, 600}, "hoja " + std::to_string(number), {.height = -80},
                                            black);
        ASSERT_EQ(document.end_page(), 0);
        // Document 0 is dropped without finish, so its name must be missing from the listing.
        if (number > 0) {
            EXPECT_EQ(document.finish(), 0);
        }
    };
    {
        std::vector<std::jthread> threads;
        for (int number = 0; number < 4; ++number)
            threads.emplace_back(write, number);
    }
    // The threads have joined at the brace above. ls -A shows hidden names too, so a leftover
    // temporary file would fail the comparison.
    EXPECT_EQ(shell("cd " + folder.path + " && ls -A && pdftotext 3 - | head -1").output,
              "1\n2\n3\nhoja 3\n");
    EXPECT_EQ(PdfDocument{}.open(folder / "no/such.pdf"), -1);
}

TEST(PrinterSettings, KeepTheDriversOwnBytesAndTurnThePaper)
{
    std::string devmode;
    write_devmode({}, devmode);
    // Stands for private bytes behind the known fields; the second write must change the fields
    // and keep this tail.
    devmode += "driver";
    write_devmode({.device = "oficina", .orientation = PrinterSettings::landscape, .paper = 8}, devmode);
    EXPECT_TRUE(devmode.ends_with("driver"));
    EXPECT_EQ(read_devmode(devmode).device, "oficina");
    EXPECT_EQ(paper_device(read_devmode(devmode)).page, (Rect{0, 0, 9921, 7016}));
    // A block cut to 41 bytes gives the A4 page, not half-read settings.
    EXPECT_EQ(paper_device(read_devmode(devmode.substr(0, 41))).page, a4_device.page);
}

} // namespace canvas
