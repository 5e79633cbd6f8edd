/*
 * Checks the reading of RTF into a RichDocument, the writing back, and the plain text taken from
 * it. Short bodies are wrapped by rtf_of or document_of, which supply the header, and the result
 * is compared as text, as formats or as table rows. Further tests demand that a written document
 * reads back with equal paragraphs, for a large sample and for random mixtures of control words.
 * The last ones hand the output to another program and feed the reader with damaged input.
 */
#include "richtext/layout.hpp"
#include "richtext/samples.hpp"
#include "shell.hpp"
#include "temporary_folder.hpp"

namespace richtext {

namespace {

const std::string marker{page_marker};

TEST(Rtf, GivesItsPlainText)
{
    const std::pair<std::string, std::string> cases[] = {
        {R"(a {\b bold} run\tab!\par next \par )", "a bold run\t!\r\nnext"},
        {R"(\'e9\'E9 \\\{\} \u8364?\uc2\u241\'3f\'3fo)", "éé \\{} €ño"},
        {"raw \xF1 and \\b ñ", "raw ñ and ñ"},
        {R"({\f1\'c4\'e0} \u-10179?\u-8704?)", "Да 😀"},
        {R"({\*\unknown no}{\info{\title no}}{\v no}{\deleted no}\unknown7 yes{\pict\pngblip 0102})", "yes"},
        {R"({\field{\*\fldinst PAGE}{\fldrslt 7}})", "7"},
        {R"({\field{\*\fldinst HYPERLINK "a"}{\*\fldrslt link}})", "link"},
        {R"({\field{\*\fldinst{\f1 SYMBOL 179 \\f "Symbol" \\s 12}}{\fldrslt{\f2}}} 25)", "≥ 25"},
        {R"({\field{\*\fldinst SYMBOL 0xB3 \\f Symbol \\h}{\fldrslt}} 25)", "≥ 25"},
        {R"({\field{\*\fldinst SYMBOL 61619 \\f Symbol}{\fldrslt{\f2\u-3917?}}} 25)", "≥ 25"},
        {R"({\f2 m\'6d\'b4\u-3917?\u179?} {\f3\u-3917?\u179?} m)", "μμ×≥≥ ≥³ m"},
        {R"({\f4\'fe S\u-3928?} {\f5 R}{\field{\*\fldinst SYMBOL 253 \\f Wingdings}{\fldrslt}})", "☑ S☐ ☑☒"},
        {R"({\field{\*\fldinst{ FORMCHECKBOX {\*\formfield{\ffres25{\*\ffname x}\ffdefres1}}}}{\fldrslt }})",
         "☒"},
        {R"({\field{\*\fldinst FORMCHECKBOX {\*\formfield{\ffres0\ffdefres1}}}{\fldrslt}})", "☐"},
        {R"({\field{\*\fldinst FORMDROPDOWN {\*\formfield{\ffres1{\*\ffl uno}{\*\ffl d\'f3s}}}}{\fldrslt}})",
         "dós"},
        {R"(a{\shp{\*\shpinst{\shptxt\pard box\par}}}b)", "box\r\nab"},
        {R"(\trowd\cellx9\cellx99\intbl a{\shp{\*\shpinst{\shptxt\pard box\par}}}b\cell c\cell\row)",
         "box\r\nab\tc"},
        {R"({\object{\result a{\shp{\*\shpinst{\shptxt box\par}}}}}b)", "b"},
        {R"({\*\blob\bin3 }}}}a)", "a"},
        {R"({\listtext 1.\tab}one\par{\listtext\f2\'b7\tab}two)", "1.\tone\r\ntwo"},
        {R"(\trowd\cellx9\cellx99\intbl a\cell b\cell\row\pard c\page d)", "a\tb\r\nc\r\nd"},
        {R"(cut {\b short\'e)", "cut short"},
    };
    // The body that starts with "cut" gets no closing braces, so the text ends inside a group and
    // in the middle of a hexadecimal code.
    for (const auto& [body, text] : cases)
        EXPECT_EQ(rtf_to_text(body.starts_with("cut") ? "{\\rtf1 " + body : rtf_of(body)), text) << body;
    // Text that doesn't begin exactly with the signature comes back unchanged, even with just a
    // blank before it.
    for (const char* other : {"", " {\\rtf1 a}", "{\\RTF1 a}"})
        EXPECT_EQ(rtf_to_text(other), other);
    // Here capitals are accepted, unlike in rtf_to_text.
    EXPECT_TRUE(is_rtf("{\\RTF1 a}"));
}

TEST(Rtf, ReadsStoredMarkersAsOneBreak)
{
    // A break may be stored as \page, as the marker text, or as markers followed by \page. Each
    // form must become one break, or pages would multiply when a stored text is read.
    for (const std::string& stored :
         {std::string{"\\page "}, marker, marker + "\\page ", marker + marker + "\\page "})
    {
        const RichDocument document = document_of("a" + stored + "b");
        EXPECT_EQ(document.paragraphs.front().text(), "a\fb") << stored;
        EXPECT_EQ(plain_text(document, PageBreakText::marker_line), "a\r\n" + marker + "\r\nb");
        EXPECT_EQ(write_rtf(document).find("salto"), std::string::npos);
    }
    // A paragraph that begins a page is no break character, so no marker line appears for it.
    EXPECT_EQ(plain_text(document_of("\\pagebb a"), PageBreakText::marker_line), "a");
}

TEST(Rtf, KeepsFootnotesAndHiddenTextUnseen)
{
    const RichDocument document =
        document_of(R"({\*\ftnsep\chftnsep}a\chftn{\*\footnote\chftn nota}b{\v a\'f1o\tab\{}c)");
    const std::string written = write_rtf(document);
    EXPECT_EQ(rtf_to_text(written), "abc");
    for (const char* kept :
         {R"({\chftn})", R"({\footnote \chftn nota})", R"({\ftnsep \chftnsep})", R"({\v a\u241?o\tab \{})"})
        EXPECT_NE(written.find(kept), written.npos) << written;
    EXPECT_EQ(read_rtf(written).paragraphs, document.paragraphs);

    // A drawn line passes through word for word, while a filled block is left out.
    const std::string line = R"({\shp {\*\shpinst\shpright900{\sp{\sn shapeType}{\sv 20}}}})";
    EXPECT_NE(write_rtf(document_of("a" + line)).find(line), std::string::npos);
    const std::string block = R"({\shp {\*\shpinst\shpright900{\sp{\sn shapeType}{\sv 1}}}})";
    EXPECT_EQ(write_rtf(document_of("a" + block)).find("shp"), std::string::npos) << "it would cover words";
}

TEST(Rtf, ReadsFormatsAndRows)
{
    const RichDocument document = read_rtf(sample_with_everything());
    ASSERT_EQ(document.count(), 10);
    EXPECT_EQ(document.paragraphs[0].runs[0].format,
              (CharacterFormat{.size = 320, .bold = true, .capitals = true}));
    EXPECT_EQ(document.paragraphs[0].format.shading, canvas::rgb(220, 220, 220));
    EXPECT_EQ(document.paragraphs[1].runs[7].format.marker, canvas::rgb(255, 0, 0));
    EXPECT_EQ(document.paragraphs[3].format,
              (ParagraphFormat{.left_indent = 720, .first_line_indent = -360, .bullet = true}));
    EXPECT_EQ(document.paragraphs[4].format.tabs.back(), (Tab{5000, Tab::Kind::right, Tab::Leader::dots}));
    const TableCell& cell = document.paragraphs[5].row->cells[0];
    EXPECT_EQ(cell.shading, canvas::rgb(220, 220, 220));
    EXPECT_EQ(cell.bottom, (Border{canvas::PenStyle::dot, 0, canvas::rgb(255, 0, 0)}));
    EXPECT_EQ(document.paragraphs[9].runs[1].picture->size, (canvas::Size{300, 300}));

    // The frame measures 700 - 100 by 350 - 50, which is 600 by 300 twips, and the picture takes
    // this size instead of its own 9000 by 4500. In the group the same frame stands for 20 by 10
    // units, and the inner shape has 10 by 5 of them, half of each side: 300 by 150.
    const std::string frame = R"({\*\shpinst\shpleft100\shptop50\shpright700\shpbottom350)";
    const std::string picture = R"({\sp{\sn pib}{\sv )" + red_picture(9000, 4500) + "}}}}";
    const std::string half = R"({\sp{\sn groupRight}{\sv 20}}{\sp{\sn groupBottom}{\sv 10}})"
                             R"({\shp{\*\shpinst{\sp{\sn relRight}{\sv 10}}{\sp{\sn relBottom}{\sv 5}})";
    const RichDocument floating =
        document_of("{\\shp" + frame + picture + "{\\shpgrp" + frame + half + picture + "}}");
    EXPECT_EQ(floating.paragraphs[0].runs[0].picture->size, (canvas::Size{600, 300}));
    EXPECT_EQ(floating.paragraphs[0].runs[1].picture->size, (canvas::Size{300, 150}));
}

// White letters need the dark ground that they had, or another colour.
TEST(Rtf, KeepsWhiteWordsLegible)
{
    // These are entries of the sample's colour table: \cf4 gives white letters, and numbers 1 and
    // 3 serve as red and blue grounds.
    const Colour red = canvas::rgb(255, 0, 0), blue = canvas::rgb(0, 0, 128), white = canvas::white;
    // An inner table becomes one paragraph, with its cells side by side. A ground shared by its
    // cells can shade that paragraph, but one that belongs to a single cell has to become a marker
    // on the words.
    const std::string row = R"(\pard\intbl\itap2\cf4 a\nestcell b\nestcell{\*\nesttableprops\trowd)";
    const std::string row_end = R"(\nestrow}{\nonesttables\par}\pard\intbl\cell\row)",
                      table = R"(\trowd\cellx9000)";
    const std::string dark_cell = R"(\pard\intbl\itap2\cbpat3\cf4 a\nestcell)",
                      row_of_two = R"({\*\nesttableprops\trowd\cellx900\cellx1800)" + row_end;
    // The fill colour 8388608 is 0x800000, with blue in the highest byte, so it equals rgb(0, 0,
    // 128).
    const std::string box = R"({\shp{\*\shpinst{\sp{\sn fillColor}{\sv 8388608}}{\sp{\sn fFilled}{\sv )";
    const std::string in_box = R"(}}{\shptxt\pard\cf4 a\par}}}b)";
    // The expected ground is that of the paragraph, then that of its first run, then the colour of
    // the letters. A shading of 10000 is a full pattern, so its foreground, colour 1, covers the
    // background. When a box isn't filled, white letters would be lost on the paper and fall back
    // to the default colour. In a filled box, a table cell's shading belongs to the cell, so
    // neither the paragraph nor the run has one.
    const struct {
        std::string body;
        std::optional<Colour> shading, marker, colour;
    } cases[] = {
        {R"(\cbpat3\cf4 a)", blue, {}, white},
        {R"(\cbpat4\cfpat1\shading10000\cf4 a)", red, {}, white},
        {R"(\cbpat3\pard\cf4 a)", {}, {}, white}, // somebody wants it so
        {table + row + R"(\clcbpat3\cellx900\clcbpat3\cellx1800)" + row_end, blue, {}, white},
        {table + row + R"(\clcfpat1\clshdng10000\cellx900\cellx1800)" + row_end, {}, red, white},
        {table + dark_cell + R"(\pard\intbl\itap2 b\nestcell)" + row_of_two, {}, blue, white},
        {table + dark_cell + dark_cell + row_of_two, blue, blue, white},
        {box + "1" + in_box, blue, {}, white},
        {box + "0" + in_box, {}, {}, {}},
        {box + R"(1}}{\shptxt\trowd\clcbpat1\cellx900\intbl\cf4 a\cell\row}}})", {}, {}, white},
        {R"({\shp{\*\shpinst\shpfblwtxt1}}\cf4 a)", {}, {}, {}}, // a picture or a box was behind it
        {R"({\shp{\*\shpinst\shpfblwtxt1{\shptxt }}}\cf4 a)", {}, {}, white},
    };
    for (const auto& [body, shading, marker, colour] : cases) {
        const Paragraph paragraph = document_of(body).paragraphs.front();
        // The text must begin with the coloured letter, or the run checked below would be another
        // one.
        EXPECT_EQ(paragraph.text().front(), 'a') << body;
        EXPECT_EQ(paragraph.format.shading, shading) << body;
        EXPECT_EQ(paragraph.runs.front().format.marker, marker) << body;
        EXPECT_EQ(paragraph.runs.front().format.colour, colour) << body;
    }
}

TEST(Rtf, PutsATextBoxInFrontOfItsParagraph)
{
    // The box stands in the middle of a paragraph that starts a page. Its text is moved ahead as a
    // paragraph of its own, which takes over the page start but not the centring or the shading.
    const RichDocument document =
        document_of(R"(a\par\pagebb\qc\cbpat1 b{\shp{\*\shpinst{\shptxt box\par}}}c\par d)");
    EXPECT_EQ(plain_text(document), "a\r\nbox\r\nbc\r\nd");
    EXPECT_EQ(document.paragraphs[1].format, ParagraphFormat{.begins_page = true});
    EXPECT_FALSE(document.paragraphs[2].format.begins_page) << "its page has begun";
}

TEST(Rtf, TurnsInnerRowsIntoTabbedLines)
{
    // The second cell ends at 1800 and its text keeps 50 free on the right, so the tab that
    // replaces the cell border is a right tab at 1750.
    const Paragraph paragraph =
        document_of(
            R"(\trowd\cellx9000\pard\intbl\itap2 Total\nestcell\pard\intbl\itap2\qr\ri50 9,00\nestcell)"
            R"({\*\nesttableprops\trowd\cellx900\cellx1800\nestrow}{\nonesttables\par}\pard\intbl\cell\row)")
            .paragraphs.front();
    EXPECT_EQ(paragraph.text(), "Total\t9,00");
    EXPECT_EQ(paragraph.format, (ParagraphFormat{.right_indent = 50, .tabs = {{1750, Tab::Kind::right}}}));
}

// As reports write them: each cell defined just before its text, and a nested band in the middle of a row.
TEST(Rtf, ReadsCellsThatAreDefinedOneByOne)
{
    const RichDocument document =
        document_of(R"({\trowd\cellx1000\pard\intbl{a\cell})"
                    R"({\trowd\cellx3000\pard\intbl\itap2{b\cell}{\row}})"
                    R"({\trowd\trwWidth2000\cellx3000\pard\intbl\itap2{B\cell}{\row}})"
                    R"(\cellx4000\pard\intbl{c\cell}{\row}})");
    EXPECT_EQ(plain_text(document), "a\tb\r\nB\r\nc\r\n");
    // The edge of "b" comes from a later \trowd, which must extend the row that "a" began, not
    // replace it.
    EXPECT_EQ(document.paragraphs[0].row->cells[1].right_edge, 3000);
    // The row of "B" gives just a width of 2000 and a right edge of 3000, so it starts at 1000.
    // The cell of "c" then starts at 3000, where "B" ended.
    EXPECT_EQ(document.paragraphs[2].row->left_edge, 1000);
    EXPECT_EQ(*document.paragraphs[3].row, (TableRow{.left_edge = 3000, .cells = {{.right_edge = 4000}}}));

    // Different ways of defining the row must lead to the same two cells: one definition per cell,
    // the whole row repeated before the second cell, or the definition following the first cell.
    // The surplus \cell adds no third one.
    const TableRow two_cells{.cells = {{.right_edge = 900}, {.right_edge = 1800}}};
    for (const char* row :
         {R"({\trowd\cellx900\intbl{a\cell}}{\trowd\cellx1800\intbl{\cell}{\row}})",
          // Others define the whole row again behind an inner table, and end more cells.
          R"(\trowd\cellx900\cellx1800\intbl a\cell\trowd\cellx900\cellx1800 b\cell\cell\row)",
          R"(\intbl a\cell\trowd\cellx900\cellx1800 b\cell\cell\trowd\cellx900\cellx1800\row)"})
        EXPECT_EQ(*document_of(row).paragraphs[1].row, two_cells) << row;
    EXPECT_EQ(document_of(R"(\trowd\cellx900\intbl a\cell\cell\trowd\cellx9000\row)")
                  .paragraphs[0]
                  .row->cells[0]
                  .right_edge,
              900)
        << "the last definition is that of a table three levels deep";
}

// A report writes a cell's RTF as it is.
TEST(Rtf, ReadsATextInsideAnotherWithItsOwnTables)
{
    // Font 1 and colour 1 mean different things inside and outside the inner text, so its tables
    // have to end with its closing brace.
    const RichDocument document =
        read_rtf(R"({\rtf1{\fonttbl{\f1 Outer;}}{\colortbl;\blue9;})"
                 R"({\rtf1{\fonttbl{\f1 Inner;}}{\colortbl;\red9;}\f1\cf1 a}\f1\cf1 b})");
    const auto& runs = document.paragraphs[0].runs;
    ASSERT_EQ(runs.size(), 2u);
    // The size of 240 is in twips, the 12 points that hold when the text names none.
    EXPECT_EQ(runs[0].format, (CharacterFormat{"Inner", 240, canvas::rgb(9, 0, 0)}));
    EXPECT_EQ(runs[1].format, (CharacterFormat{"Outer", 240, canvas::rgb(0, 0, 9)}));
}

TEST(Rtf, ReadsBackWhatItWrote)
{
    const RichDocument sample = read_rtf(sample_with_everything());
    const std::string written = write_rtf(sample);
    EXPECT_EQ(read_rtf(written).paragraphs, sample.paragraphs);
    // Writing is stable: a second pass changes nothing, so saving again and again doesn't make a
    // text grow or drift.
    EXPECT_EQ(write_rtf(read_rtf(written)), written);
    // Page setup, headers, row options, object data and fonts aren't all visible in the
    // paragraphs, so they are looked for in the written text.
    for (const char* kept :
         {R"(\paperw11906\pgwsxn11906\facingp1\titlepg1{\header \pard\f1\cf1 Cabecera\par})", R"(\trhdr)",
          R"({\*\objdata 0102})", R"({\f1\fnil\fcharset204 Times New Roman;})"})
        EXPECT_NE(written.find(kept), written.npos) << kept;

    // The headers of the second section are dropped, as the document keeps those of the first.
    EXPECT_EQ(write_rtf(document_of(R"({\header one}a\par\sect{\header two}{\headerl two}b)")).find("two"),
              written.npos)
        << "one section has one letterhead";
    // A footer that comes late is still taken when there was none before.
    EXPECT_NE(write_rtf(document_of(R"({\header one}a\par{\footer two}b)")).find("two"), written.npos);

    // The pieces are valid alone but meet in senseless orders: cells without rows, inner cells
    // without a table, boxes and groups that are never closed.
    const std::string parts[] = {"word ",
                                 " ",
                                 "\\'f1",
                                 "\\u1044?",
                                 "\\{",
                                 "{",
                                 "}{",
                                 "\\par ",
                                 "\\line ",
                                 "\\page ",
                                 "\\tab ",
                                 "\\b ",
                                 "\\i ",
                                 "\\ul ",
                                 "\\plain ",
                                 "\\f1 ",
                                 "\\f2 ",
                                 "\\'b4",
                                 "\\fs31 ",
                                 "\\cf1 ",
                                 "\\super ",
                                 "\\dn4 ",
                                 "\\pard ",
                                 "\\qj ",
                                 "\\li90 ",
                                 "\\fi-40 ",
                                 "\\tx70 ",
                                 "\\tqr ",
                                 "\\sl-200 ",
                                 "\\intbl ",
                                 "\\cell ",
                                 "\\row ",
                                 "\\trowd ",
                                 "\\cellx900 ",
                                 "\\clbrdrl\\brdrdash ",
                                 "\\clcbpat2 ",
                                 "\\cbpat3 ",
                                 "\\caps ",
                                 "\\cf4 ",
                                 "\\itap2 ",
                                 "\\nestcell ",
                                 "{\\*\\nesttableprops\\clcbpat3\\cellx9\\cellx99}",
                                 "{\\shp{\\*\\shpinst{\\shptxt ",
                                 "{\\pntext -}",
                                 red_picture(90, 60)};
    Dice dice;
    for (int round = 0; round < 300; ++round) {
        // The open brace gives the piece "}{" a group to close, so it can't end the whole document
        // early. Braces left open at the end are part of the test.
        std::string body = "{";
        for (int count = dice.below(60); count > 0; --count)
            body += dice.one_of(parts);
        const RichDocument document = document_of(body);
        // Equality is asked only after one reading: the reader may repair nonsense as it likes,
        // but the writer must then keep exactly what the reader made of it. The body is printed on
        // failure, so the case can be repeated alone.
        ASSERT_EQ(read_rtf(write_rtf(document)).paragraphs, document.paragraphs) << body;
    }
}

TEST(Rtf, IsReadByAnotherProgram)
{
    TemporaryFolder folder;
    // The sample has bold text, a table cell and an accented letter, which the other program must
    // recognise as HTML tags and an entity.
    const RichDocument document =
        document_of(R"(Uno {\b dos}\par\trowd\cellx900\intbl Pe\'f1a\cell\row\pard fin)");
    const std::string html = shell("unrtf --html " + folder.write("a.rtf", write_rtf(document))).output;
    for (const char* wanted : {"Uno", "<b>dos", "<td>", "Pe&ntilde;a", "fin"})
        EXPECT_NE(html.find(wanted), html.npos) << wanted << " in " << html;
}

TEST(Rtf, SurvivesDamage)
{
    const std::string sample = sample_with_everything();
    // A reader that called itself for each group could run out of stack at 100,000 braces. Lengths
    // of 2,000,000,000 fit into 32 bits, but doubling or adding them doesn't. The last case
    // announces far more binary data than there is.
    std::vector<std::string> damaged = {
        rtf_of("a" + std::string(100'000, '{') + "b"),
        rtf_of(R"(a\fs2000000000\up2000000000\li2000000000\sl2000000000\slmult1 b c)"),
        rtf_of(R"(a{\pict\dibitmap\picw2000000000\pich2000000000\picscalex2000000000 00})"),
        rtf_of(R"(a{\pict\emfblip\bin2000000000 b})"),
    };
    // This has to run before the shortened samples join the list, as they don't promise to start
    // with "a".
    for (const std::string& rtf : damaged)
        EXPECT_TRUE(rtf_to_text(rtf).starts_with("a"));
    // Cuts the sample at each byte, so the end falls inside control words, numbers, tables and
    // picture data in turn.
    for (std::size_t length = 0; length < sample.size(); ++length)
        damaged.push_back(sample.substr(0, length));

    canvas::Bitmap sheet{{8, 8}};
    // Nothing is compared here: the test passes when reading, laying out and drawing come to an
    // end for each text, including the empty one.
    for (const std::string& rtf : damaged) {
        const RichDocument document = read_rtf(rtf);
        const RichLayout layout{document, {.width = 300}};
        layout.draw(*canvas::bitmap_canvas(sheet), {}, {{}, layout.end()});
    }
}

} // namespace

} // namespace richtext
