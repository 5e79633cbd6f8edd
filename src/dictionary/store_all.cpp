#include "dictionary/store_all.hpp"

#include "database/transaction_scope.hpp"
#include "dictionary/company_database.hpp"

namespace dictionary {

int store_all(CompanyDatabase& database, const std::function<int()>& change)
{
    const int failed_reads = database.parameters().failed_reads();
    database::TransactionScope scope{database};
    if (scope.begin_transaction() != 0)
        return -1;
    if (int result = change(); result != 0)
        return result;
    return database.parameters().failed_reads() != failed_reads ? -1 : scope.commit_transaction();
}

Verdict store_all(CompanyDatabase& database, const std::function<Verdict()>& change)
{
    Verdict verdict = Verdict::failed;
    int result = store_all(database, [&] {
        verdict = change();
        return verdict == Verdict::allowed ? 0 : -1;
    });
    return verdict == Verdict::refused ? verdict : verdict_after(result);
}

} // namespace dictionary
