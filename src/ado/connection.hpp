#pragma once

#include "ado/driver.hpp"
#include "ado/error_cause.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace ado {

// One connection to a database of any engine. Every call that fails throws an Error, except
// where it says otherwise.
class Connection {
public:
    Connection();
    ~Connection(); // undoes an open transaction and gives the connection back
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    // The text is an OLE DB or ODBC connection string: "Driver=SQLite3 ODBC Driver;Database=/f.db".
    // A SQLite file must exist unless it is to be created.
    enum class Missing { refuse, create };
    void open(std::string_view text, Missing missing = Missing::refuse);
    void close();
    bool is_open() const;

    // Runs a statement without rows and answers how many rows it changed.
    int execute(std::string_view sql, std::span<const Cvar> values = {});
    // The same for a query, whose rows it reads whole, or hands on as they come.
    int run(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows,
            const RowReceiver& receiver = {});

    // When the engine undoes a transaction by itself (a deadlock), everything fails until it is
    // rolled back. A commit that fails leaves no transaction open.
    void begin();
    void commit();
    void rollback();
    // Whether the last transaction fell to a deadlock: it may succeed when all of it is done again.
    bool was_deadlocked() const;

    std::string_view provider() const;          // "MSDASQL.1", "SQLOLEDB", ...
    std::string_view connection_string() const; // as it was given
    // "DBMS Name", "Provider Name", "Current Catalog", ...; empty when unknown.
    std::string property(std::string_view name) const;
    char quote() const;    // around names in statements of this engine
    void cancel();         // from another thread: ends the running statement, and never throws
    int rows_read() const; // from another thread: by that statement, so far

    // The errors of the last call, the most telling one last.
    const std::vector<Error>& errors() const;
    Cause cause() const;           // of that one
    void watch(ErrorWatch* watch); // until it is called with none

private:
    struct State;
    std::unique_ptr<State> state_;
};

} // namespace ado
