/*
 * Turns an enhanced metafile into an older 16-bit one. `emf_to_wmf` writes the window from the
 * header's bounds, passes each record to a `Converter`, and puts a file header in front unless the
 * result is to be embedded. The converter collects finished records in a string and notes the
 * largest of them and the object numbers in use, because the header that `finish` puts before them
 * needs these totals. Numbers shrink from 32 to 16 bits on the way, and most records list them in
 * the opposite order.
 */
#include "canvas/images/dib.hpp"
#include "canvas/matrix.hpp"
#include "canvas/metafile/wmf_records.hpp"
#include "canvas/region.hpp"
#include "core/text/encoding.hpp"

#include <cmath>
#include <numeric>
#include <utility>

namespace canvas {

using core::append_little_endian;

namespace {

// Values beyond the short range stop at its ends instead of wrapping: 40000 becomes 32767. Colours
// and sizes therefore have to go through `long_word`.
std::string words_of(std::span<const int> numbers)
{
    std::string bytes;
    for (int number : numbers)
        append_little_endian(bytes, static_cast<std::uint16_t>(std::clamp(number, INT16_MIN, INT16_MAX)));
    return bytes;
}

std::string words(std::initializer_list<int> numbers)
{
    return words_of(numbers);
}

// Behind an arc's box stand two points that only say a direction. They may lie beyond the short numbers.
void bring_rays_near(std::span<int> numbers)
{
    // Expects eight numbers: box, then start, then end. With the centre at (767, 0) the reach is
    // 32000, so a point at (64767, 32000) comes in to (32767, 16000). Both offsets shrink by one
    // factor, which keeps the direction.
    const double centre[] = {std::midpoint<double>(numbers[0], numbers[2]),
                             std::midpoint<double>(numbers[1], numbers[3])};
    const double reach = INT16_MAX - std::max(std::abs(centre[0]), std::abs(centre[1]));
    for (int* point : {&numbers[4], &numbers[6]}) {
        const double x = point[0] - centre[0], y = point[1] - centre[1];
        const double length = std::max(std::abs(x), std::abs(y));
        // Where the centre itself is out of range there is no room to scale, and `words_of` clamps
        // the points instead.
        if (length <= reach || reach <= 0)
            continue;
        point[0] = rounded(centre[0] + x * reach / length);
        point[1] = rounded(centre[1] + y * reach / length);
    }
}

std::string long_word(std::size_t value)
{
    std::string bytes;
    append_little_endian(bytes, static_cast<std::uint32_t>(value));
    return bytes;
}

// Records are measured in words, so an odd string gets a zero byte.
std::string even(std::string bytes)
{
    bytes.resize(bytes.size() + bytes.size() % 2);
    return bytes;
}

class Converter {
public:
    // The fields must have an even length. The size is in words, with three for the size and kind:
    // an origin of two numbers makes 5.
    void add(Wmf kind, const std::string& fields)
    {
        const std::size_t size = 3 + fields.size() / 2;
        largest_ = std::max(largest_, size);
        records_ += long_word(size) + words({static_cast<int>(kind)}) + fields;
    }

    // The order of the branches matters. Plain records go through even between `begin_path` and
    // `clip_to_path`, while other kinds then go to `convert_clip`, which uses polygons as clip
    // pieces and drops what it does not know.
    void convert(Emf kind, RecordFields& fields)
    {
        if (auto plain = std::ranges::find(plain_records, kind, &PlainRecord::emf);
            plain != std::end(plain_records)) {
            std::vector<int> numbers(plain->numbers);
            // Numbers 2 and 3 are the right and bottom of a box, which end one pixel further in
            // the older format. The sum is made in 64 bits so that the largest int cannot
            // overflow.
            for (int i = 0; i < plain->numbers; ++i)
                numbers[i] = saturated(1LL * fields.number() + (has_box(kind) && i / 2 == 1));
            // This needs the box in front, so it has to happen before the numbers are reversed.
            if (kind == Emf::arc || kind == Emf::chord || kind == Emf::pie)
                bring_rays_near(numbers);
            std::ranges::reverse(numbers);
            add(Wmf{plain->wmf}, words_of(numbers));
        } else if (kind == Emf::begin_path || clip_) {
            convert_clip(kind, fields);
        } else if (kind == Emf::text_colour) {
            add(Wmf::text_colour, long_word(fields.code()));
        } else if (kind == Emf::polyline || kind == Emf::polygon || kind == Emf::poly_polygon) {
            convert_points(kind, fields);
        } else if (kind == Emf::text) {
            convert_text(fields);
        } else if (kind == Emf::stretch_dib || kind == Emf::alpha_blend) {
            convert_bitmap(kind, fields);
        } else {
            convert_object(kind, fields);
        }
    }

    // Meant to be called once, at the end. The closing record is added first, so that it counts in
    // both the total and the largest size. The total leaves out the file header.
    std::string finish()
    {
        constexpr int in_memory = 1, version = 0x300;
        add(Wmf::end, {});
        return words({in_memory, wmf::header_size / 2, version}) +
               long_word((wmf::header_size + records_.size()) / 2) +
               words({static_cast<int>(objects_.size())}) + long_word(largest_) + words({0}) + records_;
    }

private:
    // Points keep their x, y order here. For two polygons 2, 7, 3, 4 becomes 2, 3, 4.
    void convert_points(Emf kind, RecordFields& fields)
    {
        fields.rect(); // bounds
        std::vector<int> numbers;
        while (!fields.rest().empty())
            numbers.push_back(fields.number());
        if (kind == Emf::poly_polygon && numbers.size() > 1)
            numbers.erase(numbers.begin() + 1); // the count of all points
        add(kind == Emf::polyline  ? Wmf::polyline
            : kind == Emf::polygon ? Wmf::polygon
                                   : Wmf::poly_polygon,
            words_of(numbers));
    }

    void convert_text(RecordFields& fields)
    {
        fields.take(28); // bounds, graphics mode and scales
        const Point at = fields.point();
        const std::size_t count = fields.code();
        const std::string_view units = fields.bytes_at(fields.code(), 2 * count);
        fields.take(20); // options and their box
        // Advances are 32 bits wide in the source, one for each UTF-16 unit, so the units are
        // converted one by one beside them.
        core::LittleEndianReader given{fields.bytes_at(fields.code(), 4 * count)};
        std::string text;
        std::vector<int> advances;
        for (char16_t unit : wide_text_of(units)) {
            text += core::utf8_to_ansi(core::wide_to_utf8({&unit, 1}));
            advances.push_back(given.read<std::int32_t>());
        }
        // The length is that of the text without its padding. The options are written as 0, so no
        // box follows.
        add(Wmf::text,
            words({at.y, at.x, static_cast<int>(text.size()), 0}) + even(text) + words_of(advances));
    }

    // The only paths are those of `add_clip`. These files have none, so what the clip lacks is taken out.
    void convert_clip(Emf kind, RecordFields& fields)
    {
        // From here on `clip_` holds a value, which is how `convert` knows that a path is open.
        if (kind == Emf::begin_path)
            clip_.emplace();
        // The piece is read from the bounds at the start of the record; the points are not looked
        // at.
        if (kind == Emf::polygon)
            clip_->push_back(fields.rect());
        if (kind != Emf::clip_to_path)
            return;
        // `convert` comes here only for `begin_path` or with `clip_` set, so there is a value to
        // take. Emptying it sends the records that follow back to their usual branches.
        const Region region{*std::exchange(clip_, std::nullopt)};
        // The gaps are the bounding box less the region: pieces from 0 to 10 and from 20 to 30 of
        // equal height leave 10 to 20 to exclude.
        const Region gaps = Region{region.bounds()}.combined(region, Region::Combination::first_only);
        for (Rect gap : gaps.pieces())
            add(Wmf::exclude_clip, words({gap.bottom, gap.right, gap.top, gap.left}));
    }

    // There is no opacity in these files: a picture gets a white ground.
    void convert_bitmap(Emf kind, RecordFields& fields)
    {
        const Rect to = fields.rect();
        fields.take(kind == Emf::stretch_dib ? 24 : 60); // up to its bytes
        // Declarators are evaluated in order, so the info is read before the rows.
        const std::string_view info = fields.pointed_bytes(), rows = fields.pointed_bytes();
        const Bitmap bitmap = decode_dib(info, rows, DibOpacity::premultiplied);
        // The source is the whole bitmap, from 0, 0 to its full size.
        add(Wmf::stretch_dib,
            long_word(emf::copy_source) +
                words({0, bitmap.height(), bitmap.width(), 0, 0, to.height(), to.width(), to.top, to.left}) +
                encode_dib(bitmap));
    }

    // Objects are known by the lowest number that was free when they were made.
    int number_of(int object)
    {
        // Also finds a free number, when asked for object 0: with 5, 0, 7 in the list it gives 1.
        // What is not found gets a new place at the end, so the list never shrinks and its length
        // serves as the object count in the header.
        auto found = std::ranges::find(objects_, object);
        if (found == objects_.end())
            found = objects_.insert(found, 0);
        return static_cast<int>(found - objects_.begin());
    }

    void convert_object(Emf kind, RecordFields& fields)
    {
        const int object = fields.number();
        if (kind == Emf::select_object || kind == Emf::delete_object) {
            const int number = number_of(object);
            add(kind == Emf::select_object ? Wmf::select_object : Wmf::delete_object, words({number}));
            // Deleting writes 0, which frees the number for the next object.
            objects_[number] = kind == Emf::select_object ? object : 0;
            return;
        }
        if (kind == Emf::create_pen || kind == Emf::create_wide_pen) {
            const Pen pen = read_pen_record(kind, fields);
            const int ends = static_cast<int>(pen.ends) << emf::pen_ends;
            add(Wmf::create_pen,
                words({static_cast<int>(pen.style) | ends, pen.width, 0}) + long_word(pen.colour));
        } else if (kind == Emf::create_brush) {
            // Read before the next line, as the operands of + may be evaluated in either order and
            // the style precedes the colour.
            const std::string style = words({fields.number()});
            add(Wmf::create_brush, style + long_word(fields.code()) + words({0}));
        } else if (kind == Emf::create_font) {
            const Font font = read_font_record(fields);
            std::string face = core::utf8_to_ansi(font.face);
            face.resize(emf::face_length);
            // Nine words, 18 bytes, come before the name. Some hold two byte-sized fields, the
            // second in the high byte: italic with underline is 257.
            add(Wmf::create_font,
                words({font.height, font.width, font.escapement, font.escapement, font.weight,
                       font.italic | font.underline << 8, font.strike_out, 0, font.fixed_pitch << 8}) +
                    face);
        } else {
            return;
        }
        // Reached only when a record was written, so kinds that are left out take no number.
        objects_[number_of(0)] = object;
    }

    std::optional<std::vector<Rect>> clip_;
    std::string records_;
    std::size_t largest_ = 0;
    std::vector<int> objects_; // 0 where a number is free
};

// Four bytes of signature and eight words make 20 bytes. The checksum is the exclusive or of these
// ten words and completes the 22.
std::string file_header(Rect picture, int units_per_inch)
{
    std::string header =
        std::string{wmf::file_signature} +
        words({0, picture.left, picture.top, picture.right, picture.bottom, units_per_inch, 0, 0});
    std::uint16_t checksum = 0;
    for (std::size_t position = 0; position < header.size(); position += 2)
        checksum ^= core::little_endian_at<std::uint16_t>(header, position);
    append_little_endian(header, checksum);
    return header;
}

} // namespace

std::string emf_to_wmf(std::string_view emf, WmfForm form)
{
    const EmfHeader header = read_emf_header(emf).value_or(EmfHeader{});
    // The bounds include their last pixel, this rectangle ends behind it: 0 to 99 becomes 0 to
    // 100.
    const Rect picture{header.bounds.left, header.bounds.top, saturated(header.bounds.right + 1LL),
                       saturated(header.bounds.bottom + 1LL)};
    Converter converter;
    converter.add(Wmf::map_mode, words({emf::anisotropic}));
    converter.add(Wmf::window_origin, words({picture.top, picture.left}));
    converter.add(Wmf::window_extent, words({picture.height(), picture.width()}));
    for_each_record(emf, [&](Emf kind, RecordFields& fields) { converter.convert(kind, fields); });
    if (form == WmfForm::embedded)
        return converter.finish();
    // Pixels per inch of the device: 960 pixels on 254 millimetres give 96. A width of zero
    // millimetres counts as 1.
    return file_header(picture, rounded(25.4 * header.device_pixels.width /
                                        std::max(header.device_millimetres.width, 1))) +
           converter.finish();
}

} // namespace canvas
