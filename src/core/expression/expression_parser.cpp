/*
 * Evaluates a token list by recursive descent, keeping values on the stack of the Cexp context
 * instead of returning them. Control runs from run through list, part, binary and operand to
 * primary, which goes back to list for what stands in brackets. The methods that read return 0 or
 * an error code, so a caller learns whether a value came by comparing the context's count before
 * and after. While is_skipping_ is set, the same path consumes tokens but puts and takes nothing,
 * which checks the form of an unwanted part without running it.
 */
#include "core/expression/expression_parser.hpp"

#include "core/error_record.hpp"
#include "core/temporarily.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"

#include <array>

namespace core {

namespace {

// Far more than people write, far less than a thread's stack holds.
constexpr int deepest = 100;

// One index finds an opening bracket, its partner and its message in unbalanced, so the three
// lists must keep the same order.
constexpr std::string_view openings = "([{";
constexpr std::string_view closings = ")]}";

int unbalanced(std::size_t kind)
{
    constexpr std::array messages{"Paréntesis incorrectos", "Corchetes incorrectos", "Llaves incorrectas"};
    return error_text(translate(messages[kind]));
}

} // namespace

// token() does no range check, so the tokens have to finish with the end token that read_tokens
// adds. The source is held as a view and must outlive the parser.
ExpressionParser::ExpressionParser(Cexp& context, std::string_view source, std::vector<Token> tokens)
    : context_(context)
    , source_(source)
    , tokens_(std::move(tokens))
{
}

int ExpressionParser::run()
{
    while (true) {
        if (int error = list())
            return error;
        // list stops at the first token it cannot use. A stray ")" or a second quoted text right
        // after a first one therefore ends up here as unexpected.
        if (!is_next(TokenKind::line_end))
            return is_next(TokenKind::end) ? 0 : unexpected();
        ++next_;
    }
}

int ExpressionParser::list()
{
    while (true) {
        std::size_t start = next_;
        int values = context_.count();
        if (int error = part(Assigned::list))
            return error;
        if (!is_next(TokenKind::separator))
            return 0;
        // Strict mode wants exactly one value in front of a separator: with commas, 1,,2 fails at
        // the second one. The last part is not checked, because list has returned by then.
        if (context_.strict && !is_skipping_ && context_.count() != values + 1)
            return strict_error("Dato nulo", source(start, next_));
        ++next_;
    }
}

int ExpressionParser::part(Assigned assigned)
{
    // Brackets, arguments and chained "=" recurse through part, so counting here bounds how deep
    // the thread's stack is used.
    if (context_.depth_ >= deepest)
        return error_text(translate("Paréntesis incorrectos"));
    Temporarily nesting{context_.depth_, context_.depth_ + 1};

    std::size_t start = next_;
    int values = context_.count();
    if (int error = binary(1))
        return error;
    if (!is_next(TokenKind::sign) || token().text != "=")
        return 0;
    if (!is_skipping_ && context_.count() == values)
        return missing_operand("1º", start, next_, 1);

    std::size_t sign = next_++;
    // The target leaves the stack before the right side is read. From then on the count marks the
    // first value to assign, and assign receives it as such.
    Entry target = is_skipping_ ? Entry{} : take();
    values = context_.count();
    // With a comma as separator, a=1,2 hands both values to assign. Inside an "if" the comma ends
    // the assigned value, because it already divides the arguments.
    int error = assigned == Assigned::list ? list() : part(assigned);
    if (error || is_skipping_)
        return error;
    if (context_.count() == values)
        return missing_operand("2º", start, sign, 1);
    return assign(target, values, source(start, next_));
}

// Operators of one precedence group from the left.
int ExpressionParser::binary(int loosest)
{
    std::size_t start = next_;
    int values = context_.count();
    if (int error = operand())
        return error;
    // An operator looser than the limit is left for the caller. The right side is read with a
    // limit one higher, so it stops before an equal operator: 8-3-2 joins 8-3 first and then 5-2,
    // giving 3.
    for (const OperatorSign* sign; (sign = next_operator()) && sign->precedence >= loosest;) {
        std::size_t at = next_;
        if (!is_skipping_ && context_.count() == values)
            return missing_operand("1º", start, at, sign->precedence + 1);
        ++next_;
        Entry left = is_skipping_ ? Entry{} : take();
        bool is_decided = is_skipping_;
        if (int error = logical(*sign, left, is_decided))
            return error;
        int below = context_.count();
        // When the left value has decided, logical has already put the result. The right side is
        // still read to move past its tokens, but 1|f(2) does not call f, and join is left out.
        Temporarily skipping{is_skipping_, is_decided};
        if (int error = binary(sign->precedence + 1))
            return error;
        if (is_decided)
            continue;
        if (context_.count() == below)
            return missing_operand("2º", start, at, sign->precedence + 1);
        Entry right = take();
        if (int error = join(*sign, left, right, source(start, at), source(at + 1, next_)))
            return error;
    }
    return 0;
}

// Puts the result of "|" and "&" when the left value decides it alone.
int ExpressionParser::logical(const OperatorSign& sign, const Entry& left, bool& is_decided)
{
    if (is_decided || (sign.code != Operator::either && sign.code != Operator::both))
        return 0;
    bool truth = false;
    if (int error = context_.get_bool(left, truth))
        return error;
    // "|" is decided by a true left value and "&" by a false one. For 0&x, truth is false and so
    // is the comparison with either, so they match and 0 is put; for 1&x they differ and x is
    // evaluated.
    is_decided = truth == (sign.code == Operator::either);
    if (is_decided)
        put({truth ? 1 : 0});
    return 0;
}

int ExpressionParser::join(const OperatorSign& sign, const Entry& left, const Entry& right,
                           std::string_view left_text, std::string_view right_text)
{
    // Reaching this point means the left value did not decide, so the truth of the right one is
    // the whole result, as 1 or 0.
    if (sign.code == Operator::either || sign.code == Operator::both) {
        bool truth = false;
        int error = context_.get_bool(right, truth);
        put({truth ? 1 : 0});
        return error;
    }
    if (left.value.type() == 0 || right.value.type() == 0)
        return error_printf("%s (%s)", translate("Variable no asignada"),
                            left.value.type() == 0 ? left_text : right_text);
    // Dividing numbers by 0 is not an error here. The result is the context's quotient_by_zero
    // with the larger count of decimals, so 2 and 0 decimals give 2.
    if (sign.code == Operator::divide && left.value.type() != 's' && right.value.type() != 's' &&
        !is_true(right.value))
    {
        put({context_.quotient_by_zero, std::max(left.value.decimals, right.value.decimals)});
        return 0;
    }
    std::optional<ExpressionValue> result = apply_operator(sign.code, left.value, right.value);
    if (!result)
        return -1;
    // Relies on the order of the enum: whatever stands from add_to to divide_by is stored in the
    // left entry, so an operator added between them would assign too.
    if (sign.code >= Operator::add_to && sign.code <= Operator::divide_by)
        return store(left, std::move(*result));
    put(std::move(*result));
    return 0;
}

// Signs in front of a value belong to it alone: -2^2 is 4.
int ExpressionParser::operand()
{
    std::size_t first = next_;
    auto is_prefix = [this] { return is_next(TokenKind::sign) && is_one_of(token().text, "+", "-", "!"); };
    while (is_prefix())
        ++next_;
    std::size_t last = next_;
    int values = context_.count();
    int error = primary();
    // Signs are applied from the one nearest the value outwards: -!0 becomes 1 and then -1. With
    // no value they stay unapplied, and the caller notices the unchanged count.
    while (!error && !is_skipping_ && context_.count() > values && last > first)
        error = prefix(find_operator(tokens_[--last].text)->code);
    return error;
}

int ExpressionParser::prefix(Operator code)
{
    // A plus leaves the entry on the stack as it is, name included, before any check of its type.
    if (code == Operator::add)
        return 0;
    Entry entry = take();
    char type = entry.value.type();
    if (type == 0 || (type == 's' && code == Operator::subtract))
        return error_printf("%s '%s'(%s)", translate("Tipo de dato incompatible con operador"),
                            code == Operator::subtract ? "-" : "!", entry.name);
    // "!" accepts texts too, while minus has refused them above. A whole number is negated in 64
    // bits because the lowest int, -2147483648, has no positive counterpart in 32.
    if (code == Operator::negate)
        put({is_true(entry.value) ? 0 : 1});
    else if (type == 'i')
        put(whole_number(-std::int64_t{entry.value.to_int()}));
    else
        put({-entry.value.to_double(), entry.value.decimals});
    return 0;
}

// One value, or none where none begins.
int ExpressionParser::primary()
{
    const Token& first = token();
    if (first.kind == TokenKind::quoted) {
        ++next_;
        if (!is_skipping_)
            put({first.text});
        return 0;
    }
    if (first.kind == TokenKind::open && first.text == "(") {
        ++next_;
        int error = list();
        return error ? error : close('(');
    }
    // A sign, separator, closing bracket or end gives no value and no error, which lets callers
    // decide whether one was needed. A "[" or "{" without a name before it is an error.
    if (first.kind != TokenKind::word)
        return first.kind == TokenKind::open ? unexpected() : 0;
    ++next_;
    // A skipped name is not looked up, so an unknown variable in the branch not chosen does no
    // harm.
    if (!is_next(TokenKind::open))
        return is_skipping_ ? 0 : word(first.text);
    char bracket = token().text[0];
    ++next_;
    // Strict mode keeps the letter case, and call compares with "if" in small letters, so there
    // IF( is treated as an ordinary function.
    if (bracket == '(')
        return call(context_.strict ? first.text : str_lower(first.text));
    // The count before the list is the position of the first value inside the brackets, which
    // declaration and element need to find their values.
    int values = context_.count();
    int error = list();
    if (!error)
        error = close(bracket);
    if (error || is_skipping_)
        return error;
    return bracket == '{' ? declaration(first.text, values) : element(first.text, values);
}

int ExpressionParser::call(const std::string& word)
{
    if (word == "if")
        return conditional();
    int values = context_.count();
    int error = list();
    if (!error)
        error = close('(');
    if (error || is_skipping_)
        return error;
    // The arguments stay on the stack and only their number is passed: f(1,2) passes 2. On failure
    // the recorded message is extended with the function's name.
    if (context_.call_expression_function(word, context_.count() - values))
        return error_printf("%s (%s(..))", last_error().message, word);
    return 0;
}

// Only the chosen one of the two values is evaluated.
int ExpressionParser::conditional()
{
    std::size_t start = next_;
    auto wrong = [&] {
        return error_printf("%s IF(%s...)", translate("Función desconocida o parámetros incorrectos"),
                            source(start, next_));
    };
    int values = context_.count();
    int condition = 0;
    if (int error = part(Assigned::one))
        return error;
    if (!is_skipping_) {
        if (context_.count() == values)
            return wrong();
        if (int error = context_.pop_int(condition))
            return error;
    }
    // The first round reads the value for true, the second the one for false. With condition 0 the
    // first is skipped and the second evaluated. If the whole "if" is being skipped, both stay
    // skipped although condition is 0.
    for (bool is_wanted : {condition != 0, condition == 0}) {
        if (!is_next(TokenKind::separator))
            return wrong();
        ++next_;
        Temporarily skipping{is_skipping_, is_skipping_ || !is_wanted};
        if (int error = part(Assigned::one))
            return error;
    }
    return is_next(TokenKind::separator) ? wrong() : close('(');
}

int ExpressionParser::word(const std::string& text)
{
    constexpr std::size_t longest_integer = 9;
    // Nine digits always fit an int, while ten may exceed 2147483647. Longer numbers go through
    // read_number below.
    if (str_is_digits(text) && text.size() <= longest_integer) {
        put({text_to_int_plain(text)});
        return 0;
    }
    if (is_number(text, notation_marks(context_.notation).decimal)) {
        put({context_.read_number(text)});
        return 0;
    }
    std::string_view wrong = find_wrong_character(text);
    if (!wrong.empty())
        return error_printf("%s (%s)%s", translate("Caracter incorrecto"), text, wrong);
    return name(text);
}

int ExpressionParser::name(const std::string& text)
{
    int values = context_.count();
    {
        Temporarily hook{context_.in_hook_, true};
        int result = context_.resolve_name(text);
        if (result != 0 && result != 1)
            return result;
    }
    // A value left by the hook wins over a variable of that name. The last one is kept, others
    // above the old count are dropped, and it is put without a name.
    if (context_.count() > values) {
        Entry value = take();
        context_.stack_.resize(values);
        put(std::move(value.value));
        return 0;
    }
    const Variable* variable = context_.variable(text);
    if (!variable)
        return -1;
    put(variable->value, variable->name);
    return 0;
}

const OperatorSign* ExpressionParser::next_operator() const
{
    const OperatorSign* sign = nullptr;
    if (is_next(TokenKind::sign))
        sign = find_operator(token().text);
    else if (is_next(TokenKind::word))
        sign = find_word_operator(token().text);
    // Null ends the loop in binary and leaves the token for its caller.
    return sign && sign->precedence > 0 ? sign : nullptr;
}

int ExpressionParser::close(char open)
{
    if (is_next(TokenKind::close) && closings[openings.find(open)] == token().text[0]) {
        ++next_;
        return 0;
    }
    // For (1] or a missing end the message names the bracket that was opened; another token in the
    // way, as in (1 "a", is reported itself.
    bool is_missing = is_one_of(token().kind, TokenKind::end, TokenKind::line_end, TokenKind::close);
    return is_missing ? unbalanced(openings.find(open)) : unexpected();
}

int ExpressionParser::unexpected()
{
    if (is_next(TokenKind::close))
        return unbalanced(closings.find(token().text));
    return error_printf("%s (%s)%s", translate("Caracter incorrecto"), source_, token().text);
}

int ExpressionParser::missing_operand(std::string_view place, std::size_t start, std::size_t sign,
                                      int precedence)
{
    if (next_ == sign) { // the right operand is not read yet
        ++next_;
        // The right side is read just to show it in the message, so it must not be evaluated. An
        // error found in it is returned instead.
        Temporarily skipping{is_skipping_, true};
        if (int error = binary(precedence))
            return error;
    }
    return error_printf("%s %s (%s %s %s)", place, translate("Operando incorrecto"), source(start, sign),
                        tokens_[sign].text, source(sign + 1, next_));
}

int ExpressionParser::strict_error(std::string_view message, std::string_view text) const
{
    return error_printf("%s: %s (%s)", translate("MODO ESTRICTO"), translate(message), text);
}

std::string_view ExpressionParser::source(std::size_t first, std::size_t last) const
{
    // last is exclusive. This test also keeps last - 1 from wrapping around when last is 0.
    if (first >= last)
        return {};
    return source_.substr(tokens_[first].begin, tokens_[last - 1].end - tokens_[first].begin);
}

ExpressionParser::Entry ExpressionParser::take()
{
    // The stack must not be empty, so callers compare the count first.
    Entry entry = std::move(context_.stack_.back());
    context_.stack_.pop_back();
    return entry;
}

void ExpressionParser::put(ExpressionValue value, std::string name, std::vector<int> indexes)
{
    context_.stack_.push_back({std::move(value), std::move(name), std::move(indexes)});
}

} // namespace core
