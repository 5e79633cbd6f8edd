#pragma once

#include <string>
#include <vector>

namespace chart {

double nice_step(double size); // the nearest 1, 2 or 5 times a power of ten

// An axis in round steps, with a quarter of one to spare at both ends. Bars stand on 0.
class ValueAxis {
public:
    enum class Foot { at_zero, with_room };

    ValueAxis(double least, double most, Foot foot);

    double minimum() const { return minimum_; }
    double maximum() const { return maximum_; }
    double step() const { return step_; }
    std::vector<double> ticks() const;
    std::string label(double value) const;
    double part_below(double value) const; // 0 at the minimum, 1 at the maximum

private:
    double step_;
    double first_tick_;
    double minimum_;
    double maximum_;
};

} // namespace chart
