#include "chart/value_axis.hpp"

#include "core/text/numbers.hpp"

#include <algorithm>
#include <cmath>

namespace chart {

namespace {

constexpr double tolerance = 1e-5;
constexpr double largest_value = 1e300; // sums of them stay finite
constexpr int most_ticks = 20;

} // namespace

double nice_step(double size)
{
    size = std::abs(size);
    if (size < tolerance || !std::isfinite(size))
        return 1;
    double best = 0;
    const double power = std::pow(10, std::floor(std::log10(size)));
    for (double base : {1, 10, 2, 5})
        if (std::abs(base * power - size) < std::abs(best - size))
            best = base * power;
    return best;
}

ValueAxis::ValueAxis(double least, double most, Foot foot)
{
    least = std::clamp(least, -largest_value, largest_value);
    most = std::clamp(most, -largest_value, largest_value);
    if (foot == Foot::at_zero) {
        least = std::min(least, 0.0);
        most = std::max(most, 0.0);
    }
    step_ = nice_step((most - least) / 6);
    if (const double rest = std::fmod(most, step_); std::abs(rest) >= tolerance)
        most += step_ - rest;
    if (const double rest = std::fmod(least, step_); std::abs(rest) >= tolerance)
        least -= rest > 0 ? rest : step_ + rest;
    first_tick_ = least;
    minimum_ = foot == Foot::with_room || least < 0 ? least - step_ / 4 : least;
    maximum_ = most + step_ / 4;
}

// Counted, for a step may be too small to change a huge value.
std::vector<double> ValueAxis::ticks() const
{
    const double steps = std::min<double>(most_ticks, (maximum_ - first_tick_) / step_);
    std::vector<double> values;
    for (int i = 0; i <= steps; ++i)
        values.push_back(first_tick_ + i * step_);
    return values;
}

std::string ValueAxis::label(double value) const
{
    return core::double_to_text_grouped(value,
                                        std::max(0, static_cast<int>(std::ceil(-std::log10(step_) - 1e-9))));
}

double ValueAxis::part_below(double value) const
{
    return maximum_ > minimum_ ? (value - minimum_) / (maximum_ - minimum_) : 0;
}

} // namespace chart
