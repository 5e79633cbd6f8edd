#include "cube/formulas.hpp"

#include "core/error_record.hpp"
#include "core/text/collation.hpp"

#include <cmath>

namespace cube {

Formulas::Formulas(std::span<const Measure> measures)
    : measures_(measures)
{
    creates_variables = false;
}

int Formulas::evaluate(int formula, std::span<const double> sums, double& result)
{
    known_.assign(sums.begin(), sums.end());
    int failure = 0;
    for (current_ = 0; current_ <= formula; ++current_)
        if (measures_[current_].kind == Measure::Kind::formula) {
            clear();
            double value = 0;
            failure = evaluate_double(measures_[current_].expression, value);
            known_[current_] = failure == 0 ? value : no_sum;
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

int Formulas::resolve_name(std::string_view name)
{
    for (int i = 0; i < std::ssize(measures_); ++i)
        if ((i < current_ || measures_[i].kind != Measure::Kind::formula) &&
            core::same_in_any_case(measures_[i].name, name))
        {
            push_double(std::isnan(known_[i]) ? 0 : known_[i]);
            return 0;
        }
    return 1;
}

} // namespace cube
