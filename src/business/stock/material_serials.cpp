#include "business/stock/material_serials.hpp"

#include "business/document_types.hpp"
#include "core/error_record.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/store_all.hpp"

#include <algorithm>
#include <cmath>

namespace business {

using namespace core;
namespace type_code = dictionary::type_code;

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
    {type_code::warehouse_document, "dma", "d.tipdoc, d.alm1, d.alm2, l.almide, l.can",
     of_warehouse_document},
    {type_code::consumption_report, "hpc", "d.almide", of_consumption_report},
    {type_code::rental_report, "dmm", "d.tipdoc, d.almide, d.obride, w.almide", of_rental_report},
};

} // namespace

bool has_material_serials(int document_type)
{
    return std::ranges::find(kinds, document_type, &Kind::type) != std::end(kinds);
}

Status move_material_serial(CompanyDatabase& database, int document_type, int line,
                            const SerialRecord& serial, SerialEffect effect)
{
    const Kind& kind = *std::ranges::find(kinds, document_type, &Kind::type);
    database::ValueRows rows;
    if (database.query_values(
            {text_printf("select l.proide, c.fec, %s from %spro l join %s d on d.ide=l.%side join "
                         "con c on c.ide=d.ide left join obr w on w.ide=d.obride where l.ide=?",
                         kind.columns, kind.document, kind.document, kind.document),
             line},
            rows) != 0)
        return Status::failed;
    if (rows.empty())
        return error_printf("%spro: %s (%d)", kind.document, translate("No encontrado registro con ide"),
                            line);
    SerialMovement movement = kind.movement(rows[0], serial.can);
    movement.product = rows[0][0].to_int();
    movement.date = rows[0][1].to_int();
    return apply_serial_movement(database, movement, serial, effect);
}

Status undo_material_serials(CompanyDatabase& database, int document_type, int line)
{
    return store_all(database, [&]() -> core::Status {
        std::vector<SerialRecord> serials;
        if (!read_line_serials(database, document_type, line, serials))
            return Status::failed;
        for (const SerialRecord& serial : serials)
            if (!move_material_serial(database, document_type, line, serial, SerialEffect::undo))
                return Status::failed;
        if (serials.empty())
            return Status::done;
        database::TableDefinition table = database.table(line_table_name(document_type, "ser"));
        return table.delete_where({text_printf("%s=?", table.record().key1), line});
    });
}

} // namespace business
