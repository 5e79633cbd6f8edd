#pragma once

#include "core/keyed_table.hpp"
#include "forms/control.hpp"

namespace forms {

// One of the letters behind a type code, for the control that reads it and for whoever writes a layout.
struct OptionLetter {
    char letter;
    int absent; // its value when the code lacks it
    int bare;   // when no number follows it
    int least, most;
    std::string_view meaning;
    int place = 0; // numbers before its own: 1 is that of the 16 in "l2:16"
};
using OptionLetters = core::KeyedTable<OptionLetter>;

constexpr bool has_same_key(const OptionLetter& a, const OptionLetter& b)
{
    return a.letter == b.letter && a.place == b.place;
}

// Reads a code by the table of its control.
class OptionReader {
public:
    OptionReader(OptionLetters letters, std::string_view code)
        : letters_(letters)
        , code_(code)
    {
    }
    int operator()(char letter, int place = 0) const { return read(letter, place, {}); }
    int changed(char letter, int now) const { return read(letter, 0, now); } // `now` when the code lacks it

private:
    int read(char letter, int place, std::optional<int> absent) const;

    OptionLetters letters_;
    std::string_view code_;
};

struct ControlType {
    Factory create = nullptr;
    std::string_view meaning = {}; // with what the first letter may be
    OptionLetters letters = {};
};

// Those of this room, each beside its control. The table in factory.cpp gives them their codes.
ControlType animation_type();
ControlType button_type();
ControlType combo_type();
ControlType container_type();
ControlType field_type();
ControlType focus_strip_type();
ControlType label_type();
ControlType list_type();
ControlType placeholder_type();
ControlType progress_type();
ControlType scroll_bar_type();
ControlType splitter_type();
ControlType tab_strip_type();
ControlType viewer_type();
ControlType web_page_type();

extern const OptionLetters form_letters;    // behind the O or P of a form
extern const OptionLetters message_letters; // of a `MessageDialog`

// What whoever writes a layout may want to know of a type code; of all without one. Empty for an unknown one.
std::string explain_options(std::string_view code);

} // namespace forms
