/*
 * Checks how fonts are written to and changed by short texts, where text lands in a drawing, and
 * how it is wrapped. Placement is judged by the edges of the ink, with some leeway for the
 * rendering; wrapping is measured without a font and compared exactly.
 */
#include "canvas/pictures.hpp"
#include "drawing/text_measures.hpp"

#include <gtest/gtest.h>

namespace drawing {

constexpr std::string_view verdana = "-13,0,0,0,700,0,0,0,0,3,2,1,34,Verdana,0:0:128,100";

TEST(Fonts, WithoutAHeightKeepTheirSizeInBold)
{
    Cdibfon font{"0,0,0,0,400,0,0,0,0,0,0,0,0,Arial"};
    // Measured before the change, because a height of 0 leaves the size to be chosen by the font
    // code.
    const int height = font.line_height();
    font.modify("n");
    EXPECT_EQ(font.line_height(), height);
}

TEST(Fonts, RecordsAndLetters)
{
    const Cdibfon source{verdana};
    EXPECT_EQ(source.to_text(), std::string{verdana}.append(",0"));
    // Fields that are not given come back as 0, and the name as empty.
    EXPECT_EQ(Cdibfon{"-11,0"}.to_text(), "-11,0,0,0,0,0,0,0,0,0,0,0,0,,0:0:0,0,0");

    Cdibdc paper;
    paper.printer("", PrinterMode::a4);
    for (auto [letters, described] : {std::pair{"n0c", "Verdana 10C"},
                                      {"p+2u", "Verdana 12NS"},
                                      {"p-2a", "Verdana 8NT"},
                                      {"p0", "Verdana 10N"},
                                      {"fp12", " 12N"}})
    {
        // Each round derives from the same source, so the letters do not add up: its 10 points
        // become 12 with p+2 and 8 with p-2.
        ASSERT_EQ(paper.font.derive(source, letters), 0);
        EXPECT_EQ(paper.font.describe(), described);
    }
    // The last round asked for 12 points, and at 600 dots to the inch 12 / 72 × 600 = 100.
    EXPECT_EQ(paper.font.value().height, -100);
    paper.font.modify("n0");
    EXPECT_EQ(paper.font.value().height, -100);
    EXPECT_EQ(Cdibfon{}.derive(source, ""), -1);
}

TEST(Texts, StandWhereTheyAreAskedFor)
{
    constexpr Rect area{20, 20, 180, 80};
    const struct {
        void (*write)(Cdibdc&, Rect);
        Rect around; // within four pixels; 0 is not looked at
    } cases[] = {
        {[](Cdibdc& c, Rect r) { c.text_in_rect(r, "HH", "h2s2"); }, {0, 0, 180, 78}},
        {[](Cdibdc& c, Rect) { c.text(100, 50, "HH", "hv"); }, {90, 45, 110, 55}},
        {[](Cdibdc& c, Rect) { c.text(20, 50, "H H H", "v3j160"); }, {20, 0, 180, 50}},
        {[](Cdibdc& c, Rect r) { c.font.text_block(r, "H\bH"); }, {20, 22, 180, 0}},
        {[](Cdibdc& c, Rect r) {
             // The filler runs from the left edge up to the right-aligned text, so the ink spans
             // 20 to 180.
             c.font.text_block(r, "H\n\nH", Alignment::right, VerticalAlignment::top, Justify::no, '_');
         },
         {20, 22, 180, 50}},
        {[](Cdibdc& c, Rect r) { c.draw_text(r, std::string(60, 'H')); }, {20, 22, 180, 0}},
        {[](Cdibdc& c, Rect r) { c.font.modify("i90"), c.font.text_out(r.left, r.bottom, "HHHH"); },
         {22, 36, 34, 80}},
    };
    for (const auto& [write, around] : cases) {
        Cdibdc context;
        context.bitmap(200, 100);
        context.erase();
        context.font = Cdibfon{verdana};
        write(context, area);
        const Rect inked = inked_area(context.picture());
        // Goes through the four edges by member pointer, so that a 0 skips just its own edge.
        for (int Rect::*edge : {&Rect::left, &Rect::top, &Rect::right, &Rect::bottom})
            EXPECT_TRUE(around.*edge == 0 || std::abs(inked.*edge - around.*edge) <= 4)
                << testing::PrintToString(inked) << " for " << testing::PrintToString(around);
    }
}

TEST(Wrapping, BreaksAtBlanksAndSyllables)
{
    using enum Wrapping;
    // Without a font, widths count characters, not bytes: "año año" fits in 7. The hyphen counts
    // too, so "una pala-" fills all 9. A word longer than the line stays whole in at_blanks, and
    // one with a digit in it is not hyphenated.
    const struct {
        Wrapping mode;
        const char* text;
        int width;
        const char* wrapped;
    } cases[] = {
        {at_blanks, "uno dos tres cuatro", 10, "uno dos\r\ntres\r\ncuatro"},
        {at_blanks, "larguísima y\t \r\n\n  más ", 5, "larguísima\r\ny\r\n\r\n  más"},
        {at_blanks, "año año", 7, "año año"},
        {with_hyphens, "una palabra", 9, "una pala-\r\nbra"},
        {with_hyphens, "una cañería", 7, "una ca-\r\nñería"},
        {with_hyphens, "una pala8ra", 9, "una\r\npala8ra"},
        {one_line, "uno dos tres", 11, "uno dos..."},
        {one_line, "uno\ndos", 11, "uno..."},
        {one_line, "ñ123456789", 6, "ñ12..."},
        {one_line, "uno", 11, "uno"},
    };
    for (const auto& [mode, text, width, wrapped] : cases)
        EXPECT_EQ(wrap_text(nullptr, mode, text, width).text, wrapped) << text;

    // "año dos" is 7 wide, and "tres cuatro" would need 11 of the 10 allowed, which makes three
    // lines.
    const WrappedText counted = wrap_text(nullptr, at_blanks, "año dos tres cuatro", 10, 1);
    EXPECT_EQ(std::tie(counted.widest, counted.lines, counted.position), std::tuple(7, 3, 9));
}

} // namespace drawing
