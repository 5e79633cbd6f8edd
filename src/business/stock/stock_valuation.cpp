#include "business/stock/stock_valuation.hpp"

#include "business/amounts.hpp"
#include "business/document_types.hpp"
#include "business/stock/stock.hpp"
#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "dictionary/store_all.hpp"

#include <map>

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
    int ide = 0, proide = 0, almide = 0, doctip = 0, deside = 0, fecblo = 0;
    double canent = 0, cansal = 0, pre = 0, fechor = 0;
    double almcan = 0, almpma = 0;
};

constexpr RecordField<MovementRow> movement_fields[] = {
    {"ide", &MovementRow::ide},       {"proide", &MovementRow::proide}, {"almide", &MovementRow::almide},
    {"doctip", &MovementRow::doctip}, {"deside", &MovementRow::deside}, {"fecblo", &MovementRow::fecblo},
    {"canent", &MovementRow::canent}, {"cansal", &MovementRow::cansal}, {"pre", &MovementRow::pre},
    {"fechor", &MovementRow::fechor}, {"almcan", &MovementRow::almcan}, {"almpma", &MovementRow::almpma},
};

// What goes out does not change the average price. What comes back from a customer does as an entry, or by
// choice, unless it went out before anything had a price.
bool counts_for_average(const MovementRow& row, bool returns_count)
{
    bool is_return = row.doctip == document_type::sales_delivery;
    if (is_return && is_zero(row.pre))
        return false;
    return !is_zero(row.canent) || (row.cansal < 0 && (!is_return || returns_count));
}

// A negative stock has cost nothing.
void move(StockState& stock, const MovementRow& row, bool returns_count)
{
    double moved = row.canent - row.cansal;
    if (counts_for_average(row, returns_count)) {
        double before = std::max(0.0, stock.quantity);
        double after = before + moved;
        stock.average_price = is_zero(after) ? 0 : (moved * row.pre + before * stock.average_price) / after;
    }
    stock.quantity += moved;
}

Status write_state(CompanyDatabase& database, const MovementRow& row, const StockState& stock)
{
    double quantity = round_to_decimals(database.quantity_decimals(), stock.quantity);
    double price = row.cansal > 0 ? stock.average_price : row.pre; // what goes out is worth the average
    if (row.fecblo != 0 || (is_same(row.almcan, quantity) && is_same(row.almpma, stock.average_price) &&
                            is_same(row.pre, price)))
        return Status::done;
    return database.execute_sql({"update mov set almcan=?,almpma=?,pre=? where ide=?", quantity,
                                 stock.average_price, price, row.ide});
}

// Its entry elsewhere is another movement of the same line.
bool may_be_transfer(const MovementRow& row)
{
    return row.cansal > 0 && row.deside == 0;
}

// What transfers took from a warehouse is worth the same in the ones that it went to.
Status recalculate_destinations(CompanyDatabase& database, double since, const Statement& exits)
{
    database::ValueRows entries;
    if (database.query_values(
            Statement{"select e.ide,e.proide,e.almide,e.fechor,x.pre from mov x join mov e on"
                      " e.docide=x.docide and e.linide=x.linide and e.proide=x.proide where x.tip=2"
                      " and x.cansal>0 and e.tip=1 and e.fecblo=0 and abs(e.pre-x.pre)>=? and x.fechor>=?",
                      negligible, since}
                .add(exits)
                .add(" order by e.fechor desc,e.ide desc"),
            entries) != 0)
        return Status::failed;
    std::map<std::pair<int, int>, double> first_changes; // by product and warehouse
    for (const auto& entry : entries) {
        if (database.execute_sql({"update mov set pre=? where ide=?", entry[4], entry[0]}) != 0)
            return Status::failed;
        first_changes[{entry[1].to_int(), entry[2].to_int()}] = entry[3].to_double();
    }
    for (const auto& [stock, moment] : first_changes)
        if (!recalculate_from(database, stock.first, stock.second, moment))
            return Status::failed;
    return Status::done;
}

} // namespace

double movement_time_value(int date, int hour)
{
    return date + hour / 1'000'000.0;
}

Read<NegativeStock> recalculate_from(CompanyDatabase& database, int product, int warehouse, double moment)
{
    NegativeStock negative;
    moment -= half_a_second;
    Statement meant{""};
    if (product != 0)
        meant.add(" and x.proide=?", product);
    if (warehouse != 0)
        meant.add(" and x.almide=?", warehouse);
    const auto recalculate = [&] {
        negative = {};
        database::DbCursor cursor{database};
        if (cursor.open_cursor(Statement{
                "select ide,proide,almide,doctip,deside,fecblo,canent,cansal,pre,fechor,almcan,almpma"
                " from mov x where x.fechor>=?",
                moment}
                                   .add(meant)
                                   .add(" order by proide,almide,fechor,ide")) != 0)
            return Status::failed;

        bool returns_count = database.parameters().get_parameter_int("ges_pmadvaneg") != 0;
        std::optional<std::pair<int, int>> current; // product and warehouse
        StockState stock;
        bool changes_transfers = false;
        for (; !cursor.at_end(); cursor.move_next()) {
            MovementRow row;
            read_record(row, cursor, movement_fields);
            if (current != std::pair{row.proide, row.almide}) {
                const Read<StockState> before = read_state(database, row.proide, row.almide, moment);
                if (!before)
                    return Status::failed;
                stock = *before;
                current = {row.proide, row.almide};
            }
            move(stock, row, returns_count);
            if (stock.quantity <= -negligible)
                negative = {static_cast<int>(row.fechor), stock.quantity};
            if (!write_state(database, row, stock))
                return Status::failed;
            changes_transfers |= may_be_transfer(row) && !is_same(row.pre, stock.average_price);
        }
        return changes_transfers ? recalculate_destinations(database, moment, meant) : Status::done;
    };
    return store_all(database, recalculate) ? Read{negative} : Read<NegativeStock>::failed();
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
