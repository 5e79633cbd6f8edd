#pragma once

#include "dictionary/company_database.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace business {

using core::Status;
using dictionary::CompanyDatabase;

// A work is budgeted in scopes (auxobramb): study, cost, certification. The class of a scope says what
// its budget is made of.
struct ScopeClass {
    bool has_versions = false;       // its phases are versions, of which one is in force
    bool has_income = false;         // items of cost type 1 and 2, outside cost mode
    std::string_view cost_mode = {}; // cost types of its items in works in cost mode
    bool has_cost_prices = false;
    bool is_unpriced = false;      // in works in cost mode
    bool has_coefficients = false; // those of the works contract
    bool is_certified = false;     // amounts that were certified stay
};
inline constexpr int cost_scope_class = 3;
const ScopeClass& scope_class(int type);

// A scope of a work, in the order in which people see them.
struct WorkScopeEntry {
    int id = 0;
    std::string code;
    std::string name;
    std::string planned_name; // of phase 0
    int type = 0;             // class
    bool is_planned = false;  // scopes like this one
    bool is_planned_here = false;
};
Status read_work_scopes(CompanyDatabase& database, int work, std::vector<WorkScopeEntry>& scopes);

struct WorkPhase {
    int number = 0; // 0: what is planned, which has no row
    std::string name;
    int id = 0;
    int start = 0;
    int end = 0;
};
Status read_work_phases(CompanyDatabase& database, int work, std::vector<WorkPhase>& phases);

// Both answer 0 when there is none.
core::Read<int> last_scope_phase(CompanyDatabase& database, int work, int scope);
core::Read<int> work_scope_of_class(CompanyDatabase& database, int work, int type);

} // namespace business
