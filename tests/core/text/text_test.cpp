/*
 * Checks the basic work on UTF-8 texts: comparing them, converting them to and from other
 * encodings, and cutting or editing them. The cases lean on letters such as ñ, which take two
 * bytes, because code that counted or changed single bytes would split them. The encoding tests go
 * both ways where nothing may be lost, and feed broken bytes where a reader has to settle for
 * something.
 */
#include "core/text/text.hpp"

#include "core/text/base64.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/encoding.hpp"

#include <gtest/gtest.h>

#include <algorithm>

namespace core {

TEST(Collation, SortsLikeADictionary)
{
    // Digits come first, then letters, with the capital before the small one and the accented one
    // after both. The ñ is a letter of its own between n and o, not a variant of n. Signs follow
    // the letters, and ß and 日 come last.
    std::vector<std::string> texts = {"ß", "_", "z", "o", "ñ", "n", "N", "À", "€", "a", "A", "5", "日"};
    std::sort(texts.begin(), texts.end(), [](const auto& a, const auto& b) { return str_compare(a, b) < 0; });
    EXPECT_EQ(texts,
              (std::vector<std::string>{"5", "A", "a", "À", "N", "n", "ñ", "o", "z", "_", "€", "ß", "日"}));
}

TEST(Collation, EachModeIgnoresItsOwnDifferences)
{
    struct Case {
        std::string a, b;
        CompareMode mode;
        int result;
        // At -1 the whole texts are compared; otherwise only their first n characters.
        int n = -1;
    };
    // Ignoring accents ignores case as well, but still tells Ñ from N. In bytes mode ñ comes
    // before a, which holds only if bytes compare as signed: its first byte, 0xC3, is then
    // negative. A comparison with unsigned bytes would turn that result round. With a limit of 3,
    // ab still sorts before abcd, because it ends before the limit.
    for (const Case& c : std::vector<Case>{{"ÁRBOL", "arbol", CompareMode::ignore_accents, 0},
                                           {"ÁRBOL", "arbol", CompareMode::ignore_case, 1},
                                           {"ÁRBOL", "árbol", CompareMode::ignore_case, 0},
                                           {"Ñ", "N", CompareMode::ignore_accents, 1},
                                           {"ñ", "a", CompareMode::bytes, -1},
                                           {"abc", "abcd", CompareMode::exact, -1},
                                           {"abc", "abcd", CompareMode::exact, 0, 3},
                                           {"añox", "añoy", CompareMode::exact, 0, 3},
                                           {"ab", "abcd", CompareMode::exact, -1, 3}})
        EXPECT_EQ(str_compare(c.a, c.b, c.mode, c.n), c.result) << c.a << " " << c.b;
}

TEST(Encoding, PagesKeepWhatTheyHave)
{
    std::string all;
    for (int byte = 0; byte < 256; ++byte)
        all += static_cast<char>(byte);
    // Every byte must survive the round trip, even those to which the Windows page gives no
    // character.
    EXPECT_EQ(utf8_to_ansi(ansi_to_utf8(all)), all);
    EXPECT_EQ(ansi_to_utf8("\x80 \xF1"), "€ ñ");
    EXPECT_EQ(dos_to_utf8("\xA4\xB3\xC4\xED"), "ñ¦-Ý");
    // A character the DOS page lacks becomes its plain letter if it has one, as Š becomes S, and a
    // question mark otherwise.
    EXPECT_EQ(utf8_to_dos("ñ€Š日"), "\xA4?S?");
}

TEST(Encoding, OutsideTextsBecomeUtf8)
{
    // Valid UTF-8 is kept, a leading byte order mark is removed, and bytes that form no valid
    // sequence are read one by one as ANSI, even within the same text. Overlong forms (C0 AF) and
    // encoded surrogates (ED A0 80) count as invalid. C9 BB would be a valid pair, yet in the text
    // in ANSI quotes it must give É». Some literals are split because a hexadecimal escape would
    // swallow a following letter such as a or C.
    for (auto [bytes, text] : std::map<std::string, std::string>{{"\xEF\xBB\xBF"
                                                                  "año",
                                                                  "año"},
                                                                 {"a\xF1o", "año"},
                                                                 {"\xF0\x9F\x98\x80", "😀"},
                                                                 {"Muñoz, a\xF1o", "Muñoz, año"},
                                                                 {"Muñoz, 5 \xE2\x82", "Muñoz, 5 â‚"},
                                                                 {"\xAB"
                                                                  "CAF\xC9\xBB",
                                                                  "«CAFÉ»"},
                                                                 {"\xC0\xAF", "À¯"},
                                                                 {"\xED\xA0\x80", "í\u00A0€"}})
        EXPECT_EQ(as_utf8(bytes), text);
    EXPECT_EQ(utf8_to_wide("a😀"), u"a😀");
    EXPECT_EQ(wide_to_utf8(u"ñ😀"), "ñ😀");
    // A surrogate without its partner becomes one replacement character, whichever half it is.
    EXPECT_EQ(wide_to_utf8(std::u16string{0xDE00, 'a', 0xD83D}), "\uFFFDa\uFFFD");
}

TEST(Encoding, Base64)
{
    for (auto [bytes, text] : std::map<std::string, std::string>{
             {"", ""}, {"a", "YQ=="}, {"ab", "YWI="}, {"abc", "YWJj"}, {"\xFB\xFF\xFE", "+//+"}})
    {
        EXPECT_EQ(base64_encode(bytes), text);
        EXPECT_EQ(base64_decode(text), bytes);
    }
    // Decoding skips characters outside the alphabet and does without the closing padding.
    EXPECT_EQ(base64_decode("YW.\r\nI"), "ab");
    EXPECT_EQ(base64_decode("-__-"), "\xFB\xFF\xFE");
    // The filter drops the hyphen, although decoding accepts it in place of the plus sign.
    EXPECT_EQ(base64_filter("Y-W\nI="), "YWI");
}

TEST(Text, SmallEdits)
{
    EXPECT_EQ(str_trim("\t a b \r\n"), "a b");
    EXPECT_EQ(str_collapse_blanks("  a \t\n b "), "a b");
    // Each control character becomes one blank, so a line break of two characters leaves two
    // blanks.
    EXPECT_EQ(str_flatten_lines("a\r\nb\t"), "a  b ");
    EXPECT_EQ(str_double_quotes("O'B'"), "O''B''");
    EXPECT_EQ(str_upper("año€ß"), "AÑO€ß");
    EXPECT_EQ(str_lower("ÀÑÝ"), "àñý");
    EXPECT_TRUE(is_rtf_file_name("a.RTF"));
    EXPECT_FALSE(is_rtf_file_name("rtf"));
}

TEST(Text, PartsAreCountedInCharacters)
{
    EXPECT_EQ(str_left("ñandú", 2), "ña");
    EXPECT_EQ(str_right("ñandú", 2), "dú");
    EXPECT_EQ(str_right("ñandú", 9), "ñandú");
    EXPECT_EQ(str_left("ñandú", -1), "");
    // Positions count from 0, so only one character is left at 4 and the result is shorter than
    // two.
    EXPECT_EQ(str_two_at("ñandú", 4), "ú");
    EXPECT_EQ(code_zero_fill("42", 5), "00042");
    // A code that is too long is cut at its end, not refused.
    EXPECT_EQ(code_zero_fill("123456", 4), "1234");
    EXPECT_EQ(str_strip_trailing_digits("A1B22"), "A1B");
}

TEST(Text, LongTextsAreAbbreviated)
{
    std::string fits(48, 'x');
    EXPECT_EQ(str_abbreviate(fits), fits);
    // Words are shortened from the left and only until the text fits: 57 characters become 44,
    // under the 48 that pass unchanged, so hormigón and the words behind it stay whole.
    EXPECT_EQ(str_abbreviate("Suministro y colocación de hormigón armado en cimentación"),
              "Sum.y col. de hormigón armado en cimentación");
    // A text without words to shorten is cut instead, here to 44 digits and three points, 47
    // characters in all.
    EXPECT_EQ(str_abbreviate(std::string(60, '1')).substr(41), "111...");
}

} // namespace core
