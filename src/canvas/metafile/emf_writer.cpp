/*
 * Turns drawing calls into the records of an enhanced metafile. A drawing method first passes its
 * area to begin, which refuses what would not be seen, widens the drawn bounds and brings the
 * file's clip and mixing mode up to date. Then it selects its pen, brush or font and adds its
 * record. The writer remembers what the file has in force and writes such state only when it
 * differs. A new clip goes back to a saved state and loses the selections, so begin has to come
 * before them. finish closes that state and puts a header in front.
 */
#include "canvas/images/dib.hpp"
#include "canvas/matrix.hpp"
#include "canvas/metafile/records.hpp"
#include "canvas/region.hpp"
#include "core/text/characters.hpp"
#include "core/text/encoding.hpp"

#include <cmath>
#include <map>
#include <numbers>
#include <utility>

namespace canvas {

namespace {

constexpr Rect everywhere{-INT32_MAX, -INT32_MAX, INT32_MAX, INT32_MAX};
constexpr int most_gradient_bands = 256;

// Each kind of object has two numbers, taken in turn: the new one is selected before the old one goes.
enum FirstObject { first_pen = 1, first_brush = 3, first_font = 5, objects_used = 6 };

// Nobody sees more.
constexpr int most_dots_per_inch = 300;

Bitmap shrunk(const Bitmap& bitmap, Size size)
{
    Bitmap smaller{size};
    bitmap_canvas(smaller)->image(bitmap, bitmap.bounds(), smaller.bounds());
    return smaller;
}

// Object 0 means that nothing is selected, which is why the numbers of objects start at 1.
template <typename Value>
struct Selected {
    std::optional<Value> value = {};
    int object = 0;
};

class Writer : public EmfWriter, public RegionClipping {
public:
    Writer(const Device& device, std::string_view description)
        : EmfWriter(device, everywhere)
        , description_(description)
    {
        // These two come before the first save, so a restore returns to them and they are written
        // only once. The save gives the first release_state something to restore.
        file_.add(Emf::background_mode, {emf::transparent_background});
        file_.add(Emf::text_alignment, {emf::align_baseline});
        file_.add(Emf::save, {});
    }

    void polyline(std::span<const Point> points, const Pen& pen) override
    {
        if (points.size() >= 2 && pen.style != PenStyle::none && begin(bounds_of(points), pen)) {
            select(pen);
            add_points(Emf::polyline, points);
        }
    }

    void shape(const Shape& shape, const Pen& pen, const Brush& brush) override
    {
        const bool is_polygon = shape.kind == Shape::Kind::polygon;
        const Rect box = shape.box.normalised();
        // This is 1 without a pen, when the shape loses its last column and row: edges 10 and 20
        // then cover the pixels 10 to 18, not 10 to 19.
        const int unpainted = pen.style == PenStyle::none;
        if ((!is_polygon && box.empty()) ||
            !begin(is_polygon ? bounds_of(shape.points)
                              : Rect{box.left, box.top, box.right - unpainted, box.bottom - unpainted},
                   pen))
            return;
        select(pen);
        select(brush);
        if (is_polygon) {
            set(Emf::fill_mode, shape.rule == FillRule::winding ? emf::winding_fill : emf::alternate_fill);
            return add_points(shape.contours.empty() ? Emf::polygon : Emf::poly_polygon, shape.points,
                              shape.contours);
        }
        // The records name the last pixel, not the edge behind it: edges 10 and 20 are written as
        // 10 and 19.
        const auto [left, top] = placed(box.corner());
        const auto [right, bottom] = placed({box.right - 1, box.bottom - 1});
        const Point start = placed(shape.start), end = placed(shape.end);
        if (shape.kind == Shape::Kind::round_box)
            file_.add(Emf::round_rectangle,
                      {left, top, right, bottom, shape.corner.width, shape.corner.height});
        else if (shape.kind == Shape::Kind::arc || shape.kind == Shape::Kind::pie)
            file_.add(shape.kind == Shape::Kind::arc ? Emf::arc : Emf::pie,
                      {left, top, right, bottom, start.x, start.y, end.x, end.y});
        else
            file_.add(shape.kind == Shape::Kind::box ? Emf::rectangle : Emf::ellipse,
                      {left, top, right, bottom});
    }

    void text(Point corner, std::string_view text, const Font& font, Colour colour,
              std::span<const int> advances) override
    {
        std::vector<int> own = text_advances(font, text);
        std::copy_n(advances.begin(), std::min(advances.size(), own.size()), own.begin());
        std::string shown;
        std::vector<int> unit_advances; // one for each half of a surrogate pair too
        double width = 0;
        // Here i counts characters while position counts bytes. Control characters below the space
        // become spaces. A character above 0xFFFF takes two UTF-16 units, so a zero goes in before
        // its advance: 8 and 12, the second for such a character, become 8, 0, 12.
        for (std::size_t position = 0, i = 0; position < text.size(); width += own[i++]) {
            char32_t character = std::max(core::next_character(text, position), U' ');
            core::append_character(shown, character);
            unit_advances.insert(unit_advances.end(), character > 0xFFFF, 0);
            unit_advances.push_back(own[i]);
        }
        const Matrix placement = matrix_view({}, {}, {1, 1}, -font.escapement * std::numbers::pi / 1800,
                                             {1.0 * corner.x, 1.0 * corner.y});
        const FontMetrics metrics = font_metrics(font);
        const double height = metrics.height();
        // Turned text can reach to the left of its corner or above it, so the area comes from all
        // four turned corners.
        const Point corners[] = {corner, transform_point_int(placement, {width - 1, 0}),
                                 transform_point_int(placement, {width - 1, height - 1}),
                                 transform_point_int(placement, {0, height - 1})};
        if (text.empty() || !begin(bounds_of(corners)))
            return;
        select(font);
        set(Emf::text_colour, colour);
        // The constructor set the alignment to the baseline, so the point lies one ascent below
        // the corner, turned along with the text.
        file_.add_text(placed(transform_point_int(placement, {0, 1.0 * metrics.ascent})), 0, {},
                       core::utf8_to_wide(shown), unit_advances);
    }

    void image(const Bitmap& bitmap, Rect from, Rect to) override
    {
        Bitmap part = bitmap.part(from);
        if (part.empty() || !begin(to.normalised()))
            return;
        // Gives the pixels worth storing for a length on the device. At 96 dots per inch a length
        // of 96 needs 300, so 1000 pixels shrink to 300 while 200 stay 200. The length may be
        // negative in a mirrored target.
        auto needed = [&](int pixels, int length) {
            const double dots = std::abs(1.0 * length) * most_dots_per_inch / device().dots_per_inch;
            return std::clamp(rounded(std::ceil(dots)), 1, pixels);
        };
        if (const Size size{needed(part.width(), to.width()), needed(part.height(), to.height())};
            size != part.size())
            part = shrunk(part, size);
        // This has to follow begin, which takes coordinates without the origin, as from the other
        // methods.
        to = to.moved(state().origin);
        const bool is_opaque =
            std::ranges::all_of(part.pixels(), [](Pixel pixel) { return pixel >> 24 == 255; });
        const std::string dib = encode_dib(part, is_opaque ? DibOpacity::none : DibOpacity::premultiplied);
        if (is_opaque) {
            const std::size_t rows = read_dib_header(dib)->info_size();
            return file_.add_dib(to, part.bounds(), emf::copy_source, dib.substr(0, rows),
                                 std::string_view{dib}.substr(rows));
        }
        // The 25 fields take 100 bytes behind the 8 of kind and size, which makes blend_size, 108.
        // The bitmap's header starts there and its pixels info_size bytes later. The ones and
        // zeros in the middle are an identity matrix, stored as the bits of floats.
        constexpr int info_size = plain_dib_header_size;
        const int one = std::bit_cast<int>(1.0f);
        file_.add(Emf::alpha_blend,
                  {to.left,
                   to.top,
                   to.right,
                   to.bottom,
                   to.left,
                   to.top,
                   to.width(),
                   to.height(),
                   emf::source_with_opacity,
                   0,
                   0,
                   one,
                   0,
                   0,
                   one,
                   0,
                   0,
                   0,
                   0,
                   emf::blend_size,
                   info_size,
                   emf::blend_size + info_size,
                   static_cast<int>(dib.size()) - info_size,
                   part.width(),
                   part.height()},
                  dib);
    }

    // As bands, which every reader draws.
    void gradient(Rect area, Colour top, Colour bottom) override
    {
        const int bands = std::min(area.height(), most_gradient_bands);
        // Neighbours share an edge, so no gaps arise: a height of 1000 in 256 bands has edges at
        // 0, 3, 7 and so on up to 1000. The 64-bit product cannot overflow.
        auto edge = [&](std::int64_t band) { return saturated(area.top + band * area.height() / bands); };
        for (int band = 0; band < bands; ++band) {
            // Takes the colour in the middle of a band: two bands from 0 to 200 get 50 and 150.
            auto mixed = [&](auto channel) {
                return rounded(std::lerp(channel(top), channel(bottom), (band + 0.5) / bands));
            };
            fill({area.left, edge(band), area.right, edge(band + 1)},
                 rgb(mixed(red_of), mixed(green_of), mixed(blue_of)));
        }
    }

    std::string finish() override
    {
        // Closes the last save and deletes the objects in use. Nothing may be drawn afterwards,
        // since the closing record follows.
        release_state();
        const Size pixels = device().page.size();
        auto millimetres = [&](int count) {
            return std::max(1, rounded(count / device().pixels_per_millimetre()));
        };
        const Size size{millimetres(pixels.width), millimetres(pixels.height)};
        // Uses the rounded millimetres that the header states, not the exact density, so that the
        // frame agrees with the header: 1000 pixels given as 265 millimetres make 26.5 hundredths
        // a pixel.
        const Matrix to_frame{.xx = 100.0 * size.width / pixels.width,
                              .yy = 100.0 * size.height / pixels.height};
        const Point first = transform_point_int(to_frame, {1.0 * drawn_.left, 1.0 * drawn_.top});
        const Point last = transform_point_int(to_frame, {1.0 * drawn_.right, 1.0 * drawn_.bottom});
        return file_.finish({{drawn_.left, drawn_.top, drawn_.right - 1, drawn_.bottom - 1},
                             {first.x, first.y, last.x, last.y},
                             pixels,
                             size},
                            objects_used, description_);
    }

private:
    // Brings the file to the canvas's clip and mode; false when nothing of the area would be seen.
    bool begin(Rect area, const Pen& pen = no_pen)
    {
        // Half of the pen lies outside the outline: a width of 5 reaches 2 pixels further.
        const int reach = pen.style == PenStyle::none ? 0 : std::max(pen.width, 0) / 2;
        const Rect seen = visible(area.grown(reach, reach));
        if (seen.empty())
            return false;
        drawn_ = drawn_.united(seen);
        // The clip goes on top of a fresh save, so that the next change can undo it. Objects and
        // settings are lost here, hence callers select and set only after begin.
        if (const Rect clip = state().clip; clip != clip_ || region() != region_) {
            release_state();
            file_.add(Emf::save, {});
            if (clip != everywhere)
                file_.add(Emf::intersect_clip, {clip.left, clip.top, clip.right, clip.bottom});
            if (!region().is_rectangle())
                file_.add_clip(region().moved(state().origin).pieces(), emf::narrow_clip);
            clip_ = clip;
            region_ = region();
        }
        set(Emf::mix_mode, state().inverting ? emf::mix_invert : emf::mix_copy);
        return true;
    }

    // A clip only widens by going back to the saved state, which has nothing selected or set.
    void release_state()
    {
        // The restore comes first because an object must not be deleted while it is selected. The
        // members are then reset to match the file; copying counts as known because it is the mode
        // a metafile starts with.
        file_.add(Emf::restore, {-1});
        for (int object : {pen_.object, brush_.object, font_.object})
            if (object != 0)
                file_.add(Emf::delete_object, {object});
        pen_ = {};
        brush_ = {};
        font_ = {};
        settings_ = {{Emf::mix_mode, emf::mix_copy}};
    }

    // try_emplace already stores the value of an unknown setting, so comparing alone would find no
    // difference; is_new makes sure that the first value is written.
    void set(Emf setting, int value)
    {
        auto [known, is_new] = settings_.try_emplace(setting, value);
        if (std::exchange(known->second, value) != value || is_new)
            file_.add(setting, {value});
    }

    // Successive pens get the numbers 1, 2, 1 and so on.
    template <typename Value>
    void replace(Selected<Value>& selected, const Value& value, FirstObject first, auto create)
    {
        if (selected.value == value)
            return;
        const int object = selected.object == first ? first + 1 : first;
        create(object);
        file_.add(Emf::select_object, {object});
        if (selected.object != 0)
            file_.add(Emf::delete_object, {selected.object});
        selected = {value, object};
    }

    void select(const Pen& pen)
    {
        replace(pen_, pen, first_pen, [&](int object) { file_.add_pen(object, pen); });
    }
    void select(const Brush& brush)
    {
        replace(brush_, brush, first_brush, [&](int object) {
            file_.add(Emf::create_brush,
                      {object, brush.hollow ? emf::hollow_brush : 0, static_cast<int>(brush.colour), 0});
        });
    }
    void select(const Font& font)
    {
        replace(font_, font, first_font, [&](int object) { file_.add_font(object, font); });
    }

    // Contours of 4 and 3 points put 2, 7, 4, 3 between the bounds and the points; without
    // contours only the number of points stands there.
    void add_points(Emf kind, std::span<const Point> points, std::span<const int> contours = {})
    {
        const Rect bounds = bounds_of(points).moved(state().origin);
        std::vector<int> fields{bounds.left, bounds.top, bounds.right, bounds.bottom};
        if (!contours.empty())
            fields.push_back(static_cast<int>(contours.size()));
        fields.push_back(static_cast<int>(points.size()));
        fields.insert(fields.end(), contours.begin(), contours.end());
        for (Point point : points)
            fields.insert(fields.end(), {placed(point).x, placed(point).y});
        file_.add(kind, fields);
    }

    std::string description_;
    EmfBuilder file_;
    Rect drawn_;
    // The clip and region that the file has in force; begin starts from the saved state again when
    // the canvas differs.
    Rect clip_ = everywhere;
    Region region_;
    Selected<Pen> pen_;
    Selected<Brush> brush_;
    Selected<Font> font_;
    std::map<Emf, int> settings_{{Emf::mix_mode, emf::mix_copy}};
};

} // namespace

std::unique_ptr<EmfWriter> emf_writer(const Device& device, std::string_view description)
{
    return std::make_unique<Writer>(device, description);
}

} // namespace canvas
