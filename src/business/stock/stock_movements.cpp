#include "business/amounts.hpp"
#include "business/document_types.hpp"
#include "business/stock/product_locks.hpp"
#include "business/stock/stock.hpp"
#include "business/stock/stock_valuation.hpp"
#include "core/dates/date_text.hpp"
#include "core/error_record.hpp"
#include "core/temporarily.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/store_all.hpp"

#include <cmath>
#include <limits>
#include <utility>

namespace business {

using namespace core;

namespace {

bool is_warehouse(const Place& place)
{
    return place.id != 0 && place.type == dictionary::type_code::warehouse;
}

int warehouse_of(const Place& place)
{
    return is_warehouse(place) ? place.id : 0;
}

int type_of(const Place& place)
{
    return place.type == 0 ? dictionary::type_code::warehouse : place.type;
}

Status find_type(CompanyDatabase& database, Place& place)
{
    if (place.id == 0 || place.type > 0)
        return Status::done;
    return dictionary::read_concept_type(database, place.id, place.type);
}

// The warehouse whose stock a movement changes: goods enter where they go to, and leave where they
// come from.
int counted_warehouse(const LineMovement& movement)
{
    int from = warehouse_of(movement.origin);
    int to = warehouse_of(movement.destination);
    bool enters = movement.type == Movement::entry ? movement.quantity >= 0
                                                   : movement.type == Movement::exit && movement.quantity < 0;
    if (enters)
        return to != 0 ? to : from;
    return from != 0 ? from : to;
}

bool is_purchase(const LineMovement& movement)
{
    return movement.quantity >= 0 && movement.type == Movement::entry &&
           movement.origin.type == dictionary::type_code::supplier && is_warehouse(movement.destination);
}

// By choice a negative entry is an exit the other way.
void turn_returns_around(CompanyDatabase& database, LineMovement& movement)
{
    if (movement.quantity >= 0 || movement.type == Movement::transfer ||
        database.parameters().get_parameter_int("ges_almpos") == 0)
        return;
    movement.type = movement.type == Movement::entry ? Movement::exit : Movement::entry;
    movement.quantity = -movement.quantity;
    std::swap(movement.origin, movement.destination);
}

Status check_warehouse(const LineMovement& movement)
{
    bool is_delivery =
        is_one_of(movement.document_type, document_type::sales_delivery, document_type::purchase_delivery);
    if (is_delivery && movement.type == Movement::entry && movement.destination.id == 0)
        return error_text(translate("No existe almacén (entrada). No se graba el movimiento."));
    if (is_delivery && movement.type == Movement::exit && movement.origin.id == 0)
        return error_text(translate("No existe almacén (salida). No se graba el movimiento."));
    if (!is_delivery && movement.origin.id == 0 && movement.destination.id == 0)
        return error_text(translate("No existe almacén. No se graba el movimiento."));
    return Status::done;
}

Status refuse_as_locked(int date)
{
    return error_printf("%s\n\n(%s)",
                        translate("El movimiento de almacén está cerrado en esa fecha.\nNo se puede "
                                  "grabar el movimiento. Se interrumpe la grabación"),
                        date_to_text(date, "dd/mm/aaaa"));
}

// A locked movement keeps its stock, so nothing may change before it. Those of the same second follow
// their ids; a new one (id 0) is the last.
Status check_none_locked_after(CompanyDatabase& database, int product, int warehouse, double moment, int id)
{
    Cvar locked;
    if (database.query_scalar({"select max(fecblo) from mov where proide=? and almide=? and fecblo<>0"
                               " and fechor>? and (fechor>? or ide>?)",
                               product, warehouse, moment - half_a_second, moment + half_a_second,
                               id != 0 ? id : std::numeric_limits<int>::max()},
                              locked) != 0)
        return Status::failed;
    return locked.to_int() == 0 ? Status::done : refuse_as_locked(locked.to_int());
}

// When a document moves its goods.
struct Moment {
    int date = 0;
    int hour = 0;
};
Read<Moment> read_moment(CompanyDatabase& database, int document)
{
    Cvar type, date, hour;
    if (!database.table("con").read_by_id(document, "tip,fec", {&type, &date}) ||
        !dictionary::read_concept_subtype_column(database, document, "hor", hour))
        return Read<Moment>::failed();
    const bool has_table =
        !type.is_empty() && dictionary::table_of_concept_type(database, type.to_int()).name() != "con";
    if (has_table)
        return Moment{date.to_int(), hour.to_int()};
    error_text(translate(type.is_empty() ? "Error al recuperar fecha y hora del documento"
                                         : "No existe tabla de documento"));
    return Read<Moment>::failed();
}

double units_in(const LineMovement& movement)
{
    return movement.type == Movement::exit ? 0 : movement.quantity;
}

double units_out(const LineMovement& movement)
{
    return movement.type == Movement::entry ? 0 : movement.quantity;
}

// The row of a sale that the line has made already, of the same goods at the same moment, else 0.
Read<int> find_same_sale(CompanyDatabase& database, const LineMovement& sale)
{
    const Read<Moment> moment = read_moment(database, sale.document);
    if (!moment)
        return Read<int>::failed();
    return database::read_value<int>(
        database, {"select m.ide from mov m,pro p where m.docide=? and m.linide=? and m.tip=? and m.proide=?"
                   " and m.almide=? and m.canent=? and m.cansal=? and m.fec=? and m.hor=? and m.fecblo=0"
                   " and p.ide=m.proide and p.tipmov<>0",
                   sale.document, sale.line, static_cast<int>(sale.type), sale.product,
                   counted_warehouse(sale), units_in(sale), units_out(sale), moment->date, moment->hour});
}

// Goods are worth as much in the warehouse that they go to as in the one that they leave.
Read<double> price_of_transfer(CompanyDatabase& database, const LineMovement& transfer)
{
    const Read<Moment> moment = read_moment(database, transfer.document);
    if (!moment)
        return Read<double>::failed();
    const Place& left = transfer.quantity < 0 ? transfer.destination : transfer.origin;
    return average_price_at(database, transfer.product, left.id, moment->date, moment->hour);
}

// The company chooses what happens to a stock below 0, at once or later: nothing, a warning, a refusal.
Status check_stock(CompanyDatabase& database, int product, int warehouse, double moment,
                   const NegativeStock& later)
{
    int mode = database.parameters().get_parameter_int("ges_vensinstock");
    Cvar is_tracked;
    if (mode == 0 || warehouse == 0)
        return Status::done;
    const Read<double> stock = stock_at(database, product, warehouse, moment);
    if (!stock || !database.table("pro").read_column(product, "tipinv", is_tracked))
        return Status::failed;
    bool is_negative = *stock <= -negligible;
    if (!is_tracked.to_bool() || (!is_negative && later.date == 0))
        return Status::done;
    std::string name = dictionary::concept_code_and_description(database, product);
    std::string units =
        double_to_text_grouped(is_negative ? *stock : later.quantity, database.quantity_decimals());
    std::string date = is_negative ? "" : " " + date_to_text(later.date, "dd/mm/aaaa");
    if (mode == 1)
        return confirm_or_warn(
            text_printf("%s%s\n(%s %s %s)",
                        translate(is_negative ? "El stock del producto quedará en valor negativo"
                                              : "El stock del producto quedará en valor negativo en fecha"),
                        date, name, units, translate("Uds.")),
            text_printf("%s%s (%s %s %s)",
                        translate(is_negative
                                      ? "AVISO: El stock del producto queda en valor negativo"
                                      : "AVISO: El stock del producto queda en valor negativo en fecha"),
                        date, name, units, translate("Uds.")));
    return error_printf("%s%s\n(%s %s %s)",
                        translate(is_negative
                                      ? "El stock del producto no puede quedar en valor negativo"
                                      : "El stock del producto no puede quedar en valor negativo en fecha"),
                        date, name, units, translate("Uds."));
}

} // namespace

Read<int> stock_row(CompanyDatabase& database, int product, int warehouse)
{
    database::TableDefinition table = database.table("proalm");
    Read<int> row = table.find_id_by_keys(product, warehouse);
    if (row && *row == 0) { // somebody else may be making it
        if (!lock_products(database, {product}))
            return Read<int>::failed();
        row = table.find_id_by_keys(product, warehouse);
    }
    if (row && *row == 0)
        row = table.create_with_keys(product, warehouse);
    return row;
}

Status StockMovements::register_line_movement(const LineMovement& movement)
{
    LineMovement moved = movement;
    if (moved.document_type < 1 &&
        !dictionary::read_concept_type(database_, moved.document, moved.document_type))
        return Status::failed;
    if (!find_type(database_, moved.origin) || !find_type(database_, moved.destination))
        return Status::failed;
    return update_stock_after([&] { return replace_movements(moved); });
}

Status StockMovements::delete_line_movements(int document_type, int document, int line)
{
    return update_stock_after([&] {
        std::vector<int> ids;
        return lock_line_products(document, line, 0)
                   ? remove_movements(document_type, document, line, Serials::give_back, ids)
                   : Status::failed;
    });
}

Status StockMovements::update_stock_after(const std::function<Status()>& changes)
{
    if (is_collecting_)
        return changes();
    Temporarily collecting{is_collecting_, true};
    auto change_and_update = [&] {
        changes_.clear();
        return changes() ? update_stock() : Status::failed;
    };
    return run_asking(database_, owner_, [&] { return store_all(database_, change_and_update); });
}

Verdict StockMovements::update_stock_after(const std::function<Verdict()>& changes)
{
    return verdict_through([&](const std::function<Status()>& step) { return update_stock_after(step); },
                           changes);
}

Status StockMovements::lock_line_products(int document, int line, int new_product)
{
    std::vector<int> products;
    if (database_.query_int_list({"select proide from mov where docide=? and linide=?", document, line},
                                 products) != 0)
        return Status::failed;
    products.push_back(new_product);
    return lock_products(database_, products);
}

Status StockMovements::replace_movements(const LineMovement& movement)
{
    if (!lock_line_products(movement.document, movement.line, movement.product))
        return Status::failed;
    if (movement.document_type == document_type::sales_delivery && movement.type == Movement::exit) {
        LineMovement sale = movement;
        turn_returns_around(database_, sale);
        const Read<int> same = find_same_sale(database_, sale);
        if (!same)
            return Status::failed;
        if (*same != 0)
            return note_terms(sale, *same);
    }
    std::vector<int> ids;
    if (!remove_movements(movement.document_type, movement.document, movement.line, Serials::keep, ids))
        return Status::failed;
    ids.resize(2); // new rows take the places of the old ones
    if (movement.type != Movement::transfer || !is_warehouse(movement.origin) ||
        !is_warehouse(movement.destination))
        return create_movement(movement, ids[0]);

    Read<double> price = price_of_transfer(database_, movement);
    if (!price)
        return Status::failed;
    LineMovement exit = movement;
    exit.type = Movement::exit;
    exit.destination = {};
    exit.price = *price;
    LineMovement entry = movement;
    entry.type = Movement::entry;
    entry.origin = {};
    entry.price = *price;
    return create_movement(exit, ids[0]) ? create_movement(entry, ids[1]) : Status::failed;
}

// What only costs something else, or is somebody else's, moves nothing: it may change also where the
// warehouse is closed.
Status StockMovements::note_terms(const LineMovement& sale, int id)
{
    return database_.table("mov").write_columns(id, {{"oritip", type_of(sale.origin)},
                                                     {"oriide", sale.origin.id},
                                                     {"destip", type_of(sale.destination)},
                                                     {"deside", sale.destination.id},
                                                     {"nueusa", sale.new_or_used},
                                                     {"prc", sale.price},
                                                     {"prepma", sale.average_price}});
}

Status StockMovements::remove_movements(int document_type, int document, int line, Serials serials,
                                        std::vector<int>& ids)
{
    database::DbCursor row{database_};
    if (row.open_cursor(
            {"select ide,tip,proide,oritip,oriide,destip,deside,canent,cansal,pre,fec,hor,fecblo,almide"
             " from mov where docide=? and linide=? order by ide",
             document, line}) != 0)
        return Status::failed;
    std::vector<SerialRecord> records;
    if (serials == Serials::give_back && !row.at_end() &&
        !read_line_serials(database_, document_type, line, records))
        return Status::failed;
    for (; !row.at_end(); row.move_next()) {
        auto number = [&](std::string_view column) { return row.value(column).to_int(); };
        if (int locked = number("fecblo"); locked != 0)
            return refuse_as_locked(locked);
        if (!check_open(database_, number("almide"), number("fec")) ||
            !check_none_locked_after(database_, number("proide"), number("almide"),
                                     movement_time_value(number("fec"), number("hor")), number("ide")))
            return Status::failed;
        LineMovement movement;
        movement.type = static_cast<Movement>(number("tip"));
        movement.product = number("proide");
        movement.origin = {number("oriide"), number("oritip")};
        movement.destination = {number("deside"), number("destip")};
        movement.quantity = row.value(movement.type == Movement::exit ? "cansal" : "canent").to_double();
        int date = number("fec");
        for (const SerialRecord& serial : records) {
            SerialMovement back{.date = date,
                                .type = movement.type,
                                .product = movement.product,
                                .origin = warehouse_of(movement.origin),
                                .destination = warehouse_of(movement.destination),
                                .quantity = std::copysign(serial.can, movement.quantity)};
            if (!apply_serial_movement(database_, back, serial, SerialEffect::undo))
                return Status::failed;
        }
        ids.push_back(number("ide"));
        if (database_.execute_sql({"delete from mov where ide=?", ids.back()}) != 0 ||
            (is_purchase(movement) &&
             !take_back_supplier_last_price(database_, row.value("pre").to_double(), movement.product,
                                            movement.origin.id, date)))
            return Status::failed;
        queue_updates(movement, date, number("hor"));
    }
    return Status::done;
}

Status StockMovements::create_movement(LineMovement movement, int id)
{
    if (movement.document == 0 || movement.line == 0)
        return error_printf("%s (%d.%d)", translate("No existe documento o línea de detalle"),
                            movement.document, movement.line);
    if (movement.type == Movement::none)
        return Status::done;
    if (movement.product == 0)
        return error_text(translate("No se ha indicado producto"));
    const Read<Moment> moment = read_moment(database_, movement.document);
    Cvar moves, is_tracked;
    if (!moment ||
        !database_.table("pro").read_by_id(movement.product, "tipmov,tipinv", {&moves, &is_tracked}))
        return Status::failed;

    const bool gives_last_price = is_purchase(movement) && !movement.is_at_average;
    bool is_return = movement.type == Movement::exit && movement.quantity <= 0 &&
                     movement.document_type == document_type::sales_delivery;
    turn_returns_around(database_, movement);
    if ((moves.to_bool() || is_tracked.to_bool()) && !check_warehouse(movement))
        return Status::failed;

    double price = is_return || movement.is_at_average ? movement.average_price : movement.price;
    if (is_zero(movement.quantity) && is_zero(price))
        return Status::done;
    if (moves.to_bool() && !insert_movement(movement, price, moment->date, moment->hour, id))
        return Status::failed;
    queue_updates(movement, moment->date, moment->hour);
    if (!gives_last_price)
        return Status::done;
    return update_supplier_last_price(database_, price, movement.product, movement.origin.id, moment->date);
}

// Exits get their price when the stock is recalculated. So does what is worth the average, which it is known
// by: it has the same price as all that is there after it.
Status StockMovements::insert_movement(const LineMovement& movement, double price, int date, int hour, int id)
{
    int warehouse = counted_warehouse(movement);
    if (!check_open(database_, warehouse, date) ||
        !check_none_locked_after(database_, movement.product, warehouse, movement_time_value(date, hour), id))
        return Status::failed;
    const Read<int> created =
        database_.table("mov").create_record({{"emp", database_.current_company()},
                                              {"docide", movement.document},
                                              {"linide", movement.line},
                                              {"tip", static_cast<int>(movement.type)},
                                              {"oritip", type_of(movement.origin)},
                                              {"oriide", movement.origin.id},
                                              {"destip", type_of(movement.destination)},
                                              {"deside", movement.destination.id},
                                              {"proide", movement.product},
                                              {"doctip", movement.document_type},
                                              {"fec", date},
                                              {"hor", hour},
                                              {"fechor", movement_time_value(date, hour)},
                                              {"canent", units_in(movement)},
                                              {"cansal", units_out(movement)},
                                              {"nueusa", movement.new_or_used},
                                              {"pre", price},
                                              {"prc", movement.price},
                                              {"prepma", movement.average_price},
                                              {"almide", warehouse},
                                              {"almpma", movement.is_at_average ? price : 0.0}},
                                             id);
    return Status{created};
}

void StockMovements::queue_updates(const LineMovement& movement, int date, int hour)
{
    double moment = movement_time_value(date, hour);
    int counted = counted_warehouse(movement);
    for (int warehouse : {counted, warehouse_of(movement.origin), warehouse_of(movement.destination)}) {
        if (warehouse == 0 && counted != 0)
            continue;
        auto [change, is_new] = changes_[movement.product].try_emplace(warehouse, moment);
        change->second = std::min(change->second, moment);
    }
}

Status StockMovements::update_stock()
{
    for (const auto& [product, warehouses] : changes_) {
        const Read<std::map<int, NegativeStock>> negative = recalculate_from(database_, product, warehouses);
        if (!negative)
            return Status::failed;
        for (auto [warehouse, moment] : warehouses) {
            const auto later = negative->find(warehouse);
            if (!stock_row(database_, product, warehouse) ||
                !check_stock(database_, product, warehouse, moment,
                             later != negative->end() ? later->second : NegativeStock{}))
                return Status::failed;
        }
        user_interface().refresh_windows();
        if (!update_product_totals(database_, product))
            return Status::failed;
    }
    return Status::done;
}

} // namespace business
