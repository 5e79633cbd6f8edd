#include "core/temporarily.hpp"
#include "core/text/collation.hpp"
#include "core/text/text.hpp"
#include "database/savepoint.hpp"
#include "database/schema/own_objects.hpp"
#include "database/schema/table_synchronisation.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/database_version.hpp"
#include "dictionary/secrets.hpp"
#include "upgrade/upgrade.hpp"

#include <utility>

namespace upgrade {

using namespace core;
using ado::Cause;

namespace {

class Watching {
public:
    Watching(CompanyDatabase& database, ado::ErrorWatch& errors)
        : connection_(database.connection())
    {
        errors = {};
        connection_->watch(&errors);
    }
    ~Watching() { connection_->watch(nullptr); }
    Watching(const Watching&) = delete;
    Watching& operator=(const Watching&) = delete;

private:
    std::shared_ptr<ado::Connection> connection_;
};

// Old rows come over as they are, though they name what has long been deleted.
class AsAdministrator {
public:
    explicit AsAdministrator(CompanyDatabase& database)
        : database_(database)
        , was_admin_(database.is_admin())
    {
        database_.set_admin(true);
    }
    ~AsAdministrator() { database_.set_admin(was_admin_); }
    AsAdministrator(const AsAdministrator&) = delete;
    AsAdministrator& operator=(const AsAdministrator&) = delete;

private:
    CompanyDatabase& database_;
    bool was_admin_;
};

} // namespace

Status Upgrade::run_steps(std::span<const Steps> lists)
{
    if (!database.is_open())
        return error_text(translate("No hay base de datos abierta"));
    Watching watching{database, errors_};
    AsAdministrator nobody_else_is_at_work{database};
    for (Steps steps : lists)
        for (const UpgradeStep& step : steps)
            if (str_compare(stamp_, step.from) >= 0 && str_compare(stamp_, step.to) < 0 && !run_step(step))
                return Status::failed;
    const bool is_whole = stamp_ == dictionary::program_db_version;
    if (is_whole && !note_missing_indexes())
        return Status::failed;
    // Most rows that did not fit were converted since: only the others deserve a warning.
    for (const std::string& table : std::exchange(held_back_by_rows_, {}))
        if (!report_check(sync_table_definition(database.table(table)), table) && errors_.failure)
            return Status::failed;
    return is_whole ? database.table("ver").write_column(1, "ver", stamp_) : Status::done;
}

Status Upgrade::repeat_step(const UpgradeStep& step)
{
    Watching watching{database, errors_};
    AsAdministrator nobody_else_is_at_work{database};
    return run_step(step);
}

// An upgrade that was interrupted held tables back as well.
Status Upgrade::note_missing_indexes()
{
    for (const database::TableRecord& table : database.schema().tables)
        if (const int lacks_one = database::lacks_unique_index({database, table}); lacks_one < 0)
            return Status::failed;
        else if (lacks_one > 0)
            held_back_by_rows_.emplace(table.name);
    return Status::done;
}

Status Upgrade::run_step(const UpgradeStep& step)
{
    next_ = step.to;
    if (store_step(step)) {
        stamp_ = next_;
        return Status::done;
    }
    fail();
    database.connection()->watch(nullptr); // nothing else is done
    const std::string triggers = triggers_around(database, errors_.failed_statement);
    error_printf("%s %s -> %s\n%s\n%s%s%s", translate("La actualización se ha detenido en el paso"),
                 step.from, step.to, errors_.failure->description,
                 dictionary::shown_statement(errors_.failed_statement, errors_.failed_values),
                 triggers.empty() ? "" : "\n" + translate("Disparadores de sus tablas") + ": ", triggers);
    trace_printf("ERROR: %s\n", str_flatten_lines(last_error().message));
    return Status::failed;
}

// A step is stored together with its version. Where a table changes, MariaDB and Oracle store what was
// done until then. Today's version says that nothing is left to do: it waits for the missing indexes.
Status Upgrade::store_step(const UpgradeStep& step)
{
    database::TransactionScope scope{database};
    if (scope.begin_transaction() != 0)
        return Status::failed;
    triggers_aside_.clear();
    for (const Action& action : step.actions) {
        put_broken_triggers_aside();
        perform(action);
        if (errors_.failure)
            return Status::failed;
    }
    if (create_objects(database, triggers_aside_) != 0)
        return Status::failed;
    if (next_ != dictionary::program_db_version && !database.table("ver").write_column(1, "ver", next_))
        return Status::failed;
    return scope.commit_transaction();
}

// A new column breaks a trigger that copies whole rows, and the next change may be one of rows.
void Upgrade::put_broken_triggers_aside()
{
    report(drop_broken_triggers(database, triggers_aside_));
}

void Upgrade::perform(const Action& action)
{
    if (action.only_on != database::EngineType::none && action.only_on != database.engine_type())
        return;
    if (!action.unfilled.empty() && !all_rows_are(action.table_to_fill, action.unfilled))
        return;
    Temporarily quiet{is_quiet_, action.is_quiet};
    errors_.last = Cause::none;
    switch (action.word) {
    case Action::Word::log:
        return log(action.text);
    case Action::Word::check:
        return check(action.text);
    case Action::Word::sync:
        return sync(action.table, action.tag);
    case Action::Word::run:
        run(action.text, action.tag, is_quiet_ ? SqlTrace::off : SqlTrace::on);
        return;
    case Action::Word::drop_table:
        return drop_table(action.table);
    case Action::Word::drop_index:
        return drop_index(action.text, action.table);
    case Action::Word::drop_column:
        return drop_column(action.text, action.table);
    case Action::Word::add_column:
        return add_column(action.table, action.text, action.type, action.source);
    case Action::Word::drop_indexes:
        return renew_indexes(action.table, database::Regenerate::drop_only);
    case Action::Word::regenerate_indexes:
        return renew_indexes(action.table, database::Regenerate::drop_and_create);
    case Action::Word::migrate:
        action.migration(*this);
        return synchronised_.clear();
    }
}

// The last error is the reason, unless the connection has seen one before.
void Upgrade::fail()
{
    if (!errors_.failure)
        errors_.failure.emplace(ado::ErrorCode::other, "upgrade", last_error().message);
}

void Upgrade::warn(std::string_view tag)
{
    if (errors_.failure)
        return;
    std::string warning = text_printf("%s: %s%s%s", is_quiet_ ? translate("Se omite") : translate("AVISO"),
                                      tag, tag.empty() ? "" : ": ", str_flatten_lines(last_error().message));
    if (auto [text, is_new] = warnings_.insert(std::move(warning)); is_new)
        trace_printf("%s\n", *text);
}

bool Upgrade::report(Status result, std::string_view tag)
{
    Cause cause = std::exchange(errors_.last, Cause::none);
    if (result)
        return !errors_.failure;
    if (is_one_of(cause, Cause::none, Cause::failure))
        fail();
    else
        warn(tag);
    return false;
}

bool Upgrade::convert_row(std::string_view name, const std::function<Status()>& convert)
{
    database::Savepoint before{database};
    if (!report(before.set()))
        return false;
    if (convert())
        return report(before.release());
    warn(name);
    errors_.last = Cause::none;
    report(before.go_back());
    return false;
}

bool Upgrade::convert_rows(std::string_view table, std::string_view condition, const ConvertRange& convert)
{
    errors_.last = Cause::none;
    std::vector<int> ids;
    std::string rows = text_printf("select distinct ide from %s%s%s order by ide", table,
                                   condition.empty() ? "" : " where ", condition);
    return report(database.query_int_list(rows, ids), table) && convert_part(table, ids, convert);
}

bool Upgrade::convert_part(std::string_view table, std::span<const int> ids, const ConvertRange& convert)
{
    if (ids.empty())
        return true;
    database::Savepoint before{database};
    if (!report(before.set()))
        return false;
    if (convert(ids.front(), ids.back()))
        return report(before.release());
    bool may_fit_in_part = ids.size() > 1 && errors_.last == Cause::misfit;
    if (!may_fit_in_part)
        warn(row_name(table, ids.front()));
    errors_.last = Cause::none;
    if (!report(before.go_back()) || !may_fit_in_part)
        return false;
    const std::size_t half = ids.size() / 2;
    bool has_all = convert_part(table, ids.first(half), convert);
    return convert_part(table, ids.subspan(half), convert) && has_all;
}

// After a call that failed, where that is an answer like any other.
bool Upgrade::was_missing()
{
    errors_.last = Cause::none;
    return database.connection()->cause() == Cause::missing;
}

bool Upgrade::ask(const Statement& query, Cvar& value)
{
    if (database.query_scalar(query, value) == 0)
        return true;
    if (!was_missing())
        fail();
    return false;
}

void Upgrade::drop(const Statement& statement, std::string_view name)
{
    synchronised_.clear();
    int result = database.execute_sql(statement);
    if (result != 0 && was_missing())
        trace_printf("%s: %s.\n", name, translate("No existe"));
    else if (report(result))
        trace_printf("%s: %s.\n", name, translate("Eliminado"));
}

} // namespace upgrade
