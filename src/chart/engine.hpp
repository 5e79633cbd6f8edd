#pragma once

#include "chart/chart_layout.hpp"

#include <memory>

namespace chart {

// The numbers are those of the settings. The three of prices and the bubbles take their series in groups:
// high and low; high, low, open and close; value and size. Series that are left over are drawn as points.
enum class FlatType {
    plot,
    bar,
    stacking_bar,
    area,
    hilo,
    hilo_open_close,
    candle,
    polar,
    radar,
    filled_radar,
    bubble
};
constexpr int flat_type_count = 11;

struct EngineOptions {
    FlatType type = FlatType::bar; // of the flat engine
    bool effect_3d = true;

    bool mesh = true; // of the surface
    bool shading = true;
    bool contours = true;
    bool zones = true;
};

struct DataPoint {
    int series = 0;
    int point = 0;

    bool operator==(const DataPoint&) const = default;
};

constexpr Colour plot_colour = 0xE6F0FA;

// Draws the charts that a user looks at and points into.
class Engine {
public:
    EngineOptions options;

    virtual ~Engine() = default;

    // Takes a copy, in thousands or millions when its values are large.
    void set_data(const Cdibgrf& data);
    const Cdibgrf& data() const { return data_; }
    const std::string& header() const { return header_; } // names that unit

    // Nothing is drawn of data that is not complete.
    int draw(Cdibdc& context, Rect area);

    // In the last drawing.
    std::optional<DataPoint> pick(Point point) const;
    std::optional<Point> unpick(DataPoint point) const;

protected:
    virtual void draw_plot(Cdibdc& context, Rect area) = 0;

    int series_count() const { return static_cast<int>(data_.series.size()); }
    int point_count() const { return static_cast<int>(data_.categories.size()); }
    double value(int series, int point) const { return data_.series[series].values[point]; }

    void mark(DataPoint point, Point anchor, Rect reach = {}); // where it was drawn

private:
    struct Mark {
        DataPoint point;
        Point anchor;
        Rect reach;
    };

    Cdibgrf data_;
    std::string header_;
    std::vector<Mark> marks_;
};

std::unique_ptr<Engine> make_flat_engine();
std::unique_ptr<Engine> make_surface_engine();

// Without an engine the chart window falls back on the other, and then on `Cdibgrf::draw`.
struct LoadedEngines {
    bool flat = true;
    bool surface = true;
};
LoadedEngines& loaded_engines();

Colour shaded(Colour colour, double light); // 1 leaves it as it is

} // namespace chart
