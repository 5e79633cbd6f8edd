#pragma once

#include "business/lives/life.hpp"
#include "business/lives/stock_model.hpp"
#include "business/stock/stock.hpp"
#include "core/text/text_printf.hpp"
#include "database/savepoint.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>
#include <tuple>

namespace business::lives {

// Goods that come, go, return and travel between warehouses, with everything about them corrected later and
// warehouses closed in between.
class StockLife {
public:
    explicit StockLife(CompanyDatabase& company)
        : company_(company)
    {
        for (const char* code : {"W1", "W2", "W3"})
            warehouses_.push_back(add_concept(company, type_code::warehouse, code));
        for (const char* code : {"P1", "P2"})
            products_.push_back(
                add_concept(company, type_code::product, code, 0, {{"tipmov", 1}, {"tipinv", 1}}));
        require(bool{company.parameters().set_parameter("ges_pmadvaneg", "1")});
    }

    std::string live(Choices choices)
    {
        enum { new_goods = 6, price, quantity, places, product, day, deletion, closing, returns, kinds };
        const int kind = choices.below(kinds);
        if (kind == returns)
            return change_returns();
        if (kind == closing)
            return close(choices.one_of(warehouses_), choices.below(15));
        if (kind <= new_goods || goods_.empty())
            return add(choices);
        const std::size_t index = choices.below(static_cast<int>(goods_.size()));
        std::vector<Goods> next = goods_;
        Goods& corrected = next[index];
        corrected.returns_as_exit = returns_as_exit_;
        switch (kind) {
        case price:
            corrected.price = choices.price();
            break;
        case quantity:
            corrected.quantity = choices.quantity();
            break;
        case places:
            choose_places(choices, corrected);
            break;
        case product:
            corrected.product = choices.one_of(products_);
            break;
        case day:
            corrected.day = choose_day(choices);
            break;
        default:
            next.erase(next.begin() + static_cast<std::ptrdiff_t>(index));
            return "deleted: " + words(goods_[index]) + change(next, goods_[index], {});
        }
        return "corrected: " + words(goods_[index]) + ", now " + words(corrected) +
               change(next, goods_[index], corrected);
    }

    std::string fault() const
    {
        if (!fault_.empty())
            return fault_;
        return compare_stocks(company_, products_, warehouses_, history_of(goods_).stocks);
    }

private:
    // By how much what is in closed warehouses would change, or what it is worth.
    double change_of_closed(const std::vector<Goods>& next, const Goods& before, const Goods& after) const
    {
        // What was sold may cost something else.
        auto moved = [](const Goods& goods) {
            return std::tuple{goods.product, goods.from, goods.quantity, goods.day,
                              goods.quantity < 0 && goods.returns_as_exit};
        };
        const bool is_correction = next.size() == goods_.size();
        if (is_correction && after.type == type_code::sales_delivery && moved(before) == moved(after))
            return 0;
        for (const Goods& goods : {before, after})
            if (is_closed(closings_, goods.from, goods.day) || is_closed(closings_, goods.to, goods.day))
                return 1;
        const std::vector<Stock> now = history_of(goods_, closings_).closed;
        const std::vector<Stock> then = history_of(next, closings_).closed;
        double change = 0;
        for (std::size_t index = 0; index < now.size(); ++index)
            change = std::max(change, std::abs(now[index].price - then[index].price));
        return change;
    }

    static int choose_day(Choices& choices) { return 1 + choices.below(28); }

    void choose_places(Choices& choices, Goods& goods) const
    {
        const int first = choices.below(3), second = (first + 1 + choices.below(2)) % 3;
        goods.from = goods.type == type_code::purchase_delivery ? 0 : warehouses_[first];
        goods.to = goods.type == type_code::sales_delivery ? 0 : warehouses_[second];
    }

    std::string add(Choices& choices)
    {
        constexpr int types[] = {type_code::purchase_delivery, type_code::purchase_delivery,
                                 type_code::sales_delivery, type_code::warehouse_document,
                                 type_code::warehouse_document};
        Goods goods{
            .type = choices.one_of(types), .day = choose_day(choices), .returns_as_exit = returns_as_exit_};
        goods.product = choices.one_of(products_);
        goods.quantity = choices.quantity() * (choices.below(5) == 0 ? -1 : 1);
        goods.price = choices.price();
        goods.came_with_a_kit = choices.below(5) == 0;
        choose_places(choices, goods);
        ++documents_;
        goods.document = add_concept(company_, goods.type, core::text_printf("D%d", documents_), 0,
                                     {{"hor", documents_ / 8}}); // several in the same second
        std::vector<Goods> next = goods_;
        next.push_back(goods);
        return words(goods) + change(next, goods, goods);
    }

    std::string close(int warehouse, int day)
    {
        closings_[warehouse] = day;
        if (!company_.table("alm").write_column(warehouse, "feccie", day == 0 ? 0 : date_of(day)))
            fault_ = core::last_error().message;
        return core::text_printf("%s is closed until day %d", code(warehouse), day);
    }

    std::string change_returns()
    {
        returns_as_exit_ = !returns_as_exit_;
        require(bool{company_.parameters().set_parameter("ges_almpos", returns_as_exit_ ? "1" : "0")});
        return returns_as_exit_ ? "from now on returns are movements the other way"
                                : "from now on returns are negative movements";
    }

    std::string change(const std::vector<Goods>& next, const Goods& before, const Goods& after)
    {
        if (history_of(next).lacks_average) // which is then worth what it was before
            return " (not done)";
        const double change = change_of_closed(next, before, after);
        database::Savepoint savepoint{company_};
        require(savepoint.set() == 0);
        const core::Status status = after.document == 0 ? StockMovements{company_}.delete_line_movements(
                                                              before.type, before.document, before.document)
                                                        : record(after);
        const std::string reason = core::last_error().message;
        require((status ? savepoint.release() : savepoint.go_back()) == 0);
        if (status && change > 1e-3) // less may be lost in rounding
            fault_ = "this changes a closed warehouse";
        else if (!status && change < 1e-6)
            fault_ = "refused: " + reason;
        if (status)
            goods_ = next;
        return status ? "" : " (refused)";
    }

    core::Status record(const Goods& goods)
    {
        const bool is_purchase = goods.type == type_code::purchase_delivery;
        const bool is_sale = goods.type == type_code::sales_delivery;
        auto place = [](int warehouse, int other) {
            return warehouse != 0 ? Place{warehouse, type_code::warehouse} : Place{1, other};
        };
        if (!company_.table("con").write_column(goods.document, "fec", date_of(goods.day)))
            return core::Status::failed;
        return StockMovements{company_}.register_line_movement(
            {.document_type = goods.type,
             .document = goods.document,
             .line = goods.document,
             .type = is_purchase ? Movement::entry
                     : is_sale   ? Movement::exit
                                 : Movement::transfer,
             .product = goods.product,
             .origin = place(goods.from, type_code::supplier),
             .destination = place(goods.to, type_code::customer),
             .quantity = goods.quantity,
             .price = goods.came_with_a_kit && is_purchase ? 0 : goods.price,
             .average_price = 1 + goods.price, // as it was known before
             .is_at_average = goods.is_at_average()});
    }

    std::string code(int id) const { return code_of(company_, id); }
    std::string words(const Goods& goods) const
    {
        return core::text_printf("day %d: %g of %s from %s to %s at %g%s", goods.day, goods.quantity,
                                 code(goods.product), goods.from != 0 ? code(goods.from) : "a supplier",
                                 goods.to != 0 ? code(goods.to) : "a customer", goods.price,
                                 goods.is_at_average() ? " (worth the average)" : "");
    }

    CompanyDatabase& company_;
    std::vector<int> warehouses_, products_;
    std::vector<Goods> goods_;
    Closings closings_;
    bool returns_as_exit_ = false;
    int documents_ = 0;
    std::string fault_;
};

} // namespace business::lives
