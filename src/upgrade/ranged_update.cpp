#include "upgrade/ranged_update.hpp"

#include "ado/sql_tokens.hpp"
#include "core/text/text_printf.hpp"

namespace upgrade {

using core::text_printf;

RangedUpdate::RangedUpdate(const database::Statement& statement)
    : limited_(statement)
{
    const std::string_view text = statement.text;
    ado::SqlTokens tokens{text};
    if (!tokens.is_word(0, "update"))
        return;
    table_ = tokens.text(1);
    std::size_t where = tokens.find_word(tokens.all(), "where");
    limited_.text = where == tokens.size() ? text_printf("%s where", text)
                                           : text_printf("%s (%s) and", text.substr(0, tokens[where].end),
                                                         text.substr(tokens[where].end));
    limited_.text += text_printf(" %s.ide between ? and ?", table_);
}

database::Statement RangedUpdate::of_rows(int first_id, int last_id) const
{
    database::Statement statement = limited_;
    return statement.add("", first_id, last_id);
}

} // namespace upgrade
