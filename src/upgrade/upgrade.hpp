#pragma once

#include "core/error_record.hpp"
#include "database/records/joined_update.hpp"
#include "database/schema/database_creation.hpp"
#include "dictionary/company_database.hpp"
#include "upgrade/step.hpp"

#include <functional>
#include <set>
#include <string>

namespace upgrade {

using core::Cvar;
using core::trace_printf;
using core::translate;
using database::ColumnValues;
using database::SqlTrace;
using database::Statement;
using database::ValueRows;
using dictionary::CompanyDatabase;

// A company database on its way to today's version, as steps and migrations see it. What they do here
// is logged, failures with their reason; the answer tells whether it worked.
class Upgrade {
public:
    Upgrade(CompanyDatabase& database, std::string_view version)
        : database(database)
        , stamp_(version)
    {
    }

    int run_steps(std::span<const Steps> lists);

    // "VER20030131: Tabla uve."
    void log(std::string_view text);
    bool check(std::string_view tables); // "cli, prv, age"
    bool sync(std::string_view table, std::string_view tag = {});
    bool run(const Statement& statement, std::string_view tag = {}, SqlTrace trace = SqlTrace::off);
    bool drop_index(std::string_view index, std::string_view table, std::string_view tag = {});
    bool drop_column(std::string_view column, std::string_view table, std::string_view tag = {});
    bool renew_indexes(std::string_view table, database::Regenerate what);
    void add_column(std::string_view table, std::string_view column, std::string_view type,
                    std::string_view source);
    // "VER20030212: Comprobando datos de direcciones.  OK (12 registro/s actualizado/s)."
    bool run_counted(std::string_view text, const Statement& statement, std::string_view tag = {});
    bool update_join(std::string_view text, const database::JoinedUpdate& update, std::string_view tag = {});
    // A row for each of a query, whose columns bear the names of the new ones: all of them, or none.
    bool create_rows(std::string_view table, const Statement& query);
    // The outcome of any other operation.
    bool report(int result, std::string_view tag = {});

    // Whether a query works: most ask for a column that is there only after, or before, a migration.
    bool answers(const Statement& query);
    // Whether a table has rows and all of them meet a condition: a new column that was never filled.
    bool all_rows_are(std::string_view table, std::string_view condition);
    int count(const Statement& query) { return database.query_int(query); } // 0 when it fails

    // For what the database cannot do without: the upgrade ends, with the last error for a reason, and
    // goes on with the same step the next time.
    void stop() { stopped_ = true; }
    void go_on_at(std::string_view stamp) { next_ = stamp; } // and not at the end of the step's window

    const std::string& stamp() const { return stamp_; }
    CompanyDatabase& database;

private:
    int run_step(const UpgradeStep& step);
    void perform(const Action& action);
    bool log_count(std::string_view text, int result, int changed, std::string_view tag);

    std::string stamp_;
    std::string next_;
    bool stopped_ = false;
    bool is_quiet_ = false;
    // Tables that are as the dictionary has them. Other rows may allow a unique index that failed.
    std::set<std::string, std::less<>> synchronised_;
};

// Brings an older database to today's version; where there are windows, if the user agrees. 0 when the
// database may be opened, else -1 with the reason; what was done stays done.
int upgrade_database(CompanyDatabase& database, std::string_view version);

// What a host wants done before every upgrade. To be set before the first database is opened.
void set_host_upgrade_hook(std::function<void()> hook);

} // namespace upgrade
