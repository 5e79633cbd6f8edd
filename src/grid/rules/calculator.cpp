#include "grid/rules/calculator.hpp"

#include "core/error_record.hpp"
#include "core/expression/expression_operator.hpp"
#include "core/expression/expression_tokens.hpp"
#include "core/progress.hpp"
#include "core/text/collation.hpp"
#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "core/translation/translation.hpp"
#include "grid/rules/text_kind.hpp"

#include <algorithm>

namespace grid {

namespace {

std::string whole_expression(std::string_view entry)
{
    if (entry.starts_with('='))
        return core::str_ltrim(entry.substr(1));
    if (entry.find_first_of("+*-/^") == 0)
        return std::string{'a', entry.front()} + core::str_ltrim(entry.substr(1));
    return std::string{entry};
}

// As behind "a *", "a max" or "if(a>1;".
bool awaits_value(std::string_view formula)
{
    using enum core::TokenKind;
    std::vector<core::Token> tokens;
    if (core::read_tokens(formula, core::notation_marks(core::Cexp::Notation::local), tokens) != 0)
        return false;
    const core::Token* last = tokens.size() > 1 ? &tokens[tokens.size() - 2] : nullptr; // before the end
    return !last || core::is_one_of(last->kind, sign, open, separator) ||
           (last->kind == word && core::find_word_operator(last->text));
}

class RowContext : public core::Cexp {
public:
    RowContext(Cells& cells, Position position, const Formula& formula, const CalculatorHabits& habits)
        : cells_(cells)
        , columns_(cells.columns())
        , position_(position)
        , formula_(formula)
        , habits_(habits)
    {
    }

    const Column* column(int shown_steps = 0) const;
    int evaluate(ViewRow row, std::string& result);

private:
    int resolve_name(std::string_view name) override;
    int push_cell(std::string_view name, int shown_steps);
    int store_choice(std::string& result) const;

    Cells& cells_;
    std::vector<Column> columns_;
    Position position_;
    const Formula& formula_;
    const CalculatorHabits& habits_;
    ViewRow row_;
    std::vector<std::string> read_; // from its cells, as texts
};

const Column* RowContext::column(int shown_steps) const
{
    int step = shown_steps < 0 ? -1 : 1;
    for (Position position = position_; position.is_among(std::ssize(columns_)); position = position + step) {
        if (position != position_ && columns_[position.value].width != 0)
            shown_steps -= step;
        if (shown_steps == 0)
            return &columns_[position.value];
    }
    return nullptr;
}

int RowContext::evaluate(ViewRow row, std::string& result)
{
    row_ = row;
    clear_stack();
    read_.clear();
    if (formula_.gives_texts) {
        const int error = evaluate_text(formula_.expression, result);
        return error != 0 ? error : store_choice(result);
    }
    double number = 0;
    if (int error = evaluate_double(formula_.expression, number))
        return error;
    result = core::double_to_text_grouped(number, -1, habits_.grouping);
    return result.starts_with('*') ? core::error_text(core::translate("El resultado no es un número")) : 0;
}

int RowContext::resolve_name(std::string_view name)
{
    if (core::same_in_any_case(name, "i")) {
        push_int(row_.value + 1);
        return 0;
    }
    const bool backwards = name.substr(1).starts_with('_');
    const std::string_view steps = name.substr(backwards ? 2 : 1);
    const bool is_cell =
        core::same_in_any_case(name.substr(0, 1), "a") && (name.size() == 1 || core::str_is_digits(steps));
    if (!is_cell)
        return 1;
    const int count = core::text_to_int_plain(steps);
    return push_cell(name, backwards ? -count : count);
}

int RowContext::push_cell(std::string_view name, int shown_steps)
{
    const Column* named = column(shown_steps);
    if (!named)
        return core::error_printf("%s (%s)", core::translate("Fuera de límites", habits_.out_of_range_code),
                                  name);
    std::string text{before_icon(cells_.text(row_, *named))};
    if (formula_.gives_texts)
        push_text(read_.emplace_back(std::move(text)));
    else if (core::is_one_of(text_kind(text), TextKind::date, TextKind::moment))
        return core::error_printf("%s (%s)", core::translate("Tipo de dato incorrecto"), text);
    else
        push_double(core::text_to_double(text));
    return 0;
}

// A choice is written as a text and stored as its number, and read as that: "2" may be either.
int RowContext::store_choice(std::string& result) const
{
    const ValueList& items = column()->items;
    const bool was_read = text_kind(result) == TextKind::number && std::ranges::count(read_, result) != 0;
    const bool is_number =
        core::str_is_digits(result) && core::text_to_int_plain(result) < std::ssize(items.texts);
    if (const std::optional<std::string> value = was_read ? result : items.value_of(result))
        result = *value;
    else if (!result.empty() && !is_number)
        return core::error_printf("%s (%s)", core::translate("Tipo de dato incorrecto"), result);
    return 0;
}

} // namespace

Formula::Formula(std::string_view entry)
{
    expression = whole_expression(core::trim_view(entry));
    // The last number counts rows, unless the formula still needs it: "a1 * 3".
    if (const std::size_t blank = expression.find_last_of(" \t"); blank != expression.npos) {
        const std::string last =
            core::str_replace(expression.substr(blank + 1), core::number_separators.thousands, "");
        const std::string before = core::str_trim(std::string_view{expression}.substr(0, blank));
        if (core::str_is_digits(last) && !awaits_value(before)) {
            rows = std::max(core::text_to_int_plain(last), 1);
            expression = before;
        }
    }
    auto names = [this](std::string_view word) {
        return core::str_find(expression, word, core::CompareMode::ignore_case) != expression.npos;
    };
    gives_texts = names("\"") || names("#") || names("str") || names("sus");
}

std::vector<ViewRow> Formula::rows_from(ViewRow first, const Cells& cells) const
{
    std::vector<ViewRow> run;
    for (ViewRow row = first; std::ssize(run) < rows && cells.has(row); ++row)
        run.push_back(row);
    return run;
}

int calculate(Cells& cells, Position position, const Formula& formula, std::span<const ViewRow> rows,
              const CalculatorHabits& habits)
{
    constexpr int rows_for_each_progress = 10;
    core::ProgressScope progress{core::translate("Operando", "...")};
    std::optional<std::string> refusal;
    // An error is told before anything is written, which nobody could take back.
    for (const bool writes : {false, true}) {
        RowContext context{cells, position, formula, habits};
        for (int done = 0; ViewRow row : rows) {
            if (!context.column() || is_interrupted(done++, std::ssize(rows), rows_for_each_progress))
                return refusal ? core::error_text(*refusal) : 0;
            std::string result;
            if (!cells.has(row))
                continue;
            if (context.evaluate(row, result) != 0)
                return -1;
            if (writes && cells.report(row, *context.column(), result) == -1 && !refusal)
                refusal = core::last_error().message;
        }
    }
    return refusal ? core::error_text(*refusal) : 0;
}

} // namespace grid
