#include "business/works/work_scopes.hpp"

#include "core/translation/translation.hpp"
#include "dictionary/scope_texts.hpp"

#include <algorithm>

namespace business {

using namespace core;

namespace {

// By their number.
constexpr ScopeClass scope_classes[] = {
    /*  0 */ {},
    /*  1 */ {.has_versions = true, .cost_mode = "013", .has_coefficients = true},
    /*  2 */ {.has_versions = true, .has_income = true, .cost_mode = "012"},
    /*  3 */ {.has_income = true, .cost_mode = "012", .has_cost_prices = true, .is_unpriced = true},
    /*  4 */ {.cost_mode = "013", .is_unpriced = true, .has_coefficients = true},
    /*  5 */ {.cost_mode = "013", .has_coefficients = true},
    /*  6 */ {.has_versions = true, .cost_mode = "013", .has_coefficients = true},
    /*  7 */ {.has_versions = true, .has_income = true, .cost_mode = "012", .has_cost_prices = true},
    /*  8 */ {.has_versions = true, .cost_mode = "013", .is_certified = true},
    /*  9 */ {.has_income = true, .cost_mode = "012"},
    /* 10 */ {.has_versions = true, .cost_mode = "013", .is_certified = true},
    /* 11 */ {.has_income = true, .has_coefficients = true},
    /* 12 */ {.has_versions = true, .has_income = true, .has_coefficients = true},
    /* 13 */ {.cost_mode = "013", .is_unpriced = true},
    /* 14 */ {.has_versions = true, .cost_mode = "013"},
    /* 15 */ {},
    /* 16 */ {.has_versions = true},
    /* 17 */ {.has_versions = true, .has_income = true, .cost_mode = "013"},
};

} // namespace

const ScopeClass& scope_class(int type)
{
    bool is_known = type > 0 && type < static_cast<int>(std::size(scope_classes));
    return scope_classes[is_known ? type : 0];
}

Status read_work_scopes(CompanyDatabase& database, int work, std::vector<WorkScopeEntry>& scopes)
{
    scopes.clear();
    database::ValueRows rows;
    if (database.query_values(
            {"select a.ide,a.cod,a.res,a.resfa0,a.ambcla,a.planif,o.planif"
             " from auxobramb a, obramb o where o.obride=? and o.ambide=a.ide order by a.pos",
             work},
            rows) != 0)
        return Status::failed;
    for (auto& row : rows) {
        std::string name = dictionary::translate_scope_text(row[2].to_text());
        std::string planned = dictionary::translate_scope_text(row[3].to_text());
        scopes.push_back({row[0].to_int(), row[1].to_text(), name, planned.empty() ? name : planned,
                          row[4].to_int(), row[5].to_bool(), row[6].to_bool()});
    }
    return Status::done;
}

Status read_work_phases(CompanyDatabase& database, int work, std::vector<WorkPhase>& phases)
{
    phases.clear();
    if (work == 0)
        return Status::done;
    database::ValueRows rows;
    if (database.query_values({"select fasnum,res,ide,fecini,fecfin from obrfas where obride=?"
                               " order by fasnum,fecini,fecfin",
                               work},
                              rows) != 0)
        return Status::failed;
    phases.push_back({.name = translate("Fase 0 (Previsto)")});
    for (auto& row : rows)
        phases.push_back(
            {row[0].to_int(), row[1].to_text(), row[2].to_int(), row[3].to_int(), row[4].to_int()});
    return Status::done;
}

Read<int> last_scope_phase(CompanyDatabase& database, int work, int scope)
{
    return database::read_value<int>(
        database, {"select max(fas) from obrfasamb where obride=? and amb=?", work, scope});
}

Read<int> work_scope_of_class(CompanyDatabase& database, int work, int type)
{
    return database::read_value<int>(database,
                                     {"select o.ambide from obramb o, auxobramb a"
                                      " where o.obride=? and o.ambide=a.ide and a.ambcla=? order by a.pos",
                                      work, type});
}

} // namespace business
