/*
 * Holds a scaled copy of the chart data, sets a title and a unit above the plot, and remembers
 * where the data points landed. A drawing clears the marks and hands the remaining area to
 * draw_plot, which reports its points through mark. pick and unpick search that list, so new data
 * leaves them nothing to find until the next draw.
 */
#include "chart/engine.hpp"

#include "core/translation/translation.hpp"
#include "drawing/interface_style.hpp"

#include <cmath>

namespace chart {

namespace {

constexpr std::string_view units[] = {"", "datos en miles", "datos en millones", "datos en miles de millones",
                                      "datos en billones"};
constexpr double largest_shown = 10000;
constexpr int margin = 6;
constexpr int pick_reach = 4;
constexpr int smallest_side = 40;

} // namespace

void Engine::set_data(const Cdibgrf& data)
{
    data_ = data;
    marks_.clear();
    double largest = 0, divisor = 1;
    // Infinite and NaN values are passed over, so that one of them cannot set the scale for the
    // rest.
    for (const ChartSeries& series : data_.series)
        for (double value : series.values)
            largest = std::isfinite(value) ? std::max(largest, std::abs(value)) : largest;
    std::size_t unit = 0;
    // With a largest value of 25,000,000 a divisor of 1,000 still leaves 25,000, so it goes on to
    // 1,000,000 and shows 25, in millions.
    for (; largest / divisor > largest_shown; ++unit)
        divisor *= 1000;
    for (ChartSeries& series : data_.series)
        for (double& value : series.values)
            value /= divisor;
    header_ = unit < std::size(units) ? core::translate(units[unit]) : "";
}

int Engine::draw(Cdibdc& context, Rect area)
{
    marks_.clear();
    if (!data_.is_complete())
        return 0;
    area = area.grown(-margin, -margin);
    context.text_colour = canvas::black;
    for (const auto& [text, font] : {std::pair{data_.options.title, 2}, {header_, 1}}) {
        context.font = drawing::interface_font(font);
        context.text(area.centre().x, area.top, text, "h1");
        area.top += text.empty() ? 0 : context.font.line_height();
    }
    context.pen.libera();
    if (area.width() >= smallest_side && area.height() >= smallest_side)
        draw_plot(context, area);
    return 0;
}

// The nearest anchor, else the shape that was drawn last there.
std::optional<DataPoint> Engine::pick(Point point) const
{
    std::optional<DataPoint> found;
    double nearest = pick_reach;
    for (const Mark& mark : marks_) {
        const double distance = std::hypot(1.0 * mark.anchor.x - point.x, 1.0 * mark.anchor.y - point.y);
        // Inside its reach a mark ranks at 4 or better however far its anchor is, so a bar can be
        // picked anywhere on its face. An anchor 2 pixels away still beats it.
        const double rank = mark.reach.contains(point) ? std::min<double>(distance, pick_reach) : distance;
        if (rank <= nearest)
            std::tie(found, nearest) = std::pair{mark.point, rank};
    }
    return found;
}

std::optional<Point> Engine::unpick(DataPoint point) const
{
    const auto found = std::ranges::find(marks_, point, &Mark::point);
    return found == marks_.end() ? std::nullopt : std::optional{found->anchor};
}

void Engine::mark(DataPoint point, Point anchor, Rect reach)
{
    marks_.push_back({point, anchor, reach});
}

LoadedEngines& loaded_engines()
{
    thread_local LoadedEngines loaded;
    return loaded;
}

Colour shaded(Colour colour, double light)
{
    // Up to 1 the level shrinks towards 0, above 1 its distance from 255 shrinks: 100 at 0.4 gives
    // 40, 155 at 1.6 gives 215.
    auto channel = [&](int level) {
        return static_cast<int>(
            std::clamp(light <= 1 ? level * light : 255 - (255 - level) * (2 - light), 0.0, 255.0));
    };
    return canvas::rgb(channel(canvas::red_of(colour)), channel(canvas::green_of(colour)),
                       channel(canvas::blue_of(colour)));
}

} // namespace chart
