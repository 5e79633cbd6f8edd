/*
 * Converts what a Value holds into numbers and texts. A value of the wanted kind is taken
 * directly, and others go through a core::Cvar, which does the reading.
 */
#include "script/value.hpp"

namespace script {

namespace {

// Objects are left out, so positions can shift: 1, an object and 3 give two elements. A value that
// is no array gives none.
template <typename Element>
std::vector<Element> plain_elements(const Value& value, Element (Value::*convert)() const)
{
    std::vector<Element> elements;
    if (const Value::Array* array = value.array())
        for (const Value& element : *array)
            if (!element.is_object())
                elements.push_back((element.*convert)());
    return elements;
}

} // namespace

int Value::to_int() const
{
    return is_integer() ? std::get<int>(held_) : to_variable().to_int();
}

double Value::to_double() const
{
    return is<double>() ? std::get<double>(held_) : to_variable().to_double();
}

std::string Value::to_text() const
{
    return is_text() ? std::get<std::string>(held_) : to_variable().to_text();
}

core::Cvar Value::to_variable() const
{
    core::Cvar variable;
    // Integers must be tested before numbers: is_number also accepts them, and std::get<double>
    // would then throw. Objects, dates and empty values leave the variable as it was made.
    if (is_bool())
        variable.set_bool(std::get<bool>(held_));
    else if (is_integer())
        variable = std::get<int>(held_);
    else if (is_number())
        variable = std::get<double>(held_);
    else if (is_text())
        variable = std::get<std::string>(held_);
    return variable;
}

std::vector<double> script_array_numbers(const Value& array)
{
    return plain_elements(array, &Value::to_double);
}

std::vector<std::string> script_array_texts(const Value& array)
{
    return plain_elements(array, &Value::to_text);
}

} // namespace script
