#include "core/expression/expression.hpp"

#include "core/error_record.hpp"
#include "core/expression/expression_operator.hpp"
#include "core/expression/expression_parser.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>

namespace core {

namespace {

constexpr std::size_t longest_name = 13; // characters

// As variables are stored: longer names are the same when they begin alike.
std::string_view stored_name(std::string_view name)
{
    return name.substr(0, character_position(name, longest_name));
}

} // namespace

int ExpressionValue::to_int() const
{
    const int* number = std::get_if<int>(&data);
    return number ? *number : double_to_int(to_double());
}

double ExpressionValue::to_double() const
{
    if (const int* number = std::get_if<int>(&data))
        return *number;
    const double* number = std::get_if<double>(&data);
    return number ? *number : 0;
}

int Cexp::tokenize_expression(std::string_view text)
{
    if (text.empty())
        return 0;
    if (!in_hook_)
        clear_stack();
    std::vector<Token> tokens;
    int error = read_tokens(text, notation_marks(notation), tokens);
    if (!error)
        error = ExpressionParser{*this, text, std::move(tokens)}.run();
    if (trace)
        add_trace(text, error);
    return error;
}

int Cexp::evaluate_expression_int(std::string_view text, int& result)
{
    if (int error = tokenize_expression(text))
        return error;
    return pop_int(result) ? error_printf("%s (%s)", last_error().message, text) : 0;
}

int Cexp::evaluate_double(std::string_view text, double& result)
{
    if (int error = tokenize_expression(text))
        return error;
    return pop_double(result) ? error_printf("%s (%s)", last_error().message, text) : 0;
}

int Cexp::evaluate_text(std::string_view text, std::string& result)
{
    if (int error = tokenize_expression(text))
        return error;
    return pop_text(result) ? error_printf("%s (%s)", last_error().message, text) : 0;
}

void Cexp::clear()
{
    clear_variables();
    clear_stack();
}

double Cexp::read_number(std::string_view text) const
{
    return notation == Notation::local ? text_to_double(text) : text_to_double_plain(text);
}

void Cexp::push(ExpressionValue value)
{
    stack_.push_back({std::move(value), {}, {}});
}

Cexp::Entry* Cexp::entry(int index)
{
    int position = index < 0 ? count() + index : index;
    if (position >= 0 && position < count())
        return &stack_[position];
    error_text(translate("No hay datos en la pila"));
    return nullptr;
}

int Cexp::pop(int index)
{
    Entry* found = entry(index);
    if (!found)
        return -1;
    stack_.erase(stack_.begin() + (found - stack_.data()));
    return 0;
}

int Cexp::pop_bool(bool& value, int index)
{
    const Entry* found = entry(index);
    return !found || get_bool(*found, value) ? -1 : pop(index);
}

int Cexp::pop_int(int& value, int index)
{
    const Entry* found = entry(index);
    return !found || get_int(*found, value) ? -1 : pop(index);
}

int Cexp::pop_double(double& value, int index, int* decimals)
{
    const Entry* found = entry(index);
    return !found || get_double(*found, value, decimals) ? -1 : pop(index);
}

int Cexp::pop_text(std::string& value, int index)
{
    const Entry* found = entry(index);
    return !found || get_text(*found, value) ? -1 : pop(index);
}

char Cexp::stack_type(int index) const
{
    const Entry* found = const_cast<Cexp*>(this)->entry(index);
    return found ? found->value.type() : 0;
}

int Cexp::wrong_type(const Entry& entry) const
{
    return error_printf("%s%s (%s)", strict ? translate("MODO ESTRICTO") + ": " : "",
                        translate("Tipo de dato incorrecto"), entry.name);
}

int Cexp::get_bool(const Entry& entry, bool& value) const
{
    if (entry.value.type() == 0)
        return wrong_type(entry);
    value = is_true(entry.value);
    return 0;
}

int Cexp::get_int(const Entry& entry, int& value) const
{
    const std::string* text = std::get_if<std::string>(&entry.value.data);
    if (entry.value.type() == 0 || (text && strict))
        return wrong_type(entry);
    value = text ? text_to_int_plain(*text) : entry.value.to_int();
    return 0;
}

int Cexp::get_double(const Entry& entry, double& value, int* decimals) const
{
    const std::string* text = std::get_if<std::string>(&entry.value.data);
    if (entry.value.type() == 0 || (text && strict))
        return wrong_type(entry);
    value = text ? read_number(*text) : entry.value.to_double();
    if (decimals)
        *decimals = entry.value.decimals;
    return 0;
}

int Cexp::get_text(const Entry& entry, std::string& value) const
{
    const ExpressionValue& held = entry.value;
    if (const std::string* text = std::get_if<std::string>(&held.data))
        value = *text;
    else if (held.type() == 0 || strict)
        return wrong_type(entry);
    else if (held.type() == 'i')
        value = std::to_string(held.to_int());
    else if (notation == Notation::local)
        value = double_to_text_grouped(held.to_double(), held.decimals);
    else
        value = double_to_text(held.to_double(), held.decimals);
    return 0;
}

int Cexp::convert(ExpressionValue& value, char type) const
{
    Entry entry{std::move(value), {}, {}};
    int number = 0, decimals = -1;
    double real = 0;
    std::string text;
    int error = type == 'i'   ? get_int(entry, number)
                : type == 'd' ? get_double(entry, real, &decimals)
                              : get_text(entry, text);
    value = type == 'i'   ? ExpressionValue{number}
            : type == 'd' ? ExpressionValue{real, decimals}
                          : ExpressionValue{std::move(text)};
    return error;
}

Cexp::Variable* Cexp::find(std::string_view name)
{
    auto found = std::ranges::find(variables_, stored_name(name), &Variable::name);
    return found == variables_.end() ? nullptr : &*found;
}

int Cexp::find_variable(std::string_view name) const
{
    const Variable* found = const_cast<Cexp*>(this)->find(name);
    return found ? static_cast<int>(found - variables_.data()) + 1 : 0;
}

bool Cexp::has_value(std::string_view name) const
{
    const Variable* found = const_cast<Cexp*>(this)->find(name);
    return found && (found->value.type() != 0 || !found->elements.empty());
}

Cexp::Variable* Cexp::variable(std::string_view name)
{
    if (Variable* found = find(name))
        return found;
    if (name.empty() || !find_wrong_character(name).empty())
        error_printf("%s (%s)", translate("Nombre de variable incorrecto"), name);
    else if (strict && stored_name(name) != name)
        error_printf("%s: %s (%s)", translate("MODO ESTRICTO"), translate("Nombre de variable incorrecto"),
                     name);
    else if (!creates_variables)
        error_printf("%s (%s)", translate("No existe la variable"), name);
    else
        return &variables_.emplace_back(Variable{std::string{stored_name(name)}, {}, {}, {}});
    return nullptr;
}

int Cexp::find_element(const Variable& array, const std::vector<int>& indexes, int& position) const
{
    if (indexes.empty() || indexes.size() != array.sizes.size())
        return error_text(translate("Número de dimensiones incorrectas"));
    position = 0;
    for (std::size_t i = 0; i < indexes.size(); ++i) {
        std::int64_t index = std::int64_t{indexes[i]} - (counts_from_one ? 1 : 0);
        if (index < 0 || index >= array.sizes[i])
            return error_text(translate("Dimensiones fuera de límites"));
        position = position * array.sizes[i] + static_cast<int>(index);
    }
    return array.elements.empty() ? error_text(translate("Tipo sin dimensiones")) : 0;
}

int Cexp::extra_function(std::string_view, int)
{
    return 1;
}

int Cexp::resolve_name(std::string_view)
{
    return 1;
}

// One line for a text that computed something, or that failed.
void Cexp::add_trace(std::string_view text, int error)
{
    constexpr std::size_t width = 32;
    if (error) {
        *trace += text_printf("%s: %s\r\n", translate("ERROR"), last_error().message);
    } else if (text.find_first_of("!=<>|&+-*%/(") != text.npos) {
        std::string value = stack_.empty() ? "" : describe(stack_.back());
        std::size_t length = character_count(value);
        *trace += text_printf("%s %s \"%.64s\"\r\n", value, std::string(width - std::min(length, width), '.'),
                              text);
    }
}

std::string Cexp::describe(const Entry& entry)
{
    std::string text = entry.name;
    const Variable* variable = find(entry.name);
    const std::vector<int>& numbers = variable && entry.indexes.empty() ? variable->sizes : entry.indexes;
    for (std::size_t i = 0; i < numbers.size(); ++i)
        text += text_printf("%c%d", i == 0 ? '[' : ',', numbers[i]);
    text += numbers.empty() ? "" : "]";
    text += entry.name.empty() ? "" : " = ";
    if (const std::string* value = std::get_if<std::string>(&entry.value.data))
        return text + text_printf("\"%.64s\"", *value);
    if (entry.value.type() == 'd')
        return text + double_to_text_grouped(entry.value.to_double(), 4);
    return text + (entry.value.type() == 'i' ? std::to_string(entry.value.to_int()) : "");
}

} // namespace core
