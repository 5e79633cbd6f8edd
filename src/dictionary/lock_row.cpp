#include "dictionary/lock_row.hpp"

#include "core/error_record.hpp"

#include <algorithm>
#include <random>

namespace dictionary {

using ado::Cause;
using core::Verdict;
using database::Database;

namespace {

std::string new_mark()
{
    std::random_device random;
    return core::text_printf("%08x%08x", random(), random());
}

// Of two processes that write the row at once, one is told so, in one way or another.
Verdict verdict_of(Database& database, int result, int changed)
{
    if (result == 0)
        return changed == 1 ? Verdict::allowed : Verdict::refused;
    const ado::Connection& connection = *database.connection();
    const Cause cause = connection.cause();
    const bool was_late = cause == Cause::misfit || cause == Cause::missing || cause == Cause::present ||
                          std::ranges::any_of(connection.errors(), ado::is_deadlock) ||
                          !connection.property("Transaction Undone").empty(); // with its node
    return was_late ? Verdict::refused : Verdict::failed;
}

Verdict write(Database& database, const database::Statement& statement)
{
    int changed = 0;
    const int result = database.execute_sql(statement, &changed);
    return verdict_of(database, result, changed);
}

Verdict replace_mark(Database& database, const std::string& old, const std::string& mark)
{
    return write(database, {"update upgrade_lock set mark=? where ide=1 and mark=?", mark, old});
}

// Nobody can tell while no server answers.
bool is_lost(Database& database, const std::string& mark)
{
    core::Cvar holder;
    if (database.query_scalar("select mark from upgrade_lock", holder) != 0)
        return database.connection()->cause() == Cause::missing;
    return holder.to_text() != mark;
}

} // namespace

LockRow::~LockRow()
{
    if (life_.joinable()) {
        life_.request_stop();
        life_.join();
    }
    // Nothing is written before the drop: whoever waits may be making the table on another node, and for that
    // a cluster undoes writes to it.
    core::Cerror_mute keep_the_reason;
    if (!mark_.empty() && database_.query_text("select mark from upgrade_lock") == mark_)
        std::ignore = database_.execute_sql("drop table upgrade_lock");
}

Verdict LockRow::try_to_take()
{
    core::Cvar holder;
    int result = database_.query_scalar("select mark from upgrade_lock where ide=1", holder);
    if (result != 0 && database_.connection()->cause() == Cause::missing)
        result = database_.execute_sql(
            "create table upgrade_lock (ide integer not null primary key, mark varchar(16))");
    if (result != 0)
        return verdict_of(database_, result, 0);
    if (!holder.is_empty())
        return take_from(holder.to_text());
    mark_ = new_mark();
    return hold(write(database_, {"insert into upgrade_lock (ide,mark) values (1,?)", mark_}));
}

Verdict LockRow::take_from(const std::string& holder)
{
    const auto now = std::chrono::steady_clock::now();
    if (holder != mark_of_other_) {
        mark_of_other_ = holder;
        seen_first_ = now;
    }
    if (now - seen_first_ < silence_of_the_dead_)
        return Verdict::refused;
    mark_ = new_mark();
    return hold(replace_mark(database_, holder, mark_));
}

Verdict LockRow::hold(Verdict taken)
{
    if (taken == Verdict::allowed)
        life_ = std::jthread{[this, text = database_.connection_text(), busy = database_.connection()](
                                 const std::stop_token& stop) { show_life(stop, text, *busy); }};
    else
        mark_.clear();
    return taken;
}

// On a connection of its own, for the other one is busy. A holder that was taken for dead must stop.
void LockRow::show_life(const std::stop_token& stop, const std::string& connection_text,
                        ado::Connection& busy)
{
    std::unique_lock lock{waking_};
    while (!wake_.wait_for(lock, stop, silence_of_the_dead_ / 6, [&] { return stop.stop_requested(); })) {
        Database own;
        std::string next = new_mark();
        if (own.connect_database(connection_text) != 0)
            continue;
        const Verdict renewed = replace_mark(own, mark_, next);
        if (renewed == Verdict::allowed)
            mark_ = next;
        else if (renewed == Verdict::refused && is_lost(own, mark_))
            busy.cancel();
    }
}

} // namespace dictionary
