#pragma once

#include "canvas/types.hpp"

#include <memory>
#include <string>
#include <string_view>

namespace canvas {

// 0xAARRGGBB, the colours already multiplied by the opacity.
using Pixel = std::uint32_t;

constexpr Pixel transparent = 0;
constexpr Pixel pixel_of(Colour colour)
{
    return 0xFF000000u | red_of(colour) << 16 | green_of(colour) << 8 | blue_of(colour);
}
constexpr Colour colour_of(Pixel pixel)
{
    return rgb(pixel >> 16 & 0xFF, pixel >> 8 & 0xFF, pixel & 0xFF);
}

// Pixels in memory, top row first. A value that is cheap to copy: copies share their pixels until one
// of them is changed.
class Bitmap {
public:
    static constexpr int longest_side = 32767;
    static constexpr std::int64_t most_pixels = 100'000'000;

    Bitmap() = default;
    explicit Bitmap(Size size, Pixel fill = transparent); // empty when the size is none or too large

    bool empty() const { return data_ == nullptr; }
    int width() const { return size_.width; }
    int height() const { return size_.height; }
    Size size() const { return size_; }
    Rect bounds() const { return Rect::at({}, size_); }

    std::span<const Pixel> pixels() const;
    std::span<Pixel> pixels_to_change();
    Pixel pixel(int x, int y) const; // transparent outside
    Colour colour_at(int x, int y) const { return colour_of(pixel(x, y)); }
    Bitmap part(Rect area) const; // of that size; transparent where it lies outside

    // Where the pixels came from, forgotten when they change. A PDF holds the pictures of one identity
    // (a digest of their file) once, and takes the bytes of a JPEG as they are.
    struct Origin {
        std::string identity;
        std::string jpeg = {};
    };
    void set_origin(Origin origin);
    const Origin* origin() const { return origin_.get(); }

    bool operator==(const Bitmap& other) const;

private:
    Size size_;
    std::shared_ptr<Pixel[]> data_;
    std::shared_ptr<const Origin> origin_;
};

// The same, transparent where it had that colour.
Bitmap without_colour(Bitmap bitmap, Colour colour);

} // namespace canvas
