#pragma once

#include "drawing/context.hpp"

namespace drawing {

// In the context's font: one line; the widest of several lines and the height of all.
Size text_extent(const Cdibdc& context, std::string_view line);
Size text_block_size(const Cdibdc& context, std::string_view text);
Size text_block_size_font(const Cdibfon& font, std::string_view text, std::string_view letters = {});

// The text, or as much of each line as fits in front of "...".
std::string text_fit_width(const Cdibdc& context, std::string_view text, int width);

enum class Wrapping { at_blanks, with_hyphens, one_line }; // one_line ends in "..." when there is more

struct WrappedText {
    std::string text; // lines are separated by CR LF
    int widest = 0;
    int lines = 0;
    int position = 0; // the characters of the text up to the end of the line that was asked for
};

// Without a context every character is 1 wide. Width 0 is no limit.
WrappedText wrap_text(const Cdibdc* context, Wrapping mode, std::string_view text, int width, int line = 0);

// Whether a Spanish word may be split before the character at a position.
bool can_hyphenate_at(std::u32string_view word, std::size_t position);
bool is_all_letters(std::u32string_view word);

} // namespace drawing
