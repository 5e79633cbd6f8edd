#pragma once

#include "canvas/bitmap.hpp"

#include <optional>

namespace canvas {

// A bitmap as ".bmp" files, metafiles and RTF hold it: a header with its table of colours, and the rows.

struct DibHeader {
    std::size_t header_size = 0;
    int width = 0;
    int height = 0; // negative when the top row comes first
    int bits_per_pixel = 0;
    std::uint32_t compression = 0;
    std::size_t colour_count = 0;

    std::size_t info_size() const; // with masks and colours: where the rows begin when they follow at once
    std::size_t row_size() const { return (static_cast<std::size_t>(width) * bits_per_pixel + 31) / 32 * 4; }
    std::size_t image_size() const { return row_size() * std::abs(height); }
};
std::optional<DibHeader> read_dib_header(std::string_view info);

enum class DibOpacity { none, premultiplied }; // what the fourth byte of a pixel means

// Empty when the bytes are not all there or make no sense.
Bitmap decode_dib(std::string_view info, std::string_view rows, DibOpacity opacity = DibOpacity::none);
Bitmap decode_packed_dib(std::string_view bytes);

constexpr std::size_t plain_dib_header_size = 40;
constexpr std::size_t bmp_file_header_size = 14;

// A plain header, the table of colours when they are few, and the rows: 32 bits a pixel with opacity, else on
// a white ground and as small as the colours allow.
std::string encode_dib(const Bitmap& bitmap, DibOpacity opacity = DibOpacity::none);

} // namespace canvas
