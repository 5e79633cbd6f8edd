#pragma once

#include "core/verdict.hpp"

#include <string>
#include <string_view>

namespace dictionary {

class CompanyDatabase;
using core::Status;

// The codes stand in table log.
enum class AuditOperation {
    deletion = 2,
    withdrawal = 8,
    recovery = 9,
    parameter_change = 10,
    upgrade = 25,
    upgrade_refused = 26,
};

struct AuditRecord {
    AuditOperation operation;
    std::string_view table = {}; // none for an event
    int type = 0;                // of a concept
    std::string_view code = {};
    std::string_view description = {};
    std::string_view comment = {};
};

// The row of one operation in table log: who did what, when, and how it ended. With tracking the
// row is pending until the operation ends; without complete it has failed, with the last error
// for a reason. Make the logger before the operation's transaction, whose end its row outlives.
class AuditLogger {
public:
    enum class Tracking { off, on };
    explicit AuditLogger(CompanyDatabase& database, Tracking tracking = Tracking::off)
        : database_(database)
        , tracking_(tracking)
    {
    }
    ~AuditLogger();
    AuditLogger(const AuditLogger&) = delete;
    AuditLogger& operator=(const AuditLogger&) = delete;

    Status log(const AuditRecord& record);
    // For a row of a table, which tells its code, description and type.
    Status log_table_operation(std::string_view table, AuditOperation operation, int id);

    Status complete();
    Status finish(); // as failed

private:
    enum class State { pending = 0, completed = 1, failed = 2 };
    Status close(State state, std::string_view message);

    CompanyDatabase& database_;
    Tracking tracking_;
    int pending_ = 0; // the row that waits for its end
};

} // namespace dictionary
