#pragma once

#include <map>
#include <optional>

namespace business {

// As fractions: 0.21.
struct VatRates {
    double vat = 0;
    double surcharge = 0; // equivalence surcharge
};

struct VatAmounts {
    double vat = 0;
    double surcharge = 0;
    double sum() const { return vat + surcharge; }
};

// The taxable amounts of a document in one currency, by their VAT.
class VatBreakdown {
public:
    // Without decimals nothing is rounded.
    VatBreakdown(std::optional<int> decimals, bool has_surcharge)
        : decimals_(decimals)
        , has_surcharge_(has_surcharge)
    {
    }

    double rounded(double amount) const;
    VatAmounts vat_of(double base, const VatRates& rates) const;
    void add(int vat, double base, const VatRates& rates, const VatAmounts& amounts);

    double base() const { return base_; }
    // Rounded for each amount that was added, or once for each rate.
    enum class Rounding { each_amount, each_rate };
    double vat(Rounding rounding) const;

private:
    struct Entry {
        double base = 0;
        VatRates rates;
    };

    std::optional<int> decimals_;
    bool has_surcharge_;
    std::map<int, Entry> entries_; // by the id of the VAT
    double base_ = 0;
    double vat_ = 0;
};

} // namespace business
