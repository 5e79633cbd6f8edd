#pragma once

#include "ado/error.hpp"
#include "ado/row_buffer.hpp"

#include <atomic>
#include <memory>
#include <span>

namespace ado {

// What a connection asks of its engine. One thread at a time uses a driver; only cancel and rows_read come
// from another. Every call that fails throws an Error.
class Driver {
public:
    virtual ~Driver() = default;

    // Runs one statement, puts its rows into the buffer, or hands them on, and answers how many rows it
    // changed.
    virtual int run(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows,
                    const RowReceiver& receiver = {}) = 0;
    virtual void begin() = 0;
    virtual void commit() = 0;
    virtual void rollback() = 0;
    virtual bool in_transaction() const = 0; // engines end one by themselves after some errors
    virtual void cancel() = 0;

    virtual std::string property(std::string_view name) const = 0; // empty when unknown
    virtual char quote() const = 0;                                // around names

    // Between two uses. When the last busy connection to a database comes back, it leaves the
    // database complete and answers a stamp; whether that still holds is asked before any idle
    // one is used again or closed.
    virtual std::string settle() { return {}; }
    virtual bool is_current(const std::string& /*stamp*/) { return true; }
    virtual bool is_alive() = 0; // asked of an idle one that is to be used again

    int rows_read() const { return rows_read_; } // by the running statement, so far

protected:
    void set_rows_read(int rows) { rows_read_.store(rows, std::memory_order_relaxed); }

private:
    std::atomic<int> rows_read_ = 0;
};

} // namespace ado
