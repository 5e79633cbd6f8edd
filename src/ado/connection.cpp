#include "ado/connection.hpp"

#include "ado/connection_pool.hpp"
#include "ado/connection_text.hpp"
#include "ado/odbc_driver.hpp"
#include "ado/odbc_text.hpp"
#include "ado/sqlite_driver.hpp"
#include "ado/time_limit.hpp"
#include "core/temporarily.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "platform/path.hpp"

#include <filesystem>
#include <map>
#include <mutex>

namespace ado {

using core::text_printf;
using core::translate;

namespace {

// Short waits would open most when the processors are busiest, and opening keeps them so.
constexpr std::chrono::seconds longest_wait_for_spare{3};

// A cluster undoes transactions as a deadlock does, also without an error.
bool is_undone(const Driver& driver)
{
    return !driver.property("Transaction Undone").empty();
}

} // namespace

struct Connection::State {
    // Some errors make the engine undo the whole transaction. Going on would store its second
    // half alone, so that everything fails until it is rolled back.
    enum class Transaction { none, open, lost };

    std::unique_ptr<Driver> driver;
    std::mutex changing_driver;   // against a cancel from another thread
    std::recursive_mutex calling; // a window may ask for something while a worker waits for its query
    bool is_calling = false;
    std::string text;
    std::string provider;
    std::string target;
    Transaction transaction = Transaction::none;
    bool was_deadlocked = false;
    std::vector<Error> errors;
    Cause cause = Cause::none;
    ErrorWatch* watch = nullptr;

    template <typename Call>
    auto call(std::string_view statement, std::span<const Cvar> values, Call call)
    {
        std::lock_guard lock{calling};
        if (is_calling) // whoever receives the rows of a query
            throw Error(ErrorCode::other, "ado", translate("La conexión con la BD está ocupada"));
        core::Temporarily busy{is_calling, true};
        errors.clear();
        cause = Cause::none;
        try {
            if (watch && watch->failure)
                throw *watch->failure;
            if (!driver)
                throw Error(ErrorCode::object_closed, "ado", translate("La conexión con la BD está cerrada"));
            if (transaction == Transaction::lost)
                throw Error(ErrorCode::other, "ado",
                            translate("La BD ha deshecho la transacción por un error anterior"));
            return call(*driver);
        } catch (const Error& error) {
            note(error, statement, values);
            if (transaction == Transaction::open && !driver->in_transaction())
                transaction = Transaction::lost;
            throw;
        }
    }

    void note(const Error& error, std::string_view statement, std::span<const Cvar> values)
    {
        errors.push_back(error);
        was_deadlocked |= is_deadlock(error);
        if (transaction == Transaction::none)
            ask_whether_undone();
        cause = watch && watch->failure ? Cause::failure : cause_of(error, statement);
        if (!watch || watch->failure)
            return;
        watch->last = cause;
        if (cause == Cause::failure) {
            watch->failure = error;
            watch->failed_statement = statement;
            watch->failed_values.assign(values.begin(), values.end());
        }
    }

    // Not while a transaction goes on: the question ends its savepoints.
    void ask_whether_undone() { was_deadlocked |= driver && is_undone(*driver); }

    void leave_transaction()
    {
        if (transaction != Transaction::none)
            ask_whether_undone();
        transaction = Transaction::none;
    }

    bool undo()
    {
        leave_transaction();
        try {
            if (driver)
                driver->rollback();
            return true;
        } catch (const Error&) {
            return false;
        }
    }
};

namespace {

bool is_sqlite(const ConnectionText& text)
{
    return contains_name(text.value({"Driver"}), "SQLite");
}

std::string provider_name(const ConnectionText& text)
{
    std::string provider = text.value({"Provider"});
    if (provider.empty() || equal_names(provider, "MSDASQL"))
        return "MSDASQL.1";
    return equal_names(provider, "OraOLEDB.Oracle") ? "OraOLEDB.Oracle.1" : provider;
}

bool is_same_file(const std::string& one, const std::string& other)
{
    std::error_code error;
    return std::filesystem::equivalent(one, other, error);
}

// The same file has one name here, however it is written.
std::string sqlite_file(const ConnectionText& text)
{
    // To follow a path link by link takes longer than a query.
    thread_local std::map<std::string, std::string> files;
    std::string path = text.value({"Database"});
    if (auto known = files.find(path); known != files.end() && known->second == path)
        return path;
    path = platform::system_path(path);
    if (path.empty()) // the library would make a database that is gone when it is closed
        throw Error(ErrorCode::other, "SQLite", translate("Falta el archivo de la BD"));
    std::string& file = files[path];
    if (!is_same_file(path, file)) {
        std::error_code error;
        std::filesystem::path absolute = std::filesystem::weakly_canonical(path, error);
        file = error ? path : absolute.string();
    }
    return file;
}

} // namespace

Connection::Connection()
    : state_(std::make_unique<State>())
{
    ConnectionPool::instance(); // so that it outlives every connection
}

Connection::~Connection()
{
    close();
}

void Connection::open(std::string_view text, Missing missing)
{
    if (is_open())
        throw Error(ErrorCode::object_open, "ado", translate("La conexión con la BD ya está abierta"));
    state_->errors.clear();
    ConnectionText parts{text};
    try {
        std::string target = is_sqlite(parts) ? sqlite_file(parts) : std::string{text};
        const bool is_soon_done = time_limit(parts).count() != 0; // who has a limit is
        auto open_driver = [&]() -> std::unique_ptr<Driver> {
            if (!is_sqlite(parts))
                return std::make_unique<OdbcDriver>(odbc_texts(parts), time_limit(parts));
            auto driver = std::make_unique<SqliteDriver>(target, missing);
            if (is_soon_done)
                driver->keep_log();
            return driver;
        };
        std::unique_ptr<Driver> driver = ConnectionPool::instance().take(
            target, open_driver,
            is_soon_done && is_sqlite(parts) ? longest_wait_for_spare : std::chrono::seconds{0});
        if (auto* sqlite = dynamic_cast<SqliteDriver*>(driver.get()))
            sqlite->read_in_phases(is_soon_done);
        std::lock_guard lock{state_->changing_driver};
        state_->driver = std::move(driver);
        state_->text = text;
        state_->target = std::move(target);
        state_->provider = provider_name(parts);
    } catch (const Error& error) {
        state_->errors.push_back(error);
        throw;
    }
}

void Connection::close()
{
    if (!is_open())
        return;
    bool is_clean = state_->undo();
    std::unique_ptr<Driver> driver;
    {
        std::lock_guard lock{state_->changing_driver};
        driver = std::move(state_->driver);
    }
    if (!is_clean)
        driver.reset(); // the engine undoes what a closed connection left open
    ConnectionPool::instance().give(state_->target, std::move(driver));
}

bool Connection::is_open() const
{
    return state_->driver != nullptr;
}

int Connection::execute(std::string_view sql, std::span<const Cvar> values)
{
    RowBuffer rows;
    return run(sql, values, rows);
}

int Connection::run(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows,
                    const RowReceiver& receiver)
{
    return state_->call(sql, values, [&](Driver& driver) { return driver.run(sql, values, rows, receiver); });
}

void Connection::begin()
{
    state_->call("begin", {}, [this](Driver& driver) {
        if (state_->transaction == State::Transaction::open) // an ODBC driver would end both with one
            throw Error(ErrorCode::other, "ado", translate("Ya hay una transacción abierta"));
        state_->was_deadlocked = false;
        driver.begin();
    });
    state_->transaction = State::Transaction::open;
}

void Connection::commit()
{
    try {
        state_->call("commit", {}, [](Driver& driver) { driver.commit(); });
        state_->transaction = State::Transaction::none;
    } catch (const Error&) {
        state_->undo();
        throw;
    }
}

void Connection::rollback()
{
    // Also for who receives the rows of a query: the next commit would store what he gave up.
    std::lock_guard lock{state_->calling};
    core::Temporarily idle{state_->is_calling, false};
    state_->leave_transaction();
    core::Temporarily<ErrorWatch*> unwatched{state_->watch, nullptr};
    state_->call("rollback", {}, [](Driver& driver) { driver.rollback(); });
}

bool Connection::was_deadlocked() const
{
    return state_->was_deadlocked;
}

std::string_view Connection::provider() const
{
    return state_->provider;
}

std::string_view Connection::connection_string() const
{
    return state_->text;
}

std::string Connection::property(std::string_view name) const
{
    return is_open() ? state_->driver->property(name) : std::string{};
}

char Connection::quote() const
{
    return is_open() ? state_->driver->quote() : '"';
}

void Connection::cancel()
{
    std::lock_guard lock{state_->changing_driver};
    try {
        if (state_->driver)
            state_->driver->cancel();
    } catch (const Error&) {
        // Its server does not answer, and may do so the next time.
    }
}

int Connection::rows_read() const
{
    std::lock_guard lock{state_->changing_driver};
    return state_->driver ? state_->driver->rows_read() : 0;
}

const std::vector<Error>& Connection::errors() const
{
    return state_->errors;
}

Cause Connection::cause() const
{
    return state_->cause;
}

void Connection::watch(ErrorWatch* watch)
{
    state_->watch = watch;
}

} // namespace ado
