#include "dictionary/store_all.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/company_database.hpp"

#include <random>
#include <thread>

namespace dictionary {

using database::TransactionScope;

namespace {

Status store_once(CompanyDatabase& database, const std::function<Status()>& change)
{
    const database::Readings readings{database};
    TransactionScope scope{database};
    if (scope.begin_transaction() != 0 || !change() || !readings.status())
        return Status::failed;
    return scope.commit_transaction();
}

// Those who got in each other's way would meet again if they waited equally long.
void let_others_go_first(int run)
{
    thread_local std::minstd_rand random{std::random_device{}()};
    std::this_thread::sleep_for(std::chrono::milliseconds{random() % (10 * run)});
}

} // namespace

Status store_all(CompanyDatabase& database, const std::function<Status()>& change)
{
    constexpr int most_runs = 10;
    if (TransactionScope::is_open(database))
        return store_once(database, change);
    if (!database.is_open())
        return core::error_text(core::translate("La base de datos no está abierta"));
    const core::Cerror error_before = core::last_error();
    for (int run = 1;; ++run) {
        Status status = store_once(database, change);
        if (status || run == most_runs || !database.is_open() || !database.connection()->was_deadlocked())
            return status;
        core::last_error() = error_before;
        let_others_go_first(run);
    }
}

Verdict store_all(CompanyDatabase& database, const std::function<Verdict()>& change)
{
    return core::verdict_through(
        [&](const std::function<Status()>& step) { return store_all(database, step); }, change);
}

} // namespace dictionary
