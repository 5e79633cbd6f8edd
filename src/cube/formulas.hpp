#pragma once

#include "core/expression/expression.hpp"
#include "cube/pivot.hpp"

#include <span>

namespace cube {

// Works out formulas from the sums of one cell. A formula may name facts, and formulas before it. Without
// one of them, or after a division by 0, it has no result.
class Formulas : private core::Cexp {
public:
    explicit Formulas(std::span<const Measure> measures);

    // 0, or -1 with the reason.
    [[nodiscard]] int evaluate(int formula, std::span<const double> sums, double& result);
    [[nodiscard]] int check(); // whether each can be worked out at all

private:
    int resolve_name(std::string_view name) override;

    std::span<const Measure> measures_;
    std::vector<double> known_; // the sums, and the formulas before the current one
    int current_ = 0;
    bool misses_a_sum_ = false;
};

} // namespace cube
