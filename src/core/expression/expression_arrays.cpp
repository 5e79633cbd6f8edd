/*
 * Turns the values that a caller has left on the context's stack into declarations, reads and
 * writes of variables. Callers pass the position of their first value, and what lies below it is
 * left alone. A declaration fixes only the sizes of an array; assigning a full list then provides
 * the elements, after which single ones can be overwritten. Each success puts a result that
 * carries the variable's name, which makes it a possible target of an assignment.
 */
#include "core/error_record.hpp"
#include "core/expression/expression_parser.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <limits>

// The part of the parser that writes variables and arrays.
namespace core {

// The dimensions are the values from first_value up: t{2;2} leaves the sizes 2 and 2 and no
// elements yet. A variable that already has this name loses its value and its elements.
int ExpressionParser::declaration(const std::string& name, int first_value)
{
    constexpr int most_dimensions = 5, largest = 32'766;
    std::vector<int> sizes;
    std::int64_t elements = 1;
    for (int i = first_value; i < context_.count(); ++i) {
        const Entry& entry = context_.stack_[i];
        if (!is_one_of(entry.value.type(), 'i', 'd'))
            return error_text(translate("Dimensiones de tipo incorrecto"));
        sizes.push_back(entry.value.to_int());
        elements *= sizes.back();
        // Checking in each round keeps the product within 64 bits: it is at most the largest int
        // before the next int multiplies it.
        if (sizes.back() < 1 || sizes.back() > largest || elements > std::numeric_limits<int>::max())
            return error_text(translate("Dimensiones fuera de límites"));
    }
    if (sizes.empty() || sizes.size() > most_dimensions)
        return error_text(translate("Número de dimensiones incorrectas"));
    context_.stack_.resize(first_value);

    Variable* array = context_.variable(name);
    if (!array)
        return -1;
    *array = {array->name, {}, std::move(sizes), {}};
    put({}, array->name);
    return 0;
}

int ExpressionParser::element(const std::string& name, int first_value)
{
    const Variable* array = context_.find(name);
    if (!array)
        return error_text(translate("Variable indefinida"));
    std::vector<int> indexes(context_.count() - first_value);
    // Each pop closes the gap, so the next index is then at the same position and the indexes keep
    // their written order.
    for (int& index : indexes) {
        if (int error = context_.pop_int(index, first_value))
            return error;
    }
    int position = 0;
    if (int error = context_.find_element(*array, indexes, position))
        return error;
    put(array->elements[position], array->name, std::move(indexes));
    return 0;
}

// The values from a position of the stack on are assigned; the last one stays as the result.
int ExpressionParser::assign(const Entry& target, int first_value, std::string_view text)
{
    Variable* variable = context_.find(target.name);
    if (!variable)
        return error_text(translate("Asignación incorrecta"));
    if (!variable->sizes.empty() && target.indexes.empty())
        return fill(*variable, first_value, text);
    if (context_.strict && context_.count() != first_value + 1)
        return strict_error("Parámetros incorrectos", text);
    Entry value = take();
    if (value.value.type() == 0)
        return error_printf("%s (%s)", translate("Variable no asignada"), value.name);
    return store(target, std::move(value.value));
}

// The list must match the product of the sizes: after t{2;2} exactly four values are accepted.
// Texts and numbers cannot be mixed, but one real number makes the whole ones real too: 1;2,5;3;4
// is stored as four reals.
int ExpressionParser::fill(Variable& array, int first_value, std::string_view text)
{
    std::int64_t wanted = 1;
    for (int size : array.sizes)
        wanted *= size;
    std::int64_t given = context_.count() - first_value;
    if (given != wanted)
        return error_printf("%s (%s)%ld<>%ld", translate("Número de datos <> número de dimensiones"), text,
                            given, wanted);
    std::vector<ExpressionValue> elements;
    for (int i = first_value; i < context_.count(); ++i)
        elements.push_back(std::move(context_.stack_[i].value));
    // From here on the values are off the stack, so the errors below leave none of them there.
    context_.stack_.resize(first_value);

    auto has = [&](char type) {
        return std::ranges::any_of(elements, [type](const auto& value) { return value.type() == type; });
    };
    if (has(0))
        return error_text(translate("Expresión incorrecta"));
    if (has('s') && (has('i') || has('d')))
        return error_text(translate("Datos de tipo heterogéneo"));
    if (has('d')) {
        for (ExpressionValue& value : elements)
            value = {value.to_double(), value.decimals};
    }
    array.elements = std::move(elements);
    put({}, array.name);
    return 0;
}

// Into a variable, or into an element, which keeps its type.
int ExpressionParser::store(const Entry& target, ExpressionValue value)
{
    Variable* variable = context_.find(target.name);
    if (!variable)
        return error_text(translate("Asignación incorrecta"));
    if (target.indexes.empty()) {
        variable->value = value;
    } else {
        int position = 0;
        if (int error = context_.find_element(*variable, target.indexes, position))
            return error;
        // The value itself is converted, so the result that is put below has the type of the
        // element as well.
        if (int error = context_.convert(value, variable->elements[position].type()))
            return error;
        variable->elements[position] = value;
    }
    put(std::move(value), variable->name, target.indexes);
    return 0;
}

} // namespace core
