#include "database/sql/sql_translator.hpp"

#include "core/text/characters.hpp"
#include "database/sql/oracle_names.hpp"
#include "database/sql/sql_select.hpp"
#include "database/sql/sql_writer.hpp"

#include <algorithm>
#include <optional>
#include <utility>

namespace database {

namespace {

using Kind = SqlToken::Kind;

enum class Style { sql_server, mysql, oracle };

// What the words of a text stand for.
enum class Place { values, tables, conditions, order_of_result };

std::string without_quotes(std::string_view name)
{
    if (ado::is_name_character(name.front()))
        return std::string{name};
    char quote = name.back();
    std::string result;
    for (std::size_t i = 1; i + 1 < name.size(); ++i) {
        result += name[i];
        if (name[i] == quote) // a doubled one
            ++i;
    }
    return result;
}

std::string in_quotes(std::string_view name, char opening, char closing)
{
    std::string result{opening};
    for (char c : name) {
        result += c;
        if (c == closing)
            result += c;
    }
    return result + closing;
}

class Translator {
public:
    Translator(const Statement& source, const SqlTokens& tokens, Style style)
        : tokens_(tokens)
        , out_(source, tokens)
        , style_(style)
    {
    }

    // False when the text makes no sense here.
    bool translate();
    Statement take() { return out_.take(); }

private:
    void insert_statement();
    void update_statement();
    void delete_statement();
    void assignments(SqlRange range);
    void column_name(SqlRange name);

    std::size_t select_statement(SqlRange range); // answers where it ended
    void sql_server_select(const SelectParts& parts);
    void mysql_select(const SelectParts& parts);
    void oracle_select(const SelectParts& parts);
    void oracle_columns(SqlRange columns, bool names_result);
    void oracle_order(SqlRange items, Place place);
    std::string quoted_result_name(std::size_t index) const;
    bool oracle_counts_in_where(const SelectParts& parts) const;
    void fetched_rows(const SelectParts& parts);

    bool is_connector(std::size_t index) const
    {
        return tokens_.is_word(index, "and") || tokens_.is_word(index, "or");
    }
    void clause(std::string_view keyword, SqlRange range, Place place = Place::values);
    void where_clause(SqlRange range);
    void text(SqlRange range, Place place);
    std::string new_name(std::size_t index, Place place) const;
    std::string quoted(std::string_view written) const;

    const SqlTokens& tokens_;
    SqlWriter out_;
    Style style_;
    bool understood_ = true;
    bool names_result_ = true; // the select that comes next names the columns of the whole result
    std::vector<std::string> result_names_;
};

bool Translator::translate()
{
    if (tokens_.is_word(0, "select"))
        select_statement(tokens_.all());
    else if (tokens_.is_word(0, "insert") && tokens_.is_word(1, "into"))
        insert_statement();
    else if (tokens_.is_word(0, "update"))
        update_statement();
    else if (tokens_.is_word(0, "delete"))
        delete_statement();
    else
        text(tokens_.all(), Place::values);
    out_.trim();
    return understood_;
}

void Translator::insert_statement()
{
    out_.write("INSERT INTO ");
    std::size_t position = 2;
    while (position < tokens_.size() && !tokens_.is_kind(position, Kind::open) &&
           !tokens_.is_word(position, "select") && !tokens_.is_word(position, "values"))
        ++position;
    text({2, position}, Place::tables);

    if (tokens_.is_kind(position, Kind::open) && !tokens_.is_word(position + 1, "select")) {
        std::size_t close = tokens_[position].link;
        out_.write("(");
        for (SqlRange name{position + 1, 0}; name.first < close; name.first = name.last + 1) {
            name.last = tokens_.find_symbol({name.first, close}, ',');
            column_name(name);
            if (name.last < close)
                out_.write(", ");
        }
        out_.copy({close, close + 1});
        position = close + 1;
    }
    if (tokens_.is_word(position, "values") && !tokens_.is_joined(position)) // "values(" stays
        clause("VALUES ", {position + 1, tokens_.size()});
    else
        text({position, tokens_.size()}, Place::values);
}

void Translator::update_statement()
{
    std::size_t set = tokens_.find_word(tokens_.all(), "set");
    std::size_t where = tokens_.find_word({set, tokens_.size()}, "where");
    understood_ = set < tokens_.size();
    clause("UPDATE ", {1, set}, Place::tables);
    out_.begin_clause("SET ");
    assignments({set + 1, where});
    where_clause({where + 1, tokens_.size()});
}

void Translator::delete_statement()
{
    std::size_t where = tokens_.find_word(tokens_.all(), "where");
    std::size_t from = tokens_.find_word({0, where}, "from");
    out_.write("DELETE ");
    text({1, from}, Place::tables);
    clause("FROM ", {from + 1, where}, Place::tables);
    where_clause({where + 1, tokens_.size()});
}

void Translator::assignments(SqlRange range)
{
    while (!range.empty()) {
        std::size_t comma = tokens_.find_symbol(range, ',');
        std::size_t equals = tokens_.find_symbol({range.first, comma}, '=');
        if (equals < comma) {
            column_name({range.first, equals});
            out_.write(" =");
            out_.copy_blanks(equals);
            range.first = equals + 1;
        }
        text({range.first, comma}, Place::values);
        if (comma < range.last)
            out_.write(", ");
        range.first = comma + 1;
    }
}

// One name is quoted; a qualified one ("t.a") needs no quotes to be understood.
void Translator::column_name(SqlRange name)
{
    bool is_single = name.last == name.first + 1;
    std::string_view written = is_single ? tokens_.text(name.first) : "";
    if (!is_single || (style_ == Style::oracle && written.front() == '"'))
        text(name, Place::values);
    else
        out_.write(quoted(written));
    out_.trim();
}

std::size_t Translator::select_statement(SqlRange range)
{
    SelectParts parts = parse_select(tokens_, range);
    understood_ = understood_ && !parts.columns.empty() && parts.unknown.empty();
    out_.write(parts.distinct ? "SELECT DISTINCT " : "SELECT ");
    switch (style_) {
    case Style::sql_server:
        sql_server_select(parts);
        break;
    case Style::mysql:
        mysql_select(parts);
        break;
    case Style::oracle:
        oracle_select(parts);
        break;
    }
    clause("UNION ", parts.united);
    out_.trim();
    return parts.last;
}

void Translator::sql_server_select(const SelectParts& parts)
{
    if (parts.offset.empty())
        clause("TOP ", parts.limit);
    clause("", parts.columns);
    clause("FROM ", parts.from, Place::tables);
    where_clause(parts.where);
    clause("ORDER BY ", parts.order_by);
    if (!parts.offset.empty())
        fetched_rows(parts);
}

void Translator::mysql_select(const SelectParts& parts)
{
    clause("", parts.columns);
    clause("FROM ", parts.from, Place::tables);
    where_clause(parts.where);
    clause("ORDER BY ", parts.order_by);
    clause("LIMIT ", parts.limit);
    clause("OFFSET ", parts.offset);
}

void Translator::oracle_select(const SelectParts& parts)
{
    const bool names_result = std::exchange(names_result_, false);
    oracle_columns(parts.columns, names_result);
    names_result_ = names_result && tokens_.is_symbol(parts.columns.first, '*');
    const std::size_t order = tokens_.find_word(parts.from, "order");
    clause("FROM ", {parts.from.first, order}, Place::tables);
    names_result_ = false;
    const Place order_place = names_result ? Place::order_of_result : Place::values;
    oracle_order({order + 2, parts.from.last}, order_place);
    where_clause(parts.where);
    bool counts_in_where = !parts.limit.empty() && oracle_counts_in_where(parts);
    if (counts_in_where)
        clause(parts.where.empty() ? " WHERE ROWNUM<=" : " AND ROWNUM <=", parts.limit);
    oracle_order(parts.order_by, order_place);
    if (!counts_in_where)
        fetched_rows(parts);
    names_result_ = names_result; // also for the other half of a union, which may order both
}

// ROWNUM counts the rows before they are sorted, grouped or made distinct.
bool Translator::oracle_counts_in_where(const SelectParts& parts) const
{
    if (parts.distinct || !parts.offset.empty() || !parts.order_by.empty())
        return false;
    for (std::string_view keyword : {"group", "order", "or"})
        for (SqlRange range : {parts.from, parts.where})
            if (tokens_.find_word(range, keyword) < range.last)
                return false;
    return true;
}

void Translator::fetched_rows(const SelectParts& parts)
{
    clause("OFFSET ", parts.offset);
    if (!parts.offset.empty())
        out_.write(" ROWS");
    clause("FETCH NEXT ", parts.limit);
    if (!parts.limit.empty())
        out_.write(" ROWS ONLY");
}

// Oracle turns a name into capitals unless it stands in quotes. Those of the result must stay as they are;
// inside the statement others use them without quotes.
void Translator::oracle_columns(SqlRange columns, bool names_result)
{
    while (!columns.empty()) {
        std::size_t comma = tokens_.find_symbol(columns, ',');
        std::size_t as = tokens_.find_word({columns.first, comma}, "as");
        text({columns.first, as}, Place::values);
        out_.trim();
        if (as + 1 < comma) {
            if (names_result)
                result_names_.push_back(without_quotes(tokens_.text(as + 1)));
            out_.write(" AS " + (names_result ? in_quotes(result_names_.back(), '"', '"')
                                              : quoted(tokens_.text(as + 1))));
        }
        if (comma < columns.last)
            out_.write(",");
        columns.first = comma + 1;
    }
}

// Oracle takes nulls, and so empty texts, for the highest values, the other engines for the lowest.
void Translator::oracle_order(SqlRange items, Place place)
{
    if (items.empty())
        return;
    out_.begin_clause("ORDER BY ");
    while (!items.empty()) {
        const std::size_t comma = tokens_.find_symbol(items, ',');
        text({items.first, comma}, place);
        out_.trim();
        if (!tokens_.is_word(comma - 2, "nulls"))
            out_.write(tokens_.is_word(comma - 1, "desc") ? " NULLS LAST" : " NULLS FIRST");
        if (comma < items.last)
            out_.write(",");
        items.first = comma + 1;
    }
}

// How the column of the result stands there that this word means, if it means one.
std::string Translator::quoted_result_name(std::size_t index) const
{
    if (tokens_.is_symbol(index - 1, '.') || tokens_.is_symbol(index + 1, '.'))
        return {};
    const std::string word = without_quotes(tokens_.text(index));
    for (const std::string& name : result_names_)
        if (ado::equal_names(name, word))
            return in_quotes(name, '"', '"');
    return {};
}

void Translator::clause(std::string_view keyword, SqlRange range, Place place)
{
    if (range.empty())
        return;
    out_.begin_clause(keyword);
    text(range, place);
    out_.trim();
}

// A connector that joins nothing is left over from a condition that was put together in pieces.
void Translator::where_clause(SqlRange range)
{
    while (!range.empty() && is_connector(range.first))
        ++range.first;
    while (!range.empty() && is_connector(range.last - 1))
        --range.last;
    clause("WHERE ", range, Place::conditions);
}

void Translator::text(SqlRange range, Place place)
{
    std::size_t copied = range.first;
    auto replace = [&](std::size_t index, std::string_view text) {
        out_.copy({copied, index});
        out_.write(text);
        copied = index + 1;
    };
    for (std::size_t i = range.first; i < range.last; ++i) {
        if (tokens_[i].kind != Kind::word && tokens_[i].kind != Kind::quoted_name)
            continue;
        if (tokens_.is_word(i, "select")) {
            out_.copy({copied, i});
            copied = select_statement({i, range.last});
            i = copied - 1;
        } else if (place == Place::conditions && is_connector(i)) {
            replace(i, tokens_.is_word(i, "or") ? "OR " : "AND ");
        } else if (place == Place::tables && style_ == Style::oracle && tokens_.is_word(i, "as")) {
            replace(i, "");
        } else if (place == Place::tables && style_ == Style::oracle && tokens_.is_word(i, "cast")) {
            i = tokens_.next(i + 1) - 1; // its AS names a type
        } else if (place == Place::tables && (tokens_.is_word(i, "group") || tokens_.is_word(i, "order"))) {
            place = Place::values;
        } else if (std::string name = new_name(i, place); !name.empty()) {
            replace(i, name);
            out_.copy_blanks(i);
        }
    }
    out_.copy({copied, range.last});
}

// What a name turns into where this dialect writes it differently, else nothing. MySQL tells the
// case of table names apart, while our statements name tables in any case.
std::string Translator::new_name(std::size_t index, Place place) const
{
    if (place == Place::order_of_result)
        if (std::string name = quoted_result_name(index); !name.empty())
            return name;
    std::string_view written = tokens_.text(index);
    bool in_brackets = written.front() == '[' && style_ != Style::sql_server;
    if (style_ != Style::mysql)
        return in_brackets ? quoted(written) : "";
    bool names_table = place == Place::tables || tokens_.is_symbol(index + 1, '.');
    if (in_brackets)
        return quoted(names_table ? core::str_lower(written) : written);
    bool has_capitals = std::ranges::any_of(written, [](char c) { return c >= 'A' && c <= 'Z'; });
    return names_table && has_capitals ? core::str_lower(written) : "";
}

std::string Translator::quoted(std::string_view written) const
{
    std::string name = without_quotes(written);
    switch (style_) {
    case Style::sql_server:
        return in_quotes(name, '[', ']');
    case Style::mysql:
        return in_quotes(name, '`', '`');
    case Style::oracle:
        break;
    }
    return std::ranges::all_of(name, ado::is_name_character) ? oracle_name(name) : in_quotes(name, '"', '"');
}

std::optional<Style> style_of(SqlDialect dialect)
{
    switch (dialect) {
    case SqlDialect::local_db:
    case SqlDialect::sql_server_ole:
    case SqlDialect::sql_server:
    case SqlDialect::access:
        return Style::sql_server;
    case SqlDialect::mariadb:
    case SqlDialect::odbc:
    case SqlDialect::sqlite:
        return Style::mysql;
    case SqlDialect::oracle:
        return Style::oracle;
    default:
        return std::nullopt;
    }
}

} // namespace

Statement translate_sql(Statement statement, SqlDialect dialect)
{
    std::optional<Style> style = style_of(dialect);
    if (!style)
        return statement;
    SqlTokens tokens{statement.text};
    if (!tokens.is_well_formed())
        return statement;
    Translator translator{statement, tokens, *style};
    return translator.translate() ? translator.take() : statement;
}

} // namespace database
