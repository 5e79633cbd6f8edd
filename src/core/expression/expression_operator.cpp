/*
 * Recognises the operators of formulas and applies them to two values. The operand types choose
 * the way: two texts, a text with a number, or two numbers, which are joined as doubles or as
 * 64-bit whole numbers. All ways share one helper for comparisons, which looks at the sign of a
 * difference and gives no answer for other operators. An operator without a meaning for texts
 * records an error and yields no value, whereas two numbers always yield one.
 */
#include "core/expression/expression_operator.hpp"

#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

namespace core {

namespace {

// The first sign that the text starts with wins, so a longer sign must stand before its own
// beginning: with < ahead of <=, the text <=5 would be read as < followed by =5.
constexpr OperatorSign signs[] = {
    {"||", Operator::either, 1},
    {"&&", Operator::both, 2},
    {"==", Operator::equal, 3},
    {"!=", Operator::different, 3},
    {"<>", Operator::different, 3},
    {"+=", Operator::add_to, 3},
    {"-=", Operator::subtract_from, 3},
    {"*=", Operator::multiply_by, 3},
    {"/=", Operator::divide_by, 3},
    {"<=", Operator::less_or_equal, 4},
    {"=<", Operator::less_or_equal, 4},
    {">=", Operator::greater_or_equal, 4},
    {"=>", Operator::greater_or_equal, 4},
    {"=", Operator::assign, 0},
    {"!", Operator::negate, 0},
    {"|", Operator::either, 1},
    {"&", Operator::both, 2},
    {"~", Operator::equal, 3},
    {"#", Operator::different, 3},
    {"<", Operator::less, 4},
    {">", Operator::greater, 4},
    {"+", Operator::add, 5},
    {"-", Operator::subtract, 5},
    {"*", Operator::multiply, 6},
    {"%", Operator::modulo, 6},
    {"/", Operator::divide, 6},
    {"^", Operator::power, 7},
};

// These must be in lower case, as the word that is looked up is lowered first. Unlike signs they
// match only as a whole, so a name such as year is not taken for y.
constexpr OperatorSign words[] = {
    {"o", Operator::either, 1},
    {"y", Operator::both, 2},
    {"max", Operator::maximum, 4},
    {"min", Operator::minimum, 4},
};

// What a comparison says about a difference: below 0, 0 or above 0.
std::optional<bool> compare(Operator code, int difference)
{
    switch (code) {
    case Operator::equal:
        return difference == 0;
    case Operator::different:
        return difference != 0;
    case Operator::less:
        return difference < 0;
    case Operator::greater:
        return difference > 0;
    case Operator::less_or_equal:
        return difference <= 0;
    case Operator::greater_or_equal:
        return difference >= 0;
    default:
        return std::nullopt;
    }
}

std::optional<ExpressionValue> refuse(std::string_view message)
{
    error_text(translate(message));
    return std::nullopt;
}

std::optional<ExpressionValue> join_texts(Operator code, const std::string& left, const std::string& right)
{
    if (code == Operator::add)
        return ExpressionValue{left + right};
    int difference = str_compare(left, right);
    // The result is the difference itself and not 1: 0 for texts that compare equal, otherwise a
    // number of either sign.
    if (code == Operator::different)
        return ExpressionValue{difference};
    if (std::optional<bool> result = compare(code, difference))
        return ExpressionValue{*result ? 1 : 0};
    return refuse("Operador entre valores no numéricos");
}

// A text is greater than any number.
std::optional<ExpressionValue> join_text_and_number(Operator code, const ExpressionValue& left,
                                                    const ExpressionValue& right)
{
    bool text_first = left.type() == 's';
    const std::string& text = std::get<std::string>((text_first ? left : right).data);
    int number = (text_first ? right : left).to_int();
    // A condition can thus keep or drop a text: "a"*(x>5) is "a" or an empty text.
    if (code == Operator::multiply)
        return ExpressionValue{number != 0 ? text : ""};
    if (code == Operator::add)
        return ExpressionValue{text_first ? text + std::to_string(number) : std::to_string(number) + text};
    // The difference is made up from the side of the text: 5<"a" has -1 and gives 1, while "a"<5
    // has 1 and gives 0.
    if (std::optional<bool> result = compare(code, text_first ? 1 : -1))
        return ExpressionValue{*result ? 1 : 0};
    return refuse(text_first ? "Operador precedido por valor no numérico"
                             : "Operador seguido por valor no numérico");
}

template <typename Number>
Number join_numbers(Operator code, Number left, Number right)
{
    // Division and modulo by a number closer to zero than the tolerance give 0.
    bool is_divisor = std::abs(right) >= expression_tolerance;
    switch (code) {
    case Operator::add:
    case Operator::add_to:
        return left + right;
    case Operator::subtract:
    case Operator::subtract_from:
        return left - right;
    case Operator::multiply:
    case Operator::multiply_by:
        return left * right;
    case Operator::divide:
    case Operator::divide_by:
        return is_divisor ? left / right : 0;
    case Operator::modulo:
        return is_divisor ? static_cast<Number>(std::fmod(left, right)) : 0;
    case Operator::power:
        return static_cast<Number>(std::pow(left, right));
    case Operator::maximum:
        return std::max(left, right);
    // Whatever has no case above ends here too, so a new arithmetic operator needs its own case.
    default:
        return std::min(left, right);
    }
}

} // namespace

// The text must not be empty, since its first character is read at once.
const OperatorSign* find_operator(std::string_view text)
{
    for (const OperatorSign& sign : signs) {
        if (text[0] == sign.text[0] && text.starts_with(sign.text))
            return &sign;
    }
    return nullptr;
}

const OperatorSign* find_word_operator(std::string_view word)
{
    const OperatorSign* sign = std::ranges::find(words, str_lower(word), &OperatorSign::text);
    return sign == std::end(words) ? nullptr : sign;
}

// 2147483647 + 1 arrives as 2147483648, which does not fit an int and becomes a real number
// instead of wrapping.
ExpressionValue whole_number(std::int64_t value)
{
    using Limits = std::numeric_limits<int>;
    if (value < Limits::min() || value > Limits::max())
        return {static_cast<double>(value)};
    return {static_cast<int>(value)};
}

// A text is true when it has any character, so "0" is true while the number 0 is false.
bool is_true(const ExpressionValue& value)
{
    if (value.type() == 's')
        return !std::get<std::string>(value.data).empty();
    return std::abs(value.to_double()) >= expression_tolerance;
}

std::optional<ExpressionValue> apply_operator(Operator code, const ExpressionValue& left,
                                              const ExpressionValue& right)
{
    bool has_text_left = left.type() == 's', has_text_right = right.type() == 's';
    if (has_text_left && has_text_right)
        return join_texts(code, std::get<std::string>(left.data), std::get<std::string>(right.data));
    if (has_text_left || has_text_right)
        return join_text_and_number(code, left, right);

    bool has_reals = left.type() == 'd' || right.type() == 'd';
    double difference = left.to_double() - right.to_double();
    // Whole numbers differ by 0 or by at least 1, so 0.5 separates them. Reals within the
    // tolerance are equal for every comparison: < is then false and <= true.
    int sign = std::abs(difference) < (has_reals ? expression_tolerance : 0.5) ? 0 : difference < 0 ? -1 : 1;
    if (std::optional<bool> result = compare(code, sign))
        return has_reals ? ExpressionValue{*result ? 1.0 : 0.0} : ExpressionValue{*result ? 1 : 0};
    // Division and power leave the whole numbers even for two ints, so 7/2 gives 3.5 and 2^-1
    // gives 0.5. The larger count of decimals is kept for showing the result.
    if (has_reals || code == Operator::divide || code == Operator::power)
        return ExpressionValue{join_numbers(code, left.to_double(), right.to_double()),
                               std::max(left.decimals, right.decimals)};
    // A sum or product of two ints cannot overflow 64 bits; whole_number then settles the type.
    return whole_number(join_numbers<std::int64_t>(code, left.to_int(), right.to_int()));
}

} // namespace core
