#include "business/amounts.hpp"
#include "business/documents/document_links.hpp"
#include "business/documents/document_locks.hpp"
#include "core/dates/date.hpp"
#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/store_all.hpp"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

namespace business {

using namespace core;

namespace {

// The states of a document, the last one first: whether what went on of its lines covers them. Each may
// move the situation of the document (con.est) to the one that a parameter names, and remembers the
// one before.
struct StateColumn {
    std::string_view column;
    std::string_view situation_parameter;
    std::string_view previous_situation;
};
constexpr StateColumn state_columns[] = {
    {"estfac", "tipestfac_", "antestfac"},
    {"estser", "tipestser_", "antestser"},
    {"estped", "tipestped_", "antestped"},
};
enum State { invoiced, served, ordered };
using States = std::array<bool, std::size(state_columns)>;

enum class Cover { exact, at_least };

bool quantity_covered(Cover cover, double quantity, double passed_on, double cancelled)
{
    double covered = passed_on + cancelled;
    return is_same(quantity, covered) ||
           (cover == Cover::at_least && std::abs(quantity) <= std::abs(covered));
}

Status read_states(CompanyDatabase& database, int type, int id, States& states)
{
    database::ValueRows lines;
    if (database.query_values({text_printf("select can,cancan,canfac,canser,canped from %s where docide=?",
                                           line_table_name(type)),
                               id},
                              lines) != 0)
        return Status::failed;
    Stage stage = document_stage(type);
    bool serves_exactly = is_order_type(type) && database.parameters().get_parameter_int("ges_negnoser") != 0;
    states = {true, stage <= Stage::order, stage == Stage::offer};
    bool is_empty = true;
    for (const auto& line : lines) {
        double quantity = line[0].to_double();
        double cancelled = line[1].to_double();
        for (std::size_t state = 0; state < states.size(); ++state) {
            double passed_on = line[2 + state].to_double();
            Cover cover = serves_exactly && state == served ? Cover::exact : Cover::at_least;
            states[state] &= quantity_covered(cover, quantity, passed_on, cancelled);
            is_empty &= is_zero(quantity) && is_zero(passed_on);
        }
    }
    if (is_empty)
        states.fill(false);
    return Status::done;
}

using Situations = std::array<int, std::size(state_columns)>;

// Before the first one of the lost states. In whatever order they were reached, that is a situation which
// none of them gives, and which not all of them may remember.
int situation_before(const std::vector<std::size_t>& lost, const States& now, const Situations& situations,
                     const Situations& previous)
{
    int before = previous[lost.back()];
    for (const std::size_t state : lost)
        if (previous[state] != 0 && std::ranges::count(situations, previous[state]) == 0)
            before = previous[state];
    for (std::size_t state = 0; state < now.size(); ++state) // a later one may have gone before these
        if (!now[state] && before == situations[state] && previous[state] != 0)
            before = previous[state];
    return before;
}

// Moves the document to the situation of the last state that it has reached, or back. One that somebody has
// put back by hand stays there. A document that went on to another situation since then stays there, too, and
// so do its states.
Status update_situation(CompanyDatabase& database, int type, int id, const States& before, const States& now)
{
    Situations situations;
    Situations held{};                // of the states that do not change
    std::vector<std::size_t> changed; // as the last one, which decides, and that one first
    for (std::size_t i = 0; i < situations.size(); ++i) {
        situations[i] = database.parameters().get_parameter_int(text_printf(
            "%s%s", state_columns[i].situation_parameter, dictionary::find_concept_type(type)->identifier));
        if (before[i] != now[i] && situations[i] != 0 && (changed.empty() || now[i] == now[changed.front()]))
            changed.push_back(i);
        if (before[i] && now[i])
            held[i] = situations[i];
    }
    if (changed.empty())
        return Status::done;

    TableDefinition concepts = database.table("con");
    TableDefinition documents = dictionary::table_of_concept_type(database, type);
    Cvar situation, before_invoiced, before_served, before_ordered;
    if (!concepts.read_column(id, "est", situation) ||
        !documents.read_by_id(id, "antestfac,antestser,antestped",
                              {&before_invoiced, &before_served, &before_ordered}))
        return Status::failed;
    const Situations previous{before_invoiced.to_int(), before_served.to_int(), before_ordered.to_int()};
    const int current = situation.to_int();
    const bool is_reached = now[changed.front()];
    if (!is_reached && std::ranges::count(std::span{situations}.first(changed.back() + 1), current) == 0) {
        if (std::ranges::count(previous, current) != 0 || std::ranges::count(held, current) != 0)
            return Status::done;
        return error_printf("%s\n(%d <> %d)\n%s",
                            translate("No se puede cambiar la situación del documento.\n"
                                      "Éste ha ejecutado procesos posteriores."),
                            current, situations[changed.front()],
                            dictionary::concept_code_and_description(database, id));
    }
    // By each the situation of the one before it, so that it can go back by itself: the one before both where
    // a later one was reached first. It is not forgotten while a later one stays, for the document is there
    // now.
    int start = current;
    bool has_later = false;
    for (std::size_t later = 0; later < changed.back(); ++later) {
        if (held[later] == 0)
            continue;
        has_later = true;
        if (start == held[later])
            start = previous[later];
    }
    ColumnValues remembered;
    for (std::size_t i = 0; i < changed.size(); ++i) {
        const int one_before = i + 1 < changed.size() ? situations[changed[i + 1]] : start;
        const int kept = has_later ? previous[changed[i]] : 0;
        remembered.set(state_columns[changed[i]].previous_situation, is_reached ? one_before : kept);
    }
    const int next =
        is_reached ? situations[changed.front()] : situation_before(changed, now, situations, previous);
    return concepts.write_column(id, "est", next) && documents.write_columns(id, remembered) ? Status::done
                                                                                             : Status::failed;
}

ColumnValues changed_columns(const States& before, const States& now)
{
    ColumnValues changes;
    for (std::size_t i = 0; i < now.size(); ++i)
        if (before[i] != now[i])
            changes.set(state_columns[i].column, static_cast<int>(now[i]));
    if (before[invoiced] != now[invoiced]) {
        changes.set("fecfac", now[invoiced] ? date_today_cached() : 0);
        changes.set("horfac", now[invoiced] ? time_now() : 0);
        if (!now[invoiced])
            changes.set("idefac", 0);
    }
    return changes;
}

Status update_states(CompanyDatabase& database, int type, int id, Document* document)
{
    if (!is_commercial_document_type(type) || is_invoice_type(type) || id == 0)
        return Status::done;
    TableDefinition table = dictionary::table_of_concept_type(database, type);
    Cvar was_invoiced, was_served, was_ordered;
    States now;
    if (!read_states(database, type, id, now) ||
        !table.read_by_id(id, "estfac,estser,estped", {&was_invoiced, &was_served, &was_ordered}))
        return Status::failed;
    States before{was_invoiced.to_bool(), was_served.to_bool(), was_ordered.to_bool()};
    if (now == before)
        return Status::done;
    ColumnValues changes = changed_columns(before, now);
    if (!update_situation(database, type, id, before, now))
        return Status::failed;
    if (now == States{} && !table.write_columns(id, {{"antestfac", 0}, {"antestser", 0}, {"antestped", 0}}))
        return Status::failed; // the next time would count them
    if (document)
        return document->save_header(changes);
    return table.write_columns(id, changes);
}

} // namespace

Status update_document_states(Document& document)
{
    if (!document.updates_sources)
        return Status::done;
    return document.store_change(
        [&] { return update_states(document.database(), document.type(), document.header.ide, &document); });
}

Status update_document_states(CompanyDatabase& database, int type, int id)
{
    return store_all(database, [&] {
        return lock_with_sources(database, type, id) ? update_states(database, type, id, nullptr)
                                                     : Status::failed;
    });
}

} // namespace business
