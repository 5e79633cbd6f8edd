#pragma once

#include "canvas/metafile/records.hpp"

namespace canvas {

// The kinds of records in the older metafiles that need more than `plain_records` says.
enum class Wmf : std::uint16_t {
    end = 0,
    create_palette = 0xF7,
    map_mode = 0x103,
    select_clip_region = 0x12C,
    select_object = 0x12D,
    create_dib_brush = 0x142,
    delete_object = 0x1F0,
    create_pattern_brush = 0x1F9,
    window_origin = 0x20B,
    window_extent = 0x20C,
    text_colour = 0x209,
    background_colour = 0x201,
    create_pen = 0x2FA,
    create_font = 0x2FB,
    create_brush = 0x2FC,
    polygon = 0x324,
    polyline = 0x325,
    exclude_clip = 0x415,
    pixel = 0x41F,
    short_text = 0x521,
    poly_polygon = 0x538,
    pattern_blt = 0x61D,
    create_region = 0x6FF,
    dib_bit_blt = 0x940,
    text = 0xA32,
    dib_stretch_blt = 0xB41,
    stretch_dib = 0xF43,
};

// Records that are the same in both kinds of metafile, but for short numbers in the opposite order.
struct PlainRecord {
    std::uint16_t wmf;
    Emf emf;
    int numbers;
};
constexpr PlainRecord plain_records[] = {
    {0x1E, Emf::save, 0},
    {0x127, Emf::restore, 1},
    {0x102, Emf::background_mode, 1},
    {0x104, Emf::mix_mode, 1},
    {0x106, Emf::fill_mode, 1},
    {0x12E, Emf::text_alignment, 1},
    {0x20B, Emf::window_origin, 2},
    {0x20C, Emf::window_extent, 2},
    {0x213, Emf::line_to, 2},
    {0x214, Emf::move_to, 2},
    {0x220, Emf::move_clip, 2},
    {0x415, Emf::exclude_clip, 4},
    {0x416, Emf::intersect_clip, 4},
    {0x418, Emf::ellipse, 4},
    {0x41B, Emf::rectangle, 4},
    {0x61C, Emf::round_rectangle, 6},
    {0x817, Emf::arc, 8},
    {0x81A, Emf::pie, 8},
    {0x830, Emf::chord, 8},
};

// The boxes of these end behind their last pixel in the older files, and on it in the enhanced ones.
constexpr bool has_box(Emf kind)
{
    return kind >= Emf::ellipse && kind <= Emf::pie;
}

namespace wmf {
constexpr std::string_view file_signature = "\xD7\xCD\xC6\x9A";
constexpr std::size_t file_header_size = 22;
constexpr std::size_t header_size = 18;
} // namespace wmf

} // namespace canvas
