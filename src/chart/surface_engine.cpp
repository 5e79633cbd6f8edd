#include "canvas/matrix.hpp"
#include "chart/engine.hpp"
#include "drawing/text_measures.hpp"

#include <cmath>

namespace chart {

namespace {

// In a cube of side 1: x along the categories, y along the series into the depth, z upwards.
struct Spot {
    double x, y, z;
};
using Facet = std::vector<Spot>;

constexpr double depth_across = 0.3, depth_up = 0.3; // how far the back of the cube is seen to be moved
constexpr Colour grid_colour = canvas::rgb(150, 150, 150);
constexpr Colour plain_colour = canvas::rgb(120, 160, 220);

// From blue through green to red.
Colour zone_colour(double height)
{
    auto level = [&](double peak) {
        return 60 + canvas::rounded(195 * std::clamp(1.5 - 4 * std::abs(height - peak), 0.0, 1.0));
    };
    return canvas::rgb(level(0.75), level(0.5), level(0.25));
}

// What of a facet lies above a height (side 1) or below it (-1).
Facet cut(const Facet& facet, double height, int side)
{
    Facet kept;
    for (std::size_t i = 0; i < facet.size(); ++i) {
        const Spot a = facet[i], b = facet[(i + 1) % facet.size()];
        if (side * (a.z - height) >= 0)
            kept.push_back(a);
        if ((a.z - height) * (b.z - height) < 0) {
            const double part = (height - a.z) / (b.z - a.z);
            kept.push_back({std::lerp(a.x, b.x, part), std::lerp(a.y, b.y, part), height});
        }
    }
    return kept;
}

// The light comes from above and the front left.
double light_on(const Facet& triangle)
{
    const Spot a = triangle[0], u{triangle[1].x - a.x, triangle[1].y - a.y, triangle[1].z - a.z},
               v{triangle[2].x - a.x, triangle[2].y - a.y, triangle[2].z - a.z};
    const Spot normal{u.y * v.z - u.z * v.y, u.z * v.x - u.x * v.z, u.x * v.y - u.y * v.x};
    return 0.6 + 0.45 * std::abs(-0.4 * normal.x - 0.4 * normal.y + 0.8 * normal.z) /
                     std::hypot(normal.x, normal.y, normal.z);
}

class SurfaceEngine : public Engine {
    void draw_plot(Cdibdc& context, Rect area) override
    {
        context_ = &context;
        const ValueAxis axis = axis_of(data(), ValueAxis::Foot::at_zero);
        levels_.clear();
        for (double tick : axis.ticks())
            levels_.push_back(axis.part_below(tick));
        const int line = context.font.line_height();
        const int labels = std::max(text_extent(context, axis.label(axis.maximum())).width,
                                    text_extent(context, axis.label(axis.minimum())).width);
        box_ = {area.left + labels + line, area.top + line, area.right - area.width() / 8,
                area.bottom - 5 * line / 2};
        if (box_.empty())
            return;
        draw_walls(axis);
        draw_labels(area);

        // From the back, so that nearer cells cover farther ones. A single row is drawn as a band.
        auto spot = [&](int series, int point) {
            return Spot{1.0 * point / std::max(point_count() - 1, 1),
                        1.0 * series / std::max(series_count() - 1, 1),
                        axis.part_below(
                            value(std::min(series, series_count() - 1), std::min(point, point_count() - 1)))};
        };
        for (int series = std::max(series_count() - 2, 0); series >= 0; --series)
            for (int point = 0; point < std::max(point_count() - 1, 1); ++point)
                draw_cell({spot(series, point), spot(series, point + 1), spot(series + 1, point + 1),
                           spot(series + 1, point)});
        for (int series = series_count() - 1; series >= 0; --series)
            for (int point = 0; point < point_count(); ++point)
                if (std::isfinite(value(series, point)))
                    mark({series, point}, seen(spot(series, point)));
    }

    Point seen(Spot spot) const
    {
        return {box_.left + canvas::rounded(box_.width() * std::lerp(spot.x, spot.y, depth_across)),
                box_.bottom - canvas::rounded(box_.height() * std::lerp(spot.z, spot.y, depth_up))};
    }

    std::vector<Point> seen(const Facet& facet) const
    {
        std::vector<Point> points;
        for (Spot spot : facet)
            points.push_back(seen(spot));
        return points;
    }

    void draw_walls(const ValueAxis& axis)
    {
        context_->pen.alta(PenStyle::solid, 1, grid_colour);
        context_->brush.alta(plot_colour);
        for (const Facet& wall : {Facet{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}},
                                  Facet{{0, 0, 0}, {0, 1, 0}, {0, 1, 1}, {0, 0, 1}},
                                  Facet{{0, 1, 0}, {1, 1, 0}, {1, 1, 1}, {0, 1, 1}}})
            context_->polygon(seen(wall));
        for (double tick : axis.ticks()) {
            const double z = axis.part_below(tick);
            const std::vector<Point> guide = seen(Facet{{0, 0, z}, {0, 1, z}, {1, 1, z}});
            context_->polyline(guide);
            context_->text(guide[0].x - 4, guide[0].y, axis.label(tick), "h2v1");
        }
    }

    void draw_labels(Rect area)
    {
        const int line = context_->font.line_height(), front = seen(Spot{1, 0, 0}).x - box_.left;
        auto category = [&](int point) {
            return text_fit_width(*context_, data().categories[point], front / 4);
        };
        int widest = 0;
        for (int point = 0; point < point_count(); ++point)
            widest = std::max(widest, text_extent(*context_, category(point)).width);
        for (int point = 0; point < point_count();
             point += label_step(point_count(), front, widest + line / 2)) {
            const int x = seen(Spot{1.0 * point / std::max(point_count() - 1, 1), 0, 0}).x;
            context_->text(x, box_.bottom + 3,
                           text_fit_width(*context_, category(point), 2 * (x - area.left)), "h1");
        }
        const int side = box_.bottom - seen(Spot{1, 1, 0}).y;
        for (int series = 0; series < series_count(); series += label_step(series_count(), side, line)) {
            const Point at =
                seen(Spot{1, 1.0 * series / std::max(series_count() - 1, 1), 0}) + Point{line, 0};
            context_->text(at.x, at.y,
                           text_fit_width(*context_, data().series[series].name, area.right - at.x), "v1");
        }
        context_->font.modify("n");
        context_->text(area.right, box_.bottom, data().options.x_title, "h2v2");
        context_->text(box_.left + front / 2, area.bottom, data().options.y_title, "h1v2");
        context_->text(area.left, seen(Spot{0, 0, 1}).y - 2 * line, data().options.z_title, "v2");
        context_->font.modify("n0");
    }

    void draw_cell(const Facet& corners)
    {
        if (!std::ranges::all_of(corners, [](Spot spot) { return std::isfinite(spot.z); }))
            return;
        draw_triangle({corners[0], corners[2], corners[3]});
        draw_triangle({corners[0], corners[1], corners[2]});
        if (!options.mesh)
            return;
        std::vector<Point> outline = seen(corners);
        outline.push_back(outline.front());
        context_->pen.libera();
        if (outline[1].x - outline[0].x > 3)
            return static_cast<void>(context_->polyline(outline));
        context_->polyline(std::span{outline}.first(2)); // so close, the lines across would leave no surface
        context_->polyline(std::span{outline}.subspan(2, 2));
    }

    // In slices between the ticks of the axis.
    void draw_triangle(const Facet& triangle)
    {
        const double light = options.shading ? light_on(triangle) : 1;
        for (std::size_t zone = 0; zone < levels_.size(); ++zone) {
            const double floor = levels_[zone], ceiling = zone + 1 < levels_.size() ? levels_[zone + 1] : 1;
            const Facet slice = cut(cut(triangle, floor, 1), ceiling, -1);
            if (slice.size() < 3)
                continue;
            const Colour colour = shaded(options.zones     ? zone_colour((floor + ceiling) / 2)
                                         : options.shading ? plain_colour
                                                           : canvas::white,
                                         light);
            context_->pen.alta(PenStyle::solid, 1, colour);
            context_->brush.alta(colour);
            context_->polygon(seen(slice));
            Facet contour = slice;
            std::erase_if(contour, [&](Spot spot) { return spot.z != floor; });
            context_->pen.alta(PenStyle::solid, 1, shaded(colour, 0.5));
            if (options.contours && contour.size() == 2)
                context_->polyline(seen(contour));
        }
    }

    // Of the drawing that is under way.
    Cdibdc* context_ = nullptr;
    Rect box_;
    std::vector<double> levels_;
};

} // namespace

std::unique_ptr<Engine> make_surface_engine()
{
    return std::make_unique<SurfaceEngine>();
}

} // namespace chart
