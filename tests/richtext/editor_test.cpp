/*
 * Drives a RichEditor through selecting, typing, erasing, pasting, formatting and replacing, then
 * compares its document or plain text with the expected one. The smaller tests each fix a few
 * rules, often in a chain where a step starts from the result of the one before. The last test
 * makes thousands of random edits, compares the editor's state with freshly built ones on the way,
 * and then walks the undo history back and forth. A Position is a paragraph and a character in it,
 * and the text of each table cell is a paragraph of its own.
 */
#include "richtext/editor.hpp"
#include "richtext/samples.hpp"

#include <gtest/gtest.h>

namespace richtext {

namespace {

// Its paragraphs are 0 "ab", 1 to 4 the cells "cd", "ef", "gh" and "ij", and 5 "kl".
const std::string table =
    R"(ab\par\trowd\cellx900\cellx1800\intbl cd\cell ef\cell\row gh\cell ij\cell\row\pard kl)";

TEST(RichEditor, ReplacesASelectionAndKeepsRowsWhole)
{
    // Rows that lie wholly inside the selection go, while a row that is cut into keeps its cells:
    // from {0, 1} to {4, 1} the first row disappears, but the second stays with an empty cell and
    // "j". From {0, 2} to {1, 0} only the border between a line and a table is selected, and
    // nothing changes, because a line can't be joined to a cell.
    const std::tuple<Range, std::string, std::string> cases[] = {
        {{{0, 1}, {0, 1}}, "X\nY", "aX|Yb|cd\tef|gh\tij|kl"},
        {{{0, 1}, {5, 1}}, "X", "aXl"},
        {{{1, 0}, {3, 0}}, "", "ab|gh\tij|kl"},
        {{{1, 1}, {2, 1}}, "X", "ab|cX\tf|gh\tij|kl"},
        {{{0, 1}, {4, 1}}, "", "a|\tj|kl"},
        {{{2, 1}, {5, 1}}, "X\nY", "ab|cd\teX|Y|l"},
        {{{0, 2}, {1, 0}}, "", "ab|cd\tef|gh\tij|kl"},
    };
    for (const auto& [range, text, result] : cases) {
        RichEditor editor;
        editor.set_document(document_of(table));
        editor.select(range.from, range.to);
        // The text replaces the selection, so an empty one just erases it.
        editor.insert_text(text);
        EXPECT_EQ(plain_text(editor.document(), PageBreakText::line_end, "|"), result);
    }
}

TEST(RichEditor, Formats)
{
    RichEditor editor;
    editor.set_document(plain_document("año dos"));
    const Paragraph& paragraph = editor.document().paragraphs.front();

    // With no selection, a caret inside a word formats that whole word. Taking the effect away
    // again must join the two runs into one.
    editor.select({0, 1}, {0, 1});
    editor.toggle_char_effect(&CharacterFormat::bold);
    EXPECT_EQ(paragraph.runs.front(), (richtext::Run{"año", {.bold = true}}));
    editor.toggle_char_effect(&CharacterFormat::bold);
    EXPECT_EQ(paragraph.runs.size(), 1u);

    // Behind the last word the format is kept for what is typed next. The opposite offset cancels
    // the first instead of replacing it: after -50, a toggle of 50 gives 0, so "!" has the plain
    // format.
    editor.select({0, 7}, {0, 7});
    editor.toggle_char_offset(-50);
    editor.type('2');
    editor.toggle_char_offset(50);
    editor.type('!');
    EXPECT_EQ(paragraph.runs[1], (richtext::Run{"2", {.offset = -50}}));
    EXPECT_EQ(paragraph.runs[2], richtext::Run{"!"});

    // The bullet hangs in the indent it adds: 360 from the shift and 360 from the bullet make 720,
    // and the first line goes back by 360.
    editor.shift_paragraph(360);
    editor.toggle_para_bullets(360);
    EXPECT_EQ(paragraph.format,
              (ParagraphFormat{.left_indent = 720, .first_line_indent = -360, .bullet = true}));
}

TEST(RichEditor, AnEmptyParagraphHasAFormatForWhatIsTyped)
{
    RichEditor editor;
    // The new paragraph takes over bold from the one before, so the second toggle turns it off.
    for (bool bold : {true, false}) {
        editor.toggle_char_effect(&CharacterFormat::bold);
        editor.type('a');
        EXPECT_EQ(editor.document().paragraphs.back().runs.front().format.bold, bold);
        editor.type('\r');
    }
}

TEST(RichEditor, TextBehindASignHasTheFontOfOtherText)
{
    RichEditor editor;
    // Symbol is the font of the sign only, so "m" takes Verdana from the words before it.
    editor.set_document({.paragraphs = {{.runs = {{"a ", {.face = "Verdana"}}, {"≥", {.face = "Symbol"}}}}}});
    const auto& runs = editor.document().paragraphs.front().runs;
    editor.select({0, 3}, {0, 3});
    editor.type('m');
    EXPECT_EQ(runs.back(), (richtext::Run{"m", {.face = "Verdana"}}));

    // A sign font that was chosen on purpose does hold for typed text, also after erasing a
    // character of it.
    editor.change_characters([](CharacterFormat& format) { format.face = "Wingdings"; });
    editor.type('b');
    editor.type('c');
    EXPECT_EQ(runs.back(), (richtext::Run{"bc", {.face = "Wingdings"}}));
    editor.erase_before();
    editor.type('d');
    EXPECT_EQ(runs.back(), (richtext::Run{"bd", {.face = "Wingdings"}}));

    // An empty document has no run to carry the choice, so the editor itself must remember it.
    editor.set_document({});
    editor.change_characters([](CharacterFormat& format) { format.face = "Wingdings"; });
    editor.type('b');
    EXPECT_EQ(editor.character_format().face, "Wingdings");
}

TEST(RichEditor, ErasesNothingUnseenUnlessItIsSelected)
{
    using Step = RichEditor::Step;
    // The note takes two unseen characters, 3 and 4, between "una" and the blank at 5. Each case
    // starts with the caret at 5, right behind them. Erasing steps over them to the next visible
    // character, and only a selection that spans them, such as 2 to 6, removes the note.
    const std::string text = R"(una{\fs40\b\super\chftn{\footnote nota}} dos)";
    const std::tuple<std::function<void(RichEditor&)>, std::string, bool> cases[] = {
        {[](RichEditor& editor) { editor.erase_before(); }, "un dos", true},
        {[](RichEditor& editor) { editor.erase_before(Step::word); }, " dos", true},
        {[](RichEditor& editor) {
             editor.select({0, 3}, {0, 3}), editor.erase_after();
         },
         "unados", true},
        {[](RichEditor& editor) {
             editor.select({0, 6}, {0, 6}), editor.erase_before(Step::word);
         },
         "unados", true},
        {[](RichEditor& editor) {
             editor.select({0, 2}, {0, 6}), editor.erase_before();
         },
         "undos", false},
        {[](RichEditor& editor) { editor.type('s'); }, "unas dos", true},
    };
    for (const auto& [edit, result, is_kept] : cases) {
        RichEditor editor;
        editor.set_document(document_of(text));
        // The caret behind the note must report the format of the words, not the large raised one
        // of the note's mark.
        const CharacterFormat seen = editor.document().paragraphs[0].runs[0].format;
        editor.select({0, 5}, {0, 5});
        edit(editor);
        EXPECT_EQ(plain_text(editor.document()), result);
        EXPECT_EQ(write_rtf(editor.document()).find("nota") != std::string::npos, is_kept) << result;
        EXPECT_EQ(editor.character_format(), seen) << result;
    }
}

TEST(RichEditor, WordsKeepTheirGround)
{
    const Colour blue = canvas::rgb(0, 0, 128);
    // The first paragraph is empty, so "a" is paragraph 1, the shaded "b" is 2 and "c" is 3.
    const std::string lines = R"(\par\pard a\par\pard\cbpat3 b\par\pard c)";
    RichEditor editor;
    const auto paragraph = [&](int index) { return editor.document().paragraphs[index]; };
    editor.set_document(document_of(lines));
    editor.select({1, 0}, {2, 0});
    editor.erase_after();
    EXPECT_EQ(paragraph(1).format.shading, blue) << "the line above it went";

    editor.undo();
    // "b" joins the unshaded line of "a", so its ground can't stay with the paragraph and moves to
    // the characters as a marker.
    editor.select({2, 0}, {2, 0});
    editor.erase_before();
    EXPECT_EQ(paragraph(1).format.shading, std::nullopt);
    EXPECT_EQ(paragraph(1).runs.back().format.marker, blue) << "it went behind other words";

    editor.select({0, 0}, {0, 0});
    editor.replace_selection(document_of(R"(x\par\cbpat3 y)"));
    EXPECT_EQ(paragraph(0).format.shading, std::nullopt);
    EXPECT_EQ(paragraph(1).format.shading, blue) << "it was pasted";
    editor.type('z');
    EXPECT_EQ(paragraph(1).format.shading, blue);

    editor.set_document(document_of(
        R"(a\par\trowd\clcbpat2\cellx9\clcbpat3\cellx99\intbl\cf4 b\cell c\cell\row\pard\plain)"));
    // Only the word in the blue cell is copied, not the cell. Its letters are white, so they must
    // bring the blue along as a marker.
    editor.select({2, 0}, {2, 1});
    const RichDocument copied = editor.selected();
    editor.select({0, 0}, {0, 0});
    editor.replace_selection(copied);
    EXPECT_EQ(paragraph(0).runs.front().format.marker, blue) << "it stood in a cell";

    // Text typed where the cells stood must not inherit their white letters, as the dark ground
    // has gone with them.
    editor.select({1, 0}, {3, 0});
    editor.erase_after();
    editor.type('e');
    EXPECT_EQ(paragraph(1).runs.front().format.colour, std::nullopt) << "the cells went";
}

TEST(RichEditor, FindsAndReplaces)
{
    RichEditor editor;
    editor.set_document(plain_document("Año años\naño"));
    // The second field respects case, which passes over "Año" at 0. The third asks for whole
    // words, which passes over "años" at 4 as well.
    EXPECT_EQ(editor.find({"año", true}, {})->from, (Position{0, 4}));
    EXPECT_EQ(editor.find({"año", true, true}, {})->from, (Position{1, 0}));
    // The new text contains the searched word, so the search must go on behind each replacement.
    // The three replacements are undone in one step.
    EXPECT_EQ(editor.replace_all({"AÑO"}, "un año", {}), 3);
    EXPECT_EQ(plain_text(editor.document()), "un año un años\r\nun año");
    editor.undo();
    EXPECT_EQ(plain_text(editor.document()), "Año años\r\naño");
}

// Makes one of twelve equally likely moves, four of which type. Positions are drawn without regard
// to the length of the paragraph, and the end of a selection may lie behind the last one, so the
// editor has to cope with places that don't exist.
void edit_at_random(RichEditor& editor, Dice& dice)
{
    auto anywhere = [&] { return Position{dice.below(editor.document().count()), dice.below(12)}; };
    const int kind = dice.below(12);
    const Position from = anywhere();
    if (kind < 2)
        editor.select(from, kind == 0 ? from : Position{from.paragraph + dice.below(4), dice.below(3)});
    else if (kind < 6)
        editor.type(dice.one_of<char32_t>({'a', ' ', U'ñ', '\r', '\t', line_break, page_break, U'\u0301'}));
    else if (kind == 6)
        editor.erase_before();
    else if (kind == 7)
        editor.erase_after(RichEditor::Step::word);
    else if (kind == 8)
        editor.toggle_char_effect(&CharacterFormat::italic);
    else if (kind == 9)
        editor.toggle_para_bullets(360);
    else if (kind == 10)
        editor.replace_selection(dice.below(8) == 0 ? document_of(table) : editor.selected());
    else
        editor.replace_all({"aa"}, "b", {from.paragraph, 0});
}

TEST(RichEditor, UndoesThousandsOfEditsAndKeepsItsLayoutRight)
{
    const RichDocument first = read_rtf(sample_with_everything());
    const LayoutOptions options{.width = 200, .page_breaks = PageBreaks::marked};
    RichEditor editor{options};
    editor.set_document(first);
    Dice dice;
    for (int round = 1; round <= 4000; ++round) {
        edit_at_random(editor, dice);
        if (round % 100 != 0)
            continue;
        const RichDocument& document = editor.document();
        // Whatever the edits leave behind must be a document that RTF can express without loss.
        ASSERT_EQ(read_rtf(write_rtf(document)).paragraphs, document.paragraphs) << round;
        // The editor's layout has lived through the edits and the other is built from nothing. The
        // caret at the end depends on the lines above it, so an outdated height there would show.
        ASSERT_EQ(editor.layout().caret_at(document.end()),
                  RichLayout(document, options).caret_at(document.end()));
    }
    const RichDocument last = editor.document();
    // Steps are counted, as their number differs from that of the rounds: selecting alone changes
    // no text.
    int undone = 0;
    for (; editor.can_undo(); ++undone)
        editor.undo();
    EXPECT_EQ(editor.document().paragraphs, first.paragraphs);
    for (; undone > 0; --undone)
        editor.redo();
    EXPECT_EQ(editor.document().paragraphs, last.paragraphs);
}

} // namespace

} // namespace richtext
