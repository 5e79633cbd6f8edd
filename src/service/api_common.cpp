#include "service/api_common.hpp"

#include "core/error_record.hpp"
#include "core/temporarily.hpp"
#include "core/text/characters.hpp"
#include "dictionary/attempts.hpp"
#include "variant/logger.hpp"

namespace service {

using database::DbCursor;
using database::FieldType;

RowReader::RowReader(const DbCursor& cursor)
    : cursor_(cursor)
{
    for (int column = 0; column < cursor.field_count(); ++column) {
        std::string name = cursor.field_name(column);
        columns_.push_back({name, cursor.field_type(name)});
    }
}

vti::ibundle RowReader::row() const
{
    vti::ibundle row;
    for (std::size_t column = 0; column < columns_.size(); ++column) {
        if (columns_[column].name.empty())
            throw property_invalid_exception("Nombre vacío en un cursor");
        row[columns_[column].name] = value(static_cast<int>(column));
    }
    return row;
}

namespace {

// An engine says in SQL that a text is too long for its column, and clients are shown no SQL.
void refuse_long_text(const database::TableDefinition& table, const database::ColumnValues& values)
{
    for (const auto& [column, value] : values) {
        const database::FieldRecord* field = table.record().find_field(column);
        if (field && field->length != 0 && core::character_count(value.to_text()) > field->length)
            throw property_incorrect_exception(column);
    }
}

} // namespace

void check(core::Status result, std::source_location where)
{
    if (result)
        return;
    coded_exception error = vti::core_exception(core::last_error().message);
    vti::Logger::of_thread().log_exception(error, where);
    throw error;
}

vti::avariant cvar_to_value(const core::Cvar& value, FieldType type)
{
    using enum core::Cvar::Type;
    if (type == FieldType::binary || type == FieldType::memo) {
        std::string bytes = value.text().substr(0, value.text().find('\0'));
        if (bytes.empty())
            return {};
        return type == FieldType::memo ? vti::ivariant{vti::imemo{std::move(bytes)}}
                                       : vti::ivariant{vti::ibinary{std::move(bytes)}};
    }
    switch (value.type()) {
    case short_integer:
    case integer:
        return value.to_int();
    case single:
    case real:
        return value.to_double();
    case date_time:
        return vti::icalendar::from_ole_date(value.to_double());
    case boolean:
        return value.to_bool();
    case character:
        return static_cast<char>(value.to_int());
    case date:
        return vti::idate::from_yyyymmdd(value.to_int());
    case time:
        return vti::itime::from_hhmmss(value.to_int());
    case text:
        return value.text();
    default:
        return {};
    }
}

void ApiCommon::each_row(const Statement& statement, const std::function<bool(const RowReader&)>& visit,
                         Position where)
{
    vti::Logger::of_thread().sql(statement.text, where);
    if (!database_.is_open())
        throw closed_database_exception();
    DbCursor cursor{database_};
    if (int code = cursor.open_cursor(statement); code != 0)
        throw vti::unhandled_exception(
            core::text_printf("No se ha podido abrir el cursor: %d\\n%s", code, core::last_error().message));
    RowReader reader{cursor};
    for (; !cursor.at_end(); check(cursor.move_next(), where))
        if (!visit(reader))
            return;
}

vti::ivarray ApiCommon::query_rows(const Statement& statement, const RowCallback& each, Position where)
{
    vti::ivarray rows;
    each_row(
        statement,
        [&](const RowReader& reader) {
            vti::ibundle row = reader.row();
            if (each)
                each(row);
            if (!row.empty())
                rows.add(std::move(row));
            return true;
        },
        where);
    return rows;
}

vti::ivarray ApiCommon::query_values(const Statement& statement, Position where)
{
    vti::ivarray values;
    each_row(
        statement,
        [&](const RowReader& reader) {
            if (vti::avariant value = reader.value(0); !value.is_null())
                values.add(std::move(value));
            return true;
        },
        where);
    return values;
}

vti::ibundle ApiCommon::query_keyed_rows(const Statement& statement, Position where)
{
    vti::ibundle rows;
    each_row(
        statement,
        [&](const RowReader& reader) {
            rows[reader.value(0).to_string()] = reader.row();
            return true;
        },
        where);
    return rows;
}

vti::ibundle ApiCommon::read_row(const Statement& statement, Position where)
{
    vti::ibundle row;
    each_row(
        statement,
        [&](const RowReader& reader) {
            row = reader.row();
            return false;
        },
        where);
    return row;
}

vti::ivariant ApiCommon::read_value(const Statement& statement, Position where)
{
    vti::ivariant value;
    each_row(
        statement,
        [&](const RowReader& reader) {
            value = reader.value(0);
            return false;
        },
        where);
    return value;
}

std::string ApiCommon::query_string(const Statement& statement, Position where)
{
    return read_value(statement, where).to_string();
}

int ApiCommon::query_long(const Statement& statement, Position where)
{
    vti::ivariant value = read_value(statement, where);
    return value.is_numeric_text() ? value.to_long() : 0;
}

void ApiCommon::require_row(const Statement& count, std::string_view name, Position where)
{
    if (query_long(count, where) == 0)
        throw record_not_found_exception(name);
}

// One lock for the whole database: new rows of any company compete for the next id, and rows that
// are yet to be made have no lock of their own. It is that of the one row of table ver. SQLite
// lets only one transaction begin anyway.
void ApiCommon::in_transaction(const std::function<void()>& work)
{
    if (is_in_transaction_)
        return work();
    if (!database_.is_open())
        throw closed_database_exception();
    check(store_once(database_, [&] {
        if (database_.engine_type() != database::EngineType::sqlite)
            check(database_.execute_sql("update ver set ver = ver"));
        core::Temporarily inside{is_in_transaction_, true};
        work();
        return core::Status::done;
    }));
}

int ApiCommon::execute(const Statement& statement, Position where)
{
    vti::Logger::of_thread().sql(statement.text, where);
    int changed = 0;
    in_transaction([&] { check(database_.execute_sql(statement, &changed), where); });
    return changed;
}

int ApiCommon::save_record(std::string_view table, int id, const database::ColumnValues& values,
                           Position where)
{
    database::TableDefinition definition = database_.table(table);
    auto check_written = [&](core::Status status) {
        if (!status)
            refuse_long_text(definition, values);
        check(status, where);
    };
    in_transaction([&] {
        if (id != 0)
            return check_written(definition.write_columns(id, values));
        const core::Read<int> created = definition.create_record(values);
        check_written(created);
        id = *created;
    });
    return id;
}

} // namespace service
