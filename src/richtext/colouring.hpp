#pragma once

#include "richtext/document.hpp"

#include <array>
#include <unordered_set>

namespace richtext {

enum class Token { plain, identifier, comment, number, string, keyword, host_name };

class WordList {
public:
    enum class Case { exact, any };

    WordList() = default;
    explicit WordList(std::string_view words,
                      Case letter_case = Case::exact); // a constant, with blanks between
    bool contains(std::string_view word) const;

private:
    std::unordered_set<std::string_view> words_;
    Case case_ = Case::exact;
};

struct Syntax {
    // In a listing a word is what stands between separators, a string goes on over line ends, and a comment
    // may begin inside it.
    enum class Rules { editor, sql_editor, listing };

    Rules rules = Rules::editor;
    WordList keywords = {};
    WordList host_names = {};
    std::array<std::optional<Colour>, 7> colours = {}; // of each kind of token
};

// By the number of a control's option: 1 SQL, 2 and 3 scripts, 4 the files of handheld devices. Null where
// nothing is coloured. A source editor knows more words than a rich one that is told a language.
const Syntax* source_syntax(int language);
const Syntax* rich_syntax(int language);

// What is open at the end of a line.
struct ScanState {
    bool in_comment = false;
    char quote = 0;

    bool operator==(const ScanState&) const = default;
};

// A token, or the part of it that is in one line.
struct Piece {
    Token token;
    std::string_view text;
    bool opens = true;
    bool closes = true; // a comment to the end of the line does not
};
std::vector<Piece> scan_line(std::string_view line, const Syntax& syntax, ScanState& state);

// Keeps the colours of a document right. It changes nothing else, so a layout stays valid.
class Highlighter {
public:
    Highlighter(RichDocument& document, const Syntax& syntax);
    void changed(Change change);

private:
    RichDocument& document_;
    const Syntax& syntax_;
    std::vector<ScanState> states_; // at the start of each paragraph
};

// Listings: code, plain or RTF, as coloured RTF in the user's font for code.
enum class Listing { script, sql, no_keywords };
std::string code_to_rtf(std::string_view code, Listing listing);

bool is_sql_keyword(std::string_view word);
bool is_jscript_keyword(std::string_view word);
bool is_host_name(std::string_view word);
bool is_number_word(std::string_view word);

} // namespace richtext
