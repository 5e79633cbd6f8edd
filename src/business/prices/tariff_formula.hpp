#pragma once

#include "business/prices/tariffs.hpp"
#include "dictionary/line_accounts.hpp"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace business {

struct TariffPrice {
    bool is_priced = false; // maybe at 0, but not when what it starts from is unknown
    double net = 0;         // after the discounts
    double gross = 0;
    std::string discounts; // that lie between them
};

// Tariffs say with formulas how their price comes from those of the product: "PVP-10%", "PCO*1,3",
// "PMC+5(R2" to 2 decimals, "10 5%" off the sale price, "12,5". This evaluates those that are found
// for one question, and reads what they name once.
class TariffFormulas {
public:
    TariffFormulas(CompanyDatabase& database, const PriceQuestion& question, dictionary::Trade trade)
        : database_(database)
        , question_(question)
        , trade_(trade)
    {
    }

    // "LIN+10%" starts from the price of a line: without one it gives none. Where there is one, it also
    // takes the place of the price that a formula multiplies, divides or takes a percentage of.
    Status evaluate(std::string_view formula, std::string_view discounts, TariffPrice& price,
                    std::optional<double> line_price = {});

private:
    struct ProductPrices {
        double prepma = 0; // average price of the stock
        double puc = 0;    // last purchase
        double pco = 0;    // cost
        double pvp = 0;    // sale
        double pvpalq = 0; // rental
    };
    struct NamedPrice {
        std::string_view name;
        double ProductPrices::*price;
    };
    static const NamedPrice named_prices[];

    Status read_product_prices();
    struct Result {
        double value = 0;
        bool has_start = false; // a price that there is, or a number by itself
    };
    Status find_base(std::string_view formula, std::optional<double>& base);
    Status supplier_price(std::string_view formula, std::optional<double>& base);
    Result calculate(std::string_view formula, std::optional<double> base,
                     std::optional<double> line_price) const;
    double in_its_currency(const core::Cvar& price) const; // the question's, in which tariffs give prices
    double usual_price() const;

    CompanyDatabase& database_;
    const PriceQuestion& question_;
    dictionary::Trade trade_;
    std::optional<ProductPrices> prices_;
    std::optional<std::vector<double>> supplier_prices_;
};

} // namespace business
