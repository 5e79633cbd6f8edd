#pragma once

#include "ado/connection.hpp"
#include "ado/driver.hpp"
#include "ado/sqlite_file.hpp"

#include <map>
#include <memory>
#include <string>
#include <utility>

struct sqlite3;
struct sqlite3_stmt;

namespace ado {

// SQLite through its own library.
class SqliteDriver final : public Driver {
public:
    SqliteDriver(const std::string& path, Connection::Missing missing);
    ~SqliteDriver() override;

    int run(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows,
            const RowReceiver& receiver = {}) override;
    void begin() override;
    void commit() override;
    void rollback() override;
    bool in_transaction() const override;
    // Lets what is read be of one moment until something is written or rolled back.
    void read_in_phases(bool wanted) { reads_in_phases_ = wanted; }
    // Lets readers and a writer work side by side, for good. A backup that was put in place may have lost it.
    void keep_log();
    void cancel() override;

    bool is_alive() override;
    std::string settle() override;
    bool is_current(const std::string& stamp) override;

    std::string property(std::string_view name) const override;
    char quote() const override { return '"'; }

private:
    struct Close {
        void operator()(sqlite3* database) const;
    };
    struct Finalize {
        void operator()(sqlite3_stmt* statement) const;
    };
    using Statement = std::unique_ptr<sqlite3_stmt, Finalize>;

    // The columns of a result are described once, until the statement must be prepared anew.
    struct Kept {
        Statement statement;
        std::vector<Field> fields = {};
        int preparations = -1;
    };

    void run(std::string_view sql);
    Statement prepare(std::string_view sql);
    Kept* find_kept(std::string_view sql); // null for one that is not worth keeping
    std::string data_state() const;
    bool has_moved() const; // from its path
    bool is_empty();
    void make_log();
    void begin_reading() const;
    void end_reading() const;
    bool is_reading() const; // in a phase
    void bind(sqlite3_stmt* statement, std::span<const Cvar> values);
    [[noreturn]] void fail() const;

    std::string path_;
    SqliteFile::Turn turn_; // while it is opened or closed
    std::shared_ptr<SqliteFile> file_;
    std::unique_ptr<sqlite3, Close> database_;
    std::map<std::string, Kept, std::less<>> kept_; // by their texts
    Statement data_version_, begin_reading_, end_reading_;
    bool reads_in_phases_ = false;
    bool is_writing_ = false; // in a transaction
    bool lacks_log_ = false;  // that is wanted
    bool was_empty_ = false;  // when it was opened: somebody else fills it
    std::uint64_t own_state_; // no other connection has it, and each write renews it
    mutable std::int64_t state_of_others_ = 0;

    std::string settled_; // the stamp of the file when its connections were last all idle
    std::uint64_t settled_state_ = 0;
    bool is_seen_ = false; // just now, in its place
};

} // namespace ado
