/*
 * Reads a work, its scopes, its currencies and its visible items from the database into memory,
 * and answers what depends on the work's settings, such as the decimals of a price. Data comes in
 * a fixed order: company parameters, the record, the two scopes, the currencies, then the items,
 * whose visibility depends on the record and the first scope. After that the items are indexed,
 * and in cost mode their formulas are laid over them by way of that index. Coefficients are not
 * loaded with the rest but read when an amount first needs them, and kept until the next load.
 */
#include "business/works/work.hpp"

#include "business/record_fields.hpp"
#include "business/works/work_scopes.hpp"
#include "core/progress.hpp"
#include "core/settings/state.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"

namespace business {

using namespace core;

namespace {

// Pairs columns of obr with members for read_record. A new column needs both a member in
// WorkRecord and an entry here, or the member keeps its default.
constexpr RecordField<WorkRecord> work_fields[] = {
    {"ide", &WorkRecord::ide},
    {"ambact", &WorkRecord::ambact},
    {"fasact", &WorkRecord::fasact},
    {"ambact2", &WorkRecord::ambact2},
    {"fasact2", &WorkRecord::fasact2},
    {"modoob", &WorkRecord::modoob},
    {"tipimp", &WorkRecord::tipimp},
    {"coecalact", &WorkRecord::coecalact},
    {"decc", &WorkRecord::decc},
    {"deci", &WorkRecord::deci},
    {"decp", &WorkRecord::decp},
    {"decpc", &WorkRecord::decpc},
    {"decpc_usa", &WorkRecord::decpc_usa},
    {"decr", &WorkRecord::decr},
    {"decmu", &WorkRecord::decmu},
    {"decmd", &WorkRecord::decmd},
    {"decms", &WorkRecord::decms},
    {"tipmedpar", &WorkRecord::tipmedpar},
    {"mascap", &WorkRecord::mascap},
};

// The names are those of the result of the query in load_items, so mreide and expanded are its
// aliases rather than columns of obrparpar. tipfor is absent because load_formulas fills it, and
// in cost mode the formul read here may be replaced there.
constexpr RecordField<WorkItem> item_fields[] = {
    {"ide", &WorkItem::ide},
    {"padide", &WorkItem::padide},
    {"tip", &WorkItem::tip},
    {"cod", &WorkItem::cod},
    {"res", &WorkItem::res},
    {"tex", &WorkItem::tex},
    {"tipcos", &WorkItem::tipcos},
    {"ctride", &WorkItem::ctride},
    {"expide", &WorkItem::expide},
    {"codcoecal", &WorkItem::codcoecal},
    {"formul", &WorkItem::formul},
    {"forinc", &WorkItem::forinc},
    {"proide", &WorkItem::proide},
    {"prvide", &WorkItem::prvide},
    {"caaide", &WorkItem::caaide},
    {"tcaide", &WorkItem::tcaide},
    {"taride", &WorkItem::taride},
    {"coside", &WorkItem::coside},
    {"cosindide", &WorkItem::cosindide},
    {"parcoside", &WorkItem::parcoside},
    {"parvenide", &WorkItem::parvenide},
    {"obrepiide", &WorkItem::obrepiide},
    {"obrcalide", &WorkItem::obrcalide},
    {"obrtraide", &WorkItem::obrtraide},
    {"fecini", &WorkItem::fecini},
    {"fecfin", &WorkItem::fecfin},
    {"tipcon", &WorkItem::tipcon},
    {"tipvis", &WorkItem::tipvis},
    {"tipmed", &WorkItem::tipmed},
    {"tipdismen", &WorkItem::tipdismen},
    {"comrep", &WorkItem::comrep},
    {"comple", &WorkItem::comple},
    {"haydes", &WorkItem::haydes},
    {"summed", &WorkItem::summed},
    {"porcen", &WorkItem::porcen},
    {"unimed", &WorkItem::unimed},
    {"numord", &WorkItem::numord},
    {"codobruni", &WorkItem::codobruni},
    {"texcar", &WorkItem::texcar},
    {"mreide", &WorkItem::mreide},
    {"expanded", &WorkItem::is_expanded},
};

// A row is withheld only when both sides name roles and none match: a user without roles passes,
// and so does a row whose roles are blank.
bool may_see(const dictionary::UserSecurity& user, std::string_view roles)
{
    return user.roles.empty() || trim_view(roles).empty() || user.has_role_of(roles);
}

} // namespace

// An id of 0 gives an empty work that still has the parameters of the company. The object can be
// loaded again, so all that belongs to the former work is dropped first.
Status Work::load_work(int id)
{
    // The cast assigns only the record part, since the class as a whole cannot be copied.
    static_cast<WorkRecord&>(*this) = {};
    scope.clear();
    second_scope.clear();
    item_coefficients = ItemCoefficients::off;
    currencies = {};
    items.clear();
    coefficients_.clear();
    cache_.clear();
    Status status = load_parameters();
    if (status && id != 0)
        status = load_record(id);
    // Runs after a failure too, so that the index matches whatever items were read. It must come
    // before load_formulas, which finds items through it.
    connect_items();
    return status && modoob ? load_formulas() : status;
}

// The values come back as plain numbers, so a failed read can be told only from the status, which
// is asked after both.
Status Work::load_parameters()
{
    auto& parameters = database_.parameters();
    const database::Readings readings{database_};
    obr_coedef = parameters.get_parameter_int("obr_coedef") != 0;
    obr_segtotinc = parameters.get_parameter_int("obr_segtotinc") != 0;
    return readings.status();
}

// An id without a row is no failure: the record keeps its defaults and only ide is set.
Status Work::load_record(int id)
{
    database::DbCursor row{database_};
    if (row.open_cursor({"select * from obr where ide=?", id}) != 0)
        return Status::failed;
    if (!row.at_end())
        read_record<WorkRecord>(*this, row, work_fields);
    // Set before the scopes are loaded, because load_scope and last_scope_phase look rows up by
    // ide.
    ide = id;
    if (!load_scope(scope, "", ambact, fasact) || !load_scope(second_scope, "2", ambact2, fasact2))
        return Status::failed;
    return currencies.read_work_currencies(database_, id) ? load_items() : Status::failed;
}

// Each user may work in a scope and version of their own. The columns of the second scope end in "2".
Status Work::load_scope(WorkScope& slot, std::string_view suffix, int scope_id, int phase)
{
    // The user's choices stand in the obrusu row with ambide 0, while the version chosen for one
    // scope stands in the row with that scope's ambide.
    const std::string& user = database_.user().code;
    constexpr std::string_view own = " from obrusu where obride=? and usu=? and ambide=?";
    Cvar own_row, own_scope, own_phase;
    if (database_.query_row(
            {text_printf("select ide,ambact%s,fasact%s%s", suffix, suffix, own), ide, user, 0},
            {&own_row, &own_scope, &own_phase}) != 0)
        return Status::failed;
    // A negative choice leaves the work's own value in force. With ambact 1 and fasact 5 in the
    // work and 3 and -1 in the user's row, the result is scope 3 and phase 5.
    bool has_choices = own_row.to_int() != 0;
    if (has_choices) {
        scope_id = own_scope.to_int() >= 0 ? own_scope.to_int() : scope_id;
        phase = own_phase.to_int() >= 0 ? own_phase.to_int() : phase;
    }

    Cvar type;
    if (database_.query_scalar({"select ambcla from auxobramb where ide=?", scope_id}, type) != 0)
        return Status::failed;
    // The type must be set before rules() is asked. For scopes without versions this is the final
    // setting, with the phase as it was chosen above.
    slot.set(scope_id, type.to_int(), phase);
    if (!slot.rules().has_versions)
        return Status::done;

    Cvar own_version, version;
    if (database_.query_scalar({text_printf("select veract%s%s", suffix, own), ide, user, scope_id},
                               own_version) != 0 ||
        database_.query_scalar(
            {text_printf("select veract%s from obramb where obride=? and ambide=?", suffix), ide, scope_id},
            version) != 0)
        return Status::failed;
    // An empty version differs from 0: a 0 that the user chose is kept, whereas a 0 from obramb is
    // replaced by the last phase of the scope.
    bool has_own = has_choices && !own_version.is_empty() && own_version.to_int() >= 0;
    Read<int> in_force = has_own ? own_version.to_int() : version.to_int();
    if (*in_force == 0 && !has_own)
        in_force = last_scope_phase(database_, ide, scope_id);
    if (!in_force)
        return Status::failed;
    // Set a second time, as the version now takes the place of the phase.
    slot.set(scope_id, type.to_int(), *in_force);
    return Status::done;
}

// Needs ide, modoob and the first scope, because shows decides by them which rows are kept.
Status Work::load_items()
{
    // The left join keeps items for which this user has no row in obrparmre; without it they would
    // vanish from the budget.
    database::Statement query{"select p.*,m.ide as mreide,m.ramexp as expanded from obrparpar p"
                              " left join obrparmre m on m.paride=p.ide and m.usu=?"
                              " where p.obride=? and (p.tipdes=0 or p.tipdes is null)",
                              database_.user().code, ide};
    if (!check_action_permission(database_.user(), "OBRTIPPARIYP", dictionary::UserAction::create))
        query.add(" and p.tipcos=0");
    // The order of items, and with it that of the children of each chapter, comes from here.
    query.add(" order by p.cod");
    database::DbCursor row{database_};
    if (row.open_cursor(query) != 0)
        return Status::failed;
    // Each run either checks the roles of its rows or reports progress, not both.
    bool asks_roles = state_get_int("obras", "cache_lee_nuevo") != 1;
    constexpr int progress_step = 500;
    for (int done = 0; !row.at_end(); row.move_next(), ++done) {
        if (!asks_roles && done % progress_step == 0)
            progress_printf("%s... %d / %d", translate("Leyendo"), done + 1, row.record_count());
        if (asks_roles && !may_see(database_.user(), row.value("roles").to_text()))
            continue;
        WorkItem item;
        read_record(item, row, item_fields);
        // An item that names itself as its chapter would be its own child and send the walk down
        // the tree round in circles. With -1 it hangs under no item.
        if (item.padide == item.ide)
            item.padide = -1;
        if (shows(item))
            items.push_back(std::move(item));
    }
    return Status::done;
}

Status Work::load_formulas()
{
    database::ValueRows rows;
    if (database_.query_values({"select paride,tipfor,formul from obrparfor where obride=?", ide}, rows) != 0)
        return Status::failed;
    // Formulas of items that were not kept in memory have no position and are passed over.
    for (auto& row : rows)
        if (int position = find_item(row[0].to_int()); position >= 0) {
            items[position].tipfor = row[1].to_int();
            items[position].formul = row[2].to_text();
        }
    return Status::done;
}

bool Work::shows(const WorkItem& item) const
{
    // In cost mode the scope lists the kinds it shows as digits, so tipcos 3 is looked up as '3'.
    // This holds only for kinds of one digit. Otherwise only kinds 1 and 2 can be hidden, by
    // scopes without income.
    const ScopeClass& rules = scope.rules();
    if (modoob)
        return rules.cost_mode.find(static_cast<char>('0' + item.tipcos)) != rules.cost_mode.npos;
    return rules.has_income || !is_one_of(item.tipcos, 1, 2);
}

int Work::price_decimals() const
{
    // decpc counts only if the work uses it and costs are what is priced, by cost mode or by the
    // scope; in every other case decp holds.
    return decpc_usa && (modoob || scope.rules().has_cost_prices) ? decpc : decp;
}

Read<double> Work::apply_item_coefficients(const WorkItem& item, double amount, int decimals)
{
    // Items of one contract share a set for each number of decimals. Those without a contract
    // share the key 0, which stands for the work's own coefficients, or for a set into which
    // nothing was read when obr_coedef is off.
    auto known = coefficients_.find({item.ctride, decimals});
    if (known == coefficients_.end()) {
        CoefficientSet set{database_, decimals,
                           coecalact ? CoefficientSet::Mode::formulas : CoefficientSet::Mode::surcharges};
        if (item.ctride != 0 && !set.read("obrctr", item.ctride))
            return Read<double>::failed();
        if (item.ctride == 0 && obr_coedef && !set.read("obr", ide))
            return Read<double>::failed();
        // Stored only after a successful read, so a failure is not remembered and the next call
        // tries again.
        known = coefficients_.emplace(std::pair{item.ctride, decimals}, std::move(set)).first;
    }
    return known->second.apply_coefficients(amount, item.codcoecal);
}

} // namespace business
