#include "dictionary/store_all.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/attempts.hpp"
#include "dictionary/company_database.hpp"

#include <chrono>
#include <map>
#include <mutex>

namespace dictionary {

using database::TransactionScope;

namespace {

// A change that arrives from another node undoes not only who holds the row that it writes, but all who
// wait for it. So those of this process wait here, and not for ever: it only saves them work.
std::unique_lock<std::recursive_timed_mutex> wait_for_turn(const CompanyDatabase& database)
{
    constexpr std::chrono::seconds longest_wait{25}; // a node that hangs is given up before
    static std::mutex of_map;
    static std::map<std::string, std::recursive_timed_mutex> turns;
    std::unique_lock lock{of_map};
    std::recursive_timed_mutex& turn = turns[database.connection_text()];
    lock.unlock();
    return {turn, longest_wait};
}

} // namespace

Status store_once(CompanyDatabase& database, const std::function<Status()>& change)
{
    const database::Readings readings{database};
    std::unique_lock<std::recursive_timed_mutex> turn;
    if (!TransactionScope::is_open(database) && database.is_on_cluster())
        turn = wait_for_turn(database);
    TransactionScope scope{database};
    if (scope.begin_transaction() != 0 || !change() || !readings.status())
        return Status::failed;
    return scope.commit_transaction();
}

bool was_undone(const CompanyDatabase& database)
{
    return database.is_open() && database.connection()->was_deadlocked();
}

Status store_all(CompanyDatabase& database, const std::function<Status()>& change)
{
    if (TransactionScope::is_open(database))
        return store_once(database, change);
    if (!database.is_open())
        return core::error_text(core::translate("La base de datos no está abierta"));
    const core::Cerror error_before = core::last_error();
    for (Attempts attempts;;) {
        Status status = store_once(database, change);
        if (status || !was_undone(database) || !attempts.wait_for_next())
            return status;
        core::last_error() = error_before;
    }
}

Verdict store_all(CompanyDatabase& database, const std::function<Verdict()>& change)
{
    return core::verdict_through(
        [&](const std::function<Status()>& step) { return store_all(database, step); }, change);
}

} // namespace dictionary
