#include "canvas/images/dib.hpp"
#include "canvas/images/image_file.hpp"
#include "canvas/metafile/metafile.hpp"
#include "core/error_record.hpp"
#include "richtext/layout/measures.hpp"

namespace richtext {

const Measures::Decoded& Measures::decoded(const Shared<Picture>& picture)
{
    auto [entry, is_new] = pictures_.try_emplace(picture);
    Decoded& result = entry->second;
    if (!is_new)
        return result;
    core::Cerror_mute shown_as_a_frame;
    if (picture->kind == Picture::Kind::emf)
        result.emf = picture->bytes;
    else if (picture->kind == Picture::Kind::wmf)
        result.emf = canvas::wmf_to_emf(picture->bytes).value_or("");
    else if (picture->kind == Picture::Kind::dib)
        result.bitmap = canvas::decode_packed_dib(picture->bytes);
    else if (auto image = canvas::decode_image(picture->bytes, {}, canvas::CameraNote::ignored))
        result.bitmap = image->bitmap;
    return result;
}

canvas::Size Measures::picture_size(const Shared<Picture>& picture, int column_width)
{
    double width = picture->size.width, height = picture->size.height;
    if (width <= 0 || height <= 0) {
        const canvas::Bitmap& bitmap = decoded(picture).bitmap;
        const double twips_per_pixel = twips_per_inch / canvas::screen_device.dots_per_inch;
        width = bitmap.empty() ? twips_per_inch : bitmap.width() * twips_per_pixel;
        height = bitmap.empty() ? twips_per_inch : bitmap.height() * twips_per_pixel;
    }
    const double scale = std::min({1.0, 1.0 * column_width / std::max(1, pixels(width)),
                                   1.0 * options_.highest_picture / std::max(1, pixels(height))});
    return {std::max(1, pixels(width * scale)), std::max(1, pixels(height * scale))};
}

void Measures::draw_picture(canvas::Canvas& canvas, const Shared<Picture>& picture, canvas::Rect area)
{
    const auto& [bitmap, emf] = decoded(picture);
    core::Cerror_mute shown_as_a_frame;
    if (!bitmap.empty())
        canvas.image(bitmap, bitmap.bounds(), area);
    else if (canvas::play_emf(emf, canvas, area) != 0)
        canvas.shape({.box = area}, {.colour = canvas::system_colour::button_shadow}, canvas::no_brush);
}

} // namespace richtext
