#include "chart/chart_layout.hpp"
#include "core/text/numbers.hpp"

#include <cmath>
#include <numbers>

namespace chart {

namespace {

constexpr int narrowest_bar = 6;
constexpr double half_turn = std::numbers::pi;

// Without colours the series differ by the width of their lines.
void take_pen(const Cdibgrf& chart, Cdibdc& context, int series, PenStyle style)
{
    if (chart.options.in_colour)
        context.pen.alta(style, chart.line_width(), chart.series_color(series));
    else
        context.pen.alta(style, static_cast<int>(chart.series.size()) - series, canvas::black);
}

PenStyle style_of(const Cdibgrf& chart, int series)
{
    return series < std::ssize(chart.line_styles) ? chart.line_styles[series] : chart.options.line_style;
}

void draw_point_labels(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context, int series)
{
    const std::vector<double>& values = chart.series[series].values;
    const ValueLabels labels = chart.options.value_labels;
    take_pen(chart, context, series, chart.options.line_style);
    for (std::size_t i = 0; i < values.size(); ++i) {
        const bool is_an_end = i == 0 || i + 1 == values.size();
        if (std::isfinite(values[i]) && (labels != ValueLabels::series_numbers_at_the_ends || is_an_end))
            context.text(layout.x_to_pixel(i + 1.0), layout.y_to_pixel(values[i]),
                         labels == ValueLabels::values ? value_label(chart, values[i])
                                                       : core::int_to_text_grouped(series + 1),
                         "h1v1f1");
    }
}

void draw_line_legend(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    const bool has_numbers = chart.options.value_labels > ValueLabels::values;
    const int count = static_cast<int>(chart.series.size()), line = context.font.line_height();
    const int centre = layout.legend_centre(), half = layout.legend_half_width();
    int y = layout.legend_top((has_numbers ? 3 : 2) * count * line);
    for (int series = 0; series < count; ++series) {
        take_pen(chart, context, series, style_of(chart, series));
        const int sample = y + (has_numbers ? line : line / 2);
        context.line(centre - half, sample, centre + half, sample);
        if (has_numbers)
            context.text(centre, sample, core::int_to_text_grouped(series + 1), "h1v1f1");
        y += has_numbers ? 2 * line : line;
        context.text(centre, y, chart.series[series].name, "h1");
        y += line + line / 3;
    }
}

// Values of the other sign have no slice, and no share in the whole.
double whole_of(std::span<const double> values)
{
    double above = 0, below = 0;
    for (double value : values)
        if (std::isfinite(value))
            (value > 0 ? above : below) += value;
    return is_nothing(above + below) ? 0 : above + below > 0 ? above : below;
}

} // namespace

void draw_swatches(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context,
                   std::span<const std::string> names, int height)
{
    const int count = static_cast<int>(names.size()), line = context.font.line_height();
    const int centre = layout.legend_centre(), half = layout.legend_half_width();
    const bool is_beside =
        chart.options.type == ChartType::pie && chart.options.legend != Legend::at_the_right;
    const int step = line + line / 3;
    const int tallest = is_beside ? line : std::abs(layout.area.height()) / std::max(count, 1) - step - line;
    height = std::min(height, std::max(tallest, line / 2)); // the legend stays inside the chart
    int y = layout.legend_top((line + height) * count);
    for (int i = 0; i < count; ++i) {
        const int reach = is_beside ? half / 2 : half;
        draw_bar(context, {centre - reach, y, centre + reach, y + height}, chart.fill_colour(i, count));
        if (is_beside)
            context.text(centre + reach + std::max(layout.gap, line / 3), y + height / 2, names[i], "v1");
        else
            context.text(centre, y += height, names[i], "h1");
        y += step;
    }
}

void draw_lines(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    const int count = static_cast<int>(chart.series.size());
    for (int series = 0; series < count; ++series) {
        std::vector<Point> points;
        for (int category = 1; double value : chart.series[series].values)
            if (const int x = layout.x_to_pixel(category++); std::isfinite(value))
                points.push_back({x, layout.y_to_pixel(value)});
        take_pen(chart, context, series, style_of(chart, series));
        context.polyline(points);
    }
    for (int series = 0; series < count && chart.options.value_labels != ValueLabels::none; ++series)
        draw_point_labels(chart, layout, context, series);
    if (chart.options.legend != Legend::none)
        draw_line_legend(chart, layout, context);
}

void draw_bars(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    const int count = static_cast<int>(chart.series.size());
    const int share = 2 * (layout.x_to_pixel(2) - layout.x_to_pixel(1)) / 3 / count;
    const int width = std::max(share, narrowest_bar);
    std::vector<std::string> names;
    for (int series = 0; series < count; ++series) {
        names.push_back(chart.series[series].name);
        for (int category = 1; double value : chart.series[series].values) {
            const int x = layout.x_to_pixel(category++) + series * share - count * share / 2;
            if (is_nothing(value))
                continue;
            draw_bar(context, {x, layout.y_to_pixel(value), x + width, layout.plot.bottom},
                     chart.fill_colour(series, count));
            if (chart.options.value_labels != ValueLabels::none)
                context.text(x + width / 2, layout.y_to_pixel(value), value_label(chart, value), "h1v2");
        }
    }
    if (chart.options.legend != Legend::none)
        draw_swatches(chart, layout, context, names, width);
}

void draw_pie(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    const std::vector<double>& values = chart.series.front().values;
    const double width = std::abs(layout.plot.width()), height = std::abs(layout.plot.height());
    const double radius = 0.45 * std::min(width, height), whole = whole_of(values);
    auto at = [&](double x, double y) {
        return Point{static_cast<int>(layout.plot.left + width / 2 + radius * x),
                     static_cast<int>(layout.plot.top + height / 2 + radius * y)};
    };
    // Far out, so that the ends of a thin slice never fall on one pixel, which would mean the whole pie.
    auto ray = [&](double angle) { return at(100 * std::cos(angle), -100 * std::sin(angle)); };
    const Point first = at(-1, -1), last = at(1, 1);
    const bool in_percent = chart.options.value_labels == ValueLabels::percentages;

    double start = half_turn / 2;
    for (int i = 0; i < layout.categories && whole != 0; ++i) {
        const double share = values[i] / whole;
        if (is_nothing(values[i]) || share < 0.003)
            continue;
        const double end = start - 2 * half_turn * share, middle = (start + end) / 2;
        context.brush.alta(chart.fill_colour(i, layout.categories));
        context.pen.alta(chart.options.line_style, chart.line_width(), canvas::rgb(128, 128, 128));
        context.pie(first.x, first.y, last.x, last.y, ray(share > 0.9995 ? start : end), ray(start));
        if (chart.options.value_labels != ValueLabels::none && share > 0.05) {
            const Point label = at(std::cos(middle) + (std::abs(middle) < half_turn / 2 ? 0.1 : -0.1),
                                   -std::sin(middle) + (middle > 0 || middle < -half_turn ? 0 : 0.1));
            context.text(label.x, label.y,
                         in_percent ? value_label(chart, share * 100) + "%" : value_label(chart, values[i]),
                         "h1v2");
        }
        start = end;
    }
    if (chart.options.legend != Legend::none)
        draw_swatches(chart, layout, context, chart.categories,
                      static_cast<int>(radius / layout.categories) / 2);
}

} // namespace chart
