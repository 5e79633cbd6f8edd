/*
 * Runs statements for DbCursor, walks and reads the resulting rows, and writes changed ones back.
 * Each way of opening first closes the old rows, then keeps a shared hold on the database's
 * connection and fills rows_. Most calls on the rows go through attempt, which turns an ado::Error
 * into a record and an answer. Writing goes through put for each column and then update, which
 * drops the changes of a row that is refused.
 */
#include "database/cursor.hpp"

#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/ends.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "database/com_error.hpp"
#include "database/database.hpp"
#include "database/schema/column_types.hpp"
#include "database/waiting.hpp"

namespace database {

using namespace core;

namespace {

// value and value_at answer with a reference, so a failed read needs an object that outlives the
// call.
const Cvar no_value;

// The space after each word keeps a table's name such as "update_log" from passing for a
// statement.
bool writes_rows(std::string_view statement)
{
    return begins_with(statement, "insert ") || begins_with(statement, "update ") ||
           begins_with(statement, "delete ");
}

} // namespace

bool names_rows_file(std::string_view text)
{
    // The size test keeps the subtraction from wrapping round, and a bare ".xml" does not count as
    // a path.
    return text.size() > 4 && same_name(text.substr(text.size() - 4), ".xml");
}

// Messages name the field or the condition that a call was about.
template <typename Action>
int DbCursor::attempt(Action action, std::string_view subject) const
{
    // A closed cursor does not run the action, so callers must give their result variables a
    // usable value beforehand.
    if (!is_open())
        return 0;
    try {
        action();
        return 0;
    } catch (const ado::Error& error) {
        // Each way of opening sets connection_ before it fills rows_, so an open cursor has a
        // connection to ask about its errors.
        return subject.empty() ? report_ado_error(*connection_, error)
                               : report_com_error(error, text_printf("{ %s }", subject));
    }
}

Statement DbCursor::as_sent(Statement statement) const
{
    // A text without any space is taken as a table's name: "con" becomes "select * from con". This
    // must happen before the translation to the engine's SQL, which expects a statement.
    if (statement.text.find(' ') == std::string::npos)
        statement.text.insert(0, "select * from ");
    return database_.in_engine_sql(std::move(statement));
}

int DbCursor::open_cursor(const Statement& statement, Use use)
{
    // Closing comes before the checks, so a call without a connection or a statement answers 0 but
    // leaves no old rows behind; at_end is then true.
    close();
    if (!database_.connection() || statement.text.empty())
        return 0;
    connection_ = database_.connection();
    try {
        // Saved rows are read from the file directly: neither the translation to the engine's SQL
        // nor the requested use applies to them.
        if (names_rows_file(statement.text)) {
            rows_.open_file(statement.text);
            return 0;
        }
        Statement sent = as_sent(statement);
        rows_.open(*connection_, sent.text, sent.values, use);
        return 0;
    } catch (const ado::Error& error) {
        return report_ado_error(*connection_, error, statement.text);
    }
}

int DbCursor::open_cursor(const Statement& statement, Interruption how, Use use)
{
    const bool writes = writes_rows(statement.text);
    // Whatever is neither a select nor one of the three writing statements, a table's name for
    // example, runs without the chance to cancel.
    if (!database_.connection() || !(writes || begins_with(statement.text, "select")))
        return open_cursor(statement, use);
    close();
    connection_ = database_.connection();
    try {
        const Statement sent = as_sent(statement);
        ado::Recordset rows; // windows that look at this cursor meanwhile find it closed
        // A cancelled select is dropped even if its rows arrived. A cancelled write counts as done
        // once the recordset is open, and then answers 0 like any other success.
        bool is_cancelled =
            is_interrupted(*connection_, how, [&] { rows.open(*connection_, sent.text, sent.values, use); });
        // Rows that were written before the engine heard of it stay written.
        if (is_cancelled && !(writes && rows.is_open()))
            return error_text(translate("Operación cancelada"));
        rows_ = std::move(rows);
        return 0;
    } catch (const ado::Error& error) {
        return report_ado_error(*connection_, error, statement.text);
    }
}

int DbCursor::open_schema(ado::Schema schema, std::vector<std::string> restrictions)
{
    close();
    if (!database_.connection())
        return 0;
    connection_ = database_.connection();
    try {
        rows_.open_schema(*connection_, schema, restrictions);
        return 0;
    } catch (const ado::Error& error) {
        return report_com_error(error);
    }
}

int DbCursor::move_first()
{
    return attempt([&] { rows_.move_first(); });
}

int DbCursor::move_last()
{
    return attempt([&] { rows_.move_last(); });
}

// Moving on writes a changed row. One that is refused stays as it was and does not hold up the
// cursor, or a loop over the rows would never end.
int DbCursor::move_next()
{
    bool had_changes = edit_mode() == ado::EditMode::in_progress;
    // A refused update has already cancelled its changes when it returns, so the move below finds
    // nothing pending. The answer is then -1 although the cursor may well have moved on; a loop
    // should go by at_end.
    int written = had_changes ? update() : 0;
    int moved = attempt([&] { rows_.move_next(); });
    return written != 0 ? written : moved;
}

bool DbCursor::at_end() const
{
    // A closed cursor counts as finished, so a loop over it ends before its first pass.
    return !is_open() || rows_.eof();
}

int DbCursor::record_count() const
{
    return is_open() ? rows_.record_count() : 0;
}

int DbCursor::find(std::string_view criteria)
{
    return criteria.empty() ? 0 : attempt([&] { rows_.find(criteria); }, criteria);
}

int DbCursor::field_count() const
{
    return is_open() ? static_cast<int>(rows_.fields().size()) : 0;
}

const ado::Field* DbCursor::field_at(int index) const
{
    // On a closed cursor field_count is 0, so every index gives null and rows_ is not touched.
    return index >= 0 && index < field_count() ? &rows_.fields()[index] : nullptr;
}

std::string DbCursor::field_name(int index) const
{
    const ado::Field* field = field_at(index);
    return field ? field->name : std::string{};
}

std::string DbCursor::base_table_name(int index) const
{
    const ado::Field* field = field_at(index);
    return field ? field->base_table : std::string{};
}

FieldType DbCursor::field_type(std::string_view field) const
{
    FieldType type = FieldType::none;
    attempt(
        [&] {
            const ado::Field& found = rows_.fields()[rows_.field_index(field)];
            type = ado_type_to_field_type(found.type, found.scale);
        },
        field);
    return type;
}

bool DbCursor::is_long_field(std::string_view field) const
{
    bool is_long = false;
    attempt([&] { is_long = rows_.fields()[rows_.field_index(field)].is_long; }, field);
    return is_long;
}

const Cvar& DbCursor::value(std::string_view field) const
{
    const Cvar* value = &no_value;
    // The pointer changes only after both the column and its value were found; on an error it
    // still points to no_value.
    attempt([&] { value = &rows_.value(rows_.field_index(field)); }, field);
    return *value;
}

const Cvar& DbCursor::value_at(int index) const
{
    const Cvar* value = &no_value;
    attempt([&] { value = &rows_.value(index); });
    return *value;
}

int DbCursor::read_value(std::string_view field, Cvar& value) const
{
    // Cleared first, so that a failed read or a closed cursor does not leave the caller with the
    // value of an earlier row.
    value.clear();
    return attempt([&] { value = rows_.value(rows_.field_index(field)); }, field);
}

int DbCursor::read_value_at(int index, Cvar& value) const
{
    value.clear();
    return attempt([&] { value = rows_.value(index); });
}

std::vector<std::vector<Cvar>> DbCursor::take_rows()
{
    return is_open() ? rows_.take_rows() : std::vector<std::vector<Cvar>>{};
}

ado::EditMode DbCursor::edit_mode() const
{
    return is_open() ? rows_.edit_mode() : ado::EditMode::none;
}

int DbCursor::cancel_update()
{
    return attempt([&] { rows_.cancel_update(); });
}

int DbCursor::update()
{
    if (!is_open())
        return 0;
    try {
        rows_.update();
        return 0;
    } catch (const ado::Error& error) {
        // The order matters: explain_long_text reads the refused values, which cancel_update
        // throws away, and its message quotes the last error, which must have been recorded by
        // then.
        report_com_error(error);
        explain_long_text();
        rows_.cancel_update();
        return -1;
    }
}

// The usual reason why a row is refused: engines name the column, but not its size.
void DbCursor::explain_long_text() const
{
    for (int index = 0; const ado::Field& field : rows_.fields()) {
        // The index moves on here, before the test below can skip the field, so that it keeps step
        // with the fields.
        const std::string& text = rows_.value(index++).text();
        int length = static_cast<int>(character_count(text));
        // Long fields and those with size 0 have no limit to compare with. Otherwise the first
        // value that exceeds its size is reported, such as 12 characters in a field of 10, and the
        // search ends.
        if (field.is_long || field.size == 0 || length <= field.size)
            continue;
        // The column is looked up by "table.column" to learn whether its value is secret; the
        // message then shows asterisks in its place.
        const FieldRecord* known = database_.find_column(text_printf("%s.%s", field.base_table, field.name));
        std::string sizes =
            text_printf("\n\n\n%s : \"%s\" -> %s : %d\n\n%s : \"%s\" -> %s : %d\n", translate("Campo"),
                        field.name, translate("TAMAÑO MÁXIMO"), field.size, translate("Valor"),
                        known && known->secret ? "***" : str_abbreviate(text), translate("TAMAÑO"), length);
        write_error(field, sizes);
        return;
    }
}

int DbCursor::write_error(const ado::Field& field, std::string_view detail) const
{
    // Ends with the message of the last error, so the cause has to be recorded before this is
    // called.
    return error_printf("%s: %s.%s %s%s\n\n%s", translate("Al grabar campo"), field.base_table, field.name,
                        "(0041.0)", detail, last_error().message);
}

// Expects an open cursor; both callers test for that.
int DbCursor::put(std::string_view name, const Cvar& value)
{
    const ado::Field* field = nullptr;
    try {
        int index = rows_.field_index(name);
        field = &rows_.fields()[index];
        rows_.set_value(index, value);
        return 0;
    } catch (const ado::Error& error) {
        report_com_error(error, text_printf("{ %s }", name));
        // The pointer is still null when the name was not found, and the first record suffices.
        // When the value itself was refused, a second record adds the table and the column.
        return field ? write_error(*field) : -1;
    }
}

int DbCursor::set_value(std::string_view field, const Cvar& value)
{
    if (!is_open())
        return 0;
    // The change stays pending until update or move_next writes it.
    return put(field, stored_value(value, database_.engine_type(), Written::column));
}

int DbCursor::write_column(std::string_view field, const Cvar& value)
{
    // Goes through update like any row, so changes still pending from set_value are written along
    // with it, or dropped with it on failure.
    return field.empty() ? 0 : write_values({{std::string{field}, value}});
}

int DbCursor::write_values(const ColumnValues& values)
{
    if (!is_open() || values.empty())
        return 0;
    // All columns are set before the single update at the end. If one is refused, the whole row's
    // changes are cancelled, so no part of the set is written.
    for (const auto& [column, value] : values) {
        if (put(column, stored_value(value, database_.engine_type(), Written::row)) != 0) {
            rows_.cancel_update();
            return -1;
        }
    }
    return update();
}

} // namespace database
