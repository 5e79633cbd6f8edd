/*
 * Draws one sheet through the same function into a PNG, a PDF and two kinds of metafile, and
 * checks that they agree. The PNG is the reference: the metafiles are replayed onto a bitmap of
 * the same size and their differing pixels counted. The PDF, and an SVG made from the EMF, are
 * searched for text and shapes by outside tools.
 */
#include "canvas/images/image_file.hpp"
#include "canvas/pictures.hpp"
#include "drawing/images/image.hpp"
#include "drawing/interface_style.hpp"
#include "drawing/picture_file.hpp"
#include "shell.hpp"
#include "temporary_folder.hpp"

#include <gtest/gtest.h>

namespace drawing {

namespace {

using canvas::rgb;

// Used for saving and for replaying, so that the pixels of two targets can be compared one to one.
constexpr Size sheet_size{640, 420};

// Every shape, pen, font effect and icon mode.
int draw_sheet(Cdibdc& c)
{
    for (int style = 0; style < 5; ++style) {
        c.pen.alta(PenStyle{style}, 1, rgb(0, 0, 160));
        c.line(10, 10 + 8 * style, 200, 10 + 8 * style);
        // Integer division makes the widths 1, 1, 2, 2 and 3 for the five styles.
        c.pen.alta(PenStyle{style}, 1 + style / 2, rgb(160, 0, 0), 4);
        c.line(220, 10 + 8 * style, 400, 10 + 8 * style);
        c.frame_3d(420 + 42 * style, 10, 456 + 42 * style, 44, style < 4 ? style + 1 : -3);
    }
    for (int y : {60, 130}) {
        c.pen.alta(PenStyle::solid, y == 60 ? 1 : 4, canvas::black);
        c.brush.alta(rgb(255, 220, 120));
        c.rectangle(10, y, 80, y + 55);
        c.round_rect(95, y, 165, y + 55, 20);
        c.ellipse(180, y, 250, y + 55);
        // Arcs run anticlockwise, so from the upper to the lower right corner the pie goes round
        // by the left and leaves its gap on the right.
        c.pie(265, y, 335, y + 55, {335, y}, {335, y + 55});
        c.arc(350, y, 420, y + 55, {420, y + 27}, {350, y + 55});
        // The corners are joined in star order, so the edges cross and the middle depends on the
        // fill rule.
        c.polygon(std::vector<Point>{{470, y}, {490, y + 55}, {435, y + 20}, {505, y + 20}, {450, y + 55}});
    }
    c.gradient({520, 60, 630, 185}, rgb(0, 120, 215), canvas::white);
    c.focus_frame({530, 70, 620, 100});
    c.pen.libera();
    int x = 10;
    for (const char* letters : {"", "n", "c", "u", "a", "f", "p2", "w12", "i30"}) {
        // Taken afresh for each text, so that the effects do not add up.
        c.font = interface_font(1);
        c.font.modify(letters);
        c.text(x, 215, "Año");
        x += 65;
    }
    c.font = interface_font(2);
    for (int frame = 1; frame <= 5; ++frame)
        c.text_aligned(60 * frame - 20, 270, "Fig", 1, 1, frame);
    c.draw_text({330, 255, 400, 300}, "&Abrir y cerrar", text_format::word_break);
    c.font.text_block({420, 255, 630, 300}, "Total\nIVA", Alignment::left, VerticalAlignment::top,
                      Justify::no, '.');
    c.font = Cdibfon{"-20,0,0,0,400,0,0,0,0,3,2,1,34,Arial"};
    c.text(10, 305, "Página nº 1: 1.234,50 €");
    c.font = Cdibfon{"-20,0,0,0,400,0,0,0,0,3,2,1,34,Times"};
    c.text(300, 305, "Times Ωж ✓ ☎");
    x = 10;
    for (const char* icon : {"¡00BAR1", "¡:0BAR1", "*¡<0BAR2", "¡=0BAR2", "¡60BAR3", "¡01EXPLORER",
                             "¡¡04001010BAR10", "!M6ICONOS16", "|BOLITA"})
    {
        // The four modes form a block of two by two: mode 3 stands 22 to the right and 24 down.
        for (int mode = 0; mode < 4; ++mode)
            c.draw_icon(icon, x + mode % 2 * 22, 350 + mode / 2 * 24, IconMode{mode});
        x += 65;
    }
    return 0;
}

Bitmap shown(const std::string& path)
{
    Cimagen image;
    EXPECT_EQ(image.open(path), 0);
    Cdibdc context;
    context.bitmap(sheet_size.width, sheet_size.height);
    EXPECT_EQ(image.draw(context, image.extents(), context.page()), 0);
    return context.picture();
}

} // namespace

// With SHEET_FOLDER set, the files stay there to be looked at.
TEST(Sheet, IsTheSameOnEveryTarget)
{
    TemporaryFolder folder;
    // getenv gives null when the variable is not set, and a std::string may not be built from
    // that.
    const std::string sheet =
        std::string{std::getenv("SHEET_FOLDER") ? std::getenv("SHEET_FOLDER") : folder.path} + "/sheet";
    for (const char* extension : {".png", ".pdf", ".emf", ".wmf"})
        ASSERT_EQ(save_picture(sheet + extension, sheet_size, draw_sheet), 0) << extension;

    const Bitmap bitmap = shown(sheet + ".png");
    // The sheet has 640 × 420 = 268,800 pixels, so even the 1200 allowed for WMF are under half a
    // percent.
    EXPECT_LT(differing_pixels(bitmap, shown(sheet + ".emf")), 100);
    EXPECT_LT(differing_pixels(bitmap, shown(sheet + ".wmf")), 1200); // it has neither Greek nor opacity
    // Finding the words shows that the PDF keeps its text as characters and not just as outlines.
    EXPECT_NE(shell("pdftotext " + sheet + ".pdf -").output.find("Página nº 1: 1.234,50 €"),
              std::string::npos);
    const std::string svg =
        shell("emf2svg-conv -i " + sheet + ".emf -o " + sheet + ".svg && cat " + sheet + ".svg").output;
    for (const char* element : {"<ellipse", "<rect", "<path", "Página nº 1"})
        EXPECT_NE(svg.find(element), std::string::npos) << element;
}

} // namespace drawing
