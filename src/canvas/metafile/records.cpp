/*
 * Builds the bytes of enhanced metafiles and reads them back. EmfBuilder appends records, each
 * with its kind, its size, whole-number fields and a tail of bytes, and finish puts the header in
 * front once the sizes and counts are known. In the other direction for_each_record walks through
 * the bytes and hands the fields of a record to a visitor, with further functions to decode
 * headers, pens and fonts. Both directions rely on the same order of fields and on little-endian
 * numbers.
 */
#include "canvas/metafile/records.hpp"

#include "core/text/encoding.hpp"

namespace canvas {

using core::append_little_endian;
using core::little_endian_at;

namespace {

constexpr int default_character_set = 1;
constexpr std::size_t wide_font_size = 320; // readers expect the long form, whose rest may be zero

std::string bytes_of(std::u16string_view text)
{
    std::string bytes;
    for (char16_t unit : text)
        append_little_endian<std::uint16_t>(bytes, unit);
    return bytes;
}

// Fills up with zeros to a multiple of four: 5 bytes become 8, and 8 stay 8.
void pad(std::string& bytes)
{
    bytes.resize((bytes.size() + 3) / 4 * 4);
}

} // namespace

std::u16string wide_text_of(std::string_view bytes)
{
    std::u16string text;
    for (core::LittleEndianReader units{bytes}; units.rest().size() >= 2;)
        text += units.read<std::uint16_t>();
    return text;
}

bool for_each_record(std::string_view emf, const std::function<void(Emf, RecordFields&)>& visit)
{
    while (true) {
        auto kind = Emf{little_endian_at<std::uint32_t>(emf, 0)};
        std::size_t size = little_endian_at<std::uint32_t>(emf, 4);
        // A record holds at least its kind and size. Without the lower limit a size of 0 would
        // repeat the same record for ever; the upper one keeps a record within the bytes.
        if (size < 8 || size > emf.size())
            return false;
        if (kind == Emf::end)
            return true;
        RecordFields fields{emf.substr(0, size)};
        visit(kind, fields);
        emf.remove_prefix(size);
    }
}

std::optional<EmfHeader> read_emf_header(std::string_view emf)
{
    RecordFields fields{emf};
    // Braces evaluate from left to right, so the bounds are read before the frame; the same holds
    // for the sizes below. Short input is only noticed at the end, through overran.
    EmfHeader header{fields.rect(), fields.rect(), {}, {}};
    bool is_emf =
        Emf{little_endian_at<std::uint32_t>(emf, 0)} == Emf::header && fields.code() == emf::signature;
    fields.take(24); // version, sizes and counts, the description
    header.palette_entries = fields.number();
    header.device_pixels = {fields.number(), fields.number()};
    header.device_millimetres = {fields.number(), fields.number()};
    return is_emf && !fields.overran() ? std::optional{header} : std::nullopt;
}

bool is_emf_of_comments(std::string_view emf)
{
    // Both ends of a range belong to it, and the ranges depend on the numbering of Emf. Records
    // that only change state, such as save or intersect_clip, do not count as drawing.
    constexpr std::pair<Emf, Emf> drawing[] = {
        {Emf::poly_bezier, Emf::poly_polygon},
        {Emf::pixel, Emf::pixel},
        {Emf::angle_arc, Emf::pie},
        {Emf::line_to, Emf::poly_draw},
        {Emf::fill_path, Emf::stroke_path},
        {Emf::fill_region, Emf::paint_region},
        {Emf::bit_blt, Emf::stretch_dib},
        {Emf::ansi_text, Emf::poly_draw_16},
        {Emf::small_text, Emf::gradient},
    };
    bool has_comments = false, draws = false;
    for_each_record(emf, [&](Emf kind, RecordFields& fields) {
        // The data of a comment starts at byte 12, behind kind, size and the length of the data.
        has_comments = has_comments || (kind == Emf::comment && fields.bytes_at(12, 4) == "EMF+");
        draws = draws || std::ranges::any_of(drawing, [&](auto range) {
                    return kind >= range.first && kind <= range.second;
                });
    });
    return has_comments && !draws;
}

Pen read_pen_record(Emf kind, RecordFields& fields)
{
    const bool is_wide = kind == Emf::create_wide_pen;
    fields.take(is_wide ? 16 : 0); // a pattern's bitmap
    // The style 0x10201 splits into the line style 1, the ends 2 and the flag pen_has_width.
    const std::uint32_t code = fields.code(), style = code & 0xF, ends = code >> emf::pen_ends & 0xF;
    const int width = fields.number();
    // The number must be read for both kinds, so it stands before the test of is_wide; the other
    // way round, a plain pen's colour would come from the wrong field.
    const bool is_hollow = fields.number() == emf::hollow_brush && is_wide; // or a width without a meaning
    Pen pen{.width = !is_wide || code & emf::pen_has_width ? width : 0, .colour = fields.colour()};
    if (is_hollow)
        pen.style = PenStyle::none;
    else if (style <= static_cast<int>(PenStyle::none))
        pen.style = PenStyle{static_cast<int>(style)};
    if (ends <= static_cast<int>(PenEnds::flat))
        pen.ends = PenEnds{static_cast<int>(ends)};
    return pen;
}

Font read_font_record(RecordFields& fields)
{
    Font font{.face = {}, .height = fields.number(), .width = fields.number(), .escapement = fields.number()};
    fields.take(4); // orientation
    font.weight = fields.number();
    for (bool* flag : {&font.italic, &font.underline, &font.strike_out})
        *flag = fields.read<std::uint8_t>() != 0;
    fields.take(4); // character set, precisions, quality
    font.fixed_pitch = (fields.read<std::uint8_t>() & 3) == 1;
    // The field holds up to 32 units, and c_str ends the name at the first zero, so what follows
    // it is ignored.
    std::u16string face = wide_text_of(fields.rest().substr(0, 2 * emf::face_length));
    font.face = core::wide_to_utf8(face.c_str());
    return font;
}

void EmfBuilder::add(Emf kind, std::span<const int> fields, std::string_view tail)
{
    append_little_endian(records_, static_cast<std::uint32_t>(kind));
    // The size counts the padding too: 2 fields and a tail of 5 bytes give 8 + 8 + 8 = 24. As
    // records end on multiples of four, padding the whole string below pads just this tail.
    append_little_endian(records_,
                         static_cast<std::uint32_t>(8 + 4 * fields.size() + (tail.size() + 3) / 4 * 4));
    for (int field : fields)
        append_little_endian(records_, static_cast<std::uint32_t>(field));
    records_ += tail;
    pad(records_);
    ++count_;
}

void EmfBuilder::add_clip(std::span<const Rect> pieces, int mode)
{
    add(Emf::begin_path, {});
    // Between begin_path and end_path a polygon paints nothing but adds its outline to the path.
    for (const auto [left, top, right, bottom] : pieces)
        add(Emf::polygon, {left, top, right, bottom, 4, left, top, right, top, right, bottom, left, bottom});
    add(Emf::end_path, {});
    add(Emf::clip_to_path, {mode});
}

void EmfBuilder::add_pen(int object, const Pen& pen)
{
    const int style = static_cast<int>(pen.style), colour = static_cast<int>(pen.colour);
    const int ends = static_cast<int>(pen.ends) << emf::pen_ends;
    const bool is_solid = pen.style == PenStyle::solid || pen.style == PenStyle::none;
    if (pen.width <= 1 || (is_solid && pen.ends == PenEnds::round)) // all that the plain record can say
        return add(Emf::create_pen, {object, style, pen.width, 0, colour});
    const int wide_style = style | ends | static_cast<int>(emf::pen_has_width);
    // The four zeros say that there is no pattern bitmap; read_pen_record skips the same 16 bytes.
    add(Emf::create_wide_pen, {object, 0, 0, 0, 0, wide_style, pen.width, 0, colour, 0, 0});
}

void EmfBuilder::add_font(int object, const Font& font)
{
    // One unit fewer than the field holds, so that a zero ends the name.
    std::string face = bytes_of(core::utf8_to_wide(font.face).substr(0, emf::face_length - 1));
    // The seven numbers behind the object belong to the font as well, which leaves 320 - 28 = 292
    // bytes.
    face.resize(wide_font_size - 7 * 4);
    // Single bytes are packed into whole numbers, the lowest first: italic, underline, strike-out
    // and character set. The pitch is the highest byte of the last number.
    add(Emf::create_font,
        {object, font.height, font.width, font.escapement, font.escapement, font.weight,
         font.italic | font.underline << 8 | font.strike_out << 16 | default_character_set << 24,
         font.fixed_pitch << 24},
        face);
}

void EmfBuilder::add_text(Point at, int options, Rect box, std::u16string_view text,
                          std::span<const int> advances)
{
    std::string tail = bytes_of(text);
    pad(tail);
    // The advances follow the padded text: 5 units take 10 bytes, padded to 12, so they begin at
    // 76 + 12 = 88.
    const int advances_position = advances.empty() ? 0 : emf::text_size + static_cast<int>(tail.size());
    for (int advance : advances)
        append_little_endian(tail, static_cast<std::uint32_t>(advance));
    constexpr int compatible_mode = 1;
    const int scale = std::bit_cast<int>(1.0f);
    add(Emf::text,
        {0, 0, -1, -1, compatible_mode, scale, scale, at.x, at.y, static_cast<int>(text.size()),
         emf::text_size, options, box.left, box.top, box.right, box.bottom, advances_position},
        tail);
}

void EmfBuilder::add_dib(Rect to, Rect from, int operation, std::string_view info, std::string_view rows)
{
    std::string tail{info};
    pad(tail);
    // Counts the padding behind the info, while the size field below gives the info without it.
    const int rows_position = emf::stretch_dib_size + static_cast<int>(tail.size());
    add(Emf::stretch_dib,
        {to.left, to.top, to.right, to.bottom, to.left, to.top, from.left, from.top, from.width(),
         from.height(), emf::stretch_dib_size, static_cast<int>(info.size()), rows_position,
         static_cast<int>(rows.size()), 0, operation, to.width(), to.height()},
        tail.append(rows));
}

std::string EmfBuilder::finish(const EmfHeader& header, int objects, std::string_view description)
{
    constexpr int version = 0x10000;
    add(Emf::end, {0, 16, 20}); // no palette; its own size once more
    std::u16string wide = core::utf8_to_wide(description);
    std::string tail = bytes_of(wide);
    pad(tail);
    const auto& [bounds, frame, pixels, millimetres, palette_entries] = header;
    EmfBuilder file;
    // The header goes into a builder of its own because it states the size of the whole file. The
    // closing record is already counted, so count_ + 1 adds just the header. Object 0 is reserved,
    // so 6 objects are given as 7.
    file.add(Emf::header,
             {bounds.left,
              bounds.top,
              bounds.right,
              bounds.bottom,
              frame.left,
              frame.top,
              frame.right,
              frame.bottom,
              emf::signature,
              version,
              static_cast<int>(emf::header_size + tail.size() + records_.size()),
              count_ + 1,
              objects + 1,
              static_cast<int>(wide.size()),
              wide.empty() ? 0 : static_cast<int>(emf::header_size),
              palette_entries,
              pixels.width,
              pixels.height,
              millimetres.width,
              millimetres.height},
             tail);
    return file.records_ + records_;
}

} // namespace canvas
