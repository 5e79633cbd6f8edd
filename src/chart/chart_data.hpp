#pragma once

#include "drawing/context.hpp"

namespace chart {

using drawing::Cdibdc;
using drawing::Colour;
using drawing::PenStyle;
using drawing::Point;
using drawing::Rect;

struct ChartSeries {
    std::string name;
    std::vector<double> values = {}; // one for each category; those that are not finite are left out
};

// The numbers are those of scripts. Any other type draws the frame alone.
enum class ChartType { lines, lines_too, bars, pie };
enum class Legend { none, at_the_right, beside_swatches };

// Bars and pies show their values for any but `none`.
enum class ValueLabels { none, values, series_numbers, series_numbers_at_the_ends, percentages };

struct ChartOptions {
    ChartType type = ChartType::lines;
    bool in_colour = false;
    bool gradient_bars = true; // kept for scripts: everything is drawn flat
    bool gradient_background = true;
    Legend legend = Legend::at_the_right;
    bool horizontal_guides = false;
    bool vertical_guides = false;
    Colour background = canvas::white;
    double thickness = 0;
    PenStyle line_style = PenStyle::solid;
    bool abbreviates_categories = true;
    ValueLabels value_labels = ValueLabels::none;
    int label_decimals = 0;
    double spacing = 0;
    std::string title = {};
    std::string x_title = {};
    std::string y_title = {};
    std::string z_title = {};
};

// Series of numbers over categories, with how they are shown.
class Cdibgrf {
public:
    ChartOptions options;
    std::vector<std::string> categories;
    std::vector<ChartSeries> series;
    std::vector<PenStyle> line_styles; // of the first series; the others have that of the options

    void reset_options() { options = {}; }
    void clear(); // all but the palette and the line styles

    ChartSeries& add_series(std::string_view name = {});
    const ChartSeries& series_at(int index) const; // wraps around; an empty one when there is none

    void set_palette(std::string_view text);          // "r,g,b|r,g,b"
    void set_background_color(std::string_view text); // "RRGGBB"; missing digits repeat those before
    void set_spacing(double millimetres);

    Colour series_color(int index) const;
    Colour fill_colour(int index, int count) const; // the series' colour, or its grey
    int line_width() const;

    // Whether there is something to draw, with a value for every category in every series.
    bool is_complete() const;
    int draw(Cdibdc& context, Rect area) const;

private:
    std::vector<Colour> palette_;
};

Colour gray_level(int index, int count);

} // namespace chart
