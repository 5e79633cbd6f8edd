#pragma once

#include "canvas/canvas.hpp"
#include "richtext/document.hpp"

#include <array>
#include <map>

namespace richtext {

enum class PageBreaks {
    ignored, // in a cell
    obeyed,  // on paper
    marked,  // in an editor
};

struct LayoutOptions {
    int width = 0;
    double dots_per_inch = 96;
    PageBreaks page_breaks = PageBreaks::ignored;
    bool wraps = true;
    int highest_picture = INT32_MAX; // higher ones are made smaller, as are those wider than their column
    int tab_width = twips_per_inch / 2;

    bool operator==(const LayoutOptions&) const = default;
};

// A font of the canvas, with what has been asked of it so far.
class MeasuredFont {
public:
    explicit MeasuredFont(canvas::Font font);

    const canvas::Font& font() const { return font_; }
    const canvas::FontMetrics& metrics() const { return metrics_; }

    // Adds the characters of a text and their advances.
    void measure(std::string_view text, std::u32string& characters, std::vector<int>& advances);

private:
    canvas::Font font_;
    canvas::FontMetrics metrics_;
    std::array<std::int16_t, 256> latin_advances_;
};

// Turns the formats and pictures of a document into those of a device, each once.
class Measures {
public:
    explicit Measures(const LayoutOptions& options)
        : options_(options)
    {
    }

    const LayoutOptions& options() const { return options_; }
    void set_options(const LayoutOptions& options);
    int pixels(double twips) const;
    MeasuredFont& font(const CharacterFormat& format);

    // pictures.cpp
    canvas::Size picture_size(const Shared<Picture>& picture, int column_width);
    void draw_picture(canvas::Canvas& canvas, const Shared<Picture>& picture, canvas::Rect area);

private:
    struct Decoded {
        canvas::Bitmap bitmap;
        std::string emf;
    };
    const Decoded& decoded(const Shared<Picture>& picture);

    LayoutOptions options_;
    std::map<std::tuple<int, bool, bool, std::string>, MeasuredFont, std::less<>> fonts_;
    std::map<std::shared_ptr<const Picture>, Decoded> pictures_;
};

} // namespace richtext
