#pragma once

#include "core/error_record.hpp"
#include "database/records/joined_update.hpp"
#include "database/schema/database_creation.hpp"
#include "dictionary/company_database.hpp"
#include "upgrade/ranged_update.hpp"
#include "upgrade/step.hpp"

#include <functional>
#include <set>
#include <string>

namespace upgrade {

using core::Cvar;
using core::Status;
using core::trace_printf;
using core::translate;
using database::ColumnValues;
using database::SqlTrace;
using database::Statement;
using database::ValueRows;
using dictionary::CompanyDatabase;

// As warnings call it: "obrcer (ide=12)".
std::string row_name(std::string_view table, int id);

// A company database on its way to today's version, as steps and migrations see it. One rule holds for
// all that they do, here or on the database itself:
// - What is not there or is there already is a warning, and so is a row that does not fit, or a column that
//   something of the customer's own holds: it stays as it was. The answer is false, and the step goes on.
// - After any other failure the database refuses every call. The step is undone, and the upgrade ends.
// So a migration needs no transaction, and looks at an answer only where its next move depends on it.
class Upgrade {
public:
    Upgrade(CompanyDatabase& database, std::string_view version)
        : database(database)
        , stamp_(version)
    {
    }

    // Fails with the step, the statement and the reason; the version is then that of the last finished step.
    Status run_steps(std::span<const Steps> lists);
    // A step that leads to today's version, in a database that has it.
    Status repeat_step(const UpgradeStep& step);

    // "VER20030131: Tabla uve."
    void log(std::string_view text);
    void check(std::string_view tables); // "cli, prv, age"
    void sync(std::string_view table, std::string_view tag = {});
    // An update that does not fit one of its rows is done for all others.
    bool run(const Statement& statement, std::string_view tag = {}, SqlTrace trace = SqlTrace::off);
    // What is not there needs no dropping, and no warning.
    void drop_table(std::string_view table);
    void drop_index(std::string_view index, std::string_view table);
    void drop_column(std::string_view column, std::string_view table);
    void renew_indexes(std::string_view table, database::Regenerate what);
    void add_column(std::string_view table, std::string_view column, std::string_view type,
                    std::string_view source);
    // "VER20030212: Comprobando datos de direcciones.  OK (12 registro/s actualizado/s)."
    bool run_counted(std::string_view text, const Statement& statement);
    bool update_join(std::string_view text, const database::JoinedUpdate& update);
    // A row for each of a query, whose columns bear the names of the new ones and whose first one tells
    // which row it is.
    bool create_rows(std::string_view table, const Statement& query);
    // The outcome of any other operation.
    bool report(Status result, std::string_view tag = {});
    // The conversion of one row, which it may not fit, or the rules of the business refuse: then nothing of
    // it stays, and that is a warning. It must not change tables.
    bool convert_row(std::string_view name, const std::function<Status()>& convert);
    // The same for all rows that meet a condition, in statements for whole ranges of their ids: "ide between
    // ? and ?". Where a row does not fit, the ranges become smaller until it stands alone.
    using ConvertRange = std::function<Status(int first_id, int last_id)>;
    bool convert_rows(std::string_view table, std::string_view condition, const ConvertRange& convert);

    // Whether all that a query names is there: most ask for a column that exists only after, or before, a
    // migration.
    bool answers(const Statement& query);
    int count(const Statement& query); // 0 of what is not there
    // For what is to be dropped or emptied: the count was answered, and is 0.
    bool counts_none(const Statement& query);
    // Whether a table has rows and all of them meet a condition: a new column that was never filled.
    bool all_rows_are(std::string_view table, std::string_view condition);
    // An old table as it stands in a query, before its alias: with these columns, null where it lacks one.
    std::string with_columns(std::string_view table, std::string_view columns); // "ide,coegen"

    void go_on_at(std::string_view stamp) { next_ = stamp; } // and not at the end of the step's window

    const std::string& stamp() const { return stamp_; }
    CompanyDatabase& database;

private:
    Status run_step(const UpgradeStep& step);
    Status store_step(const UpgradeStep& step);
    Status note_missing_indexes();
    void perform(const Action& action);
    void put_broken_triggers_aside();
    void fail();
    void warn(std::string_view tag);
    bool was_missing();
    bool ask(const Statement& query, Cvar& value);
    void drop(const Statement& statement, std::string_view name);
    bool report_check(Status result, std::string_view tag);
    bool change_rows(const Statement& statement, std::string_view tag, int& changed,
                     SqlTrace trace = SqlTrace::off);
    bool convert_part(std::string_view table, std::span<const int> ids, const ConvertRange& convert);

    std::string stamp_;
    std::string next_;
    ado::ErrorWatch errors_;
    bool is_quiet_ = false;
    std::set<std::string, std::less<>> warnings_; // each is said once, though many steps meet its reason
    // Tables that are as the dictionary has them. Other rows may allow what theirs did not.
    std::set<std::string, std::less<>> synchronised_;
    std::set<std::string, std::less<>> held_back_by_rows_; // from an index or a length, at some step
    std::vector<std::string> triggers_aside_;              // what creates them again when the step ends
};

// Brings an older database to today's version; where there are windows, if the user agrees. Fails when
// the database may not be opened; the steps that were finished stay done. The caller's trace gets the
// warnings and the place of the log.
Status upgrade_database(CompanyDatabase& database, std::string_view version);

// What a host wants done before every upgrade. To be set before the first database is opened.
void set_host_upgrade_hook(std::function<void()> hook);

} // namespace upgrade
