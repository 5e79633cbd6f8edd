#pragma once

#include "database/engine.hpp"

#include <initializer_list>
#include <span>
#include <string_view>

namespace upgrade {

class Upgrade;

// What a step does, in the order of its list. What becomes of one that fails, upgrade.hpp says.
struct Action {
    enum class Word {
        log,
        check,
        sync,
        run,
        drop_table,
        drop_index,
        drop_column,
        add_column,
        drop_indexes,
        regenerate_indexes,
        migrate
    };
    Word word;
    std::string_view text; // to be logged, a statement, or the name of a column or index
    std::string_view table = {};
    std::string_view type = {};
    std::string_view source = {};
    void (*migration)(Upgrade& upgrade) = nullptr;
    std::string_view tag = {}; // tells its warning from others in the log
    bool is_quiet = false;     // most databases lack what it names: no warning
    database::EngineType only_on = database::EngineType::none;
    std::string_view table_to_fill = {};
    std::string_view unfilled = {}; // what all its rows meet before
};

consteval Action log(std::string_view text)
{
    return {Action::Word::log, text};
}
// Makes tables as the dictionary has them: "cli, prv, age". Names that it lacks are passed over.
consteval Action check(std::string_view tables)
{
    return {Action::Word::check, tables};
}
consteval Action sync(std::string_view table)
{
    return {Action::Word::sync, {}, table};
}
consteval Action run(std::string_view statement)
{
    return {Action::Word::run, statement};
}
consteval Action drop_table(std::string_view table)
{
    return {Action::Word::drop_table, {}, table};
}
consteval Action drop_index(std::string_view index, std::string_view table)
{
    return {Action::Word::drop_index, index, table};
}
consteval Action drop_column(std::string_view column, std::string_view table)
{
    return {Action::Word::drop_column, column, table};
}
consteval Action drop_indexes(std::string_view table)
{
    return {Action::Word::drop_indexes, {}, table};
}
consteval Action regenerate_indexes(std::string_view table)
{
    return {Action::Word::regenerate_indexes, {}, table};
}
// A column with the values of another, "source". Its type is one of SQL.
consteval Action add_column(std::string_view table, std::string_view column, std::string_view type,
                            std::string_view source)
{
    return {Action::Word::add_column, column, table, type, source};
}
// Whatever needs a function of its own.
consteval Action migrate(void (*migration)(Upgrade&))
{
    Action action{Action::Word::migrate, {}};
    action.migration = migration;
    return action;
}

consteval Action quietly(Action action)
{
    action.is_quiet = true;
    return action;
}
consteval Action only_on(database::EngineType engine, Action action)
{
    action.only_on = engine;
    return action;
}
// Fills new columns, unless a row has values already: when_all("obr", "decms=0", run("update obr ...")).
consteval Action when_all(std::string_view table, std::string_view unfilled, Action action)
{
    action.table_to_fill = table;
    action.unfilled = unfilled;
    return action;
}
consteval Action tagged(std::string_view tag, Action action)
{
    action.tag = tag;
    return action;
}

// Runs when the version of a database lies at or after the first stamp and before the second, which
// is then its version. Stamps are compared as texts: not all of them are dates. What must not be
// repeated stands behind all that changes tables: some engines cannot undo a step beyond that.
struct UpgradeStep {
    std::string_view from;
    std::string_view to;
    std::initializer_list<Action> actions;
};

using Steps = std::span<const UpgradeStep>;

// All of them, in order: the list of each file in turn.
std::span<const Steps> upgrade_steps();

Steps steps_2000_2003();
Steps steps_2003();
Steps steps_2003_2005();
Steps steps_2005();
Steps steps_2005_2006();
Steps steps_2006_2007();
Steps steps_2007_2009();
Steps steps_2009_2012();
Steps steps_2012_2013();
Steps steps_2013_2015();
Steps steps_2015_2017();
Steps steps_2017_2019();
Steps steps_2019_2023();

} // namespace upgrade
