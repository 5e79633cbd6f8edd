/*
 * Measures the pieces of a chart, places them and draws its frame, labels and legend.
 * Cdibgrf::draw leads the way: it finds the range of the values, has scale_axes divide the area,
 * and then draws the title, the axes, the series and the legend in that order. Sizes depend on the
 * font of the context, so a layout belongs to the context it was measured with. Code that changes
 * the font must put it back before the next step measures or writes.
 */
#include "chart/chart_layout.hpp"

#include "canvas/matrix.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "drawing/text_measures.hpp"

#include <cmath>
#include <set>

namespace chart {

using canvas::rounded;

namespace {

constexpr int reference_width = 1024; // spacing and ticks are given for a chart that ends there
constexpr int tick_unit = 4;
// Bounds edges and gaps so that their sums and small multiples, such as three times the right
// edge, fit in an int.
constexpr int farthest = 1 << 20;

std::vector<std::string> legend_names(const Cdibgrf& chart)
{
    // The slices of a pie are its categories, so those are what its legend must name.
    if (chart.options.type == ChartType::pie)
        return chart.categories;
    std::vector<std::string> names;
    for (const ChartSeries& series : chart.series)
        names.push_back(series.name);
    return names;
}

// Where a name begins, behind its sample.
int legend_indent(const Cdibdc& context)
{
    return context.font.line_height() * 2;
}

// "Enero" becomes "Ene.", while "Mar" is short enough to stay.
std::string abbreviation(const std::string& label)
{
    const std::size_t length = core::character_count(label);
    return length == 4 && core::str_is_digits(label) ? core::str_right(label, 2) // 2023 is "23"
           : length > 3                              ? core::str_left(label, 3) + "."
                                                     : label;
}

// The labels as they are, where their abbreviations would tell fewer of them apart.
std::vector<std::string> abbreviated(const std::vector<std::string>& labels)
{
    std::vector<std::string> shorter;
    std::ranges::transform(labels, std::back_inserter(shorter), abbreviation);
    auto kinds = [](const std::vector<std::string>& texts) {
        return std::set(texts.begin(), texts.end()).size();
    };
    // Counting distinct texts shows whether any were merged. "Producto A" and "Producto B" would
    // both be "Pro.", one kind in place of two, so all the labels stay whole. Labels that were
    // equal from the start do no harm.
    return kinds(shorter) == kinds(labels) ? shorter : labels;
}

void draw_guide(Cdibdc& context, Rect ends)
{
    context.pen.alta(PenStyle::dot, 1, canvas::black);
    context.line(ends.left, ends.top, ends.right, ends.bottom);
    // The ticks drawn after a guide use the context's pen, and would be dotted if this one stayed.
    context.pen.libera();
}

void draw_category_ticks(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    const Rect plot = layout.plot;
    std::vector<std::string> labels;
    // A category may carry a line break written as the four characters 0x0a. It is replaced before
    // measuring, since the breaks decide the width of the block.
    for (const std::string& category : chart.categories)
        labels.push_back(core::str_replace(category, "0x0a", "\n"));
    auto is_too_wide = [&](const std::string& label) {
        return text_block_size(context, label).width > layout.x_to_pixel(1) - layout.x_to_pixel(0);
    };
    if (chart.options.abbreviates_categories && std::ranges::any_of(labels, is_too_wide))
        labels = abbreviated(labels);
    // With four categories or more a label may take a quarter of the plot, with two a half. There
    // is at least one category here, because Cdibgrf::draw stops at incomplete data.
    thin_out(labels, context, plot.width(), plot.width() / std::min(layout.categories, 4));
    // Legend rows are at most 4/3 of a line apart. When that many rows are taller than the plot,
    // the legend may come down beside the labels, which then have to end at its left edge. For 20
    // series and lines of 15 pixels that is 400, too much for a plot 300 high.
    const bool legend_reaches_them =
        chart.options.legend != Legend::none &&
        std::ssize(chart.series) * context.font.line_height() * 4 / 3 > plot.height();
    const int end = legend_reaches_them ? layout.legend.left : layout.area.right;
    // Labels emptied by thin_out still get their tick and guide.
    for (std::size_t i = 0; i < labels.size(); ++i) {
        const int x = layout.x_to_pixel(i + 1.0);
        context.line(x, plot.bottom + layout.tick_length, x, plot.bottom);
        // The text is centred on its tick, so it may be twice as wide as the distance to the
        // nearer edge: 60 to the left and 25 to the right allow 50.
        context.text(x, plot.bottom + layout.tick_length + layout.gap,
                     text_fit_width(context, labels[i], 2 * std::min(x - layout.area.left, end - x)), "h1");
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

ValueAxis axis_of(const Cdibgrf& chart, ValueAxis::Foot foot, const std::function<bool(int series)>& counts)
{
    // Stays empty until the first finite value, which then starts both ends. Values from 50 to 80
    // thus give that range and not one from 0. Without any value both ends are 0. If no test is
    // given, all the series count.
    std::optional<std::pair<double, double>> range;
    for (int series = 0; series < std::ssize(chart.series); ++series)
        for (double value : chart.series[series].values)
            if (std::isfinite(value) && (!counts || counts(series)))
                range = range ? std::pair{std::min(range->first, value), std::max(range->second, value)}
                              : std::pair{value, value};
    const auto [least, most] = range.value_or(std::pair{0.0, 0.0});
    return {least, most, foot};
}

// First settles the area and the sizes of the texts, then takes the plot out of the area, and last
// makes place for the legend by moving the plot's right edge. The axis must be known before,
// because its labels decide the left margin.
ChartLayout ChartLayout::scale_axes(const Cdibgrf& chart, Cdibdc& context, Rect area, const ValueAxis& axis)
{
    const ChartOptions& options = chart.options;
    for (int* edge : {&area.left, &area.top, &area.right, &area.bottom})
        *edge = std::clamp(*edge, -farthest, farthest);
    // A right or bottom edge of 0 means that none was given: the chart then gets 1024, and three
    // quarters of its right edge as bottom, here 768.
    area.right = area.right != 0 ? area.right : reference_width;
    area.bottom = area.bottom != 0 ? area.bottom : area.right * 3 / 4;
    // Spacing shrinks and grows with the chart: 28.35 loses its fraction and becomes 14 when the
    // right edge is at 512.
    const int gap = std::clamp(
        rounded(std::trunc(std::trunc(options.spacing) * area.right / reference_width)), -farthest, farthest);
    const int tick = tick_unit * area.right / reference_width;
    context.font.modify("n");
    const int bold = context.font.line_height();
    const int heading = std::max(bold, text_block_size(context, options.title).height);
    context.font.modify("n0");

    Rect plot = area;
    const bool is_pie = options.type == ChartType::pie;
    if (is_pie) {
        // A pie starts from the largest square centred in the area: in 800 by 600 it is 600 wide
        // and begins 100 from the left. The title and the legend then cut into it, so it need not
        // stay square.
        const int side = std::min(std::abs(area.width()), std::abs(area.height()));
        plot = Rect::at({area.left + (std::abs(area.width()) - side) / 2,
                         area.top + (std::abs(area.height()) - side) / 2},
                        {side, side});
        plot.top += options.title.empty() ? 0 : gap + heading;
        plot.right -= options.legend == Legend::none ? 0 : gap;
    } else {
        // The two ends of the axis stand for all its labels when the margin is measured.
        const int labels = std::max(text_extent(context, axis.label(axis.maximum())).width,
                                    text_extent(context, axis.label(axis.minimum())).width);
        // The left margin holds the tick, the labels and a line for the upright title; the bottom
        // one holds the tick, a line of labels and a line for the title.
        plot = {area.left + tick + 2 * gap + labels + bold, area.top + gap + heading, area.right - gap,
                area.bottom - tick - 2 * (gap + bold)};
    }
    Rect legend = area;
    if (options.legend != Legend::none) {
        int widest = 0;
        for (const std::string& name : legend_names(chart))
            widest = std::max(widest, text_block_size(context, name).width);
        // Long names may take no more than a quarter of the area; draw_legend cuts them to fit.
        const int room = legend_indent(context) + std::min(widest, area.width() / 4);
        plot.right = std::min(plot.right, area.right - gap - context.font.line_height() - room);
        legend.top += options.title.empty() ? 0 : heading;
        // Centres the legend between the plot and the edge of the area. With the edge at 1000,
        // room of 150, a gap of 10 and a line of 16, the plot ends at 824 and the legend goes from
        // 837 to 987, with 13 pixels on either side.
        legend.left = (plot.right + area.right - room) / 2;
        legend.right = legend.left + room;
    }
    // The values follow the order of the members of ChartLayout, so both must change together.
    return {area, plot, legend, gap, tick, static_cast<int>(chart.categories.size()), axis};
}

int ChartLayout::x_to_pixel(double category) const
{
    // Category 0.5 is the left edge of the plot. With four categories in a plot from 100 to 500,
    // the first stands at 150 and the second at 250.
    return rounded(plot.left + plot.width() * (category - 0.5) / categories);
}

int ChartLayout::y_to_pixel(double value) const
{
    // Pixels grow downwards, so the part is turned round: 1 falls on the top of the plot and 0 on
    // its bottom.
    return rounded(plot.top + plot.height() * (1 - axis.part_below(value)));
}

void draw_axes(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    // The background goes first, or it would cover the guides.
    draw_bar(context, layout.plot, chart.options.background);
    draw_category_ticks(chart, layout, context);
    draw_value_ticks(chart, layout, context);
    const Point centre = layout.plot.centre();
    context.font.modify("n");
    context.text(centre.x, layout.area.bottom,
                 text_fit_width(context, chart.options.x_title, layout.plot.width()), "h1v2");
    // The upright title runs along the height of the plot, so it is cut to that and starts half
    // its length below the centre.
    const std::string y_title = text_fit_width(context, chart.options.y_title, layout.plot.height());
    context.font.modify("i90");
    context.text(layout.area.left, centre.y + text_extent(context, y_title).width / 2, y_title);
    context.font.modify("i0n0");
}

void draw_legend(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context)
{
    const std::vector<std::string> names = legend_names(chart);
    const Rect room = layout.legend;
    const int count = static_cast<int>(names.size()), line = context.font.line_height();
    // Needs at least one name, as the height is divided by their count; complete data has one.
    const int shown = std::min(count, room.height() / line), indent = legend_indent(context);
    // Ten names of 15 pixels in a height of 300 could be 30 apart but are held at 20, and begin
    // 100 above the centre. Of 30 names, 20 rows fit at 15 pixels each, and the last of these is
    // the "...".
    const int step = std::clamp(room.height() / count, line, line * 4 / 3);
    int y = room.centre().y - step * shown / 2;
    for (int i = 0; i < shown; ++i, y += step) {
        const bool is_more = i + 1 == shown && shown < count;
        if (!is_more)
            draw_sample(chart, context, i, {room.left, y, room.left + indent - line / 3, y + line});
        context.text(room.left + indent, y + line / 2,
                     is_more ? "..." : text_fit_width(context, names[i], room.width() - indent), "v1");
    }
}

int label_step(int count, int length, int room_of_one)
{
    // For 24 labels of 60 pixels along 400, the quotient is 3 and every fourth one is kept. The
    // product is made in 64 bits, and a length of 0 counts as 1.
    return 1 + static_cast<int>(1LL * count * room_of_one / std::max(length, 1));
}

// Labels are emptied and not removed, because their index still tells the caller where each one
// goes. The first is among those kept.
void thin_out(std::vector<std::string>& labels, const Cdibdc& context, int length, int widest)
{
    int room = 0;
    for (std::string& label : labels) {
        label = text_fit_width(context, label, widest);
        room = std::max(room, text_block_size(context, label).width);
    }
    if (1LL * room * std::ssize(labels) <= length)
        return;
    // Once some must go, those left are given a third of a line as distance, which the test above
    // does not ask for.
    const int step =
        label_step(static_cast<int>(labels.size()), length, room + context.font.line_height() / 3);
    for (std::size_t i = 0; i < labels.size(); ++i)
        if (i % step != 0)
            labels[i].clear();
}

void draw_bar(Cdibdc& context, Rect corners, Colour colour)
{
    // The outline comes from whatever pen the context holds, so callers prepare it before.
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
    const bool has_lines = core::is_one_of(options.type, ChartType::lines, ChartType::lines_too);
    // Lines get an axis with some room at its foot, while the other types ask for one at zero.
    const ChartLayout layout = ChartLayout::scale_axes(
        *this, context, area,
        axis_of(*this, has_lines ? ValueAxis::Foot::with_room : ValueAxis::Foot::at_zero));
    // Margins can use up a small area. Leaving here, before the first text, draws nothing at all,
    // and this too returns 0.
    if (layout.area.empty() || layout.plot.empty())
        return 0;
    context.font.modify("n");
    context.text(layout.area.centre().x, layout.area.top,
                 text_fit_width(context, options.title, layout.area.width()), "h1");
    context.font.modify("n0");
    context.pen.libera();
    if (options.type != ChartType::pie)
        draw_axes(*this, layout, context);
    if (options.type == ChartType::pie)
        draw_pie(*this, layout, context);
    else if (options.type == ChartType::bars)
        draw_bars(*this, layout, context);
    else if (has_lines)
        draw_lines(*this, layout, context);
    else
        return 0;
    if (options.legend != Legend::none)
        draw_legend(*this, layout, context);
    return 0;
}

} // namespace chart
