#include "database/ado_cursors.hpp"

#include "core/error_record.hpp"
#include "database/com_error.hpp"
#include "database/cursor.hpp"
#include "database/records/table_record.hpp"
#include "database/sql/sql_dialect.hpp"

namespace database {

using namespace core;

void CADORecordset::Open(const Statement& source, ado::Use use)
{
    if (names_rows_file(source.text))
        return open_file(source.text);
    ado::Connection& connection = database_.connection();
    Statement sent = translate_sql_if_needed(source, dialect_of_provider(connection.provider()));
    open(connection, sent.text, sent.values, use);
}

std::string Ccursor::build_cursor_select() const
{
    std::string select = text_printf("SELECT * FROM %s", table_);
    if (!condition_.empty())
        select += text_printf(" WHERE %s", condition_);
    if (!order_.empty())
        select += text_printf(" ORDER BY %s", order_);
    return select;
}

void Ccursor::SetQuery(std::string_view table, std::string_view condition, std::string_view order)
{
    table_ = table;
    condition_ = condition;
    order_ = order;
}

int Ccursor::Load(const Statement& statement)
{
    close();
    if (!database_.IsOpen())
        return 0;
    const Statement& source = statement.text.empty() ? Statement{build_cursor_select()} : statement;
    try {
        Open(source, ado::Use::editing);
        return 0;
    } catch (const ado::Error& error) {
        return show_com_error(error, "Ccursor::Open", source.text);
    }
}

int Ccursor::Goto(int row)
{
    if (IsEmpty())
        return 0;
    try {
        set_position(row + 1);
        return 0;
    } catch (const ado::Error& error) {
        return show_com_error(error, text_printf("Ccursor::Goto, index %d, count %d", row, Count()));
    }
}

Ccursor& Ccursor::Row(int row)
{
    Goto(row);
    return *this;
}

int Ccursor::Find(std::string_view criteria)
{
    if (IsEmpty())
        return -1;
    int before = position();
    try {
        if (find(criteria))
            return position() - 1;
        if (before > 0)
            set_position(before);
        return -1;
    } catch (const ado::Error& error) {
        return show_com_error(error, "Ccursor::Find", criteria);
    }
}

int CQcursor::Open(const Statement& statement)
{
    rows_.clear();
    if (!database_.IsOpen())
        return 0;
    try {
        CADORecordset result{database_};
        result.Open(statement);
        rows_ = result.take_rows();
        return 0;
    } catch (const ado::Error& error) {
        return error_printf("%s\n%s", error.description, statement.text);
    }
}

const Cvar& CQcursor::Value(int row, int column) const
{
    static const Cvar no_value;
    bool inside = row >= 0 && row < Count() && column >= 0 && column < static_cast<int>(rows_[row].size());
    return inside ? rows_[row][column] : no_value;
}

} // namespace database
