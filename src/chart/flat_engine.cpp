/*
 * Draws the flat chart types on a canvas, either on upright axes or around a centre. Each drawing
 * first computes a layout and keeps it in members, together with the context, the depth and the
 * radius, and the helpers read them from there; they work only once draw_plot has set them. Round
 * types branch off after the legend, bars and piles after the axes, and the other types go through
 * the series group by group. Whatever is drawn for a value is also passed to mark, which is what
 * lets the user point at it later.
 */
#include "canvas/matrix.hpp"
#include "chart/engine.hpp"
#include "core/text/text.hpp"
#include "drawing/text_measures.hpp"

#include <cmath>
#include <numbers>

namespace chart {

using canvas::rounded;
using core::is_one_of;

namespace {

constexpr int dot_radius = 3;
constexpr int narrowest_outlined = 4;
constexpr Colour grid_colour = canvas::rgb(170, 170, 170);

// Offsets from the first series of a group. Bubbles and plain curves don't use them.
enum Price { high, low, open, close };

int group_size(FlatType type)
{
    return is_one_of(type, FlatType::hilo, FlatType::bubble)              ? 2
           : is_one_of(type, FlatType::hilo_open_close, FlatType::candle) ? 4
                                                                          : 1;
}

class FlatEngine : public Engine {
    void draw_plot(Cdibdc& context, Rect area) override
    {
        context_ = &context;
        Cdibgrf frame = frame_for(area);
        layout_ = ChartLayout::scale_axes(frame, context, area, value_axis());
        if (layout_->plot.empty())
            return;
        draw_legend(frame, *layout_, context);
        if (is_one_of(options.type, FlatType::polar, FlatType::radar, FlatType::filled_radar))
            return draw_round();

        // The comparison relies on the order of FlatType: plot, bar, stacking_bar and area are the
        // types that can have depth.
        const bool has_depth = options.effect_3d && options.type <= FlatType::area;
        // A slot of 40 pixels gives a depth of 10 to the right and 6 upwards, as y grows downwards
        // and the division drops the fraction.
        const int depth = has_depth ? std::clamp(slot() / 4, 2, 12) : 0;
        depth_ = {depth, -depth * 2 / 3};
        // The faces reach this far beyond the front to the right, so the plot gives up that strip
        // before the axes are drawn and any value is placed.
        layout_->plot.right -= depth;
        draw_axes(frame, *layout_, context);

        // Seven series of a candle chart make one group of four; the last three don't fill a group
        // and end up as dots.
        const int group = group_size(options.type), grouped = series_count() / group * group;
        if (is_one_of(options.type, FlatType::bar, FlatType::stacking_bar))
            return draw_bars();
        for (int series = 0; series < grouped; series += group)
            if (options.type == FlatType::bubble)
                draw_bubbles(series);
            else if (group > 1)
                draw_prices(series, grouped / group);
            else
                draw_curve(series);
        for (int series = grouped; series < series_count(); ++series)
            draw_dots(series, points_of(series));
    }

    // What the axes and the legend are made from: the texts, without the values.
    Cdibgrf frame_for(Rect area) const
    {
        Cdibgrf frame = data();
        // Options that aren't listed fall back to their defaults, so the user's settings for the
        // plain chart don't leak into these axes.
        frame.options = {.type = ChartType::bars,
                         .in_colour = true,
                         .horizontal_guides = true,
                         .background = plot_colour,
                         .abbreviates_categories = false,
                         .spacing = 6.0 * 1024 / std::max(area.right, 1),
                         .x_title = data().options.x_title,
                         .y_title = data().options.y_title};
        return frame;
    }

    ValueAxis value_axis() const
    {
        // For bubbles the odd series hold sizes, which must not stretch the axis of the values.
        if (options.type != FlatType::stacking_bar)
            return axis_of(data(), ValueAxis::Foot::at_zero,
                           [&](int series) { return options.type != FlatType::bubble || series % 2 == 0; });
        double least = 0, most = 0;
        for (int point = 0; point < point_count(); ++point) {
            // Positive and negative values pile up apart, as draw_bars does it: 3, -2 and 4 need
            // an axis from -2 to 7, not one up to their sum of 5.
            double piles[2] = {};
            for (int series = 0; series < series_count(); ++series)
                piles[value(series, point) < 0] += is_shown(series, point) ? value(series, point) : 0;
            most = std::max(most, piles[0]);
            least = std::min(least, piles[1]);
        }
        return {least, most, ValueAxis::Foot::at_zero};
    }

    bool is_shown(int series, int point) const { return std::isfinite(value(series, point)); }
    int slot() const { return layout_->plot.width() / point_count(); }
    Colour colour(int series) const { return data().series_color(series); }
    Point place(int series, int point) const
    {
        return {layout_->x_to_pixel(point + 1), layout_->y_to_pixel(value(series, point))};
    }

    // Collects the drawable points of a series and marks them on the way, so one call for each
    // series and drawing is enough. Gaps are left out: an index into the result is not a category,
    // and a curve runs straight across a gap.
    std::vector<Point> points_of(int series)
    {
        std::vector<Point> points;
        for (int point = 0; point < point_count(); ++point)
            if (is_shown(series, point))
                mark({series, point}, points.emplace_back(place(series, point)));
        return points;
    }

    void fill(std::span<const Point> corners, Colour inside, bool outlined = true)
    {
        // Without an outline the pen takes the colour of the inside, as a dark border would
        // swallow a shape a few pixels wide.
        context_->pen.alta(PenStyle::solid, 1, outlined ? shaded(inside, 0.4) : inside);
        context_->brush.alta(inside);
        context_->polygon(corners);
    }

    // The face that leads from an edge into the depth.
    void draw_depth(Point from, Point to, Colour inside, bool outlined)
    {
        // The corners go round the face in order; swapping the last two would make the polygon
        // cross itself.
        if (depth_.x != 0)
            fill(std::array{from, from + depth_, to + depth_, to}, inside, outlined);
    }

    void draw_disc(Point centre, int radius, Colour inside)
    {
        context_->pen.alta(PenStyle::solid, 1, shaded(inside, 0.4));
        context_->brush.alta(inside);
        context_->ellipse(centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius);
    }

    void draw_dots(int series, std::span<const Point> points)
    {
        for (Point point : points)
            draw_disc(point, slot() > 2 * dot_radius ? dot_radius : 1, colour(series));
    }

    void draw_curve(int series)
    {
        std::vector<Point> points = points_of(series);
        const bool is_roomy = slot() >= narrowest_outlined;
        // The ribbon behind the curve comes first, so that the line or the area is painted over
        // it.
        for (std::size_t i = 1; i < points.size(); ++i)
            draw_depth(points[i - 1], points[i], shaded(colour(series), 1.4), is_roomy);
        if (options.type == FlatType::area && points.size() > 1) {
            const int ground = layout_->y_to_pixel(0);
            draw_depth(points.back(), {points.back().x, ground}, shaded(colour(series), 0.7), true);
            // Two corners on the zero line close the outline of the area. They are added after the
            // ribbon is drawn, which must follow the curve alone.
            points.insert(points.end(), {{points.back().x, ground}, {points.front().x, ground}});
            return fill(points, colour(series));
        }
        context_->pen.alta(PenStyle::solid, is_roomy ? 2 : 1, colour(series));
        context_->polyline(points);
        draw_dots(series, points);
    }

    // Paints the lighter top and the darker right side first and then the front over them. The
    // whole front is given as the reach, so a click far from the centre still finds the bar.
    void draw_box(DataPoint point, Rect front)
    {
        const Point corners[] = {front.corner(),
                                 {front.right, front.top},
                                 {front.right, front.bottom},
                                 {front.left, front.bottom}};
        const bool outlined = front.width() >= narrowest_outlined;
        draw_depth(corners[0], corners[1], shaded(colour(point.series), 1.4), outlined);
        draw_depth(corners[1], corners[2], shaded(colour(point.series), 0.7), outlined);
        fill(corners, colour(point.series), outlined);
        mark(point, front.centre(), front);
    }

    // From left to right and from below, so that each covers the depth of the one before.
    void draw_bars()
    {
        const bool piles_up = options.type == FlatType::stacking_bar;
        for (int point = 0; point < point_count(); ++point) {
            std::vector<std::pair<Rect, int>> boxes;
            double piles[2] = {};
            for (int series = 0; series < series_count(); ++series) {
                if (!is_shown(series, point))
                    continue;
                double& pile = piles[value(series, point) < 0];
                // The exchange yields the old height as the foot and raises the pile: after a 3, a
                // 4 stands on 3 and ends at 7. Bars side by side all stand on 0.
                const double foot = piles_up ? std::exchange(pile, pile + value(series, point)) : 0;
                const double width = piles_up ? 0.7 : 0.7 / series_count();
                // Category 0 has its centre at 1 and its bars fill 0.65 to 1.35. Two series get
                // 0.35 each and meet at 1; a pile takes the full 0.7.
                const double left = point + 0.65 + (piles_up ? 0 : series * width);
                // A negative value ends below its foot, so the corners are put in order before the
                // box is used.
                boxes.emplace_back(Rect{layout_->x_to_pixel(left),
                                        layout_->y_to_pixel(foot + value(series, point)),
                                        layout_->x_to_pixel(left + width), layout_->y_to_pixel(foot)}
                                       .normalised(),
                                   series);
            }
            // A larger top is lower on the screen and is drawn earlier. Series order alone would
            // not do, since negative values pile downwards.
            if (piles_up)
                std::ranges::stable_sort(boxes, std::greater{},
                                         [](const auto& box) { return box.first.top; });
            for (const auto& [front, series] : boxes)
                draw_box({series, point}, front);
        }
    }

    void draw_prices(int first, int groups)
    {
        const int group = group_size(options.type), half = std::clamp(slot() / groups / 4, 1, 12);
        // Spreads the groups over 0.7 of the slot, around its centre: with two groups and a slot
        // of 40 pixels the shifts are -7 and 7.
        const int shift = rounded(slot() * 0.7 * ((first / group + 0.5) / groups - 0.5));
        for (int point = 0; point < point_count(); ++point) {
            std::vector<Point> at;
            // Stops at the first price that is missing; an incomplete group is then skipped for
            // this category, so the indexes below are valid.
            for (int price = 0; price < group && is_shown(first + price, point); ++price)
                at.push_back(place(first + price, point) + Point{shift, 0});
            if (std::ssize(at) < group)
                continue;
            context_->pen.alta(PenStyle::solid, half > 1 ? 2 : 1, colour(first));
            context_->polyline(std::span{at}.first(2));
            if (options.type == FlatType::candle) {
                // A smaller y is a higher price, so the body is white when the close is above the
                // open and filled otherwise.
                context_->brush.alta(at[close].y < at[open].y ? canvas::white : colour(first));
                context_->rectangle(at[open].x - half, at[open].y, at[close].x + half, at[close].y);
            }
            for (int price = 0; price < group; ++price) {
                // The open has its tick on the left only and the close on the right only, while
                // high and low reach to both sides. The anchor moves to the middle of the half
                // that is drawn.
                const int left = price == close ? 0 : half, right = price == open ? 0 : half;
                context_->pen.alta(PenStyle::solid, 2, colour(first + price));
                context_->line(at[price].x - left, at[price].y, at[price].x + right, at[price].y);
                mark({first + price, point}, at[price] + Point{(right - left) / 2, 0});
            }
        }
    }

    // The area of a bubble tells its size.
    void draw_bubbles(int series)
    {
        const ValueAxis sizes =
            axis_of(data(), ValueAxis::Foot::at_zero, [](int other) { return other % 2 == 1; });
        // One scale for all the size series, so that bubbles of different series can be compared.
        // Negative sizes count by their magnitude.
        const double largest = std::max(sizes.maximum(), -sizes.minimum());
        for (int point = 0; point < point_count(); ++point) {
            if (!is_shown(series, point) || !is_shown(series + 1, point))
                continue;
            // The root makes the area follow the size. With a slot of 40 and a plot 300 high, a
            // size equal to the largest adds 20 pixels to the base radius of 3, and a quarter of
            // it adds 10.
            const int radius = dot_radius + rounded(std::sqrt(std::abs(value(series + 1, point)) / largest) *
                                                    std::min(slot() / 2, layout_->plot.height() / 10));
            const Point centre = place(series, point);
            draw_disc(centre, radius, colour(series));
            mark({series, point}, centre, Rect::at(centre, {}).grown(radius, radius));
            // The size is picked at the right edge of the bubble, the value anywhere else in its
            // box.
            mark({series + 1, point}, centre + Point{radius, 0});
        }
    }

    // The categories go round clockwise from the top; the axis' minimum is the centre.
    Point round_place(int point, double part) const
    {
        // With four categories, point 1 is at a quarter turn, straight to the right of the centre.
        // A part of 1 lies on the outer ring and label_distance gives the place of the names.
        const double angle = 2 * std::numbers::pi * point / point_count();
        const double reach = part * radius_;
        return layout_->plot.centre() +
               Point{rounded(reach * std::sin(angle)), rounded(-reach * std::cos(angle))};
    }

    // What leaves room for the names at both sides.
    double round_radius() const
    {
        const Rect plot = layout_->plot;
        int widest = 0;
        for (const std::string& category : data().categories)
            widest = std::max(widest, text_block_size(*context_, category).width);
        // The names claim at most a quarter of the width: in a plot 400 wide, a name of 150 pixels
        // counts as 100, so that a long one cannot squeeze the chart to nothing.
        return std::min(0.46 * std::min(plot.width(), plot.height()),
                        (0.5 * plot.width() - std::min(widest, plot.width() / 4)) / label_distance);
    }

    void draw_round_grid()
    {
        const Point centre = layout_->plot.centre();
        context_->pen.alta(PenStyle::solid, 1, grid_colour);
        context_->brush.alta_stock(drawing::StockBrush::none);
        for (double tick : layout_->axis.ticks()) {
            std::vector<Point> ring;
            for (int point = 0; point < point_count(); ++point)
                ring.push_back(round_place(point, layout_->axis.part_below(tick)));
            // Point 0 is straight above the centre, so its height is the radius of the ring.
            const Rect box = Rect::at(centre, {}).grown(centre.y - ring[0].y, centre.y - ring[0].y);
            // One or two categories make no polygon, so they get circles as well.
            if (options.type == FlatType::polar || point_count() < 3)
                context_->ellipse(box.left, box.top, box.right, box.bottom);
            else
                context_->polygon(ring);
            context_->text(ring[0].x - 2, ring[0].y, layout_->axis.label(tick), "h2v1");
        }
        std::vector<std::string> labels = data().categories;
        // Six radii stand for the length of the outer ring, a little less than the true 2 pi. A
        // category whose name is empty gets no spoke either.
        thin_out(labels, *context_, 6 * (centre.y - round_place(0, 1).y), layout_->plot.width() / 4);
        for (int point = 0; point < point_count(); ++point) {
            if (labels[point].empty())
                continue;
            const Point end = round_place(point, 1), label = round_place(point, label_distance);
            context_->line(centre.x, centre.y, end.x, end.y);
            context_->text(label.x, label.y, labels[point],
                           label.x == centre.x  ? (label.y < centre.y ? "h1v2" : "h1v0")
                           : label.x > centre.x ? "h0v1"
                                                : "h2v1");
        }
    }

    void draw_round()
    {
        radius_ = round_radius();
        std::vector<std::vector<Point>> curves(series_count());
        for (int series = 0; series < series_count(); ++series) {
            for (int point = 0; point < point_count(); ++point)
                if (is_shown(series, point))
                    mark({series, point}, curves[series].emplace_back(round_place(
                                              point, layout_->axis.part_below(value(series, point)))));
            if (options.type == FlatType::filled_radar)
                fill(curves[series], shaded(colour(series), 1.6));
        }
        // The grid goes over the filled shapes, which would hide it, and under the curves and
        // dots.
        draw_round_grid();
        for (int series = 0; std::vector<Point> & curve : curves) {
            // Repeating the first point closes the ring. It happens after the marks were made, so
            // the point isn't marked twice, and an empty curve has no first point to repeat.
            if (options.type != FlatType::polar && !curve.empty())
                curve.push_back(curve.front());
            context_->pen.alta(PenStyle::solid, slot() >= narrowest_outlined ? 2 : 1, colour(series));
            context_->polyline(curve);
            draw_dots(series++, curve);
        }
    }

    // Of the drawing that is under way.
    Cdibdc* context_ = nullptr;
    // Read without a check by the helpers, so none of them may be called before draw_plot has
    // assigned it.
    std::optional<ChartLayout> layout_;
    // Offset from the front to the back; an x of 0 means a chart without depth.
    Point depth_;
    // Pixels from the centre to the outer ring. draw_round sets it before the first call of
    // round_place.
    double radius_ = 0;
};

} // namespace

std::unique_ptr<Engine> make_flat_engine()
{
    return std::make_unique<FlatEngine>();
}

} // namespace chart
