#include "dictionary/concepts/concept_delegation.hpp"

#include "core/text/text.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_numbering.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/store_all.hpp"

namespace dictionary {

using namespace core;

namespace {

Status rewrite_number_alone(const TableDefinition& concepts, int source, int target)
{
    Cvar number;
    Cvar own;
    if (!concepts.read_column(source, "doc", number) || !concepts.read_column(target, "doc", own))
        return Status::failed;
    bool has_work_to_do = !number.to_text().empty() && own.to_text().empty();
    return has_work_to_do ? concepts.write_column(target, "doc", number) : Status::done;
}

Status hand_down_numbering(CompanyDatabase& database, int source, int target)
{
    TableDefinition concepts = database.table("con");
    Cvar type, code, delegation, origin, work, number;
    if (!concepts.read_by_id(source, "tip,cod,del,delo,obr,doc",
                             {&type, &code, &delegation, &origin, &work, &number}))
        return Status::failed;
    if (delegation.to_text().empty() && origin.to_text().empty() && work.to_text().empty() &&
        number.to_text().empty())
        return Status::done;
    if (is_one_of(type.to_int(), type_code::promotion, type_code::work))
        work = code;
    if (database.settings().document_mode != 0 && !work.to_text().empty()) {
        std::string next;
        if (!next_document_number(database, work.to_text(), next))
            return Status::failed;
        number = next;
    }
    return concepts.write_columns(target,
                                  {{"del", delegation}, {"delo", origin}, {"obr", work}, {"doc", number}});
}

} // namespace

Status document_number_rewrite(CompanyDatabase& database, int source, int target)
{
    const CompanySettings& settings = database.settings();
    if (source <= 0 || target <= 0 || settings.delegations_mode == 0)
        return Status::done;
    TableDefinition concepts = database.table("con");
    if (settings.delegations_mode == delegations::documents_only)
        return rewrite_number_alone(concepts, source, target);

    // In one transaction, so that the next number is nobody else's.
    return store_all(database, [&] { return hand_down_numbering(database, source, target); });
}

Status update_concept_work_and_delegation(CompanyDatabase& database, int id, int cost_centre, int work)
{
    if (is_one_of(database.settings().delegations_mode, 0, delegations::documents_only) ||
        (cost_centre == 0 && work == 0))
        return Status::done;
    TableDefinition concepts = database.table("con");
    Cvar code, delegation, delegation_code;
    if (!concepts.read_column(cost_centre != 0 ? cost_centre : work, "cod", code) ||
        !database.table("cen").read_column(cost_centre, "delide", delegation) ||
        (delegation.to_int() == 0 && !database.table("obr").read_column(work, "delide", delegation)) ||
        !database.table("auxdel").read_column(delegation.to_int(), "cod", delegation_code))
        return Status::failed;
    ColumnValues values;
    if (!code.to_text().empty())
        values.set("obr", code);
    if (!delegation_code.to_text().empty())
        values.set("del", delegation_code);
    return concepts.save_record(id, values);
}

} // namespace dictionary
