#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace canvas {

// A font as it is asked for. What this machine lacks is replaced by its nearest; each thread loads
// what it uses and keeps it.
struct Font {
    std::string face = "Verdana";
    int height = -11;   // in pixels: negative for that of the characters, positive for that of the line
    int width = 0;      // the average of a character, 0 for the face's own
    int escapement = 0; // tenths of a degree, anticlockwise
    int weight = 400;   // 700 is bold
    bool italic = false;
    bool underline = false;
    bool strike_out = false;
    bool fixed_pitch = false; // chooses the face when none is named, or an unknown one

    bool operator==(const Font&) const = default;
};

struct FontMetrics {
    int ascent = 0;
    int descent = 0;
    int internal_leading = 0; // the room for accents, part of the ascent
    int external_leading = 0; // between two lines
    int average_width = 0;

    int height() const { return ascent + descent; }
    int line_height() const { return height() + external_leading; }
};

FontMetrics font_metrics(const Font& font);

// Of one line, on any device. There is no kerning and every character advances by whole pixels, so the
// width of a text is the sum of those of its parts. Control characters have none.
int text_width(const Font& font, std::string_view text);
int character_width(const Font& font, char32_t character);
std::vector<int> text_advances(const Font& font, std::string_view text); // one for each character

// Whether a caret may stand before each character, and behind the last: not before a combining accent.
std::vector<bool> caret_stops(std::string_view text);

std::vector<std::string> installed_faces(); // sorted

} // namespace canvas
