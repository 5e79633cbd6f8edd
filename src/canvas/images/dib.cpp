/*
 * Converts between bitmaps and DIBs. Decoding reads the header, then goes one of two ways:
 * RowReader unpacks plain and masked rows pixel by pixel, while run lengths, JPEG and PNG go to
 * the general image decoder, the run lengths wrapped as a ".bmp" file. Encoding takes 32 bits with
 * opacity, else 1, 4, 8 or 24 by the number of colours. Rows are padded to four bytes and stored
 * from the bottom up unless the height is negative.
 */
#include "canvas/images/dib.hpp"

#include "canvas/images/image_file.hpp"
#include "core/error_record.hpp"
#include "core/files/little_endian.hpp"
#include "core/text/text.hpp"

#include <array>
#include <bit>

namespace canvas {

using core::append_little_endian;
using core::little_endian_at;

namespace {

constexpr std::size_t core_header_size = 12; // of the oldest files: short numbers, colours of three bytes
enum Compression : std::uint32_t { plain, run_length_8, run_length_4, bit_fields, jpeg, png };

// No packing makes more pixels of a byte, but a hostile one would claim to.
constexpr std::size_t most_pixels_per_byte = 2000;

// A header of 40 bytes with masks puts the colours at 52. A longer one has the masks inside it,
// also at 40, so nothing is added.
std::size_t colours_position(const DibHeader& header)
{
    bool masks_follow = header.compression == bit_fields && header.header_size == plain_dib_header_size;
    return header.header_size + (masks_follow ? 12 : 0);
}

std::size_t colour_size(const DibHeader& header)
{
    return header.header_size == core_header_size ? 3 : 4;
}

class RowReader {
public:
    RowReader(const DibHeader& header, std::string_view info, DibOpacity opacity)
        : bits_(header.bits_per_pixel)
        , has_opacity_(opacity == DibOpacity::premultiplied && bits_ == 32)
    {
        if (bits_ == 16)
            masks_ = {0x7C00, 0x3E0, 0x1F};
        if (header.compression == bit_fields)
            for (std::size_t i = 0; i < masks_.size(); ++i)
                masks_[i] = little_endian_at<std::uint32_t>(info, plain_dib_header_size + 4 * i);
        // Pixels whose number is beyond the table show as black. The count comes from the file and
        // may exceed the 256 places.
        colours_.fill(pixel_of(black));
        core::LittleEndianReader table{info, colours_position(header)};
        for (std::size_t i = 0; i < std::min(header.colour_count, colours_.size()); ++i)
            if (std::string_view entry = table.take(colour_size(header)); !entry.empty())
                colours_[i] = pixel_of(rgb(entry[2], entry[1], entry[0]));
    }

    Pixel pixel(const unsigned char* row, std::size_t x) const
    {
        const unsigned char* bytes = row + x * bits_ / 8;
        // The leftmost pixel is in the high bits: with 4 bits, x = 4 is in byte 2 with a shift of
        // 4, and x = 5 in the same byte with a shift of 0.
        if (bits_ <= 8)
            return colours_[*bytes >> (8 - bits_ - x * bits_ % 8) & ((1 << bits_) - 1)];
        std::uint32_t value = 0;
        for (int i = 0; i < bits_ / 8; ++i)
            value |= std::uint32_t{bytes[i]} << 8 * i;
        // The bytes come as blue, green, red, so 24 bits make a pixel once the opacity of black is
        // added.
        if (has_opacity_ || bits_ == 24)
            return has_opacity_ ? value : value | pixel_of(black);
        return pixel_of(rgb(channel(value, masks_[0]), channel(value, masks_[1]), channel(value, masks_[2])));
    }

private:
    static int channel(std::uint32_t value, std::uint32_t mask)
    {
        // Scales to 0..255 without a shift: 0x4000 under the mask 0x7C00 is 16 of 31, which gives
        // 131. A mask of 32 bits times 255 needs the 64 bits.
        return mask == 0 ? 0 : static_cast<int>(std::uint64_t{value & mask} * 255 / mask);
    }

    int bits_;
    bool has_opacity_;
    std::array<std::uint32_t, 3> masks_{0xFF0000, 0xFF00, 0xFF};
    std::array<Pixel, 256> colours_;
};

std::string bmp_file_of(std::string_view info, std::string_view rows)
{
    std::string file = "BM";
    const std::size_t rows_position = bmp_file_header_size + info.size();
    // The size of the file, a zero and the place of the rows: with 40 + 1024 bytes of info that is
    // 1078.
    for (std::size_t field : {rows_position + rows.size(), std::size_t{0}, rows_position})
        append_little_endian(file, static_cast<std::uint32_t>(field));
    return file.append(info).append(rows);
}

Bitmap decode_packed_rows(const DibHeader& header, std::string_view info, std::string_view rows)
{
    // Rows of 100 bytes may claim up to 200,000 pixels.
    if (static_cast<std::size_t>(header.width) * std::abs(header.height) > rows.size() * most_pixels_per_byte)
        return {};
    bool is_file = header.compression == jpeg || header.compression == png;
    // Keeps the decoder from taking the rows for another format than the header names.
    if (is_file && !rows.starts_with(header.compression == jpeg ? "\xFF\xD8\xFF" : "\x89PNG"))
        return {};
    core::Cerror_mute unreadable_is_empty;
    std::optional<DecodedImage> image = decode_image(is_file ? std::string{rows} : bmp_file_of(info, rows));
    return image ? image->bitmap : Bitmap{};
}

Pixel on_white(Pixel pixel)
{
    // Colours are premultiplied, so white adds what the opacity leaves: 0x80000000 gets 127 in
    // each channel. A channel is at most the opacity, so no sum carries into the next.
    return (pixel + (255 - (pixel >> 24)) * 0x010101) & white;
}

// In their order; none when a table cannot hold them all.
std::vector<Pixel> few_colours(const Bitmap& bitmap)
{
    // The result is sorted and without duplicates, because encode_dib finds a colour's number by
    // binary search. The 257th colour makes it give up.
    constexpr std::size_t most_colours = 256;
    std::vector<Pixel> colours;
    for (Pixel pixel : bitmap.pixels()) {
        const Pixel colour = on_white(pixel);
        const auto place = std::ranges::lower_bound(colours, colour);
        if (place != colours.end() && *place == colour)
            continue;
        if (colours.size() == most_colours)
            return {};
        colours.insert(place, colour);
    }
    return colours;
}

} // namespace

std::size_t DibHeader::info_size() const
{
    return colours_position(*this) + colour_count * colour_size(*this);
}

std::optional<DibHeader> read_dib_header(std::string_view info)
{
    core::LittleEndianReader fields{info};
    DibHeader header{fields.read<std::uint32_t>()};
    const bool is_core = header.header_size == core_header_size;
    header.width = is_core ? fields.read<std::uint16_t>() : fields.read<std::int32_t>();
    header.height = is_core ? fields.read<std::uint16_t>() : fields.read<std::int32_t>();
    fields.take(2); // planes
    header.bits_per_pixel = fields.read<std::uint16_t>();
    if (!is_core) {
        header.compression = fields.read<std::uint32_t>();
        fields.take(12); // the size of the rows, the resolution
        header.colour_count = fields.read<std::uint32_t>();
    }
    // A count of 0 means the full table, 256 for 8 bits. The range is tested before the shift, as
    // the depth is still unchecked.
    if (header.colour_count == 0 && header.bits_per_pixel >= 1 && header.bits_per_pixel <= 8)
        header.colour_count = std::size_t{1} << header.bits_per_pixel;
    // The height is widened first, because the absolute value of the smallest int does not fit an
    // int.
    if (fields.overran() || (!is_core && header.header_size < plain_dib_header_size) || header.width < 0 ||
        header.width > Bitmap::longest_side || std::abs(1LL * header.height) > Bitmap::longest_side)
        return std::nullopt;
    return header;
}

Bitmap decode_dib(std::string_view info, std::string_view rows, DibOpacity opacity)
{
    std::optional<DibHeader> header = read_dib_header(info);
    if (!header || header->compression > png)
        return {};
    if (header->compression != plain && header->compression != bit_fields)
        return decode_packed_rows(*header, info, rows);
    // RowReader tests no bounds, so the rows have to be complete before it starts.
    if (!core::is_one_of(header->bits_per_pixel, 1, 2, 4, 8, 16, 24, 32) ||
        rows.size() < header->image_size())
        return {};

    Bitmap bitmap{{header->width, std::abs(header->height)}};
    const RowReader reader{*header, info, opacity};
    Pixel* pixel = bitmap.pixels_to_change().data();
    // With a height of 3 the top row is read from place 2, with -3 from place 0.
    for (int y = 0; y < bitmap.height(); ++y) {
        const char* row =
            rows.data() + header->row_size() * (header->height < 0 ? y : header->height - 1 - y);
        for (int x = 0; x < bitmap.width(); ++x)
            *pixel++ = reader.pixel(reinterpret_cast<const unsigned char*>(row), x);
    }
    return bitmap;
}

Bitmap decode_packed_dib(std::string_view bytes)
{
    std::optional<DibHeader> header = read_dib_header(bytes);
    // The masks and colours have to be there in full, since substr throws beyond the end.
    if (!header || header->info_size() > bytes.size())
        return {};
    return decode_dib(bytes.substr(0, header->info_size()), bytes.substr(header->info_size()));
}

std::string encode_dib(const Bitmap& bitmap, DibOpacity opacity)
{
    const bool has_opacity = opacity == DibOpacity::premultiplied;
    const std::vector<Pixel> colours = has_opacity ? std::vector<Pixel>{} : few_colours(bitmap);
    const int bits = has_opacity            ? 32
                     : colours.empty()      ? 24
                     : colours.size() <= 2  ? 1
                     : colours.size() <= 16 ? 4
                                            : 8;
    const DibHeader header{plain_dib_header_size, bitmap.width(), bitmap.height(), bits, plain,
                           colours.size()};
    std::string bytes;
    // Planes and depth share one field: 24 bits give 0x180001.
    for (std::size_t field : {header.header_size, std::size_t(header.width), std::size_t(header.height),
                              std::size_t(1 | bits << 16), std::size_t{plain}, header.image_size(),
                              std::size_t{0}, std::size_t{0}, colours.size(), std::size_t{0}})
        append_little_endian(bytes, static_cast<std::uint32_t>(field));
    for (Pixel colour : colours)
        append_little_endian(bytes, colour);
    // The added bytes are zero, which the padding keeps and the |= below relies on.
    bytes.resize(header.info_size() + header.image_size());

    const Pixel* pixel = bitmap.pixels().data();
    // Pixels come from the top row down, so the first row goes to the last place.
    for (int y = bitmap.height() - 1; y >= 0; --y) {
        char* row = bytes.data() + header.info_size() + y * header.row_size();
        for (int x = 0; x < bitmap.width(); ++x, ++pixel) {
            Pixel value = has_opacity ? *pixel : on_white(*pixel);
            if (bits <= 8) {
                // The search meets the colour itself, as the table was made through on_white too.
                // With 1 bit, x = 10 lands in bit 5 of byte 1.
                const auto number = std::ranges::lower_bound(colours, value) - colours.begin();
                row[x * bits / 8] |= static_cast<char>(number << (8 - bits - x * bits % 8));
                continue;
            }
            for (int i = 0; i < bits / 8; ++i)
                *row++ = static_cast<char>(value >> 8 * i);
        }
    }
    return bytes;
}

} // namespace canvas
