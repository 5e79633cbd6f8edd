/*
 * Checks where a RichLayout puts characters, how it cuts a text into pages, and what it paints.
 * Documents come from short RTF bodies measured in twips, while the layout works in pixels of 15
 * twips each, so an indent of 300 is 20 pixels. Positions and page ranges are compared directly,
 * printed pages go through a PDF file and back to words, and painting is compared by the pixels of
 * a bitmap.
 */
#include "canvas/pdf_document.hpp"
#include "canvas/pictures.hpp"
#include "richtext/layout.hpp"
#include "richtext/samples.hpp"
#include "shell.hpp"
#include "temporary_folder.hpp"

#include <sstream>

namespace richtext {

namespace {

using canvas::Rect;

const canvas::Font plain_font{.face = "Arial", .height = -13};

int width_of(std::string_view text)
{
    return canvas::text_width(plain_font, text);
}

TEST(RichLayout, PlacesCharacters)
{
    struct Case {
        std::string body;
        int character;
        int x;
        int line;
    };
    const std::string long_line = "aaaa bbbb cccc dddd eeee ffff gggg";
    // Blanks at the end of a line don't count for alignment: in the right-aligned "abc  " the end
    // of "c" stands at 150. A decimal tab at 1500 twips puts the comma, character 3 behind the tab
    // and "12", at 100. Hidden words count as one character, so 3 is the place behind "b". A
    // picture of 30000 twips would be 2000 pixels wide and shrinks to the 150 there are.
    const Case cases[] = {
        {"abc", 2, width_of("ab"), 0},
        {"\\qr abc  ", 3, 150, 0},
        {"\\qc\\ri300 abc", 0, (130 - width_of("abc")) / 2, 0},
        {long_line, 20, 0, 1},
        {"\\qj " + long_line, 19, 150, 0},
        {"\\li300\\fi-150 " + long_line, 0, 10, 0},
        {"\\li300\\fi-150 a\\line b", 2, 20, 1},
        {"a\\line ", 2, 0, 1},
        {std::string(30, 'm'), 150 / width_of("m"), 0, 1},
        {"a\\tab b", 2, 48, 0},
        {"\\tqr\\tx1500 a\\tab bcd", 5, 100, 0},
        {"\\tqdec\\tx1500\\tab 12,5", 3, 100, 0},
        {"\\fi-360\\li360{\\pntext -}a", 0, 24, 0},
        {"a{\\v hidden}b", 3, width_of("ab"), 0},
        {red_picture(30'000, 300), 1, 150, 0},
    };
    for (const auto& [body, character, x, line] : cases) {
        const RichDocument document = document_of(body);
        const RichLayout layout{document, {.width = 150}};
        const Position position{0, character};
        EXPECT_EQ(layout.caret_at(position).left, x) << body;
        EXPECT_EQ(layout.line_number(position), line) << body;
        // The way back must agree: a click on the middle of the caret finds the same position.
        EXPECT_EQ(layout.position_at(layout.caret_at(position).centre()), position) << body;
    }
}

TEST(RichLayout, CutsPages)
{
    // A break opens a page only between things to print, so one at the very start or with just
    // empty lines behind it adds none. A line higher than the page still gets a page of its own.
    // Lines of 600 twips are 40 pixels high, so two fit into 100 and five need three pages.
    const std::pair<std::string, std::size_t> cases[] = {
        {"", 0},
        {R"(a\page b\par\page\par c)", 3},
        {R"(a\page\par\par)", 1},
        {R"(\page a)", 1},
        {R"(\pagebb a\par b\par\pard c)", 2},
        {R"(a\par\sect\sectd b\sect\sectd\sbknone c)", 2},
        {R"(\fs400 a\par b)", 2},
        {R"(\sl-600 a\par b\par c\par d\par e)", 3},
    };
    for (const auto& [body, count] : cases) {
        const RichDocument document = document_of(body);
        EXPECT_EQ(RichLayout(document, {.width = 400, .page_breaks = PageBreaks::obeyed}).pages(100).size(),
                  count)
            << body;
    }

    // Page breaks aren't obeyed here, but the break still ends the line: "a", "b" and "c" make
    // three lines of 40 pixels. A height of 39 holds none and gives back the start, 119 holds two,
    // and 120 holds the whole text.
    const RichDocument document = document_of(R"(\sl-600 a\page b\par c)");
    const RichLayout cell{document, {.width = 400}};
    EXPECT_EQ(cell.height(), 120);
    EXPECT_EQ(cell.fit({}, 39), Position{});
    EXPECT_EQ(cell.fit({}, 119), (Position{1, 0}));
    EXPECT_EQ(cell.height({1, 0}), 40);
    EXPECT_EQ(cell.fit({}, 120), cell.end());
}

// How often each word stands in the pages of a text.
std::map<std::string, int> printed_words(const std::string& body)
{
    const RichDocument document = document_of(body);
    const RichLayout layout{document, {.width = 300, .page_breaks = PageBreaks::obeyed}};

    TemporaryFolder folder;
    canvas::PdfDocument pdf;
    EXPECT_EQ(pdf.open(folder / "a.pdf"), 0);
    for (Range page : layout.pages(100)) {
        layout.draw(pdf.begin_page({{0, 0, 300, 100}, {0, 0, 300, 100}}), {}, page);
        EXPECT_EQ(pdf.end_page(), 0);
    }
    EXPECT_EQ(pdf.finish(), 0);

    std::istringstream text{shell("pdftotext " + folder / "a.pdf" + " -").output};
    std::map<std::string, int> counts;
    for (std::string word; text >> word;)
        ++counts[word];
    return counts;
}

TEST(RichLayout, PrintsEveryWordOnce)
{
    // Numbers the words from first up to, not including, end. Italics start after each multiple of
    // seven and stop after the next word, so lines consist of several runs.
    auto words = [](int first, int end, std::string after = " ") {
        std::string text;
        for (int word = first; word < end; ++word)
            text += "ñ" + std::to_string(word) + after + (word % 7 == 0 ? "\\i " : "\\i0 ");
        return text;
    };
    // Each body holds the words 0 to 119 once, with page edges falling inside table cells, between
    // rows or at explicit breaks.
    const std::string row = R"(\trowd\cellx1500\cellx3000\intbl )", end = R"(\cell\row\pard )";
    const std::string bodies[] = {
        "ñ0\\par" + row + words(1, 70) + "\\cell\\fs34 " + words(70, 119) + end +
            "ñ119",                                             // higher than a page
        row + "\\fs60 ñ0\\cell\\fs16 ñ1" + end + words(2, 120), // the very first line ends last
        "\\pagebb\\fs4 " + words(0, 60, "\\line ") + words(60, 120, "\\page "),
    };
    // A line lost between two pages would give a count of 0, and one drawn on both would give 2.
    for (const std::string& body : bodies) {
        std::map<std::string, int> counts = printed_words(body);
        for (int word = 0; word < 120; ++word)
            EXPECT_EQ(counts["ñ" + std::to_string(word)], 1) << word << " of " << body.substr(0, 50);
    }
}

TEST(RichLayout, CutsAParagraphOfManyPagesInOneWalk)
{
    std::string text;
    for (int page = 0; page < 50'000; ++page)
        text += "a\f";
    // Nothing follows the last break, so it opens no further page.
    const RichDocument document = plain_document(text);
    const RichLayout layout{document, {.width = 400, .page_breaks = PageBreaks::obeyed}};
    EXPECT_EQ(layout.pages(100).size(), 50'000u); // which took minutes when each page began at its start
}

TEST(RichLayout, PaintsPicturesShadingAndSelection)
{
    // The row is 20 pixels high and its cell 100 wide. The picture below measures 40 by 20, and
    // two blanks follow it, of which the first is selected.
    const RichDocument document = document_of(R"(\trowd\trrh-300\clcbpat2\cellx1500\intbl\cell\row\pard )" +
                                              red_picture(600, 300) + "  ");
    const RichLayout layout{document, {.width = 200}};
    canvas::Bitmap sheet = canvas::white_sheet(200, 60);
    layout.draw(*canvas::bitmap_canvas(sheet), {}, {{}, layout.end()}, {.selection = {{1, 1}, {1, 2}}});
    // These are the last pixels of the cell and of the picture, which a size short by one would
    // leave white.
    EXPECT_EQ(sheet.colour_at(99, 19), canvas::rgb(220, 220, 220));
    EXPECT_EQ(sheet.colour_at(39, 39), canvas::rgb(255, 0, 0));
    EXPECT_EQ(sheet.colour_at(41, 30), canvas::system_colour::highlight);
    EXPECT_EQ(sheet.colour_at(40 + width_of(" "), 30), canvas::white);
}

TEST(RichLayout, ShowsWordsOnTheirGround)
{
    const RichDocument document = document_of(R"(\li300\ri300\cbpat3 \caps\'f1)");
    const RichLayout layout{document, {.width = 100}};
    canvas::Bitmap sheet = canvas::white_sheet(100, 40), expected = sheet;
    layout.draw(*canvas::bitmap_canvas(sheet), {}, {{}, layout.end()});
    // No letter colour is given, so on the dark ground the text turns white. The shading spans the
    // indents, from 20 to 80, and the capital is drawn for \caps.
    const auto canvas = canvas::bitmap_canvas(expected);
    canvas->fill({20, 0, 80, layout.height()}, canvas::rgb(0, 0, 128));
    canvas->text({20, 0}, "Ñ", plain_font, canvas::white);
    EXPECT_TRUE(std::ranges::equal(sheet.pixels(), expected.pixels()));
}

} // namespace

} // namespace richtext
