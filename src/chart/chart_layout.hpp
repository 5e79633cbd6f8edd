#pragma once

#include "chart/chart_data.hpp"
#include "chart/value_axis.hpp"

#include <functional>

namespace chart {

constexpr double label_distance = 1.06; // from the centre of a round chart, in radii

// Where the pieces of a chart go, in the font of a context.
struct ChartLayout {
    Rect area;
    Rect plot;
    Rect legend; // at the right of the plot
    int gap = 0;
    int tick_length = 0;
    int categories = 0;
    ValueAxis axis;

    static ChartLayout scale_axes(const Cdibgrf& chart, Cdibdc& context, Rect area, const ValueAxis& axis);

    int x_to_pixel(double category) const; // the first stands at 1, in the middle of its slot
    int y_to_pixel(double value) const;
};

// Over the finite values of the series that count.
ValueAxis axis_of(const Cdibgrf& chart, ValueAxis::Foot foot,
                  const std::function<bool(int series)>& counts = {});

// The background, the ticks with their labels and guides, and the titles of the axes.
void draw_axes(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context);

// A sample of each series, or slice, beside its name; "..." stands for those without room.
void draw_legend(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context);

// Of so many labels along a length, every n-th has room.
int label_step(int count, int length, int room_of_one);

// Cuts labels along a length to the widest that one may be, and empties those without room.
void thin_out(std::vector<std::string>& labels, const Cdibdc& context, int length, int widest);

void draw_bar(Cdibdc& context, Rect corners, Colour colour);
std::string value_label(const Cdibgrf& chart, double value); // empty for 0
bool is_nothing(double value);                               // 0, or not finite

void draw_sample(const Cdibgrf& chart, Cdibdc& context, int entry, Rect room); // of the legend
void draw_lines(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context);
void draw_bars(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context);
void draw_pie(const Cdibgrf& chart, const ChartLayout& layout, Cdibdc& context);

} // namespace chart
