/*
 * Provides the numeric functions of formulas and two that choose between values. The lambdas get
 * their arguments converted and off the stack, while the choosing functions work on the stack
 * itself, because the value that they keep can have any type. Angles are in degrees, both as
 * arguments and as results. Numbers closer to zero than the tolerance of the operators count as
 * zero for fmod and for the functions that ignore zeros.
 */
#include "core/expression/expression_function.hpp"

#include "core/error_record.hpp"
#include "core/expression/expression_operator.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace core {

namespace {

constexpr double degree = 0.017453292519943295;

bool is_zero(double number)
{
    return std::abs(number) < expression_tolerance;
}

Doubles without_zeros(Doubles numbers)
{
    std::erase_if(numbers, is_zero);
    return numbers;
}

// The list is empty when med0 has dropped nothing but zeros; the average is then 0 instead of a
// division by zero.
double average(const Doubles& numbers)
{
    return numbers.empty() ? 0 : std::accumulate(numbers.begin(), numbers.end(), 0.0) / numbers.size();
}

ExpressionValue rounded(double value, int decimals)
{
    return {round_to_decimals(decimals, value), decimals};
}

// The rank of the n-th number among all: 1 for the smallest.
std::optional<int> rank(int n, const Doubles& numbers)
{
    if (n < 1 || n > static_cast<int>(numbers.size())) {
        error_printf("%s FORD(%d,...)", translate("Posición fuera de límites"), n);
        return std::nullopt;
    }
    double own = numbers[n - 1];
    // Equal numbers share a rank: for 5;3;5 both fives get 1 + 1 = 2 and no number gets 3.
    return 1 + static_cast<int>(std::ranges::count_if(numbers, [own](double other) { return other < own; }));
}

// A zero has rank 0 and does not count for the others: ford0(3;0;4;7) ranks the 7, third of all,
// as 3 - 1 = 2. Zeros above a negative number never raised its rank, so only smaller ones are
// taken off.
std::optional<int> rank_without_zeros(int n, const Doubles& numbers)
{
    std::optional<int> all = rank(n, numbers);
    // The failure is tested first, since n is known to be inside the list only when a rank came
    // back.
    if (!all || is_zero(numbers[n - 1]))
        return all ? std::optional{0} : std::nullopt;
    auto is_smaller_zero = [own = numbers[n - 1]](double other) { return is_zero(other) && other < own; };
    return *all - static_cast<int>(std::ranges::count_if(numbers, is_smaller_zero));
}

// Keeps the i-th value of a list, or none.
int choose(Cexp& context, int values)
{
    int position = 0;
    if (context.pop_int(position, -values))
        return -1;
    // Positions count from 0. In on(1;a;b;c) the count is 3: one pop removes c from the top, then
    // one at -2 removes a from under b.
    int count = values - 1;
    bool is_inside = position >= 0 && position < count;
    for (int above = is_inside ? count - 1 - position : count; above > 0; --above)
        context.pop();
    for (int below = is_inside ? position : 0; below > 0; --below)
        context.pop(-2);
    return 0;
}

// The condition lies under both alternatives, which have been evaluated already. For if(x>5;x;0) a
// true condition drops the 0 on top, a false one the x under it.
int choose_by_condition(Cexp& context, int)
{
    bool condition = false;
    return context.pop_bool(condition, -3) ? -1 : context.pop(condition ? -1 : -2);
}

// With two values max and min keep whole numbers whole, while three or more are compared as reals
// and give a real. div and mod work in 64 bits, so the smallest int divided by -1 becomes a real
// number instead of overflowing; a zero divisor gives 0.
constexpr ExpressionFunction functions[] = {
    function("abs",
             [](ExpressionValue number) {
                 // Taken in 64 bits because the smallest int has no positive counterpart; its
                 // result comes back as a real number.
                 if (number.type() == 'i')
                     return whole_number(std::abs(std::int64_t{number.to_int()}));
                 return ExpressionValue{std::abs(number.to_double()), number.decimals};
             }),
    function("sin", [](double angle) { return std::sin(angle * degree); }),
    function("cos", [](double angle) { return std::cos(angle * degree); }),
    function("tan", [](double angle) { return std::tan(angle * degree); }),
    function("asin", [](double ratio) { return std::asin(ratio) / degree; }),
    function("acos", [](double ratio) { return std::acos(ratio) / degree; }),
    function("atan", [](double ratio) { return std::atan(ratio) / degree; }),
    function("atan2", [](double y, double x) { return std::atan2(y, x) / degree; }),
    function("sqrt", [](double number) { return std::sqrt(number); }),
    function("exp", [](double number) { return std::exp(number); }),
    function("ln", [](double number) { return std::log(number); }),
    function("log", [](double number) { return std::log10(number); }),
    function("int", [](double number) { return double_to_int(std::floor(number)); }),
    function("floor", [](double number) { return double_to_int(std::floor(number)); }),
    function("ceil", [](double number) { return double_to_int(std::ceil(number)); }),
    function("round", [](double number) { return rounded(number, 0); }),
    function("round", [](double number, int decimals) { return rounded(number, decimals); }),
    function("red", [](double number) { return rounded(number, 0); }),
    function("red", [](double number, int decimals) { return rounded(number, decimals); }),
    function("fmod", [](double a, double b) { return is_zero(b) ? 0 : std::fmod(a, b); }),
    function("div", [](int a, int b) { return whole_number(b == 0 ? 0 : std::int64_t{a} / b); }),
    function("mod", [](int a, int b) { return whole_number(b == 0 ? 0 : std::int64_t{a} % b); }),
    function("max",
             [](ExpressionValue a, ExpressionValue b) { return apply_operator(Operator::maximum, a, b); }),
    function("min",
             [](ExpressionValue a, ExpressionValue b) { return apply_operator(Operator::minimum, a, b); }),
    function("max", [](const Doubles& numbers) { return *std::ranges::max_element(numbers); }),
    function("min", [](const Doubles& numbers) { return *std::ranges::min_element(numbers); }),
    function("min0",
             [](const Doubles& numbers) {
                 Doubles counted = without_zeros(numbers);
                 return counted.empty() ? 0.0 : *std::ranges::min_element(counted);
             }),
    function("med", [](const Doubles& numbers) { return average(numbers); }),
    function("med0", [](const Doubles& numbers) { return average(without_zeros(numbers)); }),
    function("ford", [](int n, const Doubles& numbers) { return rank(n, numbers); }),
    function("ford0", [](int n, const Doubles& numbers) { return rank_without_zeros(n, numbers); }),
    {"on", 3, true, choose},
    {"if", 3, false, choose_by_condition},
};

} // namespace

std::span<const ExpressionFunction> number_functions()
{
    return functions;
}

} // namespace core
