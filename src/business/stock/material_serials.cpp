#include "business/stock/material_serials.hpp"

#include "business/stock/stock.hpp"
#include "core/error_record.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "database/transaction_scope.hpp"

#include <algorithm>
#include <cmath>

namespace business {

using namespace core;

namespace {

using Row = std::vector<Cvar>; // product and date, then what tells the way of the goods

// The classes of warehouse documents: transfers (1, 7), entries or, when negative, exits (2 to 4),
// entries (5) and exits (6).
SerialMovement of_warehouse_document(const Row& line, double quantity)
{
    int kind = line[2].to_int(), from = line[3].to_int(), to = line[4].to_int(), warehouse = line[5].to_int();
    bool is_negative = line[6].to_double() < 0;
    quantity = std::abs(quantity);
    SerialMovement movement{
        .origin = from, .destination = to, .quantity = is_negative ? -quantity : quantity};
    switch (kind) {
    case 1:
    case 7:
        movement.type = Movement::transfer;
        break;
    case 2:
    case 3:
    case 4:
        movement.type = is_negative ? Movement::exit : Movement::entry;
        movement.quantity = quantity;
        break;
    case 5:
        movement.type = Movement::entry;
        break;
    case 6:
        movement.type = Movement::exit;
        break;
    }
    if (kind == 3 && warehouse != 0)
        movement.destination = warehouse;
    else if (kind == 3 && is_negative)
        std::swap(movement.origin, movement.destination);
    return movement;
}

SerialMovement of_consumption_report(const Row& line, double quantity)
{
    return {.type = Movement::exit, .origin = line[2].to_int(), .quantity = quantity};
}

// Material is rented to a work, which has a warehouse or is one itself, and comes back (2).
SerialMovement of_rental_report(const Row& line, double quantity)
{
    int warehouse = line[3].to_int();
    int work = line[5].to_int() != 0 ? line[5].to_int() : line[4].to_int();
    bool comes_back = line[2].to_int() == 2;
    return {.type = Movement::transfer,
            .origin = comes_back ? work : warehouse,
            .destination = comes_back ? warehouse : work,
            .quantity = quantity};
}

struct Kind {
    int type;
    std::string_view document; // its table, and the beginning of those of its lines and serials
    std::string_view columns;  // of the document "d", the line "l" and the work "w"
    SerialMovement (*movement)(const Row& line, double quantity);
};

constexpr Kind kinds[] = {
    {30, "dma", "d.tipdoc, d.alm1, d.alm2, l.almide, l.can", of_warehouse_document},
    {49, "hpc", "d.almide", of_consumption_report},
    {50, "dmm", "d.tipdoc, d.almide, d.obride, w.almide", of_rental_report},
};

} // namespace

int undo_material_serials(CompanyDatabase& database, int document_type, int line)
{
    const Kind& kind = *std::ranges::find(kinds, document_type, &Kind::type);
    std::vector<SerialRecord> serials;
    database::ValueRows rows;
    database::TransactionScope scope{database};
    if (scope.begin_transaction() != 0 || read_line_serials(database, document_type, line, serials) != 0)
        return -1;
    if (serials.empty())
        return scope.commit_transaction();
    if (database.query_values(
            {text_printf("select l.proide, c.fec, %s from %spro l join %s d on d.ide=l.%side join "
                         "con c on c.ide=d.ide left join obr w on w.ide=d.obride where l.ide=?",
                         kind.columns, kind.document, kind.document, kind.document),
             line},
            rows) != 0)
        return -1;
    if (rows.empty())
        return error_printf("%spro: %s (%d)", kind.document, translate("No encontrado registro con ide"),
                            line);
    for (const SerialRecord& serial : serials) {
        SerialMovement movement = kind.movement(rows[0], serial.can);
        movement.product = rows[0][0].to_int();
        movement.date = rows[0][1].to_int();
        if (apply_serial_movement(database, movement, serial, SerialEffect::undo) != 0)
            return -1;
    }
    if (database.table(text_printf("%sproser", kind.document))
            .delete_where({text_printf("%sproide=?", kind.document), line}) != 0)
        return -1;
    return scope.commit_transaction();
}

} // namespace business
