#pragma once

#include "ado/connection.hpp"
#include "ado/driver.hpp"

#include <map>
#include <memory>
#include <string>

struct sqlite3;
struct sqlite3_stmt;

namespace ado {

// SQLite through its own library.
class SqliteDriver final : public Driver {
public:
    SqliteDriver(const std::string& path, Connection::Missing missing);

    int run(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows) override;
    void begin() override;
    void commit() override { run("commit"); }
    void rollback() override;
    bool in_transaction() const override;
    void cancel() override;

    bool is_alive() override { return true; }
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

    void run(std::string_view sql);
    Statement prepare(std::string_view sql);
    sqlite3_stmt* kept_statement(std::string_view sql); // null for one that is not worth keeping
    std::string data_state() const;
    void bind(sqlite3_stmt* statement, std::span<const Cvar> values);
    [[noreturn]] void fail() const;

    std::string path_;
    std::unique_ptr<sqlite3, Close> database_;
    std::map<std::string, Statement, std::less<>> kept_; // by their texts
    Statement data_version_;
    std::uint64_t own_state_; // no other connection has it, and each write renews it
};

} // namespace ado
