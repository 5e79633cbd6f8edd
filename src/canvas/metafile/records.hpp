#pragma once

#include "canvas/metafile/metafile.hpp"
#include "core/files/little_endian.hpp"

#include <bit>
#include <functional>

namespace canvas {

// The kinds of records in an enhanced metafile.
// clang-format off
enum class Emf : std::uint32_t {
    header = 1, poly_bezier, polygon, polyline, poly_bezier_to, polyline_to, poly_polyline, poly_polygon,
    window_extent, window_origin, viewport_extent, viewport_origin,
    end = 14, pixel,
    map_mode = 17, background_mode, fill_mode, mix_mode,
    text_alignment = 22,
    text_colour = 24, background_colour,
    move_clip, move_to, fix_clip, exclude_clip, intersect_clip,
    save = 33, restore, world_transform, modify_world_transform, select_object, create_pen, create_brush,
    delete_object, angle_arc, ellipse, rectangle, round_rectangle, arc, chord, pie,
    line_to = 54, arc_to, poly_draw, arc_direction,
    begin_path = 59, end_path, close_figure, fill_path, stroke_and_fill_path, stroke_path,
    clip_to_path = 67, abort_path, comment = 70,
    fill_region, paint_region = 74, select_clip_region, bit_blt, stretch_blt,
    dib_to_device = 80, stretch_dib, create_font, ansi_text, text,
    poly_bezier_16, polygon_16, polyline_16, poly_bezier_to_16, polyline_to_16, poly_polyline_16, poly_polygon_16,
    poly_draw_16, create_mono_brush, create_pattern_brush, create_wide_pen,
    small_text = 108,
    alpha_blend = 114,
    transparent_blt = 116,
    gradient = 118,
};
// clang-format on

// Values of their fields.
namespace emf {
constexpr std::uint32_t signature = 0x464D4520;
constexpr std::size_t header_size = 88;
constexpr int stock_object = INT32_MIN; // and its number
constexpr int anisotropic = 8;
constexpr int isotropic = 7;
constexpr int transparent_background = 1;
constexpr int alternate_fill = 1;
constexpr int winding_fill = 2;
constexpr int mix_invert = 6;
constexpr int mix_xor = 7;
constexpr int mix_copy = 13;
constexpr int hollow_brush = 1;
constexpr std::uint32_t pen_has_width = 0x10000;
constexpr int pen_ends = 8; // the first bit of their number in a style
constexpr int narrow_clip = 1;
constexpr int replace_clip = 5;
constexpr int align_baseline = 24;
constexpr int text_opaque = 0x2;
constexpr int text_clipped = 0x4;
constexpr int text_without_box = 0x100;
constexpr int text_of_bytes = 0x200;
constexpr int copy_source = 0xCC0020;
constexpr int copy_pattern = 0xF00021;
constexpr int source_with_opacity = 0x01FF0000; // of a blend
constexpr std::size_t face_length = 32;

// Where the fixed fields end and the bytes that they point to may begin.
constexpr int text_size = 76;
constexpr int stretch_dib_size = 80;
constexpr int blend_size = 108;
} // namespace emf

// The fields of one record, read in their order. Positions count from the record's first byte.
class RecordFields : public core::LittleEndianReader {
public:
    explicit RecordFields(std::string_view record)
        : LittleEndianReader(record, 8)
        , record_(record)
    {
    }

    int number() { return std::max(read<std::int32_t>(), -INT32_MAX); }
    std::uint32_t code() { return read<std::uint32_t>(); }
    Colour colour() { return code() & white; }
    double real() { return std::bit_cast<float>(code()); }
    Point point() { return {number(), number()}; }
    Point short_point() { return {read<std::int16_t>(), read<std::int16_t>()}; }
    Rect rect() { return {number(), number(), number(), number()}; }
    std::string_view bytes_at(std::size_t position, std::size_t count) const
    {
        return LittleEndianReader{record_, position}.take(count);
    }
    std::string_view pointed_bytes() // a position and a size
    {
        std::uint32_t position = code();
        return bytes_at(position, code());
    }

private:
    std::string_view record_;
};

std::u16string wide_text_of(std::string_view bytes);

// Visits the records up to the last one; false when the bytes end or make no sense before that.
bool for_each_record(std::string_view emf, const std::function<void(Emf, RecordFields&)>& visit);

// Puts an enhanced metafile together.
class EmfBuilder {
public:
    void add(Emf kind, std::span<const int> fields, std::string_view tail = {});
    void add(Emf kind, std::initializer_list<int> fields, std::string_view tail = {})
    {
        add(kind, std::span{fields}, tail);
    }

    // Rectangles that do not overlap, as a path: other programs misread regions.
    void add_clip(std::span<const Rect> pieces, int mode);
    void add_pen(int object, const Pen& pen);
    void add_font(int object, const Font& font);
    void add_text(Point at, int options, Rect box, std::u16string_view text, std::span<const int> advances);
    void add_dib(Rect to, Rect from, int operation, std::string_view info, std::string_view rows);

    std::string finish(const EmfHeader& header, int objects, std::string_view description = {});

private:
    std::string records_;
    int count_ = 0;
};

// Behind the number of the object.
Pen read_pen_record(Emf kind, RecordFields& fields);
Font read_font_record(RecordFields& fields);

} // namespace canvas
