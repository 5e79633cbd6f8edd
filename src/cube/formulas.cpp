/*
 * Evaluates the formulas of a cell in the order of the measures, so that a later one can use the
 * results of earlier ones. The expression evaluator asks resolve_name() for each name, which
 * answers from the values known so far.
 */
#include "cube/formulas.hpp"

#include "core/error_record.hpp"
#include "core/text/collation.hpp"
#include "core/text/text_search.hpp"

#include <cmath>

namespace cube {

Formulas::Formulas(std::span<const Measure> measures)
    : measures_(measures)
{
    creates_variables = false;
    quotient_by_zero = no_sum;
}

int Formulas::evaluate(int formula, std::span<const double> sums, double& result)
{
    // Needs a sum for every measure, formulas included, whose places are overwritten as they are
    // worked out. A failure in an earlier formula only leaves it without a result; the answer is
    // that of the formula asked for.
    known_.assign(sums.begin(), sums.end());
    int failure = 0;
    for (current_ = 0; current_ <= formula; ++current_)
        if (measures_[current_].kind == Measure::Kind::formula) {
            clear();
            misses_a_sum_ = false;
            double value = 0;
            failure = evaluate_double(measures_[current_].expression, value);
            known_[current_] = failure == 0 && !misses_a_sum_ ? value : no_sum;
        }
    result = known_[formula];
    return failure == 0 ? 0 : -1;
}

int Formulas::check()
{
    std::vector<double> unrelated; // so that no difference of them is 0
    for (std::size_t i = 0; i < measures_.size(); ++i)
        unrelated.push_back(std::sqrt(2.1 + static_cast<double>(i)));
    for (int i = 0; i < std::ssize(measures_); ++i)
        if (double result = 0;
            measures_[i].kind == Measure::Kind::formula && evaluate(i, unrelated, result) != 0)
            return core::error_printf("%s (%s)\n%s", measures_[i].name, measures_[i].expression,
                                      core::last_error().message);
    return 0;
}

// The name comes without its blanks.
int Formulas::resolve_name(std::string_view name)
{
    // Only earlier formulas qualify, which rules out a formula that names itself or a circle of
    // them.
    for (int i = 0; i < std::ssize(measures_); ++i)
        if ((i < current_ || measures_[i].kind != Measure::Kind::formula) &&
            core::same_in_any_case(core::str_replace(measures_[i].name, " ", ""), name))
        {
            // A missing sum is pushed as 0 so that the evaluation goes on without a failure; the
            // flag then makes evaluate() discard the value.
            misses_a_sum_ |= std::isnan(known_[i]);
            push_double(std::isnan(known_[i]) ? 0 : known_[i]);
            return 0;
        }
    return 1;
}

} // namespace cube
