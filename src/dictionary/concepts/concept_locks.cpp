#include "dictionary/concepts/concept_locks.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"

namespace dictionary {

using namespace core;

namespace {

Status lock(CompanyDatabase& database, int id, int* found = nullptr)
{
    return database.execute_sql({"update con set tip=tip where ide=?", id}, found);
}

} // namespace

Status lock_concepts(CompanyDatabase& database, const std::set<int>& concepts)
{
    for (int id : concepts)
        if (id != 0 && !lock(database, id))
            return Status::failed;
    return Status::done;
}

Status hold_concept(CompanyDatabase& database, int id)
{
    int found = 0;
    if (id == 0)
        return Status::done;
    if (!lock(database, id, &found))
        return Status::failed;
    return found != 0 ? Status::done
                      : Status{error_printf("%s (ide=%d)", translate("El concepto ya no existe"), id)};
}

} // namespace dictionary
