#pragma once

#include "canvas/bitmap.hpp"

#include <optional>

namespace canvas {

struct DecodedImage {
    Bitmap bitmap;
    int bits_per_pixel = 0;
};

// Cameras store a picture as the sensor lay, with a note of how to turn it. Inside a document, where the
// picture has its size already, nobody heeds it.
enum class CameraNote { heeded, ignored };

// The first picture of a raster or EPS file. Its first bytes say which format it has, or else the
// extension (without a dot). Nothing, with the reason in the last-error record, for any other format.
std::optional<DecodedImage> decode_image(std::string_view bytes, std::string_view extension = {},
                                         CameraNote note = CameraNote::heeded);

// The bytes of a "png", "jpg", "bmp", "gif", "tif", "pcx" or "tga" file; a PNG for other extensions.
std::optional<std::string> encode_image(const Bitmap& bitmap, std::string_view extension,
                                        int dots_per_inch = 0);
[[nodiscard]] int save_image(const Bitmap& bitmap, std::string_view path, int dots_per_inch = 0);

} // namespace canvas
