#pragma once

#include "business/documents/document.hpp"

namespace business {

// Products whose lines come with the one of another: the components of a composite product, and
// what is linked to it.
struct ProductCompanions {
    struct Product {
        int id = 0;
        double quantity = 0;
        double sale = 0; // prices; 0: its usual one
        double cost = 0;
    };
    // Column comvirmod of pro.
    enum class Pricing {
        composite,       // it has the price, its components have none
        components,      // they have the prices
        first_component, // the same, and the first one takes the composite's line
    };

    Pricing pricing = Pricing::composite;
    bool asks_for_units = false; // of the composite product, which its components are multiplied by
    std::vector<Product> components;
    std::vector<Product> linked;

    bool is_priced_by_parts() const { return pricing != Pricing::composite && !components.empty(); }
};
Status read_companions(CompanyDatabase& database, Trade trade, int product, ProductCompanions& companions);

// Adds a product and all that lines may get with it, however deep: companions, and what tariffs may promote.
Status collect_products(const Document& document, int product, std::vector<int>& products);

constexpr int most_levels_of_companions = 20; // that have companions themselves

// "depth" is that of the line's own change.
Status add_companion_lines(DocumentLine& line, const ProductCompanions& companions, int depth);

// Another quantity of a line holds also for what came with its product: the lines behind it that are exactly
// what so many bring. All others were typed.
Status reprice_with_companions(DocumentLine& line, const Document::LinePrice& price);

} // namespace business
