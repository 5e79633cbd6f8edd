#include "upgrade/upgrade.hpp"

#include "core/progress.hpp"
#include "core/temporarily.hpp"
#include "core/text/collation.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "database/cursor.hpp"
#include "database/schema/column_changes.hpp"
#include "database/schema/database_creation.hpp"
#include "database/schema/ddl.hpp"
#include "database/schema/table_synchronisation.hpp"
#include "database/transaction_scope.hpp"

namespace upgrade {

using namespace core;

namespace {

std::string last_reason()
{
    return str_flatten_lines(last_error().message);
}

bool changes_rows(const Action& action)
{
    return action.word == Action::Word::run || action.word == Action::Word::migrate;
}

int copy_rows(const database::TableDefinition& table, const Statement& query)
{
    database::DbCursor row{table.database()};
    database::TransactionScope scope{table.database()};
    if (scope.begin_transaction() != 0 || row.open_cursor(query) != 0)
        return -1;
    for (; !row.at_end(); row.move_next()) {
        ColumnValues values;
        int id = 0;
        for (int i = 0; i < row.field_count(); ++i)
            if (const Cvar& value = row.value_at(i); database::same_name(row.field_name(i), "ide"))
                id = value.to_int();
            else if (!value.is_empty())
                values.set(row.field_name(i), value);
        if (table.create_record(std::move(values), id) == 0)
            return -1;
    }
    return scope.commit_transaction();
}

} // namespace

int Upgrade::run_steps(std::span<const Steps> lists)
{
    for (Steps steps : lists)
        for (const UpgradeStep& step : steps)
            if (str_compare(stamp_, step.from) >= 0 && str_compare(stamp_, step.to) < 0 &&
                run_step(step) != 0)
                return -1;
    return 0;
}

// The version is stored after each step: an upgrade that was interrupted goes on where it stood.
int Upgrade::run_step(const UpgradeStep& step)
{
    database::TransactionScope scope{database};
    bool is_grouped = false;
    next_ = step.to;
    for (const Action& action : step.actions) {
        // Not earlier: where a table changes, MariaDB ends a transaction.
        if (step.once && !is_grouped && changes_rows(action)) {
            if (scope.begin_transaction() != 0)
                return -1;
            is_grouped = true;
        }
        perform(action);
        if (stopped_)
            return -1;
    }
    stamp_ = next_;
    if (database.table("ver").write_column(1, "ver", stamp_) != 0)
        return -1;
    return scope.commit_transaction();
}

void Upgrade::perform(const Action& action)
{
    if (action.only_on != database::EngineType::none && action.only_on != database.engine_type())
        return;
    if (!action.unfilled.empty() && !all_rows_are(action.table_to_fill, action.unfilled))
        return;
    Temporarily quiet{is_quiet_, action.is_quiet};
    switch (action.word) {
    case Action::Word::log:
        log(action.text);
        break;
    case Action::Word::check:
        check(action.text);
        break;
    case Action::Word::sync:
        sync(action.table, action.tag);
        break;
    case Action::Word::run:
        if (!run(action.text, action.tag, action.shows_statement ? SqlTrace::on : SqlTrace::off) &&
            action.is_vital)
            stop();
        break;
    case Action::Word::drop_index:
        drop_index(action.text, action.table, action.tag);
        break;
    case Action::Word::drop_column:
        drop_column(action.text, action.table, action.tag);
        break;
    case Action::Word::add_column:
        add_column(action.table, action.text, action.type, action.source);
        break;
    case Action::Word::drop_indexes:
        renew_indexes(action.table, database::Regenerate::drop_only);
        break;
    case Action::Word::regenerate_indexes:
        renew_indexes(action.table, database::Regenerate::drop_and_create);
        break;
    case Action::Word::migrate:
        action.migration(*this);
        synchronised_.clear();
        break;
    }
}

void Upgrade::log(std::string_view text)
{
    trace_printf("VER%s: %s.\n", stamp_, translate(text));
    progress_printf("%s> %s", stamp_, translate(text));
}

bool Upgrade::report(int result, std::string_view tag)
{
    if (result != 0 && !is_quiet_)
        trace_printf("%s: %s%s%s\n", translate("AVISO"), tag, tag.empty() ? "" : ": ", last_reason());
    return result == 0;
}

bool Upgrade::check(std::string_view tables)
{
    bool all = true;
    const std::vector<std::string> names = split_at(tables, ',');
    const int total = static_cast<int>(names.size());
    for (int done = 0; done < total; ++done) {
        std::string table = str_trim(names[done]);
        if (!database.find_table(table))
            continue;
        trace_printf("VER%s: %s: %s.\n", stamp_, table, translate("Chequeo tabla"));
        progress_printf_percent(done, total, "%s> %s %s  (%d / %d)", stamp_, translate("Chequeando tabla"),
                                table, done + 1, total);
        all &= sync(table);
    }
    return all;
}

bool Upgrade::sync(std::string_view table, std::string_view tag)
{
    auto definition = database.find_table(table);
    if (!definition || synchronised_.contains(definition->name()))
        return true;
    if (!report(sync_table_definition(*definition), tag))
        return false;
    synchronised_.emplace(definition->name());
    return true;
}

bool Upgrade::run(const Statement& statement, std::string_view tag, SqlTrace trace)
{
    synchronised_.clear();
    return report(database.execute_sql(statement, nullptr, trace), tag);
}

bool Upgrade::drop_index(std::string_view index, std::string_view table, std::string_view tag)
{
    return run(database::drop_index_sql(table, index, database.engine_type()), tag);
}

bool Upgrade::drop_column(std::string_view column, std::string_view table, std::string_view tag)
{
    synchronised_.clear();
    return report(database::drop_column(database.table(table), column, SqlTrace::on), tag);
}

bool Upgrade::renew_indexes(std::string_view table, database::Regenerate what)
{
    synchronised_.clear();
    return report(database::regenerate_indexes(database, what, table), table);
}

// An empty table needs no values: its next check gives it the column.
void Upgrade::add_column(std::string_view table, std::string_view column, std::string_view type,
                         std::string_view source)
{
    if (count(text_printf("select count(*) from %s", table)) == 0)
        return;
    if (!answers(text_printf("select %s from %s", column, table))) {
        log(text_printf("%s %s.%s", translate("Crear campo"), table, column));
        run(text_printf("alter table %s add %s %s", table, column, type),
            text_printf("Crea %s.%s", table, column));
    }
    run_counted(text_printf("%s %s->%s", translate("Actualiza campos"), source, column),
                text_printf("update %s set %s=%s", table, column, source));
}

bool Upgrade::log_count(std::string_view text, int result, int changed, std::string_view tag)
{
    bool done = report(result, tag);
    trace_printf("VER%s: %s.  %s (%d %s).\n", stamp_, translate(text),
                 done ? translate("OK") : translate("AVISO"), changed, translate("registro/s actualizado/s"));
    return done;
}

bool Upgrade::run_counted(std::string_view text, const Statement& statement, std::string_view tag)
{
    int changed = 0;
    int result = database.execute_sql(statement, &changed);
    return log_count(text, result, changed, tag);
}

bool Upgrade::update_join(std::string_view text, const database::JoinedUpdate& update, std::string_view tag)
{
    int changed = 0;
    int result = database::update_join(database, update, &changed);
    return log_count(text, result, changed, tag);
}

bool Upgrade::create_rows(std::string_view table, const Statement& query)
{
    return report(copy_rows(database.table(table), query), table);
}

bool Upgrade::answers(const Statement& query)
{
    Cerror_mute expected;
    Cvar value;
    return database.query_scalar(query, value) == 0;
}

bool Upgrade::all_rows_are(std::string_view table, std::string_view condition)
{
    int rows = count(text_printf("select count(*) from %s", table));
    return rows != 0 && rows == count(text_printf("select count(*) from %s where %s", table, condition));
}

} // namespace upgrade
