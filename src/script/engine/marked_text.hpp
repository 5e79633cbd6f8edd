#pragma once

#include "script/object.hpp"

// To a script, `hoy` and `out.pag` are calls of members. No interpreter tells a read from a call, so a pass
// over the source marks each place where the value of a member's name is read:
//
//     hoy        $read(hoy)         which calls what is a member, and answers anything else as it is
//     x.pag      x.pag$read         a hidden getter of all objects, which does the same with `pag`
//     eval(x)    eval($marked(x))   this pass again
//
// A block may also end in a semicolon where its statement goes on: `}; else` becomes `}/*;*/ else`.
namespace script {

constexpr char read_mark[] = "$read";
constexpr char eval_mark[] = "$marked";

struct Insertion {
    int line = 0;   // from 0
    int column = 0; // in characters, from 0
    std::string text = {};
};

struct MarkedText {
    std::string source;
    std::vector<std::string> names;    // that it may read, as it spells them
    std::vector<Insertion> insertions; // in their order

    std::string marked() const;
    std::string_view source_line(int line) const;
    int source_column(int line, int marked_column) const;
};

// What a user sees of a text with marks, whole or in part.
std::string unmarked(std::string text);

// The words of a text that are names of members and are not plainly called; and "eval". Most short texts
// have none, and need no pass.
std::vector<std::string> names_to_mark(std::string_view text, const Names& member_names);
bool has_semicolon_after_brace(std::string_view text);

} // namespace script
