/*
 * Turns an older 16-bit metafile, held in memory, into an enhanced one. `wmf_to_emf` first works
 * out the picture's window and its size in pixels and writes them as the opening records, then
 * walks the source and hands each record to a `Converter`, which appends its counterpart to an
 * `EmfBuilder`. Fields are read through `Words`, whose position moves with the reads, so the order
 * of the reads is the layout of the record. Created objects carry no number in the source: the
 * converter numbers them in step with the file and keeps regions aside until one is selected.
 */
#include "canvas/images/dib.hpp"
#include "canvas/matrix.hpp"
#include "canvas/metafile/wmf_records.hpp"
#include "core/error_record.hpp"
#include "core/text/encoding.hpp"
#include "core/translation/translation.hpp"

#include <map>
#include <set>

namespace canvas {

using core::little_endian_at;

namespace {

class Words : public core::LittleEndianReader {
public:
    using LittleEndianReader::LittleEndianReader;

    int number() { return read<std::int16_t>(); }
    int count() { return read<std::uint16_t>(); }
    int code() { return read<std::int32_t>(); }
    // These records store y before x, so y has to be read first and kept.
    Point point_backwards()
    {
        int y = number();
        return {number(), y};
    }
    // The words come as height, width, top, left. The size is read in a statement of its own
    // because the order in which call arguments are evaluated is unspecified.
    Rect area_backwards()
    {
        auto [width, height] = point_backwards();
        return Rect::at(point_backwards(), {width, height});
    }
};

std::string_view without_file_header(std::string_view wmf)
{
    return wmf.starts_with(wmf::file_signature) ? Words{wmf, wmf::file_header_size}.rest() : wmf;
}

// Up to the last record, or to one that is cut: then false.
bool for_each_wmf_record(std::string_view wmf, const std::function<void(Wmf, Words&)>& visit)
{
    for (Words file{without_file_header(wmf), wmf::header_size}; !file.rest().empty();) {
        // The size counts 16-bit words and includes the six bytes of the size and kind themselves.
        const std::size_t size = std::size_t{file.read<std::uint32_t>()} * 2;
        const auto kind = Wmf{file.read<std::uint16_t>()};
        // Without the second test a header that is cut short could pass for the end record.
        if (kind == Wmf::end && !file.overran())
            return true;
        // For a size below three words the subtraction wraps to a huge unsigned count, more than
        // the file can hold, so such a record counts as cut too.
        Words fields{file.take(size - 6)};
        if (file.overran())
            return false;
        visit(kind, fields);
    }
    return true; // some writers forget the last one
}

struct Picture {
    Rect window{0, 0, 1000, 1000};
    Size pixels; // on a screen
};

// With a file header the window and its scale come from there. Otherwise the first origin and the
// first extent among the records decide, at one pixel per unit, and without an extent the 1000 by
// 1000 default stays. A cut file is no matter here: what was found before the cut is used.
Picture picture_of(std::string_view wmf)
{
    Picture picture;
    double pixels_per_unit = 1;
    if (wmf.starts_with(wmf::file_signature)) {
        Words header{wmf, 6};
        picture.window = {header.number(), header.number(), header.number(), header.number()};
        // Fewer than 24 units per inch, zero included, count as 24, which also rules out a
        // division by zero.
        pixels_per_unit = screen_device.dots_per_inch / std::max(header.count(), 24);
    } else {
        std::optional<Point> origin, extent;
        for_each_wmf_record(wmf, [&](Wmf kind, Words& fields) {
            if (kind == Wmf::window_origin && !origin)
                origin = fields.point_backwards();
            if (kind == Wmf::window_extent && !extent)
                extent = fields.point_backwards();
        });
        if (extent)
            picture.window = Rect::at(origin.value_or(Point{}), {extent->x, extent->y});
    }
    // Extents may be negative where an axis is flipped. The size in pixels takes their absolute
    // value and is at least 1.
    auto pixels = [&](int units) { return std::max(1, rounded(std::abs(units) * pixels_per_unit)); };
    picture.pixels = {pixels(picture.window.width()), pixels(picture.window.height())};
    return picture;
}

// Rows of pieces, each with the count of its ends before and behind it.
std::vector<Rect> read_wmf_region(Words& fields)
{
    fields.take(22); // sizes and bounds
    std::vector<Rect> pieces;
    // A row of 4, 10, 20, 0, 5, 8, 12, 4 has four ends, so two pieces: {0, 10, 5, 20} and {8, 10,
    // 12, 20}. The `take(2)` passes over the closing count, and the overrun tests stop a large
    // count in a short record.
    for (; !fields.rest().empty() && !fields.overran(); fields.take(2)) {
        const int count = fields.count() / 2, top = fields.number(), bottom = fields.number();
        for (int i = 0; i < count && !fields.overran(); ++i)
            pieces.push_back({fields.number(), top, fields.number(), bottom});
    }
    return pieces;
}

// Holds what carries over from one record to the next. Records must arrive in file order, since
// the number of an object depends on those created and deleted before it.
class Converter {
public:
    EmfBuilder file;
    // The highest object number handed out so far. It does not fall when objects are deleted.
    int objects = 0;

    void convert(Wmf kind, Words& fields)
    {
        // The table goes first. What neither it nor the switch knows ends in `convert_object`,
        // which drops kinds it has no branch for. That is the way of `map_mode`, so the mode set
        // by `wmf_to_emf` stays in force.
        auto plain = std::ranges::find(plain_records, static_cast<std::uint16_t>(kind), &PlainRecord::wmf);
        if (plain != std::end(plain_records))
            return convert_plain(*plain, fields);
        switch (kind) {
        case Wmf::text_colour:
        case Wmf::background_colour:
            return file.add(kind == Wmf::text_colour ? Emf::text_colour : Emf::background_colour,
                            {fields.code()});
        case Wmf::pixel: {
            const int colour = fields.code();
            const Point point = fields.point_backwards();
            return file.add(Emf::pixel, {point.x, point.y, colour});
        }
        case Wmf::polygon:
        case Wmf::polyline:
        case Wmf::poly_polygon:
            return convert_points(kind, fields);
        case Wmf::short_text:
        case Wmf::text:
            return convert_text(kind, fields);
        case Wmf::pattern_blt:
        case Wmf::dib_bit_blt:
        case Wmf::dib_stretch_blt:
        case Wmf::stretch_dib:
            return convert_bitmap(kind, fields);
        default:
            return convert_object(kind, fields);
        }
    }

private:
    // Fills the numbers from the back, which undoes the opposite order: a rectangle stored as
    // bottom, right, top, left comes out as left, top, right, bottom.
    void convert_plain(const PlainRecord& record, Words& fields)
    {
        std::vector<int> numbers(record.numbers);
        std::generate(numbers.rbegin(), numbers.rend(), [&] { return fields.number(); });
        // On each axis the larger end moves in by one, whichever side it is on: 10 to 20 becomes
        // 10 to 19, and 20 to 10 becomes 19 to 10.
        if (has_box(record.emf))
            for (int axis : {0, 1})
                --numbers[numbers[axis] > numbers[axis + 2] ? axis : axis + 2];
        file.add(record.emf, numbers);
    }

    // The points are short x, y pairs in both formats, so they are copied as bytes behind empty
    // bounds. Two polygons of 3 and 4 points give 0, 0, -1, -1, 2, 7, 3, 4, where the 7 is the
    // total that the source does not store.
    void convert_points(Wmf kind, Words& fields)
    {
        std::vector<int> numbers{0, 0, -1, -1, fields.count()};
        if (kind == Wmf::poly_polygon) {
            numbers.push_back(0);
            for (int i = 0; i < numbers[4] && !fields.overran(); ++i) {
                numbers.push_back(fields.count());
                numbers[5] = saturated(1LL * numbers[5] + numbers.back());
            }
        }
        file.add(kind == Wmf::polygon    ? Emf::polygon_16
                 : kind == Wmf::polyline ? Emf::polyline_16
                                         : Emf::poly_polygon_16,
                 numbers, fields.rest());
    }

    // The two kinds differ in order: `short_text` has its point behind the characters, `text` has
    // it in front, followed by options and, if one of the two kept options is set, a box.
    void convert_text(Wmf kind, Words& fields)
    {
        Point at = kind == Wmf::text ? fields.point_backwards() : Point{};
        const std::size_t count = fields.count();
        const int options = kind == Wmf::text ? fields.count() & (emf::text_opaque | emf::text_clipped) : 0;
        const Rect box =
            options != 0 ? Rect{fields.number(), fields.number(), fields.number(), fields.number()} : Rect{};
        const std::string text = core::ansi_to_utf8(fields.take(count));
        // Characters are padded to whole words, so five of them take up six bytes.
        fields.take(count % 2);
        if (kind == Wmf::short_text)
            at = fields.point_backwards();
        // The advances are optional. They are read if the record still has two bytes for each
        // character, else none are passed on.
        std::vector<int> advances(kind == Wmf::text && fields.rest().size() >= 2 * count ? count : 0);
        std::ranges::generate(advances, [&] { return fields.number(); });
        file.add_text(at, options, box, core::utf8_to_wide(text), advances);
    }

    // Without a bitmap the high byte of the kind is the length of the fields in words: 0xB41 gives
    // 11, so 22 bytes, and a longer record has one. The 4 stands for the operation, which is
    // already read. A record without a bitmap has one unused word between source and target.
    void convert_bitmap(Wmf kind, Words& fields)
    {
        const int operation = fields.code();
        // The kind says how many numbers a record has without a bitmap.
        const bool has_bitmap = fields.rest().size() + 4 > 2u * (static_cast<unsigned>(kind) >> 8);
        fields.take(kind == Wmf::stretch_dib ? 2 : 0); // what the colours mean
        Rect from;
        if (kind != Wmf::pattern_blt) {
            from =
                kind == Wmf::dib_bit_blt ? Rect::at(fields.point_backwards(), {}) : fields.area_backwards();
            fields.take(has_bitmap ? 0 : 2);
        }
        const Rect to = fields.area_backwards();
        // This kind stores only the corner of its source, whose size is that of the target.
        if (kind == Wmf::dib_bit_blt)
            from = Rect::at(from.corner(), to.size());
        const DibHeader header = read_dib_header(fields.rest()).value_or(DibHeader{});
        // Turns rows counted from the top into rows counted from the bottom: in a bitmap 100 high,
        // 10 to 30 becomes 70 to 90. A `stretch_dib` source passes unchanged.
        if (kind != Wmf::stretch_dib && header.height > 0)
            from = {from.left, header.height - from.bottom, from.right, header.height - from.top};
        // Taken before the call, because `rest()` must start behind the info and arguments have no
        // fixed order of evaluation.
        const std::string_view info = fields.take(header.info_size());
        file.add_dib(to, from, operation, info, fields.rest());
    }

    // A new object takes the lowest free number, also one of a kind that is not drawn with.
    int new_object()
    {
        // The set is sorted, so its first element is the lowest: with 1 to 3 in use, deleting 2
        // makes the next object 2 again.
        return free_objects_.empty() ? ++objects : free_objects_.extract(free_objects_.begin()).value();
    }

    void convert_object(Wmf kind, Words& fields)
    {
        if (kind == Wmf::create_pen) {
            // A braced list is evaluated from left to right, so the reads in it follow the record.
            file.add(Emf::create_pen,
                     {new_object(), fields.count(), fields.number(), fields.number(), fields.code()});
        } else if (kind == Wmf::create_brush) {
            file.add(Emf::create_brush, {new_object(), fields.count(), fields.code(), fields.count()});
        } else if (kind == Wmf::create_dib_brush) {
            convert_tile(fields);
        } else if (kind == Wmf::create_pattern_brush) { // its bitmap is that of a device long gone
            file.add(Emf::create_brush, {new_object(), 0, static_cast<int>(rgb(192, 192, 192)), 0});
        } else if (kind == Wmf::create_font) {
            // The name lies behind five short and two long numbers, 18 bytes. It is cut out by
            // position, as those are read later, and ends at its first zero byte. The `min` keeps
            // `substr` from throwing on a shorter record.
            const std::string_view face =
                fields.rest().substr(std::min<std::size_t>(18, fields.rest().size()), emf::face_length);
            std::string wide_face;
            for (char16_t unit : core::utf8_to_wide(core::ansi_to_utf8(face.substr(0, face.find('\0')))))
                core::append_little_endian<std::uint16_t>(wide_face, unit);
            wide_face.resize(2 * emf::face_length);
            file.add(Emf::create_font,
                     {new_object(), fields.number(), fields.number(), fields.number(), fields.number(),
                      fields.number(), fields.code(), fields.code()},
                     wide_face);
        } else if (kind == Wmf::create_palette) {
            // Nothing is written, but the number must be used up, or later selections would hit
            // the wrong objects.
            new_object();
        } else if (kind == Wmf::create_region) {
            regions_[new_object()] = read_wmf_region(fields);
        } else if (kind == Wmf::select_object || kind == Wmf::select_clip_region) {
            // The source counts objects from 0, the output from 1.
            select(kind, fields.count() + 1);
        } else if (const int object = fields.count() + 1; kind == Wmf::delete_object && object <= objects) {
            // The test against `objects` keeps numbers that were not handed out from becoming
            // free. Deleting twice adds just one entry to the set.
            file.add(Emf::delete_object, {object});
            free_objects_.insert(object);
            regions_.erase(object);
        }
    }

    // The bitmap follows 8 bytes of record header and six numbers, hence the offset of 32. With an
    // info of 40 bytes the rows start at 72.
    void convert_tile(Words& fields)
    {
        constexpr int fields_end = 32;
        fields.take(4); // its style, and what the colours mean
        const int info_size =
            static_cast<int>(read_dib_header(fields.rest()).value_or(DibHeader{}).info_size());
        file.add(Emf::create_pattern_brush,
                 {new_object(), 0, fields_end, info_size, saturated(1LL * fields_end + info_size),
                  saturated(std::ssize(fields.rest()) - info_size)},
                 fields.rest());
    }

    // A region becomes the clip as a path, which counts in the picture's own units.
    void select(Wmf kind, int object)
    {
        const auto region = regions_.find(object);
        if (region == regions_.end())
            return kind == Wmf::select_object ? file.add(Emf::select_object, {object})
                                              : file.add(Emf::select_clip_region, {0, emf::replace_clip});
        // The allowance only shrinks: a region of 60,000 pieces can be selected three times. After
        // it falls below zero, region selections are dropped and the clip stays as it was.
        if ((pieces_left_ -= std::ssize(region->second)) >= 0)
            file.add_clip(region->second, emf::replace_clip);
    }

    std::set<int> free_objects_;
    std::map<int, std::vector<Rect>> regions_;
    std::int64_t pieces_left_ = 200'000; // a short record selects a long region: a small file must stay small
};

} // namespace

// The header states its own length in words, so the second word must be 9.
bool is_wmf(std::string_view bytes)
{
    bytes = without_file_header(bytes);
    const int type = little_endian_at<std::uint16_t>(bytes, 0);
    return bytes.size() >= wmf::header_size && (type == 1 || type == 2) &&
           little_endian_at<std::uint16_t>(bytes, 2) == wmf::header_size / 2;
}

std::optional<std::string> wmf_to_emf(std::string_view wmf)
{
    if (!is_wmf(wmf)) {
        core::error_printf("%s (WMF > EMF", core::translate("Al convertir"));
        return std::nullopt;
    }
    const auto [window, pixels] = picture_of(wmf);
    Converter converter;
    // The mode comes first, since extents have an effect only in a mode that lets them be set.
    // Each axis then scales on its own from window units to pixels.
    converter.file.add(Emf::map_mode, {emf::anisotropic});
    converter.file.add(Emf::window_origin, {window.left, window.top});
    converter.file.add(Emf::window_extent, {window.width(), window.height()});
    converter.file.add(Emf::viewport_extent, {pixels.width, pixels.height});
    if (!for_each_wmf_record(wmf, [&](Wmf kind, Words& fields) { converter.convert(kind, fields); })) {
        core::error_printf("%s (WMF)", core::translate("Archivo dañado"));
        return std::nullopt;
    }

    // Both are ten inches, at 96 pixels to the inch.
    constexpr Size inches_in_pixels{960, 960}, inches_in_millimetres{254, 254};
    auto hundredths = [](int count) { return rounded(count * 100 / screen_device.pixels_per_millimetre()); };
    // The bounds include their last pixel, so a width of 100 ends at 99.
    return converter.file.finish({{0, 0, pixels.width - 1, pixels.height - 1},
                                  {0, 0, hundredths(pixels.width), hundredths(pixels.height)},
                                  inches_in_pixels,
                                  inches_in_millimetres},
                                 converter.objects);
}

} // namespace canvas
