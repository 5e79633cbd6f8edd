#include "database/records/joined_update.hpp"

#include "core/error_record.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"

namespace database {

using namespace core;

namespace {

bool is_number(std::string_view text)
{
    return text.find_first_not_of("0123456789,-.") == text.npos;
}

// Access joins the tables in the statement itself.
Statement access_statement(const JoinedUpdate& update)
{
    Statement statement{text_printf("update %s,%s set ", update.table, update.source)};
    for (const char* separator = ""; const std::string& item : split_at(update.assignments, ',')) {
        std::string assignment = item;
        std::size_t equals = item.find('=');
        if (equals != item.npos && !is_number(std::string_view{item}.substr(item.rfind('=') + 1)))
            assignment.insert(equals + 1, text_printf("%s.", update.source));
        statement.add(text_printf("%s%s.%s", separator, update.table, assignment));
        separator = ",";
    }
    statement.add(text_printf(" where %s", update.join));
    if (!update.condition.text.empty())
        statement.add(" and ").add(update.condition);
    return statement;
}

} // namespace

Statement joined_update_statement(const JoinedUpdate& update, EngineType engine)
{
    if (engine == EngineType::access)
        return access_statement(update);
    Statement statement{text_printf("update %s set ", update.table)};
    for (const char* separator = ""; const std::string& item : split_at(update.assignments, ',')) {
        std::size_t equals = item.find('=');
        if (equals == item.npos) {
            error_text("051101");
            return "";
        }
        std::string column = str_trim(item.substr(0, equals));
        std::string value = str_trim(item.substr(equals + 1));
        if (!is_number(value))
            value = text_printf("(select %s.%s from %s where %s)", update.source, value, update.source,
                                update.join);
        statement.add(text_printf("%s%s=%s", separator, column, value));
        separator = ",";
    }
    statement.add(text_printf(" where exists (select 1 from %s where %s)", update.source, update.join));
    if (!update.condition.text.empty())
        statement.add(" and (").add(update.condition).add(")");
    return statement;
}

int update_join(Database& database, const JoinedUpdate& update, int* changed_rows, SqlTrace trace)
{
    if (update.table.empty() || update.source.empty() || update.join.empty() ||
        split_at(update.assignments, ',').empty())
        return 0;
    Statement statement = joined_update_statement(update, database.engine_type());
    return statement.text.empty() ? -1 : database.execute_sql(statement, changed_rows, trace);
}

} // namespace database
