#include "ado/sqlite_driver.hpp"

#include "ado/names.hpp"
#include "ado/sqlite_texts.hpp"
#include "core/translation/translation.hpp"

#include <sqlite3.h>
#include <sys/stat.h>

#include <algorithm>
#include <atomic>
#include <mutex>

namespace ado {

using core::translate;

namespace {

constexpr int busy_milliseconds = 15000;
constexpr int busy_milliseconds_in_turn = 500; // others wait, too
constexpr std::size_t most_kept_statements = 256;

// Each write begins a new one, to whatever file. Those of other processes do when they are noticed.
std::atomic<std::uint64_t> last_state;

// Others come once, or do their work while they are prepared.
bool may_come_again(std::string_view sql)
{
    constexpr std::size_t longest = 4096;
    for (std::string_view verb : {"select", "insert", "update", "delete", "begin", "commit"})
        if (equal_names(sql.substr(0, verb.size()), verb))
            return sql.size() <= longest;
    return false;
}

// After its run a kept statement must hold neither a lock nor the caller's values.
struct Reset {
    void operator()(sqlite3_stmt* statement) const
    {
        sqlite3_reset(statement);
        sqlite3_clear_bindings(statement);
    }
};

ErrorCode error_code(int result, std::string_view message)
{
    switch (result) {
    case SQLITE_CONSTRAINT:
        return ErrorCode::constraint;
    case SQLITE_ERROR:
        return message.starts_with("no such table") ? ErrorCode::no_table : ErrorCode::bad_statement;
    default:
        return ErrorCode::other;
    }
}

// Changes with every write to the file and with another file in its place. The file is never
// opened for it: closing it again would drop the library's locks.
std::string file_stamp(const std::string& path)
{
    struct stat file;
    if (::stat(path.c_str(), &file) != 0)
        return {};
    const std::array<std::int64_t, 5> stamp{static_cast<std::int64_t>(file.st_dev),
                                            static_cast<std::int64_t>(file.st_ino), file.st_size,
                                            file.st_ctim.tv_sec, file.st_ctim.tv_nsec};
    return {reinterpret_cast<const char*>(stamp.data()), sizeof stamp};
}

// In a moment this may be otherwise.
Error file_in_use()
{
    return {ErrorCode::other, "SQLite", translate("La conexión con la BD está ocupada"), SQLITE_BUSY};
}

std::string text_of(const char* text)
{
    return text ? text : "";
}

Field described_field(sqlite3_stmt* statement, int column)
{
    const char* declaration = sqlite3_column_decltype(statement, column);
    Field field = declaration ? declared_field(declaration) : Field{};
    field.name = text_of(sqlite3_column_name(statement, column));
    field.base_table = text_of(sqlite3_column_table_name(statement, column));
    field.base_column = text_of(sqlite3_column_origin_name(statement, column));
    return field;
}

std::string_view bytes_of(sqlite3_value* value)
{
    const void* bytes = sqlite3_value_blob(value);
    return {static_cast<const char*>(bytes), static_cast<std::size_t>(sqlite3_value_bytes(value))};
}

void add_time(RowBuffer& rows, sqlite3_value* value, int stored)
{
    if (stored != SQLITE_TEXT)
        rows.add_real(Cvar::Type::date_time, sqlite3_value_double(value));
    else if (std::optional<double> days = read_timestamp(bytes_of(value)))
        rows.add_real(Cvar::Type::date_time, *days);
    else
        rows.add_text(Cvar::Type::text, bytes_of(value));
}

// The type that a stored value has by itself.
DataType stored_type(int stored)
{
    switch (stored) {
    case SQLITE_INTEGER:
        return DataType::integer;
    case SQLITE_FLOAT:
        return DataType::real;
    case SQLITE_BLOB:
        return DataType::long_binary;
    default:
        return DataType::variable_wide_character;
    }
}

// A column of SQLite takes values of any kind; what comes out is of the column's type. An
// expression and a column declared without a type give each value as it is.
void add_cell(RowBuffer& rows, sqlite3_value* value, const Field& field)
{
    int stored = sqlite3_value_type(value);
    if (stored == SQLITE_NULL)
        return rows.add_null();
    DataType type = field.type == DataType::empty ? stored_type(stored) : field.type;
    switch (type) {
    case DataType::small_integer:
    case DataType::integer:
    case DataType::boolean:
    case DataType::numeric:
        if (stored == SQLITE_INTEGER && field.scale == 0)
            return rows.add_integer(sqlite3_value_int64(value), type);
        [[fallthrough]];
    case DataType::real:
        return rows.add_real(Cvar::Type::real, sqlite3_value_double(value));
    case DataType::date:
    case DataType::timestamp:
        return add_time(rows, value, stored);
    case DataType::long_binary:
        return rows.add_text(Cvar::Type::bytes, bytes_of(value));
    default:
        const unsigned char* text = sqlite3_value_text(value); // a number becomes its text
        rows.add_text(Cvar::Type::text, {reinterpret_cast<const char*>(text),
                                         static_cast<std::size_t>(sqlite3_value_bytes(value))});
    }
}

} // namespace

void SqliteDriver::Close::operator()(sqlite3* database) const
{
    sqlite3_close_v2(database);
}

void SqliteDriver::Finalize::operator()(sqlite3_stmt* statement) const
{
    sqlite3_finalize(statement);
}

SqliteDriver::SqliteDriver(const std::string& path, Connection::Missing missing)
    : path_(path)
    , turn_(SqliteFile::turn_at(path))
    , own_state_(++last_state)
{
    // Its global count of used memory makes all threads wait for one lock, and every list after an
    // IN takes memory for 20 pages at once, which costs more than the whole query.
    static std::once_flag configured;
    std::call_once(configured, [] {
        sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);
        sqlite3_config(SQLITE_CONFIG_PAGECACHE, nullptr, 0, 0);
    });

    int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX;
    if (missing == Connection::Missing::create)
        flags |= SQLITE_OPEN_CREATE;
    sqlite3* database = nullptr;
    int result = sqlite3_open_v2(path.c_str(), &database, flags, nullptr);
    database_.reset(database);
    if (result != SQLITE_OK)
        throw Error(ErrorCode::other, "SQLite", text_of(sqlite3_errmsg(database)) + ": " + path);
    file_ = SqliteFile::open(path);
    if (!file_ || has_moved())
        throw file_in_use();
    sqlite3_busy_timeout(database, busy_milliseconds_in_turn);
    add_text_functions(database);
    if (missing == Connection::Missing::create && is_empty())
        make_log();
    else
        was_empty_ = is_empty();
    if (has_moved()) // this may be the log of another file
        throw file_in_use();
    file_->find_log();
    data_version_ = prepare("pragma data_version");
    begin_reading_ = prepare("begin");
    end_reading_ = prepare("commit");
    sqlite3_busy_timeout(database, busy_milliseconds);
    turn_.unlock();
}

// The library writes the log only into a file that is in its place, and one that has half of it is damaged.
// So the last one waits for readers in other processes, and keeps nobody waiting. The others write it, too:
// the last one may not have opened it.
SqliteDriver::~SqliteDriver()
{
    turn_.lock();
    if (!has_moved() || file_->leave())
        return;
    const bool is_last = file_.use_count() == 1;
    sqlite3_busy_timeout(database_.get(), is_last ? busy_milliseconds : 0);
    if (is_last)
        turn_.unlock();
    sqlite3_wal_checkpoint_v2(database_.get(), nullptr, SQLITE_CHECKPOINT_FULL, nullptr, nullptr);
    if (is_last)
        turn_.lock();
}

// The library opens late: this tells also whether it is a database at all.
bool SqliteDriver::is_empty()
{
    RowBuffer version;
    run("pragma schema_version", {}, version);
    return version.value(0, 0).to_int() == 0;
}

void SqliteDriver::keep_log()
{
    std::lock_guard turn{turn_}; // or they would keep each other from it
    // Another connection may have made one: by its name, the library would find that of the new file.
    if (has_moved())
        throw file_in_use();
    if (was_empty_)
        throw Error(ErrorCode::no_table, "SQLite", translate("La BD está vacía"));
    if (!file_->find_log())
        make_log();
    lacks_log_ = !file_->find_log();
}

void SqliteDriver::make_log()
{
    sqlite3_busy_timeout(database_.get(), busy_milliseconds_in_turn);
    try {
        run("pragma journal_mode=wal");
        is_empty(); // only a reader opens it
    } catch (const Error&) {
        // Others are in the way: it works without, slowly.
    }
    sqlite3_busy_timeout(database_.get(), busy_milliseconds);
}

void SqliteDriver::fail() const
{
    std::string message = text_of(sqlite3_errmsg(database_.get()));
    throw Error(error_code(sqlite3_errcode(database_.get()), message), "SQLite", message,
                sqlite3_extended_errcode(database_.get()));
}

SqliteDriver::Statement SqliteDriver::prepare(std::string_view sql)
{
    sqlite3_stmt* statement = nullptr;
    const char* rest = nullptr;
    if (sqlite3_prepare_v2(database_.get(), sql.data(), static_cast<int>(sql.size()), &statement, &rest) !=
        SQLITE_OK)
        fail();
    Statement prepared{statement};
    // A second statement would be left out without a word.
    std::string_view left{rest, static_cast<std::size_t>(sql.data() + sql.size() - rest)};
    if (left.find_first_not_of(" \t\r\n;") != left.npos)
        throw Error(ErrorCode::bad_statement, "SQLite",
                    translate("Sólo se admite una instrucción SQL cada vez"));
    return prepared;
}

SqliteDriver::Kept* SqliteDriver::find_kept(std::string_view sql)
{
    if (auto known = kept_.find(sql); known != kept_.end())
        return &known->second;
    if (!may_come_again(sql))
        return nullptr;
    if (kept_.size() == most_kept_statements)
        kept_.clear(); // those that matter are back at once
    return &kept_.emplace(sql, Kept{prepare(sql)}).first->second;
}

void SqliteDriver::bind(sqlite3_stmt* statement, std::span<const Cvar> values)
{
    if (static_cast<std::size_t>(sqlite3_bind_parameter_count(statement)) != values.size())
        throw Error(ErrorCode::bad_statement, "SQLite",
                    translate("La instrucción SQL no tiene tantos valores como marcas"));
    for (int marker = 1; const Cvar& value : values) {
        const std::string& text = value.text();
        switch (value.type()) {
        case Cvar::Type::empty:
            break; // a marker without a value is NULL
        case Cvar::Type::single:
        case Cvar::Type::real:
            sqlite3_bind_double(statement, marker, value.to_double());
            break;
        case Cvar::Type::date_time:
            if (std::string time = timestamp_text(value.to_double()); !time.empty())
                sqlite3_bind_text64(statement, marker, time.data(), time.size(), SQLITE_TRANSIENT,
                                    SQLITE_UTF8);
            break;
        case Cvar::Type::text:
            sqlite3_bind_text64(statement, marker, text.data(), text.size(), SQLITE_STATIC, SQLITE_UTF8);
            break;
        case Cvar::Type::bytes:
            sqlite3_bind_blob64(statement, marker, text.data(), text.size(), SQLITE_STATIC);
            break;
        default:
            sqlite3_bind_int(statement, marker, value.to_int());
        }
        ++marker;
    }
}

int SqliteDriver::run(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows,
                      const RowReceiver& receiver)
{
    rows = {};
    set_rows_read(0);
    Kept single;
    Kept* kept = find_kept(sql);
    if (!kept) {
        single.statement = prepare(sql);
        kept = &single;
    }
    sqlite3_stmt* statement = kept->statement.get();
    if (!statement) // a comment
        return 0;
    std::unique_ptr<sqlite3_stmt, Reset> running{statement};
    if (sqlite3_stmt_readonly(statement)) {
        begin_reading();
    } else {
        end_reading(); // it would write into the past
        own_state_ = ++last_state;
    }
    bind(statement, values);
    int changes_before = sqlite3_total_changes(database_.get());
    int result = sqlite3_step(statement);
    // Only now: the first step notices when someone else has changed the table.
    int columns = sqlite3_column_count(statement);
    int preparations = sqlite3_stmt_status(statement, SQLITE_STMTSTATUS_REPREPARE, 0);
    if (kept->preparations != preparations) {
        kept->fields.clear();
        for (int column = 0; column < columns; ++column)
            kept->fields.push_back(described_field(statement, column));
        kept->preparations = preparations;
    }
    rows.fields = kept->fields;
    std::vector<DataType> shown(columns); // the first value tells the type of an expression
    for (int row = 1; result == SQLITE_ROW; result = sqlite3_step(statement)) {
        set_rows_read(row++);
        for (int column = 0; column < columns; ++column) {
            // Nobody else uses the connection, so this is safe, and much cheaper than to ask the
            // statement for each part of a value.
            sqlite3_value* value = sqlite3_column_value(statement, column);
            add_cell(rows, value, rows.fields[column]);
            if (shown[column] == DataType::empty && sqlite3_value_type(value) != SQLITE_NULL)
                shown[column] = stored_type(sqlite3_value_type(value));
        }
        rows.hand_to(receiver, RowBuffer::batch);
    }
    if (result != SQLITE_DONE)
        fail();
    for (int column = 0; column < columns; ++column)
        if (rows.fields[column].type == DataType::empty)
            rows.fields[column].type = shown[column];
    rows.hand_to(receiver, 1);
    return sqlite3_total_changes(database_.get()) == changes_before ? 0 : sqlite3_changes(database_.get());
}

void SqliteDriver::run(std::string_view sql)
{
    RowBuffer rows;
    run(sql, {}, rows);
}

void SqliteDriver::begin()
{
    end_reading(); // or it would keep out the one for whose turn it waits
    if (lacks_log_)
        keep_log();
    run("begin immediate"); // two that first read and then write would lock each other out
    is_writing_ = true;
}

void SqliteDriver::commit()
{
    run("commit");
    is_writing_ = false;
}

void SqliteDriver::rollback()
{
    end_reading();
    if (in_transaction())
        run("rollback");
    is_writing_ = false;
}

bool SqliteDriver::in_transaction() const
{
    return !sqlite3_get_autocommit(database_.get()) && !is_reading();
}

// Without a transaction each query begins and ends one, and for that all threads of the process
// wait at one lock of the library's.
void SqliteDriver::begin_reading() const
{
    if (reads_in_phases_ && sqlite3_get_autocommit(database_.get()))
        sqlite3_step(std::unique_ptr<sqlite3_stmt, Reset>{begin_reading_.get()}.get());
}

void SqliteDriver::end_reading() const
{
    if (is_reading())
        sqlite3_step(std::unique_ptr<sqlite3_stmt, Reset>{end_reading_.get()}.get());
}

bool SqliteDriver::is_reading() const
{
    return reads_in_phases_ && !is_writing_ && !sqlite3_get_autocommit(database_.get());
}

void SqliteDriver::cancel()
{
    sqlite3_interrupt(database_.get());
}

// People copy the database file while a service runs: nothing may stay behind in the log.
std::string SqliteDriver::settle()
{
    if (!settled_.empty() && settled_state_ == last_state)
        return settled_; // nobody has written
    struct stat log;
    if (::stat((path_ + "-wal").c_str(), &log) == 0 && log.st_size > 0) {
        sqlite3_busy_timeout(database_.get(), 0); // other processes may be reading: next time then
        int result =
            sqlite3_wal_checkpoint_v2(database_.get(), nullptr, SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr);
        sqlite3_busy_timeout(database_.get(), busy_milliseconds);
        if (result != SQLITE_OK)
            return {};
    }
    std::string stamp = file_stamp(path_);
    return has_moved() ? "" : stamp; // it would be that of another file
}

bool SqliteDriver::is_current(const std::string& stamp)
{
    settled_state_ = last_state;
    is_seen_ = file_stamp(path_) == stamp;
    settled_ = is_seen_ ? stamp : "";
    if (is_seen_)
        return true;
    // A backup was put in its place: closing must neither write into it nor remove its log.
    sqlite3_db_config(database_.get(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
    return false;
}

bool SqliteDriver::has_moved() const
{
    int has_moved = 0;
    sqlite3_file_control(database_.get(), "main", SQLITE_FCNTL_HAS_MOVED, &has_moved);
    return has_moved != 0;
}

bool SqliteDriver::is_alive()
{
    return !file_->has_log_apart() && (std::exchange(is_seen_, false) || !has_moved());
}

// The engine counts the changes of all other connections, also those of other processes.
std::string SqliteDriver::data_state() const
{
    if (in_transaction())
        return {};
    begin_reading();
    std::unique_ptr<sqlite3_stmt, Reset> version{data_version_.get()};
    if (sqlite3_step(version.get()) != SQLITE_ROW)
        return {};
    const std::int64_t others = sqlite3_column_int64(version.get(), 0);
    if (std::exchange(state_of_others_, others) != others)
        ++last_state;
    return std::to_string(own_state_) + " " + std::to_string(others);
}

std::string SqliteDriver::property(std::string_view name) const
{
    if (name == "DBMS Name")
        return "SQLite";
    if (name == "DBMS Version")
        return sqlite3_libversion();
    if (name == "Current Catalog")
        return path_;
    if (name == "Data State")
        return data_state();
    return {};
}

} // namespace ado
