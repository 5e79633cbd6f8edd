#include "ado/select_shape.hpp"

#include "ado/sql_tokens.hpp"

#include <algorithm>

namespace ado {

namespace {

std::string without_quotes(const SqlTokens& tokens, std::size_t index)
{
    std::string_view name = tokens.text(index);
    if (tokens.is_kind(index, SqlToken::Kind::quoted_name))
        name = name.substr(1, name.size() - 2);
    return std::string{name};
}

// The tables of a FROM, and whether a query stands among them.
void read_tables(std::string_view sql, const SqlTokens& tokens, SqlRange range, SelectShape& shape)
{
    bool is_table = true;
    for (std::size_t i = range.first; i < range.last; i = tokens.next(i)) {
        if (!is_table) {
            is_table = tokens.is_symbol(i, ',') || tokens.is_word(i, "join");
            continue;
        }
        is_table = false;
        if (tokens.is_kind(i, SqlToken::Kind::open)) {
            shape.is_compound = true;
            continue;
        }
        std::size_t begin = tokens[i].begin;
        while (tokens.is_symbol(i + 1, '.') && i + 2 < range.last)
            i += 2;
        shape.tables.push_back(
            {std::string{sql.substr(begin, tokens[i].end - begin)}, without_quotes(tokens, i)});
    }
}

} // namespace

SelectShape select_shape(std::string_view sql)
{
    SelectShape shape;
    SqlTokens tokens{sql};
    if (!tokens.is_well_formed() || !tokens.is_word(0, "select"))
        return shape;
    std::size_t from = tokens.find_word(tokens.all(), "from");
    if (from == tokens.size())
        return shape;
    shape.list_end = tokens[from].begin;
    for (std::size_t i = 1; i < from; i = tokens.next(i))
        shape.may_select_ide |= tokens.is_symbol(i, '*') || equal_names(without_quotes(tokens, i), "ide");

    auto has = [&](std::string_view word) { return tokens.find_word(tokens.all(), word) < tokens.size(); };
    shape.is_compound = has("union") || has("intersect") || has("except");
    shape.is_grouped = has("distinct") || has("group");
    SqlRange tables{from + 1, tokens.size()};
    for (std::string_view end : {"where", "group", "having", "order", "limit"})
        tables.last = tokens.find_word(tables, end);
    read_tables(sql, tokens, tables, shape);
    return shape;
}

} // namespace ado
