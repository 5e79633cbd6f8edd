/*
 * Runs statements through ADO and gives access to their rows by number, counted from 0.
 * CADORecordset lets ado::Error pass, while Ccursor and CQcursor catch it and answer with an error
 * code. Load closes the cursor, opens or fetches the rows and goes to the first one. CQcursor
 * copies its result into memory and needs the recordset no longer. The CADODatabase is held by
 * reference and must outlive them.
 */
#include "database/ado_cursors.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "database/com_error.hpp"
#include "database/cursor.hpp"
#include "database/records/table_record.hpp"
#include "database/sql/sql_dialect.hpp"
#include "database/waiting.hpp"

namespace database {

using namespace core;
using namespace std::chrono_literals;

namespace {

int record_failure(const ado::Error& error, const Statement& statement)
{
    return error_printf("%s\n%s", error.description, statement.text);
}

} // namespace

void CADORecordset::Open(const Statement& source, ado::Use use)
{
    // Counted before anything can throw, so that a Fetch still waiting on this object notices it.
    ++openings_;
    if (names_rows_file(source.text))
        return open_file(source.text);
    ado::Connection& connection = database_.connection();
    Statement sent = translate_sql_if_needed(source, dialect_of_provider(connection.provider()));
    open(connection, sent.text, sent.values, use);
}

void CADORecordset::Fetch(const Statement& source, ado::Use use, const FetchListener& listener)
{
    close();
    const int opening = ++openings_;
    // The rows arrive in a separate recordset, so this one stays closed until they are complete.
    CADORecordset arriving{database_};
    std::chrono::milliseconds last_report = 0ms;
    auto report = [&](std::chrono::milliseconds waited) {
        // After a report at 1200 ms the next comes later than 2200 ms.
        if (waited - last_report <= 1s)
            return;
        last_report = waited;
        listener(FetchEvent::progress, database_.connection().rows_read());
    };
    wait_for([&] { arriving.Open(source, use); }, report);
    if (opening != openings_) // a window has asked for other rows meanwhile
        return;
    // Only the base part is taken over; openings_ must keep its own count. The listener hears of
    // it afterwards, when the rows can already be read here.
    ado::Recordset::operator=(std::move(arriving));
    listener(FetchEvent::complete, 0);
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
    // All three are replaced, so an empty condition or order drops the earlier one. Nothing is
    // read before the next Load.
    table_ = table;
    condition_ = condition;
    order_ = order;
}

int Ccursor::Load(const Statement& statement, Errors errors, const FetchListener& listener)
{
    // The old rows go first, so a closed database or a failure leaves the cursor empty. With a
    // closed database the answer is 0, which therefore doesn't mean that there are rows.
    Close();
    if (!database_.IsOpen())
        return 0;
    const Statement& source = statement.text.empty() ? Statement{build_cursor_select()} : statement;
    try {
        listener ? Fetch(source, ado::Use::editing, listener) : Open(source, ado::Use::editing);
        return Goto(0);
    } catch (const ado::Error& error) {
        return errors == Errors::silent ? record_failure(error, source)
                                        : show_com_error(error, "Ccursor::Open", source.text);
    }
}

void Ccursor::Close()
{
    close();
    Rewind();
}

int Ccursor::Goto(int row)
{
    if (IsEmpty())
        return 0;
    if (row < 0 || row >= Count())
        return error_printf("%s (%d)", translate("Fuera de límites"), row);
    try {
        // ADO counts positions from 1, so of 10 rows 0 to 9 become 1 to 10. current_row_ follows
        // only once the move has succeeded.
        set_position(row + 1);
        current_row_ = row;
        return 0;
    } catch (const ado::Error& error) {
        return show_com_error(
            error, text_printf("Ccursor::Goto, index %d, current %d, count %d", row, current_row_, Count()));
    }
}

Ccursor& Ccursor::Row(int row)
{
    // The answer of Goto is dropped: a number beside the rows leaves the cursor where it was.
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
        // A search without a match moves the cursor, so it is put back, unless it was on no row
        // before. current_row_ stays that of the last Goto in either case.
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
        return record_failure(error, statement);
    }
}

const Cvar& CQcursor::Value(int row, int column) const
{
    static const Cvar no_value;
    // The row is checked before its size is read. The reference returned for a cell holds until
    // the next Open.
    bool inside = row >= 0 && row < Count() && column >= 0 && column < static_cast<int>(rows_[row].size());
    return inside ? rows_[row][column] : no_value;
}

} // namespace database
