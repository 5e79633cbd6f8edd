#pragma once

#include <sqlite3.h>
#include <utility>

// Lets the Nth statement on SQLite fail in its midst. The engine then undoes the whole
// transaction, as after an interruption. Strikes the connections opened while it lives.
class StatementFaults {
public:
    StatementFaults() { sqlite3_auto_extension(reinterpret_cast<void (*)()>(watch)); }
    ~StatementFaults() { sqlite3_cancel_auto_extension(reinterpret_cast<void (*)()>(watch)); }
    StatementFaults(const StatementFaults&) = delete;
    StatementFaults& operator=(const StatementFaults&) = delete;

    void fail_at(int statement) { left_ = statement; }
    // Ends the waiting and answers whether the statement came.
    bool has_struck()
    {
        left_ = 0;
        return std::exchange(has_struck_, false);
    }

private:
    static int watch(sqlite3* connection, char**, const sqlite3_api_routines*)
    {
        auto interrupt = [](void*) { return std::exchange(is_failing_, false) ? 1 : 0; };
        sqlite3_trace_v2(connection, SQLITE_TRACE_STMT, begin_statement, nullptr);
        sqlite3_progress_handler(connection, 1, interrupt, nullptr);
        return SQLITE_OK;
    }

    static int begin_statement(unsigned, void*, void*, void*)
    {
        if (left_ > 0 && --left_ == 0)
            is_failing_ = has_struck_ = true;
        return 0;
    }

    static inline int left_ = 0;
    static inline bool is_failing_ = false;
    static inline bool has_struck_ = false;
};
