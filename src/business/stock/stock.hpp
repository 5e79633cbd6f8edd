#pragma once

#include "business/confirmations.hpp"
#include "business/stock/serials.hpp"
#include "business/stock/stock_valuation.hpp"

#include <functional>
#include <map>
#include <vector>

namespace business {

enum class Movement { none, entry, exit, transfer };

// A concept that goods come from or go to. Type 0: look it up.
struct Place {
    int id = 0;
    int type = 0;
};

struct LineMovement {
    int document_type = 0; // 0: look it up
    int document = 0;
    int line = 0;
    Movement type = Movement::none;
    int product = 0;
    Place origin;
    Place destination;
    double quantity = 0;
    int new_or_used = 0;
    double price = 0;
    double average_price = 0;
    bool is_at_average = false; // it is worth as much as what is there, whatever its price
};

// Writes the movements of document lines (table mov) and keeps what follows from them: stock and
// average price of each product in each warehouse, and the last prices. An operation that fails changes
// nothing.
class StockMovements {
public:
    explicit StockMovements(CompanyDatabase& database, Owner owner = Owner::none)
        : database_(database)
        , owner_(owner)
    {
    }

    // Takes the place of what the line moved before, also when it moves nothing now. Serial numbers
    // stay where they are.
    Status register_line_movement(const LineMovement& movement);
    Status delete_line_movements(int document_type, int document, int line);

    // Around the changes of many lines, so that each product and warehouse is recalculated once, at
    // the end. Lock their products first (product_locks.hpp).
    Status update_stock_after(const std::function<Status()>& changes);
    Verdict update_stock_after(const std::function<Verdict()>& changes);

private:
    enum class Serials { keep, give_back };
    Status replace_movements(const LineMovement& movement);
    Status note_terms(const LineMovement& sale, int id);
    Status lock_line_products(int document, int line, int new_product);
    Status remove_movements(int document_type, int document, int line, Serials serials,
                            std::vector<int>& ids);
    Status create_movement(LineMovement movement, int id);
    Status insert_movement(const LineMovement& movement, double price, int date, int hour, int id);
    void queue_updates(const LineMovement& movement, int date, int hour);
    Status update_stock();

    CompanyDatabase& database_;
    Owner owner_;
    bool is_collecting_ = false;
    std::map<int, StockChanges> changes_; // by product
};

// The row of table proalm, which is made when there is none.
core::Read<int> stock_row(CompanyDatabase& database, int product, int warehouse);

// Of a product in a warehouse at a moment: 0 without movements.
core::Read<double> average_price_at(CompanyDatabase& database, int product, int warehouse, int date,
                                    int hour);

// A serial number or batch that comes, goes or is taken back. Quantities are those of the movement.
struct SerialMovement {
    int date = 0;
    Movement type = Movement::none;
    int product = 0;
    int origin = 0; // warehouses
    int destination = 0;
    double quantity = 0;
};
enum class SerialEffect { apply, undo };
Status apply_serial_movement(CompanyDatabase& database, const SerialMovement& movement,
                             const SerialRecord& serial, SerialEffect effect);

Status update_supplier_last_price(CompanyDatabase& database, double price, int product, int supplier,
                                  int date);
// After a purchase that gave it was deleted.
Status take_back_supplier_last_price(CompanyDatabase& database, double price, int product, int supplier,
                                     int date);
Status update_customer_last_price(CompanyDatabase& database, double price, int product, int customer,
                                  int date);

} // namespace business
