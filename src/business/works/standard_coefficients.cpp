/*
 * Turns the fixed row of coefficient values into entries tied to surcharge concepts, and reads
 * single values out of "name=value" text. For each value that is not zero, the code is settled
 * first, then the concept with that code is looked up in the company and created if absent.
 * Creation switches the current company for a moment, so the connection is closed if it cannot be
 * switched back.
 */
#include "business/works/standard_coefficients.hpp"

#include "business/amounts.hpp"
#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text_search.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_creation.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/concepts/concept_types.hpp"

namespace business {

using namespace core;
using namespace dictionary;

namespace {

struct StandardCoefficient {
    std::string_view code;
    std::string_view oracle_code;
    std::string_view name;
    std::string_view parameter; // holds the code that a company uses instead
    bool is_discount = false;
};

// The order is that of the values in StandardCoefficients, which are matched to these rows by
// position alone.
constexpr std::array<StandardCoefficient, std::tuple_size_v<StandardCoefficients>> standard_coefficients{{
    {"$CA$", "CFAC", "Coeficiente actualización", ""},
    {"$GG$", "CFGG", "Gastos Generales", "obr_rec_gg"},
    {"$BI$", "CFBI", "Beneficio Industrial", "obr_rec_bi"},
    {"$BA$", "CFBA", "Baja adjudicación", "obr_rec_ba", true},
    {"$C1$", "CF1", "Coeficiente 1", "obr_rec_c1"},
    {"$C2$", "CF2", "Coeficiente 2", "obr_rec_c2"},
    {"$C3$", "CF3", "Coeficiente 3", "obr_rec_c3"},
    {"$C4$", "CF4", "Coeficiente 4", "obr_rec_c4"},
}};

// A concept that cannot be made now is no reason to lose the coefficient: it counts as soon as a
// surcharge has its code.
Status create_surcharge(CompanyDatabase& database, int company, const CoefficientEntry& entry,
                        bool is_discount)
{
    // The concept is created in the current company, so the caller's company is noted here and
    // restored whether or not the creation succeeds.
    int before = database.current_company();
    if (!database.set_current_company(company))
        return Status::failed;
    const Read<int> id = create_concept(
        database, {.type = dictionary::type_code::surcharge, .code = entry.code, .description = entry.name});
    // Class 1 makes the surcharge subtract. A concept that was not created counts as done; a
    // failure to write its class does not.
    Status written = id && is_discount ? database.table("rec").write_column(*id, "cla", 1) : Status::done;
    if (database.set_current_company(before))
        return written;
    // Closing must not replace the error that the failed switch left behind.
    Cerror_mute keep_the_reason;
    database.close(); // or whoever went on would write to the other company
    return Status::failed;
}

Status find_surcharge(CompanyDatabase& database, int company, const StandardCoefficient& standard,
                      CoefficientEntry& entry)
{
    Cvar own_code;
    // A coefficient without a parameter keeps its standard code, and so does one whose parameter
    // is empty in this company.
    if (!standard.parameter.empty() &&
        database.query_scalar({"select dat from cab where emp=? and cod=?", company, standard.parameter},
                              own_code) != 0)
        return Status::failed;
    if (std::string code = own_code.to_text(); !code.empty())
        entry.code = code;
    const Read<int> id =
        find_concept_by_code(database, entry.code, dictionary::type_code::surcharge, company);
    // A failed search stops here, while an id of 0 only means that there is no such concept yet.
    if (!id)
        return Status::failed;
    // An existing concept passes its own code and description to the entry, replacing the standard
    // name.
    return *id != 0 ? read_code_and_description(database, "con", *id, entry.code, entry.name)
                    : create_surcharge(database, company, entry, standard.is_discount);
}

} // namespace

Status read_standard_coefficients(CompanyDatabase& database, int company, const StandardCoefficients& values,
                                  std::vector<CoefficientEntry>& entries)
{
    // After a failure the list holds only the entries completed before it.
    entries.clear();
    // Advances with every row, also those skipped: values starting 0, 13, 6 leave out $CA$ and
    // give 13 to $GG$ and 6 to $BI$.
    auto value = values.begin();
    bool is_oracle = database.engine_type() == EngineType::oracle;
    for (const StandardCoefficient& standard : standard_coefficients) {
        CoefficientEntry entry{std::string{is_oracle ? standard.oracle_code : standard.code},
                               std::string{standard.name},
                               *value++,
                               {},
                               {}};
        // Tested before the search, so that an unused coefficient creates no concept.
        if (is_zero(entry.value))
            continue;
        if (!find_surcharge(database, company, standard, entry))
            return Status::failed;
        entries.push_back(std::move(entry));
    }
    return Status::done;
}

double coefficient_text_value(std::string_view text, std::string_view name)
{
    // The equals sign belongs to the search, so the number starts right after the match: "gg" in
    // "GG=13" gives 13. A name that is not found gives 0, the same as a stored zero.
    std::string wanted = std::string{name} + "=";
    std::size_t position = str_find(text, wanted, CompareMode::ignore_case);
    return position == text.npos ? 0 : text_to_double_plain(text.substr(position + wanted.size()));
}

} // namespace business
