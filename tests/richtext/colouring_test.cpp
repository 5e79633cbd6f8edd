/*
 * Checks how source code is coloured, both as RTF made by code_to_rtf and live in a RichEditor
 * that has a syntax set. For the editor, kinds turns the colours of the runs into a string of
 * letters, so one comparison covers a whole document. Text is typed and undone between such
 * comparisons, since a change in one line can recolour those below it.
 */
#include "richtext/editor.hpp"
#include "richtext/rtf.hpp"

#include <gtest/gtest.h>

namespace richtext {

namespace {

TEST(Colouring, WritesListings)
{
    const std::tuple<Listing, std::string, std::string> cases[] = {
        {Listing::script, "Math math hoy", R"(\cf3 Math\cf0  math \cf3 hoy\cf0 })"},
        {Listing::sql, "SELECT 1.5 e", R"(\cf3 SELECT\cf0  \cf1 1\cf0 .\cf1 5\cf0  e})"},
        {Listing::no_keywords, "if {1e5} 12abc ñ", R"(if \{\cf1 1e5\cf0 \} 12abc \'f1})"},
        {Listing::script, R"('if\'' /* if */)", R"(\cf1 'if\\''\cf0  \cf2 /* if */\cf0 })"},
        {Listing::script, "\"a//b\"\r\nif\"", "\\cf1 \"a\\cf2 //b\"\r\\cf0 \n\\par if\"\\cf0 }"},
        {Listing::script, "/*\nif", "\\cf2 /*\n\\par if}"},
    };
    for (const auto& [listing, code, body] : cases) {
        const std::string rtf = code_to_rtf(code, listing);
        EXPECT_TRUE(rtf.starts_with(
            R"({\rtf1\ansi\ansicpg1252\deff0\deflang3082\deftab720{\fonttbl{\f0\fmodern\fcharset0 Courier;}})"));
        // The body starts behind the font size, the last control word of the header, and includes
        // the closing brace.
        EXPECT_EQ(rtf.substr(rtf.find("\\fs20 ") + 6), body);
    }
    EXPECT_EQ(code_to_rtf("", Listing::sql), "");
}

// The first letter of each character's kind, by its colour.
std::string kinds(const RichEditor& editor, const Syntax& syntax)
{
    std::string letters;
    for (const Paragraph& paragraph : editor.document().paragraphs) {
        // The search stops at the first equal colour, so kinds that share a colour get the earlier
        // letter.
        for (const auto& run : paragraph.runs)
            letters.append(
                run.text.size(),
                ".icnskh"[std::ranges::find(syntax.colours, run.format.colour) - syntax.colours.begin()]);
        letters += '|';
    }
    return letters;
}

TEST(Colouring, FollowsWhatIsTypedAndUndone)
{
    const Syntax& script = *source_syntax(3);
    RichEditor editor;
    editor.set_document(plain_document("var a\nhoy 1.5\n*/ \"//\" //"));
    editor.set_syntax(&script);
    const std::string at_first = "kkk..|hhh.nnn|...nnnn.cc|"; // strings have the colour of numbers
    EXPECT_EQ(kinds(editor, script), at_first);
    EXPECT_FALSE(editor.modified || editor.can_undo());

    editor.select({0, 4}, {0, 4});
    editor.type('/');
    editor.type('*');
    EXPECT_EQ(kinds(editor, script), "kkk.ccc|ccccccc|cc.nnnn.cc|");
    // One undo takes back both typed characters.
    editor.undo();
    EXPECT_EQ(kinds(editor, script), at_first);

    editor.set_document(plain_document("Select a --b"));
    editor.set_syntax(source_syntax(1));
    EXPECT_EQ(kinds(editor, *source_syntax(1)), "kkkkkk.i.ccc|");
}

} // namespace

} // namespace richtext
