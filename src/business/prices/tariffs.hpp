#pragma once

#include "dictionary/company_database.hpp"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace business {

using core::Read;
using core::Status;
using dictionary::CompanyDatabase;

// A price after a chain of discounts: "10 5" takes 10 % and then 5 % of the rest, "5$" takes 5 from
// it. -1 decimals leave it unrounded.
double apply_discount_chain(std::string_view discounts, int decimals, double value);

// Whose tariffs count.
enum class PriceSide { of_document, sales, purchases, rentals };

// What a line asks: which price holds for this product?
struct PriceQuestion {
    int document_type = 0;
    PriceSide side = PriceSide::of_document;
    int entity = 0; // customer or supplier
    int product = 0;
    int work = 0;
    int warehouse = 0;
    int agreement = 0; // the document itself, when it is a framework agreement
    int date = 0;
    double quantity = 0;
    int new_or_used = -1;                     // -1: either
    std::optional<std::string> currency = {}; // absent: any
    double exchange_rate = 1;                 // of that currency

    std::vector<int> products = {}; // for the tariffs of several at once, in place of the product's
    int rental_invoicing = -1;      // -1: any, 0: by periods, others: by instalments
    int rental_term = -1;           // how many of them; -1: any
};

// What stands in the place of a tariff's id. The first three are one number, but each belongs to one place
// alone, and none may be copied to another.
namespace no_tariff {
inline constexpr int agreed = -1;        // what a line is offered: the price of a framework agreement
inline constexpr int typed = -1;         // what a line is given: a price that somebody has typed
inline constexpr int usual = -1;         // what it keeps (column taride): the price that its product has,
                                         // which the next customer, supplier or work replaces by theirs
inline constexpr int discount_only = -2; // the same: the price is fixed, but the discount is that of a tariff
} // namespace no_tariff

// A row of tarcli, tarprv or taralq: members are called like the columns.
struct TariffRow {
    int ide = 0;
    std::string res;
    std::string formul; // TariffFormulas
    std::string dto;
    int tipdto = 0;               // gives no price, but a discount on that of another tariff
    int tarpri = 0;               // priority
    int taride = 0;               // class,
    int noaplrec = 0, tarext = 0; // which may be without surcharges, or extraordinary
    int pac = 0, propromo = 0;    // pack, promotional product

    // For what it holds
    int ent = 0, pro = 0, obr = 0, almide = 0; // entity, product, work, warehouse
    int fampro = 0, fament = 0;                // families of products and entities,
    std::string fampromas, famentmas;          // and patterns that their codes must match
    double can = 0;                            // minimum quantity
    int fecini = 0, fecfin = 0;
    int nueusa = 0;     // new or used
    std::string divcod; // currency

    // Of rentals: how they are invoiced, in how many periods or instalments, and their formulas
    int tipfac = 0, canlea = 0, numcuo = 0;
    std::string formul1, formul2, formul3, formul4;
};

// The line of a framework agreement that gives a price.
struct AgreedPrice {
    int agreement = 0;
    int line = 0;
    double in_its_currency = 0;
    double rate = 0; // the fixed one by which it was converted; 0: it was not
};

struct LinePriceResult {
    bool is_priced = false; // maybe at 0
    int tariff = 0;         // or no_tariff::agreed; 0: there is none
    double net = 0;         // after the tariff's own discounts
    double gross = 0;
    std::string applied_discount; // "10 5"
    int promotional_product = 0;
    bool depends_on_quantity = false;

    TariffRow terms; // of an agreement: its entity, product, dates and currency
    AgreedPrice agreed;
};
Read<LinePriceResult> determine_line_price(CompanyDatabase& database, const PriceQuestion& question);

} // namespace business
