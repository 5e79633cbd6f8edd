#include "canvas/images/postscript.hpp"

#include "canvas/bitmap.hpp"
#include "canvas/matrix.hpp"
#include "core/files/little_endian.hpp"
#include "core/text/text_printf.hpp"
#include "platform/process.hpp"

#include <cstdio>

namespace canvas {

namespace {

// A file with a preview says where its program stands.
std::string_view program_of(std::string_view file)
{
    if (!file.starts_with("\xC5\xD0\xD3\xC6"))
        return file;
    core::LittleEndianReader header{file, 4};
    const std::size_t start = header.read<std::uint32_t>(), size = header.read<std::uint32_t>();
    return file.substr(std::min(start, file.size()), size);
}

// Ghostscript takes an early end for the proper one. Who marks the end of the prologue marks that too.
bool is_cut_short(std::string_view program)
{
    auto has = [&](std::string_view comment) { return program.rfind(comment) != program.npos; };
    return program.empty() || (has("%%EndProlog") && !has("%%Trailer") && !has("%%EOF"));
}

// In points. The first comment may say no more than "(atend)".
Rect bounding_box(std::string_view program)
{
    constexpr std::string_view comment = "%%BoundingBox:";
    constexpr Rect a4{0, 0, 595, 842};
    for (std::size_t at : {program.find(comment), program.rfind(comment)}) {
        if (at == program.npos)
            continue;
        const std::string numbers{program.substr(at + comment.size(), 100)};
        if (double x1, y1, x2, y2; std::sscanf(numbers.c_str(), "%lf %lf %lf %lf", &x1, &y1, &x2, &y2) == 4)
            return {rounded(x1), rounded(y1), rounded(x2), rounded(y2)};
    }
    return a4;
}

// Of one, three or five bytes.
std::size_t read_wpg_number(core::LittleEndianReader& fields)
{
    if (const std::size_t small = fields.read<std::uint8_t>(); small < 0xFF)
        return small;
    const std::size_t word = fields.read<std::uint16_t>();
    return word < 0x8000 ? word : (word & 0x7FFF) << 16 | fields.read<std::uint16_t>();
}

} // namespace

// The image library would start Ghostscript too, but with no limit on its time or on the file that it fills.
std::optional<std::string> render_postscript(std::string_view file, std::chrono::milliseconds patience)
{
    constexpr std::size_t room_for_header = 200;
    const std::string_view program = program_of(file);
    const Rect box = bounding_box(program);
    const std::size_t pixels = 1LL * box.width() * box.height();
    if (is_cut_short(program) || box.empty() || std::max(box.width(), box.height()) > Bitmap::longest_side ||
        pixels > Bitmap::most_pixels)
        return std::nullopt;
    // clang-format off
    const std::string command[] = {
        "timeout", "--signal=KILL", core::text_printf("%de-3", patience.count()),
        "gs", "-q", "-dSAFER", "-dBATCH", "-dNOPAUSE", "-sstdout=/dev/null",
        "-sDEVICE=pnmraw", "-sOutputFile=-", "-dTextAlphaBits=4", "-dGraphicsAlphaBits=4",
        "-r72", core::text_printf("-g%dx%d", box.width(), box.height()),
        // One page comes out, whether the program shows it or not.
        "-c", core::text_printf("<< /Install {%d neg %d neg translate} >> setpagedevice "
                                "/showpage {systemdict /showpage get exec quit} def", box.left, box.top),
        "-f", "-_", "-c", "systemdict /showpage get exec"};
    // clang-format on
    return platform::output_of(command, program, pixels * 3 + room_for_header);
}

bool wpg_holds_postscript(std::string_view file)
{
    constexpr std::size_t start_position = 4, version_position = 10;
    constexpr int postscript_1 = 0x11, postscript_2 = 0x1B, object_image = 0x12;
    const bool is_version_2 = core::little_endian_at<std::uint8_t>(file, version_position) == 2;
    core::LittleEndianReader records{file};
    records.take(core::little_endian_at<std::uint32_t>(file, start_position));
    while (!records.overran() && !records.rest().empty()) {
        records.take(is_version_2 ? 1 : 0); // the class
        const int kind = records.read<std::uint8_t>();
        if (is_version_2 ? kind == object_image : kind == postscript_1 || kind == postscript_2)
            return true;
        if (is_version_2)
            read_wpg_number(records); // the count of its extensions
        records.take(read_wpg_number(records));
    }
    return false;
}

} // namespace canvas
