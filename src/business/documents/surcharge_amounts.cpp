#include "business/documents/surcharge_amounts.hpp"

#include "business/amounts.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "core/text/wildcards.hpp"

#include <algorithm>
#include <cmath>

namespace business {

using namespace core;

namespace {

double rounded_deduction(const Document& document, double amount)
{
    int rounding = is_in_peru(document.database()) ? document.parameter("fac_detredondeo") : 0;
    if (rounding == 0)
        return amount;
    return rounding == 1 ? round_to_decimals(0, amount) : std::ceil(amount - negligible);
}

} // namespace

double base_of_products(const DocumentSurcharge& surcharge, ProductShare share, double base)
{
    std::string patterns = surcharge.concept_value("procod").to_text(); // "MAT*,TOOL*"
    if (!surcharge.concept_value("proval").to_bool() || patterns.empty())
        return base;
    const std::vector<std::string> wanted = split_at(patterns, ',');
    const Document& document = surcharge.document();
    double all = 0;
    double matching = 0;
    for (const auto& line : document.lines) {
        all += line->tot;
        if (std::ranges::any_of(wanted, [code = line->product_code()](const std::string& pattern) {
                return pattern_compare(code, pattern) == 0;
            }))
            matching += line->tot;
    }
    if (share == ProductShare::amount || is_same(matching, all) || is_zero(all))
        return matching;
    return round_to_decimals(document.decimals().amount, base * matching / all);
}

// Column valfij: 1 is a typed base, 2 a typed amount, 3 both.
bool has_typed_base(const SurchargeRecord& surcharge)
{
    return is_one_of(surcharge.valfij, 1, 3);
}

bool has_typed_amount(const SurchargeRecord& surcharge)
{
    return is_one_of(surcharge.valfij, 2, 3);
}

SurchargeAmount surcharge_amount(const DocumentSurcharge& surcharge, double base)
{
    constexpr int fixed_amount = 2; // column valdef
    const Document& document = surcharge.document();
    if (has_typed_base(surcharge))
        base = surcharge.bas;
    if (has_typed_amount(surcharge))
        return {base, surcharge.cuo};
    double amount = 0;
    if (is_one_of(surcharge.valdef, 0, 1))
        amount = document.is_foreign()
                     ? surcharge.valpor * base
                     : round_to_decimals(document.decimals().amount, surcharge.valpor * base);
    else if (surcharge.valdef == fixed_amount)
        amount = surcharge.valcan;
    bool is_deduction = surcharge.reccla == surcharge_class::deduction;
    return {base, is_deduction ? rounded_deduction(document, amount) : amount};
}

bool is_in_peru(CompanyDatabase& database)
{
    return str_compare(database.parameters().get_parameter_text("pais_cod"), "pe",
                       CompareMode::ignore_case) == 0;
}

} // namespace business
