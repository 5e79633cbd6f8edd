#pragma once

#include "chart/chart_data.hpp"
#include "chart/value_axis.hpp"

namespace chart {

// Where the pieces of a chart go, in the font of a context.
struct ChartLayout {
    Rect area;
    Rect plot;
    int gap = 0;
    int tick_length = 0;
    int categories = 0;
    ValueAxis axis;

    static ChartLayout scale_axes(const Cdibgrf& chart, Cdibdc& context, Rect area);
    static ChartLayout scale_axes(const Cdibgrf& chart, Cdibdc& context, Rect area, const ValueAxis& axis);

    int x_to_pixel(double category) const; // the first stands at 1, in the middle of its slot
    int y_to_pixel(double value) const;

    // Of the legend, at the right of the plot.
    int legend_centre() const { return (gap + area.right + plot.right) / 2; }
    int legend_half_width() const { return (area.right + gap - plot.right) / 4; }
    int legend_top(int height) const { return (area.top + area.bottom - height) / 2; }
};

// The background, the ticks with their labels and guides, and the titles of the axes.
void draw_axes(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context);

// The legend: swatches of at most that height, each with its name under it.
void draw_swatches(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context,
                   std::span<const std::string> names, int height);

void draw_bar(Cdibdc& context, Rect corners, Colour colour);
std::string value_label(const Cdibgrf& chart, double value); // empty for 0
bool is_nothing(double value);                               // 0, or not finite

void draw_lines(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context);
void draw_bars(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context);
void draw_pie(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context);

} // namespace chart
