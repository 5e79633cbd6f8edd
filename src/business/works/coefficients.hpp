#pragma once

#include "dictionary/company_database.hpp"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace business {

using core::Status;
using dictionary::CompanyDatabase;

class Work;

// One of the coefficients of a work or its contract: general expenses, industrial profit, award
// discount. Its surcharge concept (type 22) says how it applies.
struct CoefficientEntry {
    std::string code;
    std::string name;
    double value = 0;    // a percentage
    std::string formula; // where coefficients are formulas
    std::string flags;   // "t": the result is this one

    // As it was last applied. The result of a formula is its base.
    double base = 0, amount = 0, running_total = 0;
};

// As column coestr keeps them, a line for each: "$GG$|Gastos Generales|13||".
std::vector<CoefficientEntry> read_coefficients(std::string_view text);
std::string coefficients_text(const std::vector<CoefficientEntry>& entries);

class CoefficientSet {
public:
    enum class Mode { surcharges, formulas };
    explicit CoefficientSet(CompanyDatabase& database, int decimals = 4, Mode mode = Mode::surcharges);

    std::vector<CoefficientEntry> entries;
    Status read(std::string_view table, int id); // those of a work or contract

    // Where there is such an amount, formulas that give nothing for no item are asked again for the
    // items without a code.
    double fallback_amount = 0;
    double previous_amount = 0; // ANT in formulas
    Work* work = nullptr;       // with one, T("A") is what all its items of code A come to in its phase

    // The amount after all of them, in their order. Formulas tell the amounts of items apart by the
    // item's own code: T("A") counts only for items of code A.
    core::Read<double> apply_coefficients(double base, std::optional<std::string_view> item_code = {});

private:
    struct Surcharge {
        bool exists = false;
        bool on_total = false;     // aplant: with what the earlier ones brought
        bool becomes_base = false; // aplsub: of the later ones
        int kind = 0;              // cla: 0 adds, 1 subtracts, others do not count
        std::optional<double> fixed_amount;
    };
    const Surcharge* surcharge(const std::string& code); // null after an error
    core::Read<double> apply_surcharges(double base);
    core::Read<double> apply_formulas(double base, std::optional<std::string_view> item_code);

    CompanyDatabase& database_;
    int decimals_;
    Mode mode_;
    std::map<std::string, Surcharge> surcharges_; // by code
};

} // namespace business
