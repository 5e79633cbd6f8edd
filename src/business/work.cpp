#include "business/work.hpp"

#include "business/record_fields.hpp"
#include "business/work_scopes.hpp"
#include "core/state.hpp"
#include "core/text.hpp"

namespace business {

using namespace core;

namespace {

constexpr RecordField<WorkRecord> work_fields[] = {
    {"ide", &WorkRecord::ide},       {"ambact", &WorkRecord::ambact}, {"fasact", &WorkRecord::fasact},
    {"modoob", &WorkRecord::modoob}, {"tipimp", &WorkRecord::tipimp}, {"coecalact", &WorkRecord::coecalact},
    {"coestr", &WorkRecord::coestr}, {"decc", &WorkRecord::decc},     {"deci", &WorkRecord::deci},
    {"decp", &WorkRecord::decp},     {"decpc", &WorkRecord::decpc},   {"decpc_usa", &WorkRecord::decpc_usa},
};

constexpr RecordField<WorkItem> item_fields[] = {
    {"ide", &WorkItem::ide},       {"padide", &WorkItem::padide},       {"tip", &WorkItem::tip},
    {"cod", &WorkItem::cod},       {"tipcos", &WorkItem::tipcos},       {"ctride", &WorkItem::ctride},
    {"expide", &WorkItem::expide}, {"codcoecal", &WorkItem::codcoecal},
};

bool may_see(const dictionary::UserSecurity& user, std::string_view roles)
{
    return user.roles.empty() || trim_view(roles).empty() || user.has_role_of(roles);
}

} // namespace

int Work::load_work(int id)
{
    static_cast<WorkRecord&>(*this) = {};
    scope.clear();
    currencies = {};
    items.clear();
    coefficients_.clear();
    cache_.clear();
    int result = id == 0 ? 0 : load_record(id);
    connect_items();
    return result;
}

int Work::load_record(int id)
{
    database::DbCursor row{database_};
    if (row.open_cursor({"select * from obr where ide=?", id}) != 0)
        return -1;
    if (!row.at_end())
        read_record<WorkRecord>(*this, row, work_fields);
    ide = id;
    return load_scope() != 0 || currencies.read_work_currencies(database_, id) != 0 ? -1 : load_items();
}

// Each user may work in a scope and version of their own.
int Work::load_scope()
{
    const std::string& user = database_.user().code;
    constexpr std::string_view own = " from obrusu where obride=? and usu=? and ambide=?";
    Cvar own_row, own_scope, own_phase;
    if (database_.query_row({text_printf("select ide,ambact,fasact%s", own), ide, user, 0},
                            {&own_row, &own_scope, &own_phase}) != 0)
        return -1;
    if (own_row.to_int() != 0) {
        ambact = own_scope.to_int() >= 0 ? own_scope.to_int() : ambact;
        fasact = own_phase.to_int() >= 0 ? own_phase.to_int() : fasact;
    }

    Cvar type;
    if (database_.query_scalar({"select ambcla from auxobramb where ide=?", ambact}, type) != 0)
        return -1;
    scope.set(ambact, type.to_int(), fasact);
    if (!scope.rules().has_versions)
        return 0;

    Cvar own_version, version;
    if (database_.query_scalar({text_printf("select veract%s", own), ide, user, ambact}, own_version) != 0 ||
        database_.query_scalar({"select veract from obramb where obride=? and ambide=?", ide, ambact},
                               version) != 0)
        return -1;
    bool has_own = !own_version.is_empty() && own_version.to_int() >= 0;
    int in_force = has_own ? own_version.to_int() : version.to_int();
    if (in_force == 0 && !has_own)
        in_force = last_scope_phase(database_, ide, ambact);
    scope.set(ambact, type.to_int(), in_force);
    return in_force < 0 ? -1 : 0;
}

int Work::load_items()
{
    database::Statement query{"select ide,padide,tip,cod,tipcos,ctride,expide,codcoecal,roles from obrparpar"
                              " where obride=? and (tipdes=0 or tipdes is null)",
                              ide};
    if (!check_action_permission(database_.user(), "OBRTIPPARIYP", dictionary::UserAction::create))
        query.add(" and tipcos=0");
    query.add(" order by cod");
    database::DbCursor row{database_};
    if (row.open_cursor(query) != 0)
        return -1;
    bool asks_roles = state_get_int("obras", "cache_lee_nuevo") != 1;
    for (; !row.at_end(); row.move_next()) {
        if (asks_roles && !may_see(database_.user(), row.value("roles").to_text()))
            continue;
        WorkItem item;
        read_record(item, row, item_fields);
        if (item.padide == item.ide)
            item.padide = -1;
        if (shows(item))
            items.push_back(std::move(item));
    }
    return 0;
}

bool Work::shows(const WorkItem& item) const
{
    const ScopeClass& rules = scope.rules();
    if (modoob)
        return rules.cost_mode.find(static_cast<char>('0' + item.tipcos)) != rules.cost_mode.npos;
    return rules.has_income || !is_one_of(item.tipcos, 1, 2);
}

int Work::price_decimals() const
{
    return decpc_usa && (modoob || scope.rules().has_cost_prices) ? decpc : decp;
}

std::optional<double> Work::apply_item_coefficients(const WorkItem& item, double amount)
{
    auto known = coefficients_.find(item.ctride);
    if (known == coefficients_.end()) {
        Cvar text;
        if (item.ctride != 0 && !cache_.lookup("obrctr", "coestr", item.ctride, text))
            return {};
        if (item.ctride == 0 && database_.parameters().get_parameter_int("obr_coedef") != 0)
            text = coestr;
        auto mode = coecalact ? CoefficientSet::Mode::formulas : CoefficientSet::Mode::surcharges;
        known = coefficients_.try_emplace(item.ctride, database_, deci, mode).first;
        known->second.entries = read_coefficients(text.to_text());
    }
    return known->second.apply_coefficients(amount, item.codcoecal);
}

} // namespace business
