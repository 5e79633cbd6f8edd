#include "business/amounts.hpp"
#include "business/stock/product_locks.hpp"
#include "business/stock/stock.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/store_all.hpp"

namespace business {

using namespace core;
using database::TableDefinition;

namespace {

constexpr int decimals = 8;

constexpr RecordField<SerialRecord> serial_fields[] = {
    {"ide", &SerialRecord::ide},       {"ser", &SerialRecord::ser},       {"can", &SerialRecord::can},
    {"fec", &SerialRecord::fec},       {"tex", &SerialRecord::tex},       {"NScod1", &SerialRecord::NScod1},
    {"NScod2", &SerialRecord::NScod2}, {"invide", &SerialRecord::invide},
};

// The company chooses what happens when more goes out than there is: nothing, a warning, a refusal.
Status check_negative(CompanyDatabase& database, std::string_view message, std::string_view warning,
                      const SerialRecord& serial)
{
    int mode = database.parameters().get_parameter_int("ges_sersinstock");
    std::string units = double_to_text_grouped(serial.can, database.quantity_decimals());
    std::string what = text_printf("(%s %s %s)", serial.ser, units, translate("Uds."));
    if (mode == 1)
        return confirm_or_warn(translate("El Número serie / Lote entrará en valor negativo", "\n" + what),
                               translate(warning, " " + what));
    if (mode == 0)
        return Status::done;
    return error_text(translate(message, "\n" + what));
}

Status change_serial(CompanyDatabase& database, int date, int product, int warehouse,
                     const SerialRecord& serial, double change)
{
    TableDefinition table = database.table("proalmser");
    Cvar row, before;
    if (database.query_row({"select ide,can from proalmser where proide=? and almide=? and ser=?", product,
                            warehouse, serial.ser},
                           {&row, &before}) != 0)
        return Status::failed;
    double quantity = round_to_decimals(decimals, before.to_double() + change);
    if (row.is_empty()) {
        if (quantity < 0 &&
            !check_negative(database, "El Número serie / Lote no puede entrar en valor negativo",
                            "AVISO: El Número serie / Lote entra en valor negativo", serial))
            return Status::failed;
        return Status{table.create_record({{"proide", product},
                                           {"almide", warehouse},
                                           {"ser", serial.ser},
                                           {"can", quantity},
                                           {"fec", serial.fec},
                                           {"fecent", date},
                                           {"fecentult", date},
                                           {"tex", serial.tex},
                                           {"NScod1", serial.NScod1},
                                           {"NScod2", serial.NScod2}})};
    }
    if (is_zero(quantity))
        return database.execute_sql({"delete from proalmser where ide=?", row});
    if (quantity < 0 &&
        !check_negative(
            database,
            "El Número serie / Lote no puede salir ya que el número de unidades es mayor al existente",
            "AVISO: El Número serie / Lote : el número de unidades es mayor al existente", serial))
        return Status::failed;
    database::ColumnValues values{{"can", quantity}};
    if (change > 0)
        values.set("fecentult", date);
    return table.write_columns(row.to_int(), values);
}

Status update_serial_stock(CompanyDatabase& database, int date, int product, int warehouse,
                           const SerialRecord& serial, SerialEffect effect)
{
    double change = effect == SerialEffect::apply ? serial.can : -serial.can;
    if (serial.ser.empty() || is_zero(change) || warehouse == 0)
        return Status::done;
    const Read<int> stock = stock_row(database, product, warehouse);
    if (!stock || !change_serial(database, date, product, warehouse, serial, change))
        return Status::failed;
    return database.execute_sql({"update proalm set serdes=serdes+? where ide=?", change, *stock});
}

} // namespace

Status apply_serial_movement(CompanyDatabase& database, const SerialMovement& movement,
                             const SerialRecord& serial, SerialEffect effect)
{
    if (movement.product == 0 || movement.type == Movement::none)
        return Status::done;
    SerialRecord moved = serial;
    moved.can =
        round_to_decimals(decimals, movement.type == Movement::exit ? -movement.quantity : movement.quantity);
    auto change = [&](int warehouse, SerialEffect there) {
        return update_serial_stock(database, movement.date, movement.product, warehouse, moved, there);
    };
    SerialEffect opposite = effect == SerialEffect::apply ? SerialEffect::undo : SerialEffect::apply;
    auto one_of = [](int warehouse, int otherwise) { return warehouse != 0 ? warehouse : otherwise; };

    return store_all(database, [&] {
        if (!lock_products(database, {movement.product}))
            return Status::failed;
        if (movement.type == Movement::transfer)
            return change(movement.origin, opposite) ? change(movement.destination, effect) : Status::failed;
        if (movement.type == Movement::exit)
            return change(one_of(movement.origin, movement.destination), effect);
        return change(one_of(movement.destination, movement.origin), effect);
    });
}

Status read_line_serials(CompanyDatabase& database, int document_type, int line,
                         std::vector<SerialRecord>& serials)
{
    serials.clear();
    const dictionary::ConceptType* type = dictionary::find_concept_type(document_type);
    if (!type)
        return Status::failed;
    auto table = database.find_table(text_printf("%sproser", type->table));
    if (!table)
        return Status::done;
    database::DbCursor row{database};
    if (row.open_cursor({text_printf("select ide,ser,can,fec,tex,NScod1,NScod2,invide from %s where %s=? "
                                     "order by pos",
                                     table->name(), table->record().key1),
                         line}) != 0)
        return Status::failed;
    for (; !row.at_end(); row.move_next())
        read_record(serials.emplace_back(), row, serial_fields);
    return Status::done;
}

} // namespace business
