#include "ado/odbc_driver.hpp"

#include "core/date.hpp"
#include "core/translation.hpp"

#include <sql.h>
#include <sqlext.h>

#include <algorithm>
#include <cmath>
#include <limits>

namespace ado {

using core::translate;

namespace {

SQLCHAR* characters(std::string_view text)
{
    return reinterpret_cast<SQLCHAR*>(const_cast<char*>(text.data()));
}

// The driver manager's own ground, for the whole program.
SQLHENV environment()
{
    static const struct Environment {
        Environment()
        {
            SQLAllocHandle(SQL_HANDLE_ENV, SQL_NULL_HANDLE, &handle);
            SQLSetEnvAttr(handle, SQL_ATTR_ODBC_VERSION, reinterpret_cast<SQLPOINTER>(SQL_OV_ODBC3), 0);
        }
        ~Environment() { SQLFreeHandle(SQL_HANDLE_ENV, handle); }
        SQLHENV handle = nullptr;
    } environment;
    return environment.handle;
}

ErrorCode error_code(std::string_view state)
{
    if (state.starts_with("23"))
        return ErrorCode::constraint;
    if (state == "42S02")
        return ErrorCode::no_table;
    if (state.starts_with("42") || state.starts_with("07") || state.starts_with("21"))
        return ErrorCode::bad_statement;
    if (state == "IM002" || state == "IM003")
        return ErrorCode::provider_not_found;
    return ErrorCode::other;
}

DataType data_type(SQLSMALLINT type)
{
    switch (type) {
    case SQL_BIT:
        return DataType::boolean;
    case SQL_TINYINT:
    case SQL_SMALLINT:
        return DataType::small_integer;
    case SQL_INTEGER:
        return DataType::integer;
    case SQL_BIGINT: // count(*): delivered as a double
    case SQL_REAL:
    case SQL_FLOAT:
    case SQL_DOUBLE:
        return DataType::real;
    case SQL_DECIMAL:
    case SQL_NUMERIC:
        return DataType::numeric;
    case SQL_TYPE_DATE:
        return DataType::date;
    case SQL_TYPE_TIMESTAMP:
        return DataType::timestamp;
    case SQL_BINARY:
    case SQL_VARBINARY:
    case SQL_LONGVARBINARY:
        return DataType::long_binary;
    case SQL_LONGVARCHAR:
    case SQL_WLONGVARCHAR:
        return DataType::long_wide_character;
    default:
        return DataType::variable_wide_character;
    }
}

std::string column_attribute(SQLHSTMT statement, int column, SQLUSMALLINT attribute)
{
    SQLCHAR text[256] = {};
    SQLSMALLINT length = 0;
    SQLColAttribute(statement, column + 1, attribute, text, sizeof text, &length, nullptr);
    return reinterpret_cast<const char*>(text);
}

Field described_field(SQLHSTMT statement, int column)
{
    SQLCHAR name[256] = {};
    SQLSMALLINT length = 0, type = 0, digits = 0, nullable = 0;
    SQLULEN size = 0;
    SQLDescribeCol(statement, column + 1, name, sizeof name, &length, &type, &size, &digits, &nullable);
    Field field;
    field.name = reinterpret_cast<const char*>(name);
    field.type = data_type(type);
    field.scale = field.type == DataType::numeric ? digits : 0;
    field.size = static_cast<int>(std::min<SQLULEN>(size, std::numeric_limits<int>::max()));
    field.is_long = field.type == DataType::long_wide_character || field.type == DataType::long_binary;
    field.base_table = column_attribute(statement, column, SQL_DESC_BASE_TABLE_NAME);
    field.base_column = column_attribute(statement, column, SQL_DESC_BASE_COLUMN_NAME);
    return field;
}

// Reads a text or bytes of any length in pieces.
void add_text(RowBuffer& rows, SQLHSTMT statement, int column, const Field& field)
{
    bool is_binary = field.type == DataType::long_binary;
    std::size_t closing = is_binary ? 0 : 1; // the zero byte behind a text
    std::string text;
    std::string piece(1000, '\0');
    while (true) {
        SQLLEN length = 0;
        SQLRETURN result = SQLGetData(statement, column + 1, is_binary ? SQL_C_BINARY : SQL_C_CHAR,
                                      piece.data(), static_cast<SQLLEN>(piece.size()), &length);
        if (result == SQL_NO_DATA)
            break;
        if (length == SQL_NULL_DATA)
            return rows.add_null();
        std::size_t room = piece.size() - closing;
        bool is_cut = length == SQL_NO_TOTAL || static_cast<std::size_t>(length) > room;
        text.append(piece, 0, is_cut ? room : length);
        if (!is_cut)
            break;
        piece.resize(piece.size() * 4);
    }
    rows.add_text(is_binary ? Cvar::Type::bytes : Cvar::Type::text, text);
}

template <typename Value>
bool read(SQLHSTMT statement, int column, SQLSMALLINT type, Value& value)
{
    SQLLEN length = SQL_NULL_DATA;
    SQLGetData(statement, column + 1, type, &value, sizeof value, &length);
    return length != SQL_NULL_DATA;
}

void add_integer(RowBuffer& rows, double number, DataType type)
{
    if (std::abs(number) > std::numeric_limits<int>::max())
        return rows.add_real(Cvar::Type::real, number);
    rows.add_integer(type == DataType::small_integer ? Cvar::Type::short_integer
                     : type == DataType::boolean     ? Cvar::Type::boolean
                                                     : Cvar::Type::integer,
                     static_cast<int>(number));
}

void add_cell(RowBuffer& rows, SQLHSTMT statement, int column, const Field& field)
{
    double real = 0;
    SQLBIGINT integer = 0;
    SQL_TIMESTAMP_STRUCT time{};
    switch (field.type) {
    case DataType::boolean:
    case DataType::small_integer:
    case DataType::integer:
        if (!read(statement, column, SQL_C_SBIGINT, integer))
            return rows.add_null();
        return add_integer(rows, static_cast<double>(integer), field.type);
    case DataType::real:
    case DataType::numeric:
        if (!read(statement, column, SQL_C_DOUBLE, real))
            return rows.add_null();
        if (field.type == DataType::numeric && field.scale == 0)
            return add_integer(rows, real, field.type);
        return rows.add_real(Cvar::Type::real, real);
    case DataType::date:
    case DataType::timestamp:
        if (!read(statement, column, SQL_C_TYPE_TIMESTAMP, time) || time.year == 0)
            return rows.add_null();
        return rows.add_real(Cvar::Type::date_time, core::datetime_make(time.year, time.month, time.day,
                                                                        time.hour, time.minute, time.second));
    default:
        add_text(rows, statement, column, field);
    }
}

// A value as the driver takes it; it must stay where it is until the statement has run.
struct Parameter {
    explicit Parameter(const Cvar& value)
        : value(value)
    {
    }

    void bind(SQLHSTMT statement, SQLUSMALLINT marker)
    {
        length = SQL_NULL_DATA;
        switch (value.type()) {
        case Cvar::Type::empty:
            return bind(statement, marker, SQL_C_CHAR, SQL_VARCHAR, nullptr, 0);
        case Cvar::Type::single:
        case Cvar::Type::real:
            real = value.to_double();
            return bind(statement, marker, SQL_C_DOUBLE, SQL_DOUBLE, &real, sizeof real);
        case Cvar::Type::date_time:
            return bind_time(statement, marker);
        case Cvar::Type::text:
            return bind(statement, marker, SQL_C_CHAR, SQL_VARCHAR, value.text().data(), value.text().size());
        case Cvar::Type::bytes:
            return bind(statement, marker, SQL_C_BINARY, SQL_LONGVARBINARY, value.text().data(),
                        value.text().size());
        default:
            integer = value.to_int();
            return bind(statement, marker, SQL_C_SLONG, SQL_INTEGER, &integer, sizeof integer);
        }
    }

private:
    void bind(SQLHSTMT statement, SQLUSMALLINT marker, SQLSMALLINT given, SQLSMALLINT sent, const void* data,
              std::size_t size, SQLSMALLINT digits = 0)
    {
        if (data)
            length = static_cast<SQLLEN>(size);
        SQLBindParameter(statement, marker, SQL_PARAM_INPUT, given, sent, std::max<SQLULEN>(size, 1), digits,
                         const_cast<void*>(data), static_cast<SQLLEN>(size), &length);
    }

    void bind_time(SQLHSTMT statement, SQLUSMALLINT marker)
    {
        core::DateTimeParts parts = core::datetime_split(value.to_double());
        time = {static_cast<SQLSMALLINT>(parts.year),
                static_cast<SQLUSMALLINT>(parts.month),
                static_cast<SQLUSMALLINT>(parts.day),
                static_cast<SQLUSMALLINT>(parts.hour),
                static_cast<SQLUSMALLINT>(parts.minute),
                static_cast<SQLUSMALLINT>(parts.second),
                0};
        // No date is NULL.
        bind(statement, marker, SQL_C_TYPE_TIMESTAMP, SQL_TYPE_TIMESTAMP, parts.year ? &time : nullptr,
             sizeof time);
    }

    const Cvar& value;
    SQLLEN length = 0;
    SQLINTEGER integer = 0;
    double real = 0;
    SQL_TIMESTAMP_STRUCT time{};
};

} // namespace

// One statement at a time runs on a connection, and another thread may cancel it.
class OdbcDriver::Statement {
public:
    explicit Statement(OdbcDriver& driver)
        : driver_(driver)
    {
        driver.check(SQLAllocHandle(SQL_HANDLE_STMT, driver.connection_, &handle_), SQL_HANDLE_DBC,
                     driver.connection_);
        std::lock_guard lock{driver.running_};
        driver.statement_ = handle_;
    }
    ~Statement()
    {
        std::lock_guard lock{driver_.running_};
        driver_.statement_ = nullptr;
        SQLFreeHandle(SQL_HANDLE_STMT, handle_);
    }
    Statement(const Statement&) = delete;
    Statement& operator=(const Statement&) = delete;

    SQLRETURN check(SQLRETURN result)
    {
        driver_.check(result, SQL_HANDLE_STMT, handle_);
        return result;
    }
    operator SQLHSTMT() const { return handle_; }

private:
    OdbcDriver& driver_;
    SQLHSTMT handle_ = nullptr;
};

OdbcDriver::OdbcDriver(const std::string& text)
    : text_(text)
{
    SQLAllocHandle(SQL_HANDLE_DBC, environment(), &connection_);
    try {
        check(SQLDriverConnect(connection_, nullptr, characters(text), SQL_NTS, nullptr, 0, nullptr,
                               SQL_DRIVER_NOPROMPT),
              SQL_HANDLE_DBC, connection_);
        engine_ = information(SQL_DBMS_NAME);
        quote_ = information(SQL_IDENTIFIER_QUOTE_CHAR).at(0);
        // Otherwise whoever looks for the next free number again would read the same one again.
        check(SQLSetConnectAttr(connection_, SQL_ATTR_TXN_ISOLATION,
                                reinterpret_cast<SQLPOINTER>(SQL_TXN_READ_COMMITTED), 0),
              SQL_HANDLE_DBC, connection_);
        if (quote_ == '`')
            prepare_mariadb();
    } catch (...) {
        disconnect();
        throw;
    }
}

void OdbcDriver::prepare_mariadb()
{
    // A backslash in a text is a character like any other.
    run("set session sql_mode = concat(@@sql_mode, ',NO_BACKSLASH_ESCAPES')");
    // The driver's own way to cancel takes the connection apart under the running statement.
    RowBuffer id;
    run("select connection_id()", {}, id);
    kill_ = "kill query " + id.value(0, 0).to_text();
}

OdbcDriver::~OdbcDriver()
{
    disconnect();
}

void OdbcDriver::disconnect()
{
    SQLDisconnect(connection_);
    SQLFreeHandle(SQL_HANDLE_DBC, connection_);
}

void OdbcDriver::check(short result, short kind, void* handle)
{
    if (SQL_SUCCEEDED(result) || result == SQL_NO_DATA)
        return;
    SQLCHAR state[6] = {};
    SQLCHAR message[1024] = {};
    SQLINTEGER native = 0;
    SQLSMALLINT length = 0;
    SQLGetDiagRec(kind, handle, 1, state, &native, message, sizeof message, &length);
    std::string_view code = reinterpret_cast<const char*>(state);
    // After a deadlock, and without its connection, the engine has undone the transaction; after
    // a lock that never came free it may have.
    constexpr int lock_wait_timeout = 1205, server_gone = 2006, server_lost = 2013;
    if (code.starts_with("40") || code.starts_with("08") || native == lock_wait_timeout ||
        native == server_gone || native == server_lost)
        in_transaction_ = false;
    throw Error(error_code(code), engine_.empty() ? "ODBC" : engine_, reinterpret_cast<const char*>(message));
}

int OdbcDriver::run(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows)
{
    rows = {};
    Statement statement{*this};
    std::vector<Parameter> parameters(values.begin(), values.end());
    SQLINTEGER length = static_cast<SQLINTEGER>(sql.size());
    SQLRETURN result = SQL_SUCCESS;
    if (values.empty() && sql.find('?') == sql.npos) {
        result = statement.check(SQLExecDirect(statement, characters(sql), length));
    } else {
        statement.check(SQLPrepare(statement, characters(sql), length));
        SQLSMALLINT markers = 0;
        statement.check(SQLNumParams(statement, &markers));
        if (static_cast<std::size_t>(markers) != values.size())
            throw Error(ErrorCode::bad_statement, engine_,
                        translate("La instrucción SQL no tiene tantos valores como marcas"));
        for (SQLUSMALLINT marker = 1; Parameter & parameter : parameters)
            parameter.bind(statement, marker++);
        result = statement.check(SQLExecute(statement));
    }

    SQLSMALLINT columns = 0;
    statement.check(SQLNumResultCols(statement, &columns));
    if (columns == 0) {
        SQLLEN changed = 0;
        if (result != SQL_NO_DATA) // no row was changed
            statement.check(SQLRowCount(statement, &changed));
        return static_cast<int>(std::max<SQLLEN>(changed, 0));
    }
    for (int column = 0; column < columns; ++column)
        rows.fields.push_back(described_field(statement, column));
    while (statement.check(SQLFetch(statement)) != SQL_NO_DATA)
        for (int column = 0; column < columns; ++column)
            add_cell(rows, statement, column, rows.fields[column]);
    return 0;
}

void OdbcDriver::run(std::string_view sql)
{
    RowBuffer rows;
    run(sql, {}, rows);
}

void OdbcDriver::set_autocommit(bool on)
{
    SQLULEN value = on ? SQL_AUTOCOMMIT_ON : SQL_AUTOCOMMIT_OFF;
    check(SQLSetConnectAttr(connection_, SQL_ATTR_AUTOCOMMIT, reinterpret_cast<SQLPOINTER>(value), 0),
          SQL_HANDLE_DBC, connection_);
    is_autocommit_ = on;
}

void OdbcDriver::begin()
{
    set_autocommit(false);
    in_transaction_ = true;
}

void OdbcDriver::commit()
{
    try {
        check(SQLEndTran(SQL_HANDLE_DBC, connection_, SQL_COMMIT), SQL_HANDLE_DBC, connection_);
    } catch (const Error& error) {
        if (is_alive())
            throw;
        throw Error(
            error.code, error.source,
            translate(
                "Se ha perdido la conexión al terminar la transacción: no se sabe si los cambios se han "
                "guardado") +
                "\n" + error.description);
    }
    in_transaction_ = false;
    set_autocommit(true);
}

void OdbcDriver::rollback()
{
    if (is_autocommit_)
        return;
    check(SQLEndTran(SQL_HANDLE_DBC, connection_, SQL_ROLLBACK), SQL_HANDLE_DBC, connection_);
    in_transaction_ = false;
    set_autocommit(true);
}

void OdbcDriver::cancel()
{
    std::lock_guard lock{running_};
    if (!statement_)
        return;
    if (kill_.empty())
        SQLCancel(statement_);
    else
        OdbcDriver(text_).run(kill_);
}

bool OdbcDriver::is_alive()
{
    SQLUINTEGER dead = SQL_CD_TRUE;
    return SQL_SUCCEEDED(SQLGetConnectAttr(connection_, SQL_ATTR_CONNECTION_DEAD, &dead, 0, nullptr)) &&
           dead == SQL_CD_FALSE;
}

std::string OdbcDriver::information(unsigned short kind) const
{
    SQLCHAR text[256] = {};
    SQLSMALLINT length = 0;
    SQLGetInfo(connection_, kind, text, sizeof text, &length);
    return reinterpret_cast<const char*>(text);
}

std::string OdbcDriver::property(std::string_view name) const
{
    if (name == "DBMS Name")
        return engine_;
    if (name == "Current Catalog")
        return information(SQL_DATABASE_NAME);
    if (name == "Server Name")
        return information(SQL_SERVER_NAME);
    if (name == "User Name")
        return information(SQL_USER_NAME);
    return {};
}

} // namespace ado
