#include "business/stock/stock_valuation.hpp"

#include "business/amounts.hpp"
#include "business/document_types.hpp"
#include "business/stock/stock.hpp"
#include "core/dates/date_text.hpp"
#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/store_all.hpp"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace business {

using namespace core;
using database::Statement;

namespace {

struct StockState {
    double quantity = 0;
    double average_price = 0;
};

constexpr double end_of_time = 1e9;

// After the last movement before a moment; movements of the same second follow their ids.
Read<StockState> read_state(CompanyDatabase& database, int product, int warehouse, double moment)
{
    Cvar quantity, average_price;
    if (database.query_row({"select almcan,almpma from mov where proide=? and almide=? and fechor=(select "
                            "max(fechor) from mov "
                            "where proide=? and almide=? and fechor<?) order by ide desc",
                            product, warehouse, product, warehouse, moment},
                           {&quantity, &average_price}) != 0)
        return Read<StockState>::failed();
    return StockState{quantity.to_double(), average_price.to_double()};
}

struct MovementRow {
    int ide = 0, tip = 0, almide = 0, docide = 0, linide = 0, doctip = 0, fec = 0, fecblo = 0;
    double fechor = 0, canent = 0, cansal = 0, pre = 0, prc = 0, almcan = 0, almpma = 0;

    // Among those that were read
    MovementRow *before = nullptr, *after = nullptr; // in its warehouse
    MovementRow* other_half = nullptr;               // of a transfer, in the other warehouse

    double moved() const { return canent - cansal; }
    // What goes out is worth the average.
    bool leaves() const { return cansal > 0 || (other_half && moved() < 0); }
    // So is what a customer gave back, and what a supplier charged with something else: its line has no
    // price.
    bool came_at_average() const
    {
        const bool has_no_price = doctip == document_type::purchase_delivery && is_zero(prc) && !is_zero(pre);
        return is_same(pre, almpma) && (doctip == document_type::sales_delivery || has_no_price);
    }
};

constexpr RecordField<MovementRow> movement_fields[] = {
    {"ide", &MovementRow::ide},       {"tip", &MovementRow::tip},       {"almide", &MovementRow::almide},
    {"docide", &MovementRow::docide}, {"linide", &MovementRow::linide}, {"doctip", &MovementRow::doctip},
    {"fec", &MovementRow::fec},       {"fecblo", &MovementRow::fecblo}, {"fechor", &MovementRow::fechor},
    {"canent", &MovementRow::canent}, {"cansal", &MovementRow::cansal}, {"pre", &MovementRow::pre},
    {"prc", &MovementRow::prc},       {"almcan", &MovementRow::almcan}, {"almpma", &MovementRow::almpma},
};

// What goes out does not change the average price. What comes back from a customer does as an entry, or by
// choice, unless it went out before anything had a price.
bool counts_for_average(const MovementRow& row, bool returns_count)
{
    bool is_return = row.doctip == document_type::sales_delivery;
    if (row.leaves() || (is_return && is_zero(row.pre)))
        return false;
    return !is_zero(row.canent) || (row.cansal < 0 && (!is_return || returns_count));
}

// A negative stock has cost nothing.
void move(StockState& stock, const MovementRow& row, bool changes_average)
{
    constexpr int decimals = 8; // fewer than binary fractions spoil
    if (changes_average) {
        double before = std::max(0.0, stock.quantity);
        double after = before + row.moved();
        double average = is_zero(after) ? 0 : (row.moved() * row.pre + before * stock.average_price) / after;
        // What a supplier takes back may be more than was there, or have cost more than all of it.
        if (after > -negligible && average >= 0)
            stock.average_price = average;
    }
    stock.quantity = round_to_decimals(decimals, stock.quantity + row.moved());
}

// The movements of a product from a moment on, in all warehouses: transfers carry the price of one into
// another. Always the earliest of those that are due is recalculated, when all that it rests on is final.
class Recalculation {
public:
    Recalculation(CompanyDatabase& database, int product, const StockChanges& changes)
        : database_(database)
        , product_(product)
        , changes_(changes)
        , since_(std::ranges::min_element(changes, {}, &StockChanges::value_type::second)->second -
                 half_a_second)
        , returns_count_(database.parameters().get_parameter_int("ges_pmadvaneg") != 0)
    {
    }

    // Of all warehouses at once: what one of them has sent may have another price by now.
    Status run(std::map<int, NegativeStock>& negative)
    {
        if (!read_movements())
            return Status::failed;
        for (MovementRow& row : rows_)
            if (is_meant(row))
                due_.insert(&row);
        while (!due_.empty()) {
            MovementRow& row = **due_.begin();
            due_.erase(due_.begin());
            if (!recalculate(row))
                return Status::failed;
            if (is_meant(row) && row.almcan <= -negligible)
                negative[row.almide] = {row.fec, row.almcan};
        }
        return Status::done;
    }

private:
    bool is_meant(const MovementRow& row) const
    {
        return std::ranges::any_of(changes_, [&](const auto& change) {
            const auto& [warehouse, moment] = change;
            return (warehouse == 0 || warehouse == row.almide) && row.fechor > moment - half_a_second;
        });
    }

    Status read_movements()
    {
        if (!read_records(database_,
                          {"select ide,tip,almide,docide,linide,doctip,fec,fecblo,fechor,canent,cansal,pre,"
                           "prc,almcan,almpma"
                           " from mov where proide=? and fechor>=? order by fechor,ide",
                           product_, since_},
                          rows_, movement_fields))
            return Status::failed;
        std::map<int, MovementRow*> last; // of each warehouse
        for (MovementRow& row : rows_) {
            row.before = std::exchange(last[row.almide], &row);
            if (row.before)
                row.before->after = &row;
        }
        join_transfers();
        return Status::done;
    }

    // A transfer is an exit and an entry of one line. What was imported may name no document or line.
    void join_transfers()
    {
        std::map<std::pair<int, int>, MovementRow*> alone; // by document and line
        for (MovementRow& row : rows_) {
            if (row.docide == 0 || row.linide == 0)
                continue;
            MovementRow*& other = alone[{row.docide, row.linide}];
            if (other && other->tip != row.tip) {
                row.other_half = std::exchange(other, nullptr);
                row.other_half->other_half = &row;
            } else {
                other = &row;
            }
        }
    }

    Status recalculate(MovementRow& row)
    {
        const Read<StockState> before = row.before ? StockState{row.before->almcan, row.before->almpma}
                                                   : read_state(database_, product_, row.almide, since_);
        if (!before)
            return Status::failed;
        StockState stock = *before;
        const bool counts = counts_for_average(row, returns_count_);
        // It stays worth the average, whatever the goods have cost since.
        const bool stays_at_average = counts && row.came_at_average() && !is_zero(stock.average_price);
        move(stock, row, counts && !stays_at_average);
        const bool is_new_stock =
            !is_same(row.almcan, stock.quantity) || !is_same(row.almpma, stock.average_price);
        row.almcan = stock.quantity;
        row.almpma = stock.average_price;
        if (is_new_stock && row.after)
            due_.insert(row.after);

        const double price = row.leaves() || stays_at_average ? stock.average_price : row.pre;
        const bool is_new_price = !is_same(row.pre, price);
        if (row.fecblo != 0 || (!is_new_stock && !is_new_price))
            return Status::done;
        row.pre = price;
        if (database_.execute_sql({"update mov set almcan=?,almpma=?,pre=? where ide=?", row.almcan,
                                   row.almpma, row.pre, row.ide}) != 0)
            return Status::failed;
        return is_new_price && row.other_half ? change_price(*row.other_half, price) : Status::done;
    }

    // What a transfer took from a warehouse is worth the same in the one that it went to.
    Status change_price(MovementRow& arrival, double price)
    {
        if (arrival.fecblo != 0 || is_same(arrival.pre, price))
            return Status::done;
        arrival.pre = price;
        due_.insert(&arrival);
        return check_open(database_, arrival.almide, arrival.fec)
                   ? Status{database_.execute_sql({"update mov set pre=? where ide=?", price, arrival.ide})}
                   : Status::failed;
    }

    CompanyDatabase& database_;
    int product_;
    const StockChanges& changes_;
    double since_;
    bool returns_count_;
    std::vector<MovementRow> rows_;
    std::set<MovementRow*> due_; // in the order of the rows
};

} // namespace

double movement_time_value(int date, int hour)
{
    return date + hour / 1'000'000.0;
}

Status check_open(CompanyDatabase& database, int warehouse, int date)
{
    Cvar closed;
    if (!database.table("alm").read_column(warehouse, "feccie", closed))
        return Status::failed;
    if (closed.to_int() == 0 || closed.to_int() < date)
        return Status::done;
    return error_printf(
        "%s\n\n%s (%s)",
        translate("No se pueden crear movimientos de almacén ya que está cerrado en esa fecha"),
        dictionary::concept_code_and_description(database, warehouse),
        date_to_text(closed.to_int(), "dd/mm/aaaa"));
}

Read<std::map<int, NegativeStock>> recalculate_from(CompanyDatabase& database, int product,
                                                    const StockChanges& since)
{
    std::map<int, NegativeStock> negative;
    const auto recalculate = [&] {
        negative.clear();
        std::vector<int> products{product};
        if (product == 0 && database.query_int_list("select distinct proide from mov", products) != 0)
            return Status::failed;
        for (int one : products)
            if (!Recalculation{database, one, since}.run(negative))
                return Status::failed;
        return Status::done;
    };
    return store_all(database, recalculate) ? Read{negative} : Read<std::map<int, NegativeStock>>::failed();
}

Status update_product_totals(CompanyDatabase& database, int product)
{
    std::vector<int> warehouses;
    if (database.query_int_list(
            {"select a.ide from alm a,con c where c.ide=a.ide and c.fecbaj=0 and a.noacu=0 "
             "and exists (select 1 from mov m where m.proide=? and m.almide=a.ide)",
             product},
            warehouses) != 0)
        return Status::failed;
    double quantity = 0, valued = 0, value = 0;
    for (int warehouse : warehouses) {
        const Read<StockState> stock = read_state(database, product, warehouse, end_of_time);
        if (!stock)
            return Status::failed;
        quantity += stock->quantity;
        if (stock->quantity > 0) {
            valued += stock->quantity;
            value += stock->quantity * stock->average_price;
        }
    }
    double average_price = is_zero(valued) ? 0 : value / valued;
    return database.table("pro").write_columns(
        product, {{"prepma", round_to_decimals(database.price_decimals(), average_price)},
                  {"canact", round_to_decimals(database.quantity_decimals(), quantity)}});
}

Read<double> stock_at(CompanyDatabase& database, int product, int warehouse, double moment)
{
    const Read<StockState> stock = read_state(database, product, warehouse, moment + half_a_second);
    return stock ? Read{stock->quantity} : Read<double>::failed();
}

Read<double> average_price_at(CompanyDatabase& database, int product, int warehouse, int date, int hour)
{
    const Read<StockState> stock =
        read_state(database, product, warehouse, movement_time_value(date, hour) + half_a_second);
    return stock ? Read{stock->average_price} : Read<double>::failed();
}

} // namespace business
