#include "dictionary/concepts/concept_deletion.hpp"

#include "core/dates/date.hpp"
#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "database/schema/column_changes.hpp"
#include "dictionary/audit_log.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_checks.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_locks.hpp"
#include "dictionary/concepts/concept_parts.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/store_all.hpp"

namespace dictionary {

using namespace core;

namespace {

// The type of a concept, null for those that users define.
const ConceptType* known_type(int type)
{
    Cerror_mute none_is_no_error;
    return find_concept_type(type);
}

Verdict delete_rows(CompanyDatabase& database, int id, int type, const ConceptDeletion& deletion)
{
    if (Verdict verdict = delete_concept_parts(database, id, type, deletion); verdict != Verdict::allowed)
        return verdict;
    bool clear = deletion.minds_references;
    const ConceptType* known = known_type(type);
    if (known && !database.table(known->table).delete_record(id, {.clear_references = clear}))
        return Verdict::failed;
    if (!database.table("con").delete_record(
            id, {.clear_references = clear, .alternative = known ? known->table : ""}))
        return Verdict::failed;
    return Verdict::allowed;
}

bool may_delete(CompanyDatabase& database, int type)
{
    const ConceptType* known = known_type(type);
    const UserSecurity& user = database.user();
    return !known || user.may_delete_all ||
           check_action_permission(user, text_printf("TIP%s", known->identifier), UserAction::remove);
}

Verdict check_deletion(CompanyDatabase& database, int id, int type, const ConceptDeletion& deletion)
{
    Verdict verdict = deletion.follows_rules ? check_concept_delete(database, id) : Verdict::allowed;
    if (verdict == Verdict::allowed && deletion.follows_rules)
        verdict = check_open_date(database, id);
    if (verdict == Verdict::allowed && deletion.follows_rules && deletion.minds_references)
        verdict = delete_reference_check(database, id);
    if (verdict == Verdict::allowed && deletion.is_audited && !may_delete(database, type))
        verdict = Verdict::refused;
    return verdict;
}

// What is stored stays, also when its row of the log cannot say so.
void complete(AuditLogger& audit)
{
    if (!audit.complete())
        database::trace_warning();
}

// All or none.
template <typename Change>
Verdict change_each(CompanyDatabase& database, std::span<const int> ids, Change change)
{
    if (ids.empty())
        return Verdict::allowed;
    return store_all(database, [&] {
        for (int number = 0; int id : ids) {
            if (progress_printf("%d / %d", ++number, ids.size()) != 0)
                return verdict_after(error_text(translate("Proceso cancelado. No se han hecho cambios")));
            if (Verdict verdict = change(id); verdict != Verdict::allowed)
                return verdict;
        }
        return Verdict::allowed;
    });
}

} // namespace

Verdict delete_concept(CompanyDatabase& database, int id, const ConceptDeletion& deletion)
{
    if (id == 0)
        return Verdict::allowed;
    AuditLogger audit{database, AuditLogger::Tracking::on};
    int type = 0;
    if (!read_concept_type(database, id, type) ||
        (deletion.is_audited && !audit.log_table_operation("con", AuditOperation::deletion, id)))
        return Verdict::failed;
    // Who stores a reference to it waits, and then finds it gone; or was first, and then we see the
    // reference.
    auto change = [&] {
        if (!lock_concepts(database, {id}))
            return Verdict::failed;
        Verdict verdict = check_deletion(database, id, type, deletion);
        return verdict == Verdict::allowed ? delete_rows(database, id, type, deletion) : verdict;
    };
    Verdict verdict = line_rules().run_deletion(database, type, [&] { return store_all(database, change); });
    if (verdict == Verdict::allowed)
        complete(audit);
    return verdict;
}

Verdict delete_concept_list(CompanyDatabase& database, std::span<const int> ids,
                            const ConceptDeletion& deletion)
{
    return change_each(database, ids, [&](int id) { return delete_concept(database, id, deletion); });
}

Verdict set_concept_withdrawn(CompanyDatabase& database, int id, Withdrawal what)
{
    if (id == 0)
        return Verdict::allowed;
    bool withdraws = what == Withdrawal::withdraw;
    AuditLogger audit{database, AuditLogger::Tracking::on};
    if (!audit.log_table_operation("con", withdraws ? AuditOperation::withdrawal : AuditOperation::recovery,
                                   id))
        return Verdict::failed;
    Verdict verdict = store_all(database, [&] {
        if (Verdict editable = concept_rows_editable(database, id); editable != Verdict::allowed)
            return editable;
        return verdict_after(database.table("con").save_record(
            id, {{"fecbaj", withdraws ? date_today_cached() : 0}, {"tiemod", 0}}));
    });
    if (verdict == Verdict::allowed)
        complete(audit);
    return verdict;
}

Verdict set_concepts_withdrawn(CompanyDatabase& database, std::span<const int> ids, Withdrawal what)
{
    return change_each(database, ids, [&](int id) { return set_concept_withdrawn(database, id, what); });
}

Verdict delete_reference_check(CompanyDatabase& database, int id)
{
    int type = 0;
    if (id == 0)
        return Verdict::allowed;
    if (!read_concept_type(database, id, type))
        return Verdict::failed;
    const ConceptType* known = known_type(type);
    if (!known || type == type_code::folder || known->is_document)
        return Verdict::allowed;

    std::vector<std::string_view> excluded = dependent_tables(type);
    for (auto& [referrer, field] : database.table("con").record().referrers)
        if (referrer->kind == database::TableKind::detail && field->name == referrer->key1)
            excluded.push_back(referrer->name); // its addresses, say
    // Its place in a folder goes with it, but what hangs below it would be lost.
    const int children = database.row_exists("rcc", "com", id);
    if (children < 0)
        return Verdict::failed;
    if (children == 0)
        excluded.push_back("rcc");
    if (is_one_of(type, type_code::account_group, type_code::account))
        excluded.push_back("sal");
    if (is_one_of(type, type_code::analytic_group, type_code::analytic_account))
        excluded.push_back("cen");
    Verdict verdict = database.table("con").check_references(id, known->table, excluded);
    if (verdict == Verdict::allowed)
        verdict = database.table(known->table).check_references(id, {}, excluded);
    if (verdict == Verdict::refused && !database.is_admin())
        error_printf("%s\n(%s)", last_error().message,
                     translate("Utilice el modo administrador para eliminar sin comprobar referencias"));
    return verdict;
}

Verdict concept_rows_editable(CompanyDatabase& database, int id)
{
    if (id == 0 || !database.is_editable() || !database.is_open()) {
        error_text(translate("No hay base de datos abierta o no está en edición"));
        return Verdict::refused;
    }
    int type = 0;
    if (!read_concept_type(database, id, type))
        return Verdict::failed;
    return find_concept_type(type) ? Verdict::allowed : Verdict::refused;
}

} // namespace dictionary
