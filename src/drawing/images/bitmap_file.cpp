/*
 * Turns the bytes of a BMP file into a bitmap and draws parts of it; load hands what it has read
 * to parse.
 */
#include "drawing/images/bitmap_file.hpp"

#include "canvas/images/dib.hpp"
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/text/encoding.hpp"
#include "core/translation/translation.hpp"
#include "drawing/geometry.hpp"

namespace drawing {

using namespace core;

int Cmapdib::load(std::string_view path)
{
    clear();
    std::string bytes;
    return file_read(path, bytes) != 0 ? -1 : parse(bytes);
}

int Cmapdib::parse(std::string_view bytes)
{
    // Needed here too, as parse can be called without load and a failure must leave no earlier
    // picture.
    clear();
    if (bytes.empty())
        return 0;
    if (!bytes.starts_with("BM"))
        return error_printf("%s (%s)", translate("No es un DIB"), ansi_to_utf8(bytes.substr(0, 2)));
    bytes.remove_prefix(std::min(bytes.size(), canvas::bmp_file_header_size));
    const std::optional<canvas::DibHeader> header = canvas::read_dib_header(bytes);
    if (header && header->header_size <= canvas::plain_dib_header_size)
        bitmap_ = canvas::decode_packed_dib(bytes);
    if (bitmap_.empty())
        return error_text(translate("No es un DIB conocido"));
    // A bitmap that is not empty proves that there is a header, since only the branch that tested
    // it fills the bitmap.
    colour_count_ = header->colour_count;
    image_size_ = header->image_size();
    return 0;
}

void Cmapdib::from_bitmap(Bitmap bitmap)
{
    bitmap_ = std::move(bitmap);
    colour_count_ = 0;
    image_size_ = bitmap_.pixels().size_bytes();
}

void Cmapdib::draw(Cdibdc& context, Rect source, Rect destination) const
{
    // A source 20 wide over a picture 10 wide, drawn into 40, fills only the first 20.
    if (const Rect inside = source.intersected(bitmap_.bounds()); context.canvas() && !inside.empty())
        context.canvas()->image(bitmap_, inside, map_rect_between(source, destination, inside));
}

} // namespace drawing
