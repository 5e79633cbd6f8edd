/*
 * Plays the records that carry text, bitmaps and colour gradients. draw_picture sorts them by
 * kind; both readers of text end in write, and both readers of bitmaps in draw_bitmap. Fields are
 * taken in the order of the record, so moving or dropping a read shifts those after it. Some
 * records affect later ones: mask_ carries a mask from one bitmap to the next, and write may move
 * the position in state_.
 */
#include "canvas/images/dib.hpp"
#include "canvas/metafile/emf_player.hpp"
#include "core/text/characters.hpp"
#include "core/text/encoding.hpp"

#include <cmath>
#include <numbers>

namespace canvas {

namespace {

constexpr int text_is_glyphs = 0x10;
constexpr int text_advances_in_pairs = 0x2000;
constexpr int align_to_position = 1, align_right = 2, align_centre = 6, align_bottom = 8;

constexpr std::uint32_t and_source = 0x8800C6, or_source = 0xEE0086, xor_source = 0x660046;
constexpr std::uint32_t blackness = 0x42, whiteness = 0xFF0062;

constexpr double radians_of_a_tenth = std::numbers::pi / 1800;

// One for each character, from those of the record, which has one for each of its units.
std::vector<double> advances_of(std::u16string_view text, std::string_view bytes, std::size_t stride)
{
    std::vector<double> advances;
    for (std::size_t i = 0; i < text.size() && !bytes.empty(); ++i) {
        // 0x37 and 0x36 are the top six bits of the second and the first half of a surrogate pair.
        // The advance of the second half is added to that of the first, as both make one
        // character.
        bool ends_a_pair = i > 0 && text[i] >> 10 == 0x37 && text[i - 1] >> 10 == 0x36;
        if (!ends_a_pair)
            advances.push_back(0);
        advances.back() += core::little_endian_at<std::int32_t>(bytes, i * stride);
    }
    return advances;
}

// Rounding each by itself would add up.
std::vector<int> scaled(std::span<const double> advances, double scale)
{
    std::vector<int> whole;
    double end = 0;
    for (double advance : advances) {
        // Takes the differences between rounded ends. Three advances of 10 at a scale of 0.25 end
        // at 3, 5 and 8, which gives 3, 2 and 3; rounded singly they would come to 9 instead of 8.
        whole.push_back(saturated(1LL * rounded((end + advance) * scale) - rounded(end * scale)));
        end += advance;
    }
    return whole;
}

void fade(Bitmap& bitmap, unsigned opacity)
{
    for (Pixel& pixel : bitmap.pixels_to_change()) {
        Pixel faded = 0;
        // Opacity shrinks along with the colours because these are already multiplied by it. A
        // channel of 200 faded by 128 becomes 100.
        for (int shift = 0; shift < 32; shift += 8)
            faded |= (pixel >> shift & 0xFF) * opacity / 255 << shift;
        pixel = faded;
    }
}

} // namespace

bool EmfPlayer::draw_picture(Emf kind, RecordFields& fields)
{
    if (kind == Emf::text || kind == Emf::ansi_text) {
        draw_text(kind, fields);
    } else if (kind == Emf::bit_blt || kind == Emf::stretch_blt || kind == Emf::alpha_blend ||
               kind == Emf::transparent_blt)
    {
        draw_blit(kind, fields);
    } else if (kind == Emf::small_text) {
        draw_small_text(fields);
    } else if (kind == Emf::gradient) {
        draw_gradient(fields);
    } else if (kind == Emf::stretch_dib || kind == Emf::dib_to_device) {
        fields.rect(); // bounds
        const Point to = fields.point();
        Point from = fields.point();
        const Size size{fields.number(), fields.number()};
        const std::string_view info = fields.pointed_bytes(), rows = fields.pointed_bytes();
        fields.take(4); // what the colours mean
        const bool is_stretched = kind == Emf::stretch_dib;
        const std::uint32_t operation = is_stretched ? fields.code() : emf::copy_source;
        Bitmap bitmap = decode_dib(info, rows);
        // The record counts from the bottom row and the bitmap from the top. Of 100 rows, 30 that
        // start at row 10 from below begin at 100 - 10 - 30 = 60.
        if (!bitmap.empty() && read_dib_header(info)->height > 0) // its rows count from the bottom
            from.y = saturated(1LL * bitmap.height() - from.y - size.height);
        draw_bitmap(std::move(bitmap), Rect::at(from, size),
                    mapped(Rect::at(to, is_stretched ? Size{fields.number(), fields.number()} : size)),
                    operation);
    } else {
        return false;
    }
    return true;
}

void EmfPlayer::draw_text(Emf kind, RecordFields& fields)
{
    fields.take(28); // bounds, graphics mode and scales
    const Point given = fields.point();
    const std::size_t count = fields.code();
    const std::string_view bytes = fields.bytes_at(fields.code(), count * (kind == Emf::text ? 2 : 1));
    const int options = fields.number();
    const Rect box = mapped(fields.rect()).normalised();
    const std::size_t advances_position = fields.code();
    // The box is handled before the test for empty text, since a record without letters may still
    // paint its background.
    if (options & emf::text_opaque)
        canvas_.fill(box, state_.background_colour);
    if (options & emf::text_clipped)
        canvas_.clip(box);
    if (bytes.empty() || (options & text_is_glyphs))
        return;
    const std::u16string units =
        kind == Emf::text ? wide_text_of(bytes) : core::utf8_to_wide(core::ansi_to_utf8(bytes));
    // Pairs hold a horizontal and a vertical advance of four bytes each; a stride of 8 steps over
    // the vertical one.
    const std::size_t stride = options & text_advances_in_pairs ? 8 : 4;
    write(given, units,
          advances_of(units, fields.bytes_at(advances_position, advances_position ? count * stride : 0),
                      stride));
}

void EmfPlayer::draw_small_text(RecordFields& fields)
{
    const Point given = fields.point();
    const std::size_t count = fields.code();
    const int options = fields.number();
    fields.take(options & emf::text_without_box ? 12 : 28); // graphics mode, scales and the box
    const bool has_bytes = options & emf::text_of_bytes;
    // Here the text follows the fields directly instead of standing at an offset. The record gives
    // no advances, so write measures the letters.
    const std::string_view bytes = fields.take(count * (has_bytes ? 1 : 2));
    if (!(options & text_is_glyphs))
        write(given, has_bytes ? core::utf8_to_wide(core::ansi_to_utf8(bytes)) : wide_text_of(bytes), {});
}

// Brings the font, its angle and the advances to the scale of the canvas first, then finds the top
// left corner from the alignment. The canvas gets finished coordinates and needs no matrix for the
// text.
void EmfPlayer::write(Point given, std::u16string_view units, const std::vector<double>& given_advances)
{
    const std::string text = core::wide_to_utf8(units);

    // Letters stay upright when only the mapping of the page mirrors.
    const Matrix upright = matrix_multiply(matrix_, {.yy = matrix_determinant(matrix_) < 0 ? -1.0 : 1.0});
    // Escapement counts tenths of a degree against the clock while y grows downwards, hence the
    // minus.
    const Matrix along = matrix_view(upright, {}, {1, 1}, -state_.font.escapement * radians_of_a_tenth, {});
    const double x_scale = std::hypot(along.xx, along.yx), y_scale = std::hypot(along.xy, along.yy);
    Font font = state_.font;
    font.height = rounded(font.height * y_scale);
    // A small height that rounds to 0 becomes -1, so that a font with a height does not turn into
    // one without.
    if (font.height == 0 && state_.font.height != 0)
        font.height = -1;
    font.width = rounded(font.width * x_scale);
    // A stretched picture stretches its letters, or they would run into each other.
    constexpr double unseen = 0.05;
    // The average is measured at the height already scaled, so just the ratio is left to apply: a
    // width of 6 at scales of 2 across and 1 down gives 12.
    if (font.width == 0 && std::abs(x_scale - y_scale) > unseen * y_scale)
        font.width = std::max(1, rounded(font_metrics(font).average_width * x_scale / y_scale));
    font.escapement = rounded(std::atan2(-along.yx, along.xx) / radians_of_a_tenth);

    std::vector<int> advances = scaled(given_advances, x_scale);
    if (advances.empty())
        advances = text_advances(font, text);
    double width = 0;
    for (int advance : advances)
        width += advance;

    const int alignment = state_.text_alignment;
    const FontMetrics metrics = font_metrics(font);
    // align_centre is 6 and contains the bit of align_right, which is 2, so it is compared as a
    // whole and tested first. The baseline comes before the bottom in the same way.
    const Vertex shift{(alignment & align_centre) == align_centre ? -width / 2
                       : alignment & align_right                  ? -width
                                                                  : 0,
                       -1.0 * ((alignment & emf::align_baseline) == emf::align_baseline ? metrics.ascent
                               : alignment & align_bottom                               ? metrics.height()
                                                                                        : 0)};
    const Point anchor = mapped(alignment & align_to_position ? state_.position : given);
    // The shift is turned with the text and then moved to the anchor, which keeps slanted text
    // aligned along its own line.
    const Point corner = transform_point_int(
        matrix_view({}, {}, {1, 1}, -font.escapement * radians_of_a_tenth, {1.0 * anchor.x, 1.0 * anchor.y}),
        shift);
    // The width is in units of the canvas and the position in those of the record: 120 at a scale
    // of 2 moves it by 60.
    if (alignment & align_to_position)
        state_.position.x = rounded(state_.position.x + width / x_scale);
    if (state_.opaque_background && font.escapement == 0)
        canvas_.fill(Rect::at(corner, {rounded(width), metrics.height()}), state_.background_colour);
    canvas_.text(corner, text, font, state_.text_colour, advances);
}

void EmfPlayer::draw_blit(Emf kind, RecordFields& fields)
{
    fields.rect(); // bounds
    const Point corner = fields.point();
    Size size{fields.number(), fields.number()};
    const Rect to = mapped(Rect::at(corner, size));
    std::uint32_t operation = fields.code();
    const Point from = fields.point();
    fields.take(32); // the source's transform, its background, what its colours mean
    const std::string_view info = fields.pointed_bytes(), rows = fields.pointed_bytes();
    // For bit_blt one size serves both sides. The other kinds give the source a size of its own,
    // which stands after the two pointers.
    if (kind != Emf::bit_blt)
        size = {fields.number(), fields.number()};

    // For alpha_blend this field describes the blending. 0x01800000 says that the pixels have
    // opacity, by its top byte, and fades them by 0x80, which is 128.
    const bool has_opacity = kind == Emf::alpha_blend && operation >> 24 != 0;
    Bitmap bitmap = decode_dib(info, rows, has_opacity ? DibOpacity::premultiplied : DibOpacity::none);
    if (kind == Emf::alpha_blend)
        fade(bitmap, operation >> 16 & 0xFF);
    else if (kind == Emf::transparent_blt)
        bitmap = without_colour(bitmap, operation & white);
    draw_bitmap(std::move(bitmap), Rect::at(from, size), to,
                kind > Emf::stretch_blt ? emf::copy_source : operation);
}

void EmfPlayer::draw_bitmap(Bitmap bitmap, Rect from, Rect to, std::uint32_t operation)
{
    // These fills and the pattern below need no picture, so they come before the test for an empty
    // bitmap.
    if (operation == blackness || operation == whiteness)
        return canvas_.fill(to.normalised(), operation == blackness ? black : white);
    if (operation == emf::copy_pattern)
        return fill(to.normalised(), state_.filling);
    if (bitmap.empty())
        return;
    // White under AND, like black under OR or XOR, leaves the ground as it is and so becomes
    // transparent. The mask stays in mask_ for a picture of the same size that follows with OR or
    // XOR: where the mask is transparent, the picture is too, and its black elsewhere is kept.
    if (operation == and_source) {
        bitmap = mask_ = without_colour(bitmap, white);
    } else if ((operation == or_source || operation == xor_source) && mask_.size() == bitmap.size()) {
        std::ranges::transform(bitmap.pixels(), mask_.pixels(), bitmap.pixels_to_change().begin(),
                               [](Pixel pixel, Pixel mask) { return mask == transparent ? mask : pixel; });
    } else if (operation == or_source || operation == xor_source) {
        bitmap = without_colour(bitmap, black);
    }
    // Moves a mirroring of the source over to the target, so that from can be put in order below.
    // If both are mirrored, the swap cancels it.
    if (from.bottom < from.top)
        std::swap(to.top, to.bottom);
    if (from.right < from.left)
        std::swap(to.left, to.right);
    canvas_.image(bitmap, from.normalised().intersected(bitmap.bounds()), to);
}

// Rectangles only; one that runs from left to right is drawn as a picture of its two colours.
void EmfPlayer::draw_gradient(RecordFields& fields)
{
    constexpr std::size_t vertex_size = 16;
    constexpr std::uint32_t vertical = 1;
    fields.rect(); // bounds
    const std::size_t vertex_count = fields.code();
    std::uint32_t count = fields.code();
    const std::uint32_t mode = fields.code();
    const std::string_view vertices = fields.take(vertex_count * vertex_size);
    // Takes the next index from the record and reads the vertex it names. The high byte of a
    // two-byte channel is enough: 0xFF00 gives 255.
    auto next_vertex = [&] {
        core::LittleEndianReader vertex{vertices, fields.code() * vertex_size};
        auto channel = [&] { return vertex.read<std::uint16_t>() >> 8; };
        const Point point{vertex.read<std::int32_t>(), vertex.read<std::int32_t>()};
        const int red = channel(), green = channel(), blue = channel();
        return std::pair{mapped(point), rgb(red, green, blue)};
    };
    // Modes above vertical draw nothing, and the end of the fields stops a count that claims more
    // than there is.
    for (; count > 0 && mode <= vertical && !fields.rest().empty(); --count) {
        const auto [first, first_colour] = next_vertex();
        const auto [last, last_colour] = next_vertex();
        const Rect area = Rect{first.x, first.y, last.x, last.y}.normalised();
        if (mode == vertical) {
            canvas_.gradient(area, first_colour, last_colour);
            continue;
        }
        // The canvas makes its gradients from top to bottom. 256 steps are therefore drawn as a
        // column, copied into a row and stretched over the area.
        Bitmap column{{1, 256}}, row{{256, 1}};
        bitmap_canvas(column)->gradient(column.bounds(), first_colour, last_colour);
        std::ranges::copy(column.pixels(), row.pixels_to_change().begin());
        canvas_.image(row, row.bounds(), area);
    }
}

} // namespace canvas
