/*
 * Plays the frames of an AVI file as bitmaps. `read` walks the chunks once, keeps the format of
 * the first video stream and the bytes of its frames, and shows the first; `advance` moves on by
 * one and goes round. Plain frames are decoded as they are, while runs are painted over `rows_`,
 * which carries the picture from frame to frame, so that none of them may be skipped.
 */
#include "canvas/images/clip.hpp"

#include "canvas/images/dib.hpp"
#include "core/files/little_endian.hpp"

namespace canvas {

using core::LittleEndianReader;

namespace {

// Behind the header size, width and height of four bytes each, and the planes and depth of two.
constexpr std::size_t compression_position = 16;
constexpr std::uint32_t plain = 0, runs_of_bytes = 1;
constexpr std::size_t most_bytes_of_a_frame = 16 << 20;
constexpr int shortest_frame = 10;

enum Escape { end_of_row, end_of_frame, jump }; // behind a count of 0; a larger number counts plain pixels

// The bytes 3, 7 write three pixels of 7; 0, 5 is followed by five plain pixels and a byte of
// padding. Pixels beyond the width are dropped, and a jump below the last row ends the loop.
void apply_runs(std::string_view runs, const DibHeader& header, std::string& rows)
{
    LittleEndianReader reader{runs};
    const std::size_t width = header.width, height = std::abs(header.height);
    std::size_t x = 0, y = 0;
    auto put = [&](std::string_view pixels) {
        if (x < width)
            pixels.copy(rows.data() + y * header.row_size() + x, width - x);
        x += pixels.size();
    };
    while (y < height && !reader.rest().empty()) {
        const auto count = reader.read<std::uint8_t>(), value = reader.read<std::uint8_t>();
        if (count > 0) {
            put(std::string(count, static_cast<char>(value)));
        } else if (value == end_of_row) {
            x = 0;
            ++y;
        } else if (value == end_of_frame) {
            return;
        } else if (value == jump) {
            x += reader.read<std::uint8_t>();
            y += reader.read<std::uint8_t>();
        } else {
            put(reader.take(value));
            reader.take(value % 2);
        }
    }
}

} // namespace

std::optional<Clip> Clip::read(std::string_view bytes)
{
    LittleEndianReader file{bytes};
    if (!file.take(8).starts_with("RIFF") || file.take(4) != "AVI ")
        return std::nullopt;
    Clip clip;
    clip.read_chunks(file.rest());
    const std::optional<DibHeader> header = read_dib_header(clip.format_);
    // With at least one frame, the modulo in `advance` and the index in `show_frame` are valid.
    if (!header || header->image_size() > most_bytes_of_a_frame || clip.frames_.empty())
        return std::nullopt;
    clip.has_runs_ = header->compression == runs_of_bytes && header->bits_per_pixel == 8;
    // decode_dib gets the rows after apply_runs has unpacked them, so their format must say plain.
    if (clip.has_runs_)
        core::set_little_endian(clip.format_, compression_position, plain);
    clip.show_frame();
    return clip.picture_.empty() ? std::nullopt : std::optional{std::move(clip)};
}

// A list holds chunks behind its own name, so all of them can be read as one run.
void Clip::read_chunks(std::string_view bytes)
{
    int streams = 0;
    bool is_video = false;
    std::string frame_prefix = "none"; // the number of the first video stream, and "d"
    for (LittleEndianReader reader{bytes}; !reader.rest().empty();) {
        const std::string_view name = reader.take(4);
        const auto size = reader.read<std::uint32_t>();
        const std::string_view content = reader.take(name == "LIST" ? 4 : size);
        // A chunk cut off by the end of the file is left out; the frames before it stay.
        if (reader.overran())
            break;
        reader.take(content.size() % 2);
        if (name == "avih") {
            frame_milliseconds_ = static_cast<int>(core::little_endian_at<std::uint32_t>(content, 0) / 1000);
        } else if (name == "strh") {
            is_video = content.starts_with("vids");
            ++streams;
        } else if (name == "strf" && is_video && format_.empty()) {
            format_ = content;
            // A second stream gives 101, then "01" and "01d", which fits both "01db" and "01dc".
            frame_prefix = std::to_string(100 + streams - 1).substr(1) + "d";
        } else if (name.starts_with(frame_prefix)) {
            frames_.emplace_back(content);
        }
    }
    frame_milliseconds_ = std::max(frame_milliseconds_, shortest_frame);
}

void Clip::advance()
{
    current_ = (current_ + 1) % frames_.size();
    show_frame();
}

// An empty frame repeats the one before.
void Clip::show_frame()
{
    if (has_runs_) {
        const DibHeader header = *read_dib_header(format_);
        // The first frame starts from cleared rows, also when the clip comes round.
        if (current_ == 0)
            rows_.assign(header.image_size(), '\0');
        apply_runs(frames_[current_], header, rows_);
    }
    if (Bitmap next = decode_dib(format_, has_runs_ ? rows_ : frames_[current_]); !next.empty())
        picture_ = std::move(next);
}

} // namespace canvas
