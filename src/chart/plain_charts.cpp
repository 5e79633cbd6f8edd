/*
 * Draws line, bar and pie charts straight onto a canvas, in a layout that the caller has worked
 * out, and the samples that show an entry's look. Lines and bars put all their shapes down first
 * and their labels afterwards, through a LabelWriter that drops those without room; a pie writes
 * each label along with its slice. Pens, brushes and fill colours come from the same chart
 * settings for samples and shapes, which keeps the two alike.
 */
#include "chart/chart_layout.hpp"
#include "core/text/numbers.hpp"
#include "drawing/text_measures.hpp"

#include <cmath>
#include <numbers>

namespace chart {

namespace {

constexpr int narrowest_bar = 6;
constexpr int dot_radius = 3;
constexpr double half_turn = std::numbers::pi;

// Without colours the series differ by the width of their lines.
void take_pen(const Cdibgrf& chart, Cdibdc& context, int series, PenStyle style)
{
    // In black, three series get widths of 3, 2 and 1, so the first is the thickest and later ones
    // stay visible on top of it.
    if (chart.options.in_colour)
        context.pen.alta(style, chart.line_width(), chart.series_color(series));
    else
        context.pen.alta(style, static_cast<int>(chart.series.size()) - series, canvas::black);
}

// The list of styles may be shorter than the series; the rest share the common style.
PenStyle style_of(const Cdibgrf& chart, int series)
{
    return series < std::ssize(chart.line_styles) ? chart.line_styles[series] : chart.options.line_style;
}

// Writes the values of a chart; one that would cover another is left out.
class LabelWriter {
public:
    enum class Place { above, around };

    LabelWriter(Cdibdc& context, Place place)
        : context_(context)
        , place_(place)
    {
    }

    // The first label to claim a place keeps it, so the order of the calls decides which ones
    // survive. The rectangle must match the alignment passed to the text call, or the test would
    // guard the wrong spot.
    void write(Point at, const std::string& text)
    {
        const drawing::Size size = text_block_size(context_, text);
        const Point corner{at.x - size.width / 2,
                           at.y - (place_ == Place::above ? size.height : size.height / 2)};
        const Rect room = Rect::at(corner, size);
        if (std::ranges::any_of(taken_, [&](const Rect& other) { return !room.intersected(other).empty(); }))
            return;
        taken_.push_back(room);
        context_.text(at.x, at.y, text, place_ == Place::above ? "h1v2" : "h1v1f1");
    }

private:
    Cdibdc& context_;
    const Place place_;
    // Lives as long as the writer, so one writer has to serve all the series of a drawing for
    // their labels to avoid each other.
    std::vector<Rect> taken_;
};

void draw_point_labels(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    const ValueLabels labels = chart.options.value_labels;
    LabelWriter writer{context, LabelWriter::Place::around};
    for (int series = 0; series < std::ssize(chart.series); ++series) {
        const std::vector<double>& values = chart.series[series].values;
        take_pen(chart, context, series, chart.options.line_style);
        for (std::size_t i = 0; i < values.size(); ++i) {
            // Only the first and the last position count as ends; if the value there is a gap,
            // that end stays without a number.
            const bool is_an_end = i == 0 || i + 1 == values.size();
            if (std::isfinite(values[i]) && (labels != ValueLabels::series_numbers_at_the_ends || is_an_end))
                writer.write({layout.x_to_pixel(i + 1.0), layout.y_to_pixel(values[i])},
                             labels == ValueLabels::values ? value_label(chart, values[i])
                                                           : core::int_to_text_grouped(series + 1));
        }
    }
}

// Values of the other sign have no slice, and no share in the whole.
double whole_of(std::span<const double> values)
{
    // For 5, 3 and -2 the whole is 8. For -5, -3 and 2 it is -8, which makes the share of -5 a
    // positive 0.625 and that of 2 negative, so draw_pie passes it over.
    double above = 0, below = 0;
    for (double value : values)
        if (std::isfinite(value))
            (value > 0 ? above : below) += value;
    return is_nothing(above + below) ? 0 : above + below > 0 ? above : below;
}

} // namespace

void draw_sample(const Cdibgrf& chart, Cdibdc& context, int entry, Rect room)
{
    // The entries of a pie are its categories, those of the other types its series, and the fill
    // colour depends on which of them is counted.
    const bool is_pie = chart.options.type == ChartType::pie;
    if (is_pie || chart.options.type == ChartType::bars) {
        const int count = static_cast<int>(is_pie ? chart.categories.size() : chart.series.size());
        context.pen.libera();
        return draw_bar(context, room.grown(0, -room.height() / 8), chart.fill_colour(entry, count));
    }
    const Point centre = room.centre();
    take_pen(chart, context, entry, style_of(chart, entry));
    context.line(room.left, centre.y, room.right, centre.y);
    // Relies on the order of ValueLabels: the kinds after values put series numbers at the points,
    // and the sample shows the same number, counted from 1.
    if (chart.options.value_labels > ValueLabels::values)
        context.text(centre.x, centre.y, core::int_to_text_grouped(entry + 1), "h1v1f1");
}

void draw_lines(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    const int count = static_cast<int>(chart.series.size());
    for (int series = 0; series < count; ++series) {
        std::vector<Point> points;
        // The category advances even for a gap, so the points after it keep their places; the line
        // joins the neighbours of the gap.
        for (int category = 1; double value : chart.series[series].values)
            if (const int x = layout.x_to_pixel(category++); std::isfinite(value))
                points.push_back({x, layout.y_to_pixel(value)});
        take_pen(chart, context, series, style_of(chart, series));
        context.polyline(points);
        // A line needs two points, so a lone value is shown as a dot in the colour of the pen.
        if (points.size() == 1) {
            context.brush.alta(context.pen.value().colour);
            const Rect dot = Rect::at(points[0], {}).grown(dot_radius, dot_radius);
            context.ellipse(dot.left, dot.top, dot.right, dot.bottom);
        }
    }
    if (chart.options.value_labels != ValueLabels::none)
        draw_point_labels(chart, layout, context);
}

void draw_bars(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    const int count = static_cast<int>(chart.series.size());
    // Categories 90 pixels apart with three series give bars of 20, starting 30 and 10 pixels left
    // of the centre and 10 right of it.
    const int share = 2 * (layout.x_to_pixel(2) - layout.x_to_pixel(1)) / 3 / count;
    // When the share drops below 6 pixels the bars keep that width but still advance by the share,
    // so later series partly cover earlier ones.
    const int width = std::max(share, narrowest_bar);
    auto for_each_bar = [&](auto&& act) {
        for (int series = 0; series < count; ++series)
            for (int category = 1; double value : chart.series[series].values) {
                const int x = layout.x_to_pixel(category++) + series * share - count * share / 2;
                if (!is_nothing(value))
                    act(series, value, Point{x, layout.y_to_pixel(value)});
            }
    };
    for_each_bar([&](int series, double, Point corner) {
        draw_bar(context, {corner.x, corner.y, corner.x + width, layout.plot.bottom},
                 chart.fill_colour(series, count));
    });
    LabelWriter writer{context, LabelWriter::Place::above};
    // A second round over the same bars, so that no bar is painted over a label.
    if (chart.options.value_labels != ValueLabels::none)
        for_each_bar([&](int, double value, Point corner) {
            writer.write(corner + Point{width / 2, 0}, value_label(chart, value));
        });
}

void draw_pie(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    const std::vector<double>& values = chart.series.front().values;
    const double width = layout.plot.width(), height = layout.plot.height();
    const double whole = whole_of(values);
    const bool in_percent = chart.options.value_labels == ValueLabels::percentages;
    auto label_of = [&](int slice) {
        // Called only when the whole is not 0. Slices of 5 percent or less stay without a label.
        const double share = values[slice] / whole;
        return chart.options.value_labels == ValueLabels::none || share <= 0.05 ? ""
               : in_percent ? value_label(chart, share * 100) + "%"
                            : value_label(chart, values[slice]);
    };
    int widest = 0;
    for (int i = 0; i < layout.categories && whole != 0; ++i)
        if (const std::string label = label_of(i); !label.empty())
            widest = std::max(widest, text_extent(context, label + " ").width);
    // The pie stays centred in the plot, so the narrower side, up to the edge of the area or to
    // the legend, limits the labels on both.
    const int centre = layout.plot.centre().x,
              end = chart.options.legend == Legend::none ? layout.area.right : layout.legend.left,
              room = std::min(centre - layout.area.left, end - centre);
    // Wide labels shrink the pie, but a third of the room is kept for it however long they are.
    const double radius =
        std::min(0.45 * std::min(width, height), std::max(room - widest, room / 3) / label_distance);
    auto at = [&](double x, double y) {
        return Point{static_cast<int>(layout.plot.left + width / 2 + radius * x),
                     static_cast<int>(layout.plot.top + height / 2 + radius * y)};
    };
    // Far out, so that the ends of a thin slice never fall on one pixel, which would mean the whole pie.
    auto ray = [&](double angle) { return at(100 * std::cos(angle), -100 * std::sin(angle)); };
    const Point first = at(-1, -1), last = at(1, 1);

    // Starts at the top and goes clockwise, as the angle falls: a first share of 0.25 runs from a
    // quarter turn down to 0, the upper right quarter.
    double start = half_turn / 2;
    for (int i = 0; i < layout.categories && whole != 0; ++i) {
        const double share = values[i] / whole;
        // Also drops values of the other sign, whose share is negative. The start stays where it
        // was, so the next slice leaves no hole here.
        if (is_nothing(values[i]) || share < 0.003)
            continue;
        const double end = start - 2 * half_turn * share, middle = (start + end) / 2;
        context.brush.alta(chart.fill_colour(i, layout.categories));
        context.pen.alta(chart.options.line_style, chart.line_width(), canvas::rgb(128, 128, 128));
        // Above 0.9995 both rays are made equal on purpose, which draws the full circle.
        context.pie(first.x, first.y, last.x, last.y, ray(share > 0.9995 ? start : end), ray(start));
        const Point label = at(label_distance * std::cos(middle), -label_distance * std::sin(middle));
        // Names on the right half begin at their point and those on the left end there, so the
        // text grows away from the pie.
        context.text(label.x, label.y, label_of(i), std::cos(middle) > 0 ? "h0v1" : "h2v1");
        start = end;
    }
}

} // namespace chart
