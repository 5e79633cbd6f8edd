#pragma once

#include "core/expression/expression.hpp"

#include <optional>
#include <span>
#include <string_view>
#include <tuple>
#include <vector>

namespace core {

// A function of the expression language, found by its name and the count of its values.
struct ExpressionFunction {
    std::string_view name;
    int values;
    bool takes_more; // than these
    int (*call)(Cexp& context, int values);
};

std::span<const ExpressionFunction> number_functions();
std::span<const ExpressionFunction> text_functions();
std::span<const ExpressionFunction> date_functions();

// Most functions are lambdas whose arguments are taken off the stack by their types: int, double,
// std::string, and
//   ExpressionValue   a number, whole when it was given whole;
//   Doubles           all numbers that remain, in functions of three or more values.
using Doubles = std::vector<double>;

inline int take_argument(Cexp& context, int& value, int index)
{
    return context.pop_int(value, index);
}
inline int take_argument(Cexp& context, double& value, int index)
{
    return context.pop_double(value, index);
}
inline int take_argument(Cexp& context, std::string& value, int index)
{
    return context.pop_text(value, index);
}
int take_argument(Cexp& context, ExpressionValue& number, int index);
int take_argument(Cexp& context, Doubles& numbers, int index);

template <typename Value>
int put_result(Cexp& context, Value value)
{
    context.push(ExpressionValue{std::move(value)});
    return 0;
}
inline int put_result(Cexp& context, ExpressionValue value)
{
    context.push(std::move(value));
    return 0;
}
template <typename Value>
int put_result(Cexp& context, std::optional<Value> value) // nothing: the error is recorded
{
    return value ? put_result(context, std::move(*value)) : -1;
}

template <typename Function, typename Result, typename... Arguments>
constexpr ExpressionFunction function_entry(std::string_view name, Result (Function::*)(Arguments...) const)
{
    constexpr bool takes_more = (std::is_same_v<std::decay_t<Arguments>, Doubles> || ...);
    return {name, takes_more ? 3 : int{sizeof...(Arguments)}, takes_more, [](Cexp& context, int values) {
                std::tuple<std::decay_t<Arguments>...> arguments;
                auto take = [&](auto&... argument) {
                    return (... && (take_argument(context, argument, -values--) == 0));
                };
                return std::apply(take, arguments) ? put_result(context, std::apply(Function{}, arguments))
                                                   : -1;
            }};
}

template <typename Function>
constexpr ExpressionFunction function(std::string_view name, Function)
{
    return function_entry<Function>(name, &Function::operator());
}

} // namespace core
