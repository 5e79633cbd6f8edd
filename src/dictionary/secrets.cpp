#include "dictionary/secrets.hpp"

#include "ado/sql_tokens.hpp"
#include "core/text/text.hpp"
#include "dictionary/company_schema.hpp"

#include <algorithm>
#include <vector>

namespace dictionary {

using core::Cvar;
using database::FieldRecord;
using database::same_name;
using database::TableRecord;

namespace {

std::vector<std::string_view> find_names_of_secrets()
{
    std::vector<std::string_view> names;
    for (const TableRecord& table : company_schema.tables)
        for (const FieldRecord& field : table.fields)
            if (field.secret)
                names.push_back(field.name);
    std::erase_if(names, [](std::string_view name) {
        return std::ranges::any_of(company_schema.tables, [&](const TableRecord& table) {
            const FieldRecord* field = table.find_field(name);
            return field && !field->secret;
        });
    });
    return names;
}

std::vector<std::string_view> names_in(std::string_view sql)
{
    using ado::SqlToken;
    std::vector<std::string_view> names;
    const ado::SqlTokens tokens{sql};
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
    return std::ranges::any_of(names, [&](std::string_view name) {
        if (same_name(name, "cab") || is_name_of_secret(name))
            return true;
        const TableRecord* table = company_schema.find_table(name);
        return table && std::ranges::any_of(names, [&](std::string_view column) {
                   const FieldRecord* field = table->find_field(column);
                   return field && field->secret;
               });
    });
}

} // namespace

bool is_name_of_secret(std::string_view name)
{
    static const std::vector<std::string_view> names = find_names_of_secrets();
    return std::ranges::any_of(names, [&](std::string_view secret) { return same_name(secret, name); });
}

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

} // namespace dictionary
