#include "ado/odbc_driver.hpp"

#include "ado/error_cause.hpp"
#include "ado/names.hpp"
#include "ado/node_failures.hpp"
#include "ado/odbc_values.hpp"
#include "ado/time_limit.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>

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

bool begins_with(std::string_view sql, std::initializer_list<std::string_view> words)
{
    sql.remove_prefix(std::min(sql.find_first_not_of(" \t\r\n"), sql.size()));
    return std::ranges::any_of(words,
                               [&](auto word) { return equal_names(sql.substr(0, word.size()), word); });
}

bool defines_a_table(std::string_view sql)
{
    return begins_with(sql, {"create ", "alter ", "drop ", "rename ", "truncate "});
}

} // namespace

// One statement at a time runs on a connection, and another thread may cancel it.
class OdbcDriver::Statement {
public:
    explicit Statement(OdbcDriver& driver)
        : driver_(driver)
    {
        driver.check(SQLAllocHandle(SQL_HANDLE_STMT, driver.connection_, &handle_), SQL_HANDLE_DBC,
                     driver.connection_);
        if (SQLULEN limit = driver.time_limit_.count();
            limit > 0 && driver.kill_.empty()) // MariaDB has its own
            SQLSetStmtAttr(handle_, SQL_ATTR_QUERY_TIMEOUT, reinterpret_cast<SQLPOINTER>(limit), 0);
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

OdbcDriver::OdbcDriver(std::vector<std::string> texts, std::chrono::seconds time_limit)
    : texts_(std::move(texts))
    , time_limit_(time_limit)
{
    connect_to_any();
}

void OdbcDriver::connect_to_any()
{
    std::vector<std::string> texts = texts_;
    std::stable_partition(texts.begin(), texts.end(), // clang 14 fails at the one of std::ranges
                          [](const std::string& text) { return !has_failed_lately(text); });
    for (const std::string& text : texts) {
        try {
            return connect(text);
        } catch (const Error& error) {
            disconnect();
            if (!is_out_of_connections(error))
                note_failure(text);
            if (&text == &texts.back())
                throw;
        }
    }
}

void OdbcDriver::connect(const std::string& text)
{
    disconnect();
    text_ = text;
    const SQLULEN longest_connecting = connecting_limit(time_limit_).count();
    SQLAllocHandle(SQL_HANDLE_DBC, environment(), &connection_);
    SQLSetConnectAttr(connection_, SQL_ATTR_LOGIN_TIMEOUT, reinterpret_cast<SQLPOINTER>(longest_connecting),
                      0);
    check(SQLDriverConnect(connection_, nullptr, characters(text), SQL_NTS, nullptr, 0, nullptr,
                           SQL_DRIVER_NOPROMPT),
          SQL_HANDLE_DBC, connection_);
    connected_ = std::chrono::steady_clock::now();
    engine_ = information(SQL_DBMS_NAME);
    if (std::string quote = information(SQL_IDENTIFIER_QUOTE_CHAR); !quote.empty())
        quote_ = quote[0];
    // Otherwise whoever looks for the next free number again would read the same one again.
    check(SQLSetConnectAttr(connection_, SQL_ATTR_TXN_ISOLATION,
                            reinterpret_cast<SQLPOINTER>(SQL_TXN_READ_COMMITTED), 0),
          SQL_HANDLE_DBC, connection_);
    if (quote_ == '`')
        prepare_mariadb();
    forget_failure(text);
}

void OdbcDriver::prepare_mariadb()
{
    // A backslash in a text is a character like any other, and a text that does not fit is refused:
    // servers that are told to be lenient would cut it.
    run("set session sql_mode = concat(@@sql_mode, ',NO_BACKSLASH_ESCAPES,STRICT_TRANS_TABLES')");
    // A window may stay open over a holiday. Servers on Windows take no longer time. A connection with a time
    // limit is one of many, which the server may close when it likes.
    if (time_limit_.count() == 0)
        run("set session wait_timeout = 2147483");
    // The driver's own way to cancel takes the connection apart under the running statement.
    RowBuffer session;
    try {
        run("select connection_id(),@@max_allowed_packet,@@wsrep_on", {}, session);
    } catch (const Error&) { // MySQL has no such variable
        run("select connection_id(),@@max_allowed_packet,0", {}, session);
    }
    kill_ = "kill query " + session.value(0, 0).to_text();
    longest_statement_ = session.value(0, 1).to_int();
    if (session.value(0, 2).to_int() != 0)
        cluster_ = std::make_unique<ClusterSession>(*this);
}

OdbcDriver::~OdbcDriver()
{
    disconnect();
}

void OdbcDriver::disconnect()
{
    if (!connection_)
        return;
    SQLDisconnect(connection_);
    SQLFreeHandle(SQL_HANDLE_DBC, connection_);
    connection_ = nullptr;
    cluster_.reset();
    is_autocommit_ = true;
    in_transaction_ = has_lost_node_ = false;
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
    constexpr int lock_wait_timeout = 1205, connection_killed = 1927, server_gone = 2006, server_lost = 2013;
    const bool is_gone = code.starts_with("08") || native == connection_killed || native == server_gone ||
                         native == server_lost;
    if (code.starts_with("40") || is_gone || native == lock_wait_timeout)
        in_transaction_ = false;
    if (is_gone && cluster_) {
        has_lost_node_ = true;
        note_failure(text_);
    }
    throw Error(error_code(code), engine_.empty() ? "ODBC" : engine_, reinterpret_cast<const char*>(message),
                native);
}

int OdbcDriver::run(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows,
                    const RowReceiver& receiver)
{
    if (!connection_) // no node could tell what became of the last commit
        connect_to_any();
    if (cluster_ && in_transaction_ && defines_a_table(sql))
        return define(sql, values, rows);
    try {
        return run_once(sql, values, rows, receiver);
    } catch (const Error&) {
        // Outside a transaction another node answers as well.
        if (!has_lost_node_ || !is_autocommit_ || receiver || !begins_with(sql, {"select"}))
            throw;
    }
    connect_to_any();
    return run_once(sql, values, rows, receiver);
}

// This stores what was done until then, and the savepoint is gone.
int OdbcDriver::define(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows)
{
    if (cluster_->is_undone())
        throw ClusterSession::deadlock(engine_);
    try {
        int changed = run_once(sql, values, rows, {});
        cluster_->begin();
        return changed;
    } catch (const Error&) {
        if (!has_lost_node_)
            cluster_->begin();
        throw;
    }
}

// MySQL and MariaDB would hang up on it, and the open transaction would be gone.
void OdbcDriver::refuse_longer_than_server_takes(std::string_view sql, std::span<const Cvar> values) const
{
    constexpr std::size_t around_it = 1024, around_a_value = 16;
    constexpr int packet_too_large = 1153;
    std::size_t length = around_it + sql.size();
    for (const Cvar& value : values)
        length += around_a_value + value.text().size();
    if (longest_statement_ != 0 && length > longest_statement_)
        throw Error(ErrorCode::other, engine_,
                    core::text_printf("%s (%d > %d)", translate("El tamaño excede el máximo permitido"),
                                      length, longest_statement_),
                    packet_too_large);
}

int OdbcDriver::run_once(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows,
                         const RowReceiver& receiver)
{
    rows = {};
    set_rows_read(0);
    refuse_longer_than_server_takes(sql, values);
    Statement statement{*this};
    std::vector<OdbcParameter> parameters(values.begin(), values.end());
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
        for (SQLUSMALLINT marker = 1; OdbcParameter & parameter : parameters)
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
        rows.fields.push_back(odbc_field(statement, column));
    for (int row = 1; statement.check(SQLFetch(statement)) != SQL_NO_DATA; ++row) {
        set_rows_read(row);
        for (int column = 0; column < columns; ++column)
            statement.check(add_odbc_cell(rows, statement, column, rows.fields[column]));
        rows.hand_to(receiver, RowBuffer::batch);
    }
    rows.hand_to(receiver, 1);
    return 0;
}

void OdbcDriver::run(std::string_view sql)
{
    RowBuffer rows;
    run(sql, {}, rows);
}

void OdbcDriver::begin()
{
    if (has_lost_node_ || !connection_ || (cluster_ && has_failed_lately(text_)))
        connect_to_any();
    check(set_autocommit(false), SQL_HANDLE_DBC, connection_);
    in_transaction_ = true;
    if (cluster_)
        cluster_->begin();
}

void OdbcDriver::commit()
{
    if (cluster_)
        cluster_->prepare_commit();
    try {
        check(SQLEndTran(SQL_HANDLE_DBC, connection_, SQL_COMMIT), SQL_HANDLE_DBC, connection_);
    } catch (const Error& error) {
        if (cluster_ && !is_deadlock(error)) {
            if (std::optional<bool> is_stored = ask_another_node(cluster_->last_commit())) {
                if (*is_stored)
                    return;
                throw ClusterSession::deadlock(engine_);
            }
            disconnect(); // and nobody does again what may be stored
        }
        if (is_connected())
            throw;
        std::string unknown =
            translate("Se perdió la conexión al terminar la transacción: no se sabe si los cambios "
                      "se han guardado");
        throw Error(error.code, error.source, unknown + "\n" + error.description);
    }
    in_transaction_ = false;
    set_autocommit(true); // a connection lost only now is for the next call to report
}

// Whether it is stored; nothing when nobody can tell.
std::optional<bool> OdbcDriver::ask_another_node(const LostCommit& commit)
{
    if (commit.session.empty())
        return {};
    try {
        connect_to_any();
        run("set session wsrep_sync_wait=7"); // first it learns all that the others know
        const bool is_stored = commit.is_stored(*this);
        run("set session wsrep_sync_wait=default");
        return is_stored;
    } catch (const Error&) {
        return {};
    }
}

// Also when nobody was told, or when the node is lost: all of it may succeed when it is done again.
bool OdbcDriver::was_undone() const
{
    if (!cluster_ || has_lost_node_)
        return has_lost_node_;
    if (in_transaction_ && cluster_->is_undone())
        in_transaction_ = false;
    return !is_autocommit_ && !in_transaction_;
}

void OdbcDriver::rollback()
{
    if (is_autocommit_)
        return;
    check(SQLEndTran(SQL_HANDLE_DBC, connection_, SQL_ROLLBACK), SQL_HANDLE_DBC, connection_);
    in_transaction_ = false;
    check(set_autocommit(true), SQL_HANDLE_DBC, connection_);
}

short OdbcDriver::set_autocommit(bool on)
{
    SQLULEN value = on ? SQL_AUTOCOMMIT_ON : SQL_AUTOCOMMIT_OFF;
    SQLRETURN result =
        SQLSetConnectAttr(connection_, SQL_ATTR_AUTOCOMMIT, reinterpret_cast<SQLPOINTER>(value), 0);
    if (SQL_SUCCEEDED(result))
        is_autocommit_ = on;
    return result;
}

void OdbcDriver::cancel()
{
    std::lock_guard lock{running_};
    if (!statement_)
        return;
    if (kill_.empty())
        SQLCancel(statement_);
    else
        OdbcDriver({text_}).run(kill_);
}

bool OdbcDriver::is_alive()
{
    // Busy hosts that never let go would leave none of a full server's connections to the others.
    constexpr std::chrono::seconds longest_life{5};
    return std::chrono::steady_clock::now() - connected_ < longest_life && is_connected();
}

bool OdbcDriver::is_connected() const
{
    if (cluster_ && has_failed_lately(text_)) // it may hang
        return false;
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
    if (name == "Cluster")
        return cluster_ ? "yes" : "";
    if (name == "Transaction Undone")
        return was_undone() ? "yes" : "";
    return {};
}

} // namespace ado
