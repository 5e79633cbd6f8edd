#pragma once

#include "canvas/matrix.hpp"
#include "canvas/metafile/records.hpp"
#include "canvas/region.hpp"

#include <map>
#include <unordered_map>
#include <variant>

namespace canvas {

// Other programs fill a shape with a gradient in three steps: its colours by XOR, the shape in black and
// the same colours again. Where there is no XOR, only these are drawn, and only inside the shape.
enum class GradientStep { none, first_colour, shape, last_colour };
using GradientSteps = std::unordered_map<std::size_t, GradientStep>; // by the number of the record
GradientSteps find_gradients(std::string_view emf);

// Carries out the records of a metafile on a canvas.
class EmfPlayer {
public:
    EmfPlayer(const EmfHeader& header, GradientSteps gradients, Canvas& canvas, Rect area);
    void play(Emf kind, RecordFields& fields);

private:
    // A brush: plain, hatched, or with a picture that repeats.
    struct Filling {
        Brush brush = {};
        int strokes = 0; // the directions of its hatching
        Bitmap tile = {};
        bool is_mask = false; // the tile takes the colours of the text and its background
    };
    struct State {
        Region clip;       // on the canvas
        Region fixed_clip; // which no later clip widens
        Region visible;    // inside both
        int map_mode = 1;
        Point window_origin = {}, window_extent = {1, 1}, viewport_origin = {}, viewport_extent = {1, 1};
        Matrix world = {};
        Pen pen = {.width = 0};
        Filling filling = {};
        Font font = {};
        Colour text_colour = black;
        Colour background_colour = white;
        bool opaque_background = true;
        int mix = emf::mix_copy;
        bool clockwise = false;
        int text_alignment = 0;
        FillRule rule = FillRule::alternate;
        Point position = {};
    };
    using Object = std::variant<Pen, Filling, Font>;
    using Figure = std::vector<Point>; // on the canvas
    enum class Paint { outline, inside, both };

    // emf_player.cpp: the state
    const Region& visible();
    bool is_in_gradient() const { return gradient_shape_ && state_.mix == emf::mix_xor; }
    void change_state(Emf kind, RecordFields& fields);
    void modify_world(RecordFields& fields);
    const Object* find_object(std::uint32_t object) const;
    void select(std::uint32_t object);
    void create(Emf kind, RecordFields& fields);
    Matrix page_matrix() const;
    Point mapped(Point point) const { return transform_point_int(matrix_, {1.0 * point.x, 1.0 * point.y}); }
    Rect mapped(Rect area) const;
    Pen pen() const;
    void mix_in(Colour colour);

    // emf_shapes.cpp; each answers whether the record was one of its own
    bool draw_lines(Emf kind, RecordFields& fields);
    bool draw_box(Emf kind, RecordFields& fields);
    bool use_path(Emf kind, RecordFields& fields);
    void draw_points(Emf kind, RecordFields& fields, bool is_short);
    void draw_typed_points(RecordFields& fields, bool is_short);
    void draw_angle_arc(RecordFields& fields);
    bool draw_arc_to(const Shape& arc, bool is_backwards);
    void continue_figure(Figure figure);
    void draw_figures(std::vector<Figure> figures, Paint paint);

    // emf_regions.cpp
    bool use_region(Emf kind, RecordFields& fields);
    Region region_of(const std::vector<Rect>& pieces, const Matrix& placement) const;
    void clip_to(const Region& region, Region::Combination how);

    // emf_brushes.cpp
    static Filling read_brush(Emf kind, RecordFields& fields);
    void draw_shape(const Shape& shape, const Pen& outline);
    void fill(const Region& region, const Filling& filling);

    // emf_pictures.cpp
    bool draw_picture(Emf kind, RecordFields& fields);
    void draw_text(Emf kind, RecordFields& fields);
    void draw_small_text(RecordFields& fields);
    void write(Point given, std::u16string_view units, const std::vector<double>& given_advances);
    void draw_blit(Emf kind, RecordFields& fields);
    void draw_bitmap(Bitmap bitmap, Rect from, Rect to, std::uint32_t operation);
    void draw_gradient(RecordFields& fields);

    Canvas& canvas_;
    const EmfHeader header_;
    const Rect area_;
    const GradientSteps gradients_;
    std::size_t record_ = 0;
    GradientStep step_ = GradientStep::none; // of this record
    std::optional<Region> gradient_shape_;
    std::optional<Region> gradient_visible_; // the part of it inside the next
    Region clip_of_gradient_;
    const Matrix to_canvas_; // from the pixels of the recording
    Matrix matrix_;          // from the coordinates of the records
    State state_;
    std::vector<State> saved_;
    std::map<std::uint32_t, Object> objects_;
    std::vector<Figure> path_;
    bool is_in_path_ = false;
    bool figure_is_open_ = false;
    Bitmap mask_; // of a picture that comes as two: first where it is, then its colours
    // Of all clips. After so many they are rectangles, so that a file cannot take for ever.
    std::int64_t pieces_left_ = 4'000'000;
};

} // namespace canvas
