#include "business/documents/vat_breakdown.hpp"

#include "core/text/numbers.hpp"

namespace business {

double VatBreakdown::rounded(double amount) const
{
    return decimals_ ? core::round_to_decimals(*decimals_, amount) : amount;
}

VatAmounts VatBreakdown::vat_of(double base, const VatRates& rates) const
{
    return {rounded(base * rates.vat), has_surcharge_ ? rounded(base * rates.surcharge) : 0};
}

void VatBreakdown::add(int vat, double base, const VatRates& rates, const VatAmounts& amounts)
{
    entries_.try_emplace(vat, Entry{0, rates}).first->second.base += base;
    base_ += base;
    vat_ += amounts.sum();
}

double VatBreakdown::vat(Rounding rounding) const
{
    if (rounding == Rounding::each_amount)
        return vat_;
    double sum = 0;
    for (const auto& [vat, entry] : entries_)
        sum += vat_of(entry.base, entry.rates).sum();
    return sum;
}

} // namespace business
