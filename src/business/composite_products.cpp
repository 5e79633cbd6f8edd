#include "business/composite_products.hpp"

#include "business/amounts.hpp"
#include "core/translation.hpp"

#include <array>

namespace business {

using namespace core;

namespace {

// Of a composite product (column comvirmod of pro).
enum class Pricing {
    composite,       // it has the price, its components have none
    components,      // they have the prices
    first_component, // the same, and the first one takes the composite's line
};

// Prices of 0 leave the line as its product made it. A user may not be allowed to change costs.
int set_prices(DocumentLine& line, double sale, double cost)
{
    const bool is_sale = line.document().is_sales_side();
    double price = is_sale ? sale : cost;
    if (!is_zero(price) && line.set_price(price) != 0)
        return -1;
    return is_sale && !is_zero(cost) && line.set_cost_price(cost) < 0 ? -1 : 0;
}

int clear_prices(DocumentLine& line)
{
    return line.set_price(0) != 0 || (line.document().is_sales_side() && line.set_cost_price(0) < 0) ? -1 : 0;
}

} // namespace

int add_component_lines(DocumentLine& line, int product, int depth)
{
    constexpr int composite_class = 5;
    Document& document = line.document();
    CompanyDatabase& database = document.database();
    Cvar product_class;
    Cvar mode;
    if (database.table("pro").read_by_id(product, "cla,comvirmod", {&product_class, &mode}) != 0)
        return -1;
    if (product_class.to_int() != composite_class)
        return 0;

    const auto pricing = static_cast<Pricing>(mode.to_int());
    std::vector<int> components;
    std::vector<double> quantities, sales, costs;
    if (database.query_lists(
            {"select pro2,can,pvp,pco from procom where pro1=? and pro2>0 order by pos", product}, components,
            quantities, sales, costs) != 0)
        return -1;
    for (std::size_t i = 0; i < components.size(); ++i) {
        bool takes_line = i == 0 && pricing == Pricing::first_component;
        if (takes_line ? line.set_column("can", 0) != 0 : document.add_line() != 0)
            return -1;
        DocumentLine& component = takes_line ? line : *document.lines.back();
        if (change_line_product(
                component, {.product = components[i], .quantity = quantities[i], .depth = depth + 1}) != 0 ||
            (pricing == Pricing::composite ? clear_prices(component)
                                           : set_prices(component, sales[i], costs[i])) != 0)
            return -1;
    }
    return pricing == Pricing::components ? line.set_price(0) : 0;
}

int add_linked_lines(DocumentLine& line, int product, int depth)
{
    struct Linked {
        Cvar product, sale, cost;
    };
    std::array<Linked, 2> linked;
    Document& document = line.document();
    CompanyDatabase& database = document.database();
    if (database.table("pro").read_by_id(product,
                                         "proligide,proligpvp,proligpco,proligide2,proligpvp2,proligpco2",
                                         {&linked[0].product, &linked[0].sale, &linked[0].cost,
                                          &linked[1].product, &linked[1].sale, &linked[1].cost}) != 0)
        return -1;

    const int other_trade_only = document.is_sales_side() ? 2 : 1; // column canmod
    int position = document.line_index_by_id(line.ide);
    for (const Linked& other : linked) {
        Cvar trade;
        if (database.table("pro").read_column(other.product.to_int(), "canmod", trade) != 0)
            return -1;
        if (other.product.to_int() == 0 || trade.to_int() == other_trade_only)
            continue;
        if (position < 0)
            return error_printf("%s (ide=%d)", translate("Línea no encontrada"), line.ide);
        if (document.add_line(++position) != 0)
            return -1;
        DocumentLine& added = *document.lines[position];
        if (change_line_product(
                added, {.product = other.product.to_int(), .quantity = line.can, .depth = depth + 1}) != 0 ||
            set_prices(added, other.sale.to_double(), other.cost.to_double()) != 0)
            return -1;
    }
    return 0;
}

} // namespace business
