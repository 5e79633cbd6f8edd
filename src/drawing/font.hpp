#pragma once

#include "drawing/types.hpp"

namespace drawing {

class Cdibdc;

// What settings and print configurations keep of a font.
struct FontRecord {
    int height = 0; // as in canvas::Font
    int width = 0;
    int escapement = 0;
    int orientation = 0;
    int weight = 0;
    std::uint8_t italic = 0;
    std::uint8_t underline = 0;
    std::uint8_t strike_out = 0;
    std::uint8_t character_set = 0;
    std::uint8_t output_precision = 0;
    std::uint8_t clipping_precision = 0;
    std::uint8_t quality = 0;
    std::uint8_t pitch_and_family = 0;
    std::string face = {};
    Colour colour = canvas::black; // goes with the font; whoever writes sets it
    int size = 0;                  // tenths of a point
    double extra = 0;

    bool operator==(const FontRecord&) const = default;
};

enum class Justify { no, lines_before_a_line_feed, all_lines };
enum class Background { transparent, opaque };

// A font: its record, and what was made of it for a screen or a device. That of a context also writes.
// Copies take the font and leave the context.
//
// Letters that change a font: n bold, c italic, u underlined, a struck out (each off before a "0"),
// f fixed pitch, i an angle, w a width, p a size or, with a sign, a change of it.
class Cdibfon {
public:
    FontRecord record;

    Cdibfon() = default;
    explicit Cdibfon(std::string_view record_text); // read and made
    Cdibfon(const Cdibfon& other) { *this = other; }
    Cdibfon& operator=(const Cdibfon& other);

    void alta(); // makes the font with the record's height in pixels
    void alta_handle(const Cdibfon& other) { *this = other; }
    void alta_size(int size, const FontRecord* from = nullptr); // 1.3 pixels for each unit of the size
    void alta_device(const Cdibdc& context);                    // the record's size in points, on that device
    void modify(std::string_view letters);
    int derive(const Cdibfon& source, std::string_view letters); // for the device of its context
    void libera();                                               // writes with the plain font again

    std::string describe() const; // "Arial 8N"
    std::string to_text() const;
    void from_text(std::string_view text); // reads the record and makes nothing

    const canvas::Font& value() const { return made_; }
    canvas::FontMetrics read_metrics() const { return canvas::font_metrics(made_); }
    int average_width() const { return read_metrics().average_width; }
    int character_height() const;
    int line_height() const;
    int text_width(std::string_view line) const { return canvas::text_width(made_, line); }

    // These work on the font's context, and do nothing without one.
    void set_text_color(Colour colour);
    void set_background_mode(Background mode);
    void set_character_extra(int pixels);
    void text_out(int x, int y, std::string_view text, Alignment alignment = Alignment::left,
                  int justify_width = 0);

    // Lines in a rectangle. A backspace separates a left, a centre and a right part; a fill character
    // leads from each line to the edge.
    void text_block(Rect area, std::string_view text, Alignment horizontal = Alignment::left,
                    VerticalAlignment vertical = VerticalAlignment::top, Justify justify = Justify::no,
                    char32_t fill = 0);

private:
    friend class Cdibdc;

    Cdibdc* owner_ = nullptr;
    canvas::Font made_;
    bool is_made_ = false;
};

} // namespace drawing
