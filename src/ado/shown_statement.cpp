#include "ado/shown_statement.hpp"

#include "ado/names.hpp"
#include "ado/sql_tokens.hpp"
#include "core/settings/secret_names.hpp"
#include "core/text/text.hpp"

#include <vector>

namespace ado {

using core::Cvar;

namespace {

std::vector<std::string_view> names_in(std::string_view sql)
{
    std::vector<std::string_view> names;
    const SqlTokens tokens{sql};
    for (std::size_t i = 0; i < tokens.size(); ++i)
        if (tokens.is_kind(i, SqlToken::Kind::quoted_name))
            names.push_back(tokens.text(i).substr(1, tokens.text(i).size() - 2));
        else if (tokens.is_kind(i, SqlToken::Kind::word))
            names.push_back(tokens.text(i));
    return names;
}

// Any name may be the table of any other. That of parameters keeps keys, too.
bool may_hold_secrets(std::string_view sql)
{
    const std::vector<std::string_view> names = names_in(sql);
    for (std::string_view table : names)
        for (std::string_view column : names)
            if (equal_names(table, "cab") || core::is_secret(column, table))
                return true;
    return false;
}

} // namespace

std::string shown_statement(std::string_view sql, std::span<const Cvar> values)
{
    std::string shown{sql};
    const bool hides_texts = !values.empty() && may_hold_secrets(sql);
    for (const char* separator = " ["; const Cvar& value : values) {
        constexpr int longest = 60;
        bool is_hidden =
            value.type() == Cvar::Type::bytes || (hides_texts && value.type() == Cvar::Type::text);
        shown += separator + (is_hidden ? "***" : core::str_left(value.to_text(), longest));
        separator = ", ";
    }
    return values.empty() ? shown : shown + "]";
}

} // namespace ado
