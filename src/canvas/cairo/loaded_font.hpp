#pragma once

#include "canvas/cairo/cairo_canvas.hpp"

#include <pango/pangocairo.h>

#include <array>
#include <unordered_map>

namespace canvas {

template <typename Object>
using Shared = std::unique_ptr<Object, Release<g_object_unref>>;

struct Glyph {
    cairo_scaled_font_t* face = nullptr; // none for a character that shows nothing
    unsigned long index = 0;
    std::size_t character = 0; // the one from whose place it is drawn
    Vertex offset = {};
};

struct ShapedText {
    std::vector<int> advances; // one for each character
    std::vector<Glyph> glyphs;
};

// The part of a line that a clip shows.
struct PlacedText {
    double from = 0;
    double to = 0;
    std::vector<GlyphRun> runs = {};
};

// A font as one thread has loaded it. Pango finds the glyphs, in other faces when this one lacks them.
// Letters that look the same beside any other are shaped once and remembered.
class LoadedFont {
public:
    LoadedFont(PangoContext* context, const Font& font);

    const FontMetrics& metrics() const { return metrics_; }
    int width(std::string_view text);
    ShapedText shape(std::string_view text);

    // The origin of the placement is the top left corner of the text.
    PlacedText place(const ShapedText& text, const cairo_matrix_t& placement, Rect clip) const;
    void draw_lines(cairo_t* cairo, const cairo_matrix_t& placement, double from, double to) const;

private:
    struct Letter {
        Glyph glyph;
        int advance = -1;
    };

    cairo_font_extents_t load(double size);
    const Letter& letter(char32_t character);
    ShapedText shape_run(const std::string& text);
    cairo_scaled_font_t* face_of(PangoFont* font);

    Font font_;
    FontMetrics metrics_;
    double size_ = 0;
    double stretch_ = 1;
    Shared<PangoLayout> layout_;
    std::vector<Shared<PangoFont>> faces_;
    std::array<Letter, 256> latin_letters_;
    std::unordered_map<char32_t, Letter> other_letters_;
};

// It lives until the thread asks for the next one.
LoadedFont& loaded_font(const Font& font);

} // namespace canvas
