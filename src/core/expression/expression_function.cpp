/*
 * Finds the function for a name and a count of values and runs it on the topmost values of the
 * stack. The built-in tables come first; what they lack, or what a strict context refuses, goes to
 * the hook of the derived class. The argument takers here serve the lambdas in those tables.
 */
#include "core/expression/expression_function.hpp"

#include "core/error_record.hpp"
#include "core/temporarily.hpp"
#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"

namespace core {

namespace {

// Strict contexts know the mathematics alone.
bool is_strict_function(std::string_view name, int values)
{
    if (values == 1)
        return is_one_of(name, "abs", "acos", "asin", "atan", "atof", "cos", "ftoa", "int", "sin", "sqrt",
                         "tan");
    return values == 2 && is_one_of(name, "atan2", "round");
}

// A function that takes more values matches from its minimum up, so max with two values finds
// another entry than max with five.
const ExpressionFunction* find_function(std::string_view name, int values)
{
    for (auto functions : {number_functions(), text_functions(), date_functions()}) {
        for (const ExpressionFunction& function : functions) {
            if (function.name == name &&
                (function.values == values || (function.takes_more && function.values <= values)))
                return &function;
        }
    }
    return nullptr;
}

} // namespace

int take_argument(Cexp& context, ExpressionValue& number, int index)
{
    if (context.stack_type(index) == 'i')
        return context.pop_int(number.data.emplace<int>(), index);
    return context.pop_double(number.data.emplace<double>(), index, &number.decimals);
}

// The index is minus the count of numbers left: three are taken at -3, -2 and -1, since each pop
// shortens the stack by one.
int take_argument(Cexp& context, Doubles& numbers, int index)
{
    numbers.resize(-index);
    for (double& number : numbers) {
        if (context.pop_double(number, index++))
            return -1;
    }
    return 0;
}

int Cexp::call_expression_function(std::string_view name, int values)
{
    if (name.empty())
        return 0;
    std::string lower = str_lower(name);
    const ExpressionFunction* function = find_function(lower, values);
    if (function && (!strict || is_strict_function(lower, values)))
        return function->call(*this, values);

    // The hook gets the name as written, not in lower case.
    Temporarily hook{in_hook_, true};
    int result = extra_function(name, values);
    if (result != 1)
        return result;
    return error_printf("%s (%s) %d", translate("Función desconocida o parámetros incorrectos"), name,
                        values);
}

} // namespace core
