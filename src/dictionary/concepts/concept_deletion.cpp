#include "dictionary/concepts/concept_deletion.hpp"

#include "core/dates/date.hpp"
#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/audit_log.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_parts.hpp"
#include "dictionary/concepts/concept_types.hpp"

namespace dictionary {

using namespace core;
using database::TransactionScope;

namespace {

// The type of a concept, null for those that users define.
const ConceptType* known_type(int type)
{
    Cerror_mute none_is_no_error;
    return find_concept_type(type);
}

int delete_rows(CompanyDatabase& database, int id, int type, const ConceptDeletion& deletion)
{
    TransactionScope scope{database};
    if (scope.begin_transaction() != 0)
        return -1;
    if (int result = delete_concept_parts(database, id, type, deletion); result != 0)
        return result;
    bool clear = deletion.minds_references;
    const ConceptType* known = known_type(type);
    if (known && database.table(known->table).delete_record(id, {.clear_references = clear}) != 0)
        return -1;
    if (database.table("con").delete_record(
            id, {.clear_references = clear, .alternative = known ? known->table : ""}) != 0)
        return -1;
    return scope.commit_transaction();
}

bool may_delete(CompanyDatabase& database, int type)
{
    const ConceptType* known = known_type(type);
    const UserSecurity& user = database.user();
    return !known || user.may_delete_all ||
           check_action_permission(user, text_printf("TIP%s", known->identifier), UserAction::remove);
}

// All or none.
template <typename Change>
int change_each(CompanyDatabase& database, std::span<const int> ids, Change change)
{
    if (ids.empty())
        return 0;
    TransactionScope scope{database};
    if (scope.begin_transaction() != 0)
        return -1;
    for (int number = 0; int id : ids) {
        if (progress_printf("%d / %d", ++number, ids.size()) != 0)
            return error_text(translate("Proceso cancelado. No se han hecho cambios"));
        if (int result = change(id); result != 0)
            return result;
    }
    return scope.commit_transaction();
}

} // namespace

int delete_concept(CompanyDatabase& database, int id, const ConceptDeletion& deletion)
{
    if (id == 0)
        return 0;
    AuditLogger audit{database, AuditLogger::Tracking::on};
    int type = 0;
    if (read_concept_type(database, id, type) != 0 ||
        (deletion.is_audited && audit.log_table_operation("con", AuditOperation::deletion, id) != 0))
        return -1;
    if (deletion.follows_rules) {
        int result = deletion_result(check_concept_delete(database, id));
        if (result == 0 && deletion.minds_references)
            result = delete_reference_check(database, id);
        if (result != 0)
            return result;
    }
    if (deletion.is_audited && !may_delete(database, type))
        return 1;
    int result = delete_rows(database, id, type, deletion);
    if (result == 0)
        audit.complete();
    return result;
}

int delete_concept_list(CompanyDatabase& database, std::span<const int> ids, const ConceptDeletion& deletion)
{
    return change_each(database, ids, [&](int id) { return delete_concept(database, id, deletion); });
}

int set_concept_withdrawn(CompanyDatabase& database, int id, Withdrawal what)
{
    if (id == 0)
        return 0;
    bool withdraws = what == Withdrawal::withdraw;
    AuditLogger audit{database, AuditLogger::Tracking::on};
    if (audit.log_table_operation("con", withdraws ? AuditOperation::withdrawal : AuditOperation::recovery,
                                  id) != 0)
        return -1;
    if (withdraws && !concept_rows_editable(database, id))
        return 1;
    if (database.table("con").save_record(
            id, {{"fecbaj", withdraws ? date_today_cached() : 0}, {"tiemod", 0}}) != 0)
        return -1;
    audit.complete();
    return 0;
}

int set_concepts_withdrawn(CompanyDatabase& database, std::span<const int> ids, Withdrawal what)
{
    return change_each(database, ids, [&](int id) { return set_concept_withdrawn(database, id, what); });
}

int delete_reference_check(CompanyDatabase& database, int id)
{
    int type = 0;
    if (id == 0)
        return 0;
    if (read_concept_type(database, id, type) != 0)
        return -1;
    const ConceptType* known = known_type(type);
    if (!known || type == type_code::folder || known->is_document)
        return 0;

    std::vector<std::string_view> excluded = dependent_tables(type);
    excluded.push_back("conext");
    if (is_one_of(type, type_code::account_group, type_code::account))
        excluded.push_back("sal");
    if (is_one_of(type, type_code::analytic_group, type_code::analytic_account))
        excluded.push_back("cen");
    using database::Verdict;
    Verdict verdict = database.table("con").check_references(id, known->table, excluded);
    if (verdict == Verdict::allowed)
        verdict = database.table(known->table).check_references(id, {}, excluded);
    if (verdict == Verdict::refused && !database.is_admin())
        error_printf("%s\n(%s)", last_error().message,
                     translate("Utilice el modo administrador para eliminar sin comprobar referencias"));
    return verdict == Verdict::failed ? -1 : verdict == Verdict::refused;
}

bool concept_rows_editable(CompanyDatabase& database, int id)
{
    if (id == 0 || !database.is_editable() || !database.is_open()) {
        error_text(translate("No hay base de datos abierta o no está en edición"));
        return false;
    }
    int type = 0;
    if (read_concept_type(database, id, type) != 0)
        return false;
    return find_concept_type(type) != nullptr;
}

} // namespace dictionary
