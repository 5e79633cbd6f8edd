#pragma once

#include "business/lives/life.hpp"
#include "core/text/text_printf.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>
#include <cmath>
#include <map>

namespace business::lives {

namespace type_code = dictionary::type_code;

// A line of a document that moves goods.
struct Goods {
    int document = 0, type = 0, day = 0;
    int product = 0, from = 0, to = 0; // warehouses; 0: a supplier or a customer
    double quantity = 0, price = 0;
    bool returns_as_exit = false; // what a supplier takes back is worth the average, not its own price
    bool came_with_a_kit = false; // which has the price

    // Worth as much as what is there already
    bool is_at_average() const
    {
        return type == type_code::sales_delivery ? quantity < 0
                                                 : type == type_code::purchase_delivery && came_with_a_kit;
    }
};

struct Stock {
    double quantity = 0, price = 0;

    // A negative quantity goes back to where it came from, at its own price.
    void buy(double bought, double at)
    {
        const double before = std::max(quantity, 0.0), after = before + bought;
        const double value = before * price + bought * at;
        if (std::abs(after) < 1e-5)
            price = 0;
        else if (after > 0 && value >= 0) // else more went back than there was
            price = value / after;
        quantity += bought;
    }
    bool is_like(const Stock& other) const
    {
        return std::abs(quantity - other.quantity) < 1e-4 &&
               std::abs(price - other.price) < 1e-3 * std::max(1.0, other.price);
    }
};

using Stocks = std::map<std::pair<int, int>, Stock>; // by product and warehouse
using Closings = std::map<int, int>;                 // the last closed day of warehouses

inline bool is_closed(const Closings& closings, int warehouse, int day)
{
    const auto closing = closings.find(warehouse);
    return closing != closings.end() && day <= closing->second;
}

struct StockHistory {
    Stocks stocks;
    std::vector<Stock> closed;  // after each movement in a closed warehouse
    bool lacks_average = false; // that goods should have come in at
};

// All that happened from the beginning on. The documents of a day follow each other as they were made.
inline StockHistory history_of(std::vector<Goods> goods, const Closings& closings = {})
{
    std::ranges::stable_sort(goods, {}, &Goods::day);
    StockHistory history;
    for (const Goods& one : goods) {
        auto stock_in = [&](int warehouse) -> Stock& { return history.stocks[{one.product, warehouse}]; };
        if (one.is_at_average() && stock_in(one.from + one.to).price < 1e-3)
            history.lacks_average = true;
        if (one.type == type_code::purchase_delivery &&
            (one.came_with_a_kit || (one.quantity < 0 && one.returns_as_exit)))
        {
            stock_in(one.to).quantity += one.quantity;
        } else if (one.type == type_code::purchase_delivery) {
            stock_in(one.to).buy(one.quantity, one.price);
        } else if (one.type == type_code::sales_delivery) {
            stock_in(one.from).quantity -= one.quantity;
        } else {
            const bool goes_back = one.quantity < 0;
            Stock& left = stock_in(goes_back ? one.to : one.from);
            stock_in(goes_back ? one.from : one.to).buy(std::abs(one.quantity), left.price);
            left.quantity -= std::abs(one.quantity);
        }
        for (int warehouse : {one.from, one.to})
            if (is_closed(closings, warehouse, one.day))
                history.closed.push_back(stock_in(warehouse));
    }
    return history;
}

// What the company says else of a stock, if it does.
inline std::string compare_stocks(dictionary::CompanyDatabase& company, const std::vector<int>& products,
                                  const std::vector<int>& warehouses, Stocks expected)
{
    for (int product : products) {
        double sum = 0;
        for (int warehouse : warehouses) {
            const Stock& stock = expected[{product, warehouse}];
            core::Cvar quantity, price;
            if (company.query_row({"select almcan,almpma from mov where proide=? and almide=?"
                                   " order by fechor desc,ide desc",
                                   product, warehouse},
                                  {&quantity, &price}) != 0)
                return core::last_error().message;
            if (!Stock{quantity.to_double(), price.to_double()}.is_like(stock))
                return core::text_printf("%s in %s: %g at %g, not %g at %g", code_of(company, product),
                                         code_of(company, warehouse), quantity.to_double(), price.to_double(),
                                         stock.quantity, stock.price);
            sum += stock.quantity;
        }
        const double shown = company.table("pro").column(product, "canact").to_double();
        if (std::abs(shown - sum) > 0.5 + 1e-4) // a new company shows no decimals
            return core::text_printf("%s in all: %g, not %g", code_of(company, product), shown, sum);
    }
    return {};
}

} // namespace business::lives
