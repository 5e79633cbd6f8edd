/*
 * Plays the records of a metafile one by one, keeping between them the state that each record
 * changes or draws with. play_emf() reads the header, looks through the records for gradients and
 * then hands each record to play(). There the record is offered to the drawing handlers in turn,
 * and one that none of them claims goes to change_state(). After that matrix_ is computed anew
 * from the page and world settings, so the handlers find it ready. Created objects wait in
 * objects_ until a record selects them, which copies them into state_.
 */
#include "canvas/metafile/emf_player.hpp"

#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"

#include <cmath>

namespace canvas {

namespace {

constexpr int clockwise = 2;

Vertex pixels_per_millimetre(const EmfHeader& header)
{
    // The lower limit of 1 keeps a header with zero millimetres from dividing by zero.
    return {1.0 * header.device_pixels.width / std::max(header.device_millimetres.width, 1),
            1.0 * header.device_pixels.height / std::max(header.device_millimetres.height, 1)};
}

// The frame says what the picture is. Where the bounds say the same they say it more exactly.
Matrix picture_to_area(const EmfHeader& header, Rect area)
{
    // Gives the factor and offset that take first to the start of the area and last to its end.
    // The frame is in hundredths of a millimetre: at 4 pixels per millimetre, 0 to 2500 becomes 0
    // to 100. Bounds of 0 to 99 are close enough to replace it, and give the same 0 to 100 because
    // their end is inclusive. A size of 200 then gives the factor 2.
    auto stretch = [](double scale, int frame_start, int frame_end, int start, int end, int to, int size) {
        double first = frame_start * scale / 100, last = frame_end * scale / 100;
        // An empty or reversed frame falls back on the bounds too. Those come out at least one
        // pixel wide, so the divisions below never meet zero.
        if (last <= first || (std::abs(first - start) < 1 && std::abs(last - end - 0.5) < 1.5)) {
            first = start;
            last = std::max(end, start) + 1.0;
        }
        return std::pair{size / (last - first), to - first * size / (last - first)};
    };
    const auto& [bounds, frame, pixels, millimetres, palette_entries] = header;
    const Vertex scale = pixels_per_millimetre(header);
    auto [xx, dx] =
        stretch(scale.x, frame.left, frame.right, bounds.left, bounds.right, area.left, area.width());
    auto [yy, dy] =
        stretch(scale.y, frame.top, frame.bottom, bounds.top, bounds.bottom, area.top, area.height());
    return {xx, 0, dx, 0, yy, dy};
}

Matrix read_matrix(RecordFields& fields)
{
    Matrix matrix;
    // The record keeps both offsets last, while the members of Matrix stand in another order, so
    // each element is named.
    for (double* element : {&matrix.xx, &matrix.yx, &matrix.xy, &matrix.yy, &matrix.dx, &matrix.dy})
        *element = fields.real();
    return matrix;
}

} // namespace

// The picture is placed by the area as given, but clips start from the normalised one. Members are
// initialised in the order of their declaration, so area_ must stay before state_ there, and
// to_canvas_ before matrix_.
EmfPlayer::EmfPlayer(const EmfHeader& header, GradientSteps gradients, Canvas& canvas, Rect area)
    : canvas_(canvas)
    , header_(header)
    , area_(area.normalised())
    , gradients_(std::move(gradients))
    , to_canvas_(picture_to_area(header, area))
    , matrix_(to_canvas_)
    , state_{area_, area_, area_}
{
}

void EmfPlayer::play(Emf kind, RecordFields& fields)
{
    // step_ still belongs to the record before this one, so the shape lasts through the whole
    // record of the last colours and is dropped at the next.
    if (step_ == GradientStep::last_colour)
        gradient_shape_.reset();
    // Every record is counted, also those skipped below, or the numbers would no longer match the
    // keys of gradients_.
    const auto step = gradients_.find(record_++);
    step_ = step == gradients_.end() ? GradientStep::none : step->second;
    if (step_ == GradientStep::first_colour)
        return;
    const ClippedToRegion clipped{canvas_, visible()};
    // Set anew for each record, which also undoes what mix_in() chose during the last one.
    canvas_.set_inverting(state_.mix == emf::mix_invert);
    if (draw_lines(kind, fields) || draw_box(kind, fields) || use_path(kind, fields) ||
        use_region(kind, fields) || draw_picture(kind, fields))
        return;
    change_state(kind, fields);
    // A point goes through the world transform first, then the page, then to the canvas.
    matrix_ = matrix_multiply(to_canvas_, matrix_multiply(page_matrix(), state_.world));
}

const Region& EmfPlayer::visible()
{
    if (!is_in_gradient())
        return state_.visible;
    // The intersection is kept and made again only when the clip has changed since.
    if (!gradient_visible_ || clip_of_gradient_ != state_.visible) {
        clip_of_gradient_ = state_.visible;
        gradient_visible_ = gradient_shape_->combined(state_.visible, Region::Combination::both);
    }
    return *gradient_visible_;
}

// clang-format off
void EmfPlayer::change_state(Emf kind, RecordFields& fields)
{
    switch (kind) {
    case Emf::map_mode: state_.map_mode = fields.number(); break;
    case Emf::window_origin: state_.window_origin = fields.point(); break;
    case Emf::window_extent: state_.window_extent = fields.point(); break;
    case Emf::viewport_origin: state_.viewport_origin = fields.point(); break;
    case Emf::viewport_extent: state_.viewport_extent = fields.point(); break;
    case Emf::world_transform: state_.world = read_matrix(fields); break;
    case Emf::modify_world_transform: modify_world(fields); break;
    case Emf::text_colour: state_.text_colour = fields.colour(); break;
    case Emf::text_alignment: state_.text_alignment = fields.number(); break;
    case Emf::background_colour: state_.background_colour = fields.colour(); break;
    case Emf::background_mode: state_.opaque_background = fields.number() != emf::transparent_background; break;
    case Emf::fill_mode: state_.rule = fields.number() == emf::winding_fill ? FillRule::winding : FillRule::alternate; break;
    case Emf::mix_mode: state_.mix = fields.number(); break;
    case Emf::arc_direction: state_.clockwise = fields.number() == clockwise; break;
    case Emf::select_object: select(fields.code()); break;
    // A selected object stays in use after this, as state_ holds its own copy.
    case Emf::delete_object: objects_.erase(fields.code()); break;
    // The copy includes clips, position and transforms, but not the objects or the path.
    case Emf::save: saved_.push_back(state_); break;
    case Emf::restore:
        // A negative level counts back from the newest, a positive one from the oldest, starting
        // at 1. With three states saved, -1 becomes index 2 and 1 becomes index 0; 0 becomes -1
        // and is ignored. The restored state and all saved after it are dropped.
        if (std::int64_t level = fields.number(); (level += level < 0 ? std::ssize(saved_) : -1) >= 0 && level < std::ssize(saved_)) {
            state_ = saved_[level];
            saved_.erase(saved_.begin() + level, saved_.end());
        }
        break;
    default: create(kind, fields);
    }
}
// clang-format on

void EmfPlayer::modify_world(RecordFields& fields)
{
    const Matrix given = read_matrix(fields);
    // Indexed by mode less one. In the second the given matrix acts before the present world
    // transform, in the third after it.
    const Matrix by_mode[] = {matrix_identity, matrix_multiply(state_.world, given),
                              matrix_multiply(given, state_.world), given};
    // Mode 0 wraps round to a huge number and so fails the test, like any above 4.
    if (std::uint32_t mode = fields.code() - 1; mode < std::size(by_mode))
        state_.world = by_mode[mode];
}

void EmfPlayer::create(Emf kind, RecordFields& fields)
{
    // The number comes first in the record, before what the readers below expect. Creating under a
    // number in use replaces the old object.
    const std::uint32_t object = fields.code();
    if (kind == Emf::create_pen || kind == Emf::create_wide_pen) {
        objects_[object] = read_pen_record(kind, fields);
    } else if (core::is_one_of(kind, Emf::create_brush, Emf::create_mono_brush, Emf::create_pattern_brush)) {
        objects_[object] = read_brush(kind, fields);
    } else if (kind == Emf::create_font) {
        objects_[object] = read_font_record(fields);
    }
}

const EmfPlayer::Object* EmfPlayer::find_object(std::uint32_t object) const
{
    static const Object stock[] = {Filling{{white}},
                                   Filling{{rgb(192, 192, 192)}},
                                   Filling{{rgb(128, 128, 128)}},
                                   Filling{{rgb(64, 64, 64)}},
                                   Filling{{black}},
                                   Filling{no_brush},
                                   Pen{.width = 0, .colour = white},
                                   Pen{.width = 0},
                                   no_pen};
    // Numbers below the stock objects wrap round to large ones and miss the table, whose order is
    // that of the stock numbers.
    if (std::uint32_t number = object - static_cast<std::uint32_t>(emf::stock_object);
        number < std::size(stock))
        return &stock[number];
    const auto found = objects_.find(object);
    return found == objects_.end() ? nullptr : &found->second;
}

void EmfPlayer::select(std::uint32_t object)
{
    const Object* chosen = find_object(object);
    // With a null pointer get_if() gives null, so an unknown number leaves the selection as it
    // was.
    if (auto pen = std::get_if<Pen>(chosen))
        state_.pen = *pen;
    else if (auto filling = std::get_if<Filling>(chosen))
        state_.filling = *filling;
    else if (auto font = std::get_if<Font>(chosen))
        state_.font = *font;
}

Matrix EmfPlayer::page_matrix() const
{
    constexpr double millimetres_of_unit[] = {0.1, 0.01, 0.254, 0.0254,
                                              25.4 / 1440}; // modes 2 to 6; y upwards
    Vertex scale{1, 1};
    if (state_.map_mode >= 2 && state_.map_mode < emf::isotropic) {
        const double unit = millimetres_of_unit[state_.map_mode - 2];
        // At 4 pixels per millimetre, 100 units of 0.1 millimetres in mode 2 make 40 pixels. The
        // minus turns the upward y of these modes downward.
        scale = {pixels_per_millimetre(header_).x * unit, -pixels_per_millimetre(header_).y * unit};
    } else if (state_.map_mode >= emf::isotropic && state_.window_extent.x != 0 &&
               state_.window_extent.y != 0) {
        scale = {1.0 * state_.viewport_extent.x / state_.window_extent.x,
                 1.0 * state_.viewport_extent.y / state_.window_extent.y};
        // Both axes take the smaller scale but keep their own signs: 2 and -0.5 become 0.5 and
        // -0.5.
        if (const double least = std::min(std::abs(scale.x), std::abs(scale.y));
            state_.map_mode == emf::isotropic)
            scale = {std::copysign(least, scale.x), std::copysign(least, scale.y)};
    }
    // The window origin goes before scaling, the viewport origin is added after it: with origins
    // 10 and 5 and scale 2, x = 30 becomes 45.
    const Matrix from_window{.dx = -1.0 * state_.window_origin.x, .dy = -1.0 * state_.window_origin.y};
    return matrix_translate(matrix_scale(from_window, scale.x, scale.y), state_.viewport_origin.x,
                            state_.viewport_origin.y);
}

Rect EmfPlayer::mapped(Rect area) const
{
    // Two corners are enough only while the matrix keeps the axes. A mirroring matrix gives the
    // edges in reverse, so callers may have to normalise.
    const Point first = mapped(area.corner()), last = mapped(Point{area.right, area.bottom});
    return {first.x, first.y, last.x, last.y};
}

Pen EmfPlayer::pen() const
{
    Pen pen = state_.pen;
    // Scaled in a copy, so that the selected pen keeps its recorded width and follows later
    // transforms.
    pen.width = rounded(pen.width * matrix_mean_scale(matrix_));
    return pen;
}

// White by XOR inverts what is under it. The other mixtures are for screens of few colours.
void EmfPlayer::mix_in(Colour colour)
{
    // In a gradient the colours are drawn as they are, since their first round was skipped and
    // visible() already confines them to the shape.
    if (state_.mix == emf::mix_xor && !is_in_gradient())
        canvas_.set_inverting(colour == white);
}

int play_emf(std::string_view emf, Canvas& canvas, Rect area)
{
    if (std::optional<EmfHeader> header = read_emf_header(emf)) {
        // The gradients must be known before playing starts, because play() has to skip the first
        // colours when it meets them.
        EmfPlayer player{*header, find_gradients(emf), canvas, area};
        if (for_each_record(emf, [&](Emf kind, RecordFields& fields) { player.play(kind, fields); }))
            return 0;
    }
    return core::error_printf("%s (EMF)", core::translate("Archivo dañado"));
}

} // namespace canvas
