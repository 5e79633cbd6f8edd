#include "chart/chart_layout.hpp"

#include "canvas/matrix.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "drawing/text_measures.hpp"

#include <cmath>

namespace chart {

using canvas::rounded;

namespace {

constexpr int reference_width = 1024; // spacing and ticks are given for a chart that ends there
constexpr int tick_unit = 4;
constexpr int farthest = 1 << 20;

ValueAxis axis_of(const Cdibgrf& chart)
{
    std::optional<std::pair<double, double>> range;
    for (const ChartSeries& series : chart.series)
        for (double value : series.values)
            if (std::isfinite(value))
                range = range ? std::pair{std::min(range->first, value), std::max(range->second, value)}
                              : std::pair{value, value};
    const auto [least, most] = range.value_or(std::pair{0.0, 0.0});
    const bool has_lines = core::is_one_of(chart.options.type, ChartType::lines, ChartType::lines_too);
    return {least, most, has_lines ? ValueAxis::Foot::with_room : ValueAxis::Foot::on_a_step};
}

int widest_legend_text(const Cdibgrf& chart, const Cdibdc& context)
{
    int widest = 0;
    if (chart.options.type == ChartType::pie)
        for (const std::string& category : chart.categories)
            widest = std::max(widest, text_block_size(context, category).width);
    else
        for (const ChartSeries& series : chart.series)
            widest = std::max(widest, text_block_size(context, series.name).width);
    return std::min(widest, farthest);
}

std::string abbreviated(const std::string& label)
{
    const std::size_t length = core::character_count(label);
    return length == 4  ? core::str_right(label, 2)
           : length > 3 ? core::str_left(label, 3) + "."
                        : label; // 2023 is "23"
}

void draw_guide(Cdibdc& context, Rect ends)
{
    context.pen.alta(PenStyle::dot, 1, canvas::black);
    context.line(ends.left, ends.top, ends.right, ends.bottom);
    context.pen.libera();
}

void draw_category_ticks(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    const Rect plot = layout.plot;
    std::vector<std::string> labels;
    for (const std::string& category : chart.categories)
        labels.push_back(core::str_replace(category, "0x0a", "\n"));
    auto is_too_wide = [&](const std::string& label) {
        return text_block_size(context, label).width > layout.x_to_pixel(1) - layout.x_to_pixel(0);
    };
    if (chart.options.abbreviates_categories && std::ranges::any_of(labels, is_too_wide))
        std::ranges::transform(labels, labels.begin(), abbreviated);
    for (std::size_t i = 0; i < labels.size(); ++i) {
        const int x = layout.x_to_pixel(i + 1.0);
        context.line(x, plot.bottom + layout.tick_length, x, plot.bottom);
        context.text(x, plot.bottom + layout.tick_length + layout.gap, labels[i], "h1");
        if (chart.options.vertical_guides && x != plot.left && x != plot.right)
            draw_guide(context, {x, plot.bottom, x, plot.top});
    }
}

void draw_value_ticks(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    const Rect plot = layout.plot;
    for (double value : layout.axis.ticks()) {
        const int y = layout.y_to_pixel(value);
        context.line(plot.left - layout.tick_length, y, plot.left, y);
        context.text(plot.left - layout.tick_length - layout.gap, y, layout.axis.label(value), "h2v1");
        if (chart.options.horizontal_guides && y != plot.top && y != plot.bottom)
            draw_guide(context, {plot.left, y, plot.right, y});
    }
}

} // namespace

ChartLayout ChartLayout::scale_axes(const Cdibgrf& chart, Cdibdc& context, Rect area)
{
    return scale_axes(chart, context, area, axis_of(chart));
}

ChartLayout ChartLayout::scale_axes(const Cdibgrf& chart, Cdibdc& context, Rect area, const ValueAxis& axis)
{
    const ChartOptions& options = chart.options;
    for (int* edge : {&area.left, &area.top, &area.right, &area.bottom})
        *edge = std::clamp(*edge, -farthest, farthest);
    area.right = area.right != 0 ? area.right : reference_width;
    area.bottom = area.bottom != 0 ? area.bottom : area.right * 3 / 4;
    const int gap = std::clamp(
        rounded(std::trunc(std::trunc(options.spacing) * area.right / reference_width)), -farthest, farthest);
    const int tick = tick_unit * area.right / reference_width;
    context.font.modify("n");
    const int bold = context.font.line_height();
    context.font.modify("n0");

    Rect plot = area;
    const bool is_pie = options.type == ChartType::pie;
    if (is_pie) {
        const int side = std::min(std::abs(area.width()), std::abs(area.height()));
        plot = Rect::at({area.left + (std::abs(area.width()) - side) / 2,
                         area.top + (std::abs(area.height()) - side) / 2},
                        {side, side});
        plot.top += options.title.empty() ? 0 : gap + bold;
        plot.right -= options.legend == Legend::none ? 0 : gap;
    } else {
        const int labels = std::max(text_extent(context, axis.label(axis.maximum())).width,
                                    text_extent(context, axis.label(axis.minimum())).width);
        plot = {area.left + tick + 2 * gap + labels + bold, area.top + gap + bold, area.right - gap,
                area.bottom - tick - 2 * (gap + bold)};
    }
    if (options.legend != Legend::none) {
        // A line's height of air, or without spacing the widest name would touch the plot.
        const int room = (gap + widest_legend_text(chart, context)) *
                             (is_pie && options.legend == Legend::beside_swatches ? 3 : 1) +
                         context.font.line_height();
        plot.right = std::min(plot.right, area.right - room);
    }
    return {area, plot, gap, tick, static_cast<int>(chart.categories.size()), axis};
}

int ChartLayout::x_to_pixel(double category) const
{
    return rounded(plot.left + plot.width() * (category - 0.5) / categories);
}

int ChartLayout::y_to_pixel(double value) const
{
    return rounded(plot.top + plot.height() * (1 - axis.part_below(value)));
}

void draw_axes(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    draw_bar(context, layout.plot, chart.options.background);
    draw_category_ticks(chart, layout, context);
    draw_value_ticks(chart, layout, context);
    const Point centre = layout.plot.centre();
    context.font.modify("n");
    context.text(centre.x, layout.area.bottom, chart.options.x_title, "h1v2");
    context.font.modify("i90");
    context.text(layout.area.left, centre.y + text_extent(context, chart.options.y_title).width / 2,
                 chart.options.y_title);
    context.font.modify("i0n0");
}

void draw_bar(Cdibdc& context, Rect corners, Colour colour)
{
    context.brush.alta(colour);
    context.rectangle(corners.left, corners.top, corners.right, corners.bottom);
}

bool is_nothing(double value)
{
    return !std::isfinite(value) || std::abs(value) < 1e-5;
}

std::string value_label(const Cdibgrf& chart, double value)
{
    return is_nothing(value) ? "" : core::double_to_text_grouped(value, chart.options.label_decimals);
}

int Cdibgrf::draw(Cdibdc& context, Rect area) const
{
    if (!is_complete())
        return 0;
    const ChartLayout layout = ChartLayout::scale_axes(*this, context, area);
    context.font.modify("n");
    context.text(layout.area.centre().x, layout.area.top, options.title, "h1");
    context.font.modify("n0");
    context.pen.libera();
    if (options.type == ChartType::pie) {
        draw_pie(*this, layout, context);
        return 0;
    }
    draw_axes(*this, layout, context);
    if (options.type == ChartType::bars)
        draw_bars(*this, layout, context);
    else if (options.type == ChartType::lines || options.type == ChartType::lines_too)
        draw_lines(*this, layout, context);
    return 0;
}

} // namespace chart
