#include "business/stock/serial_list.hpp"

#include "business/amounts.hpp"
#include "business/document_types.hpp"
#include "business/stock/material_serials.hpp"
#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/column_texts.hpp"
#include "dictionary/store_all.hpp"

#include <cmath>

namespace business {

using namespace core;

namespace {

// What separates lines and fields may not stand inside of one.
std::string field_text(std::string_view text)
{
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        bool is_line_end = text.substr(i, 2) == "\r\n";
        if (is_line_end)
            result += ". ";
        else if (text[i] == '\r' || text[i] == '\n')
            result += '.';
        else
            result += text[i] == '|' ? '/' : text[i];
        i += is_line_end;
    }
    return result;
}

// Cut off, a number or a code would name other goods.
Status check_fits(const database::TableDefinition& table, const SerialRecord& serial)
{
    for (const auto& [column, text] :
         {std::pair{"ser", serial.ser}, {"NScod1", serial.NScod1}, {"NScod2", serial.NScod2}})
        if (!dictionary::fits_column(table, column, text))
            return error_printf("%s\n( %s )", translate("El N/S-lote o su código no cabe en la línea"), text);
    return Status::done;
}

Status check_is_new(const database::TableDefinition& table, int line, const std::string& serial)
{
    if (line == 0)
        return error_text(translate("No hay linea de detalle"));
    const Read<int> existing =
        table.find_id({text_printf("%s=? and ser=?", table.record().key1), line, serial});
    if (!existing || *existing == 0)
        return Status{existing};
    return error_printf("%s\n( %s )",
                        translate("Ya existe ese N/S-lote en la línea de detalle.\nDebe incluir un nuevo "
                                  "N/S-lote o bien modificar la cantidad del existente"),
                        serial);
}

Status changed_meanwhile()
{
    return error_text(translate("Los N/S-lotes han cambiado desde que se cargaron. Debe cargarlos de nuevo"));
}

} // namespace

std::string serials_to_text(const std::vector<SerialRecord>& serials)
{
    std::string text;
    for (const SerialRecord& serial : serials)
        text += text_printf("%s|%.6f|%d|%s|%s|%s|\r\n", field_text(serial.ser), serial.can, serial.fec,
                            field_text(serial.tex), field_text(serial.NScod1), field_text(serial.NScod2));
    return text;
}

std::vector<SerialRecord> serials_from_text(std::string_view text)
{
    std::vector<SerialRecord> serials;
    for (const std::string& line : split_lines(text)) {
        std::vector<std::string> fields = split_at(line, '|');
        fields.resize(6);
        serials.push_back({.ser = fields[0],
                           .can = text_to_double_plain(fields[1]),
                           .fec = text_to_int_plain(fields[2]),
                           .tex = fields[3],
                           .NScod1 = fields[4],
                           .NScod2 = fields[5]});
    }
    return serials;
}

SerialList::SerialList(CompanyDatabase& database, int document_type, Storage storage, Owner owner)
    : database_(database)
    , type_(document_type)
    , storage_(storage)
    , owner_(owner)
    , table_(database.find_table(line_table_name(document_type, storage == Storage::table ? "ser" : "")))
{
}

Status SerialList::load(int line)
{
    serials_.clear();
    line_ = line;
    if (!table_ || line == 0)
        return Status::done;
    if (storage_ == Storage::table)
        return read_line_serials(database_, type_, line, serials_);
    Cvar text;
    if (!table_->read_column(line, "serdesdat", text))
        return Status::failed;
    serials_ = serials_from_text(text.to_text());
    return Status::done;
}

Status SerialList::add(SerialRecord serial)
{
    if (!table_)
        return Status::done;
    if (storage_ == Storage::line_text) {
        std::vector<SerialRecord> serials = serials_;
        serials.insert(serials.begin(), std::move(serial));
        return replace_text(std::move(serials));
    }
    auto create = [&]() -> Status {
        // The stock first, which locks the product: a new row makes others wait for the next id.
        if (!check_is_new(*table_, line_, serial.ser) || !move_stock(serial, SerialEffect::apply) ||
            !create_row(serial))
            return Status::failed;
        return serials_.empty() ? Status::done : table_->move_row(serial.ide, serials_.front().ide, line_);
    };
    if (!check_fits(*table_, serial) || !store(create))
        return Status::failed;
    serials_.insert(serials_.begin(), std::move(serial));
    return Status::done;
}

Status SerialList::set_quantity(std::size_t index, double quantity)
{
    if (!table_ || index >= serials_.size())
        return Status::done;
    std::vector<SerialRecord> serials = serials_;
    serials[index].can = quantity;
    if (storage_ == Storage::line_text)
        return replace_text(std::move(serials));
    // Only the difference moves: some of the others may be sold.
    const double growth = quantity - serials_[index].can;
    SerialRecord difference = serials_[index];
    difference.can = std::abs(growth);
    auto change = [&]() -> Status {
        Cvar stored; // read under the lock that the stock has taken
        if (!move_stock(difference, growth < 0 ? SerialEffect::undo : SerialEffect::apply) ||
            !table_->read_column(serials[index].ide, "can", stored))
            return Status::failed;
        if (!is_same(stored.to_double(), serials_[index].can))
            return changed_meanwhile();
        return table_->write_column(serials[index].ide, "can", quantity);
    };
    if (!store(change))
        return Status::failed;
    serials_ = std::move(serials);
    return Status::done;
}

Status SerialList::remove_all()
{
    if (serials_.empty())
        return Status::done;
    const database::Statement rows{
        text_printf("delete from %s where %s=?", table_->name(), table_->record().key1), line_};
    auto remove = [&] {
        return move_stock(SerialEffect::undo) ? Status{database_.execute_sql(rows)} : Status::failed;
    };
    if (!store(remove))
        return Status::failed;
    serials_.clear();
    return Status::done;
}

Status SerialList::move_stock(SerialEffect effect) const
{
    for (const SerialRecord& serial : serials_)
        if (!move_stock(serial, effect))
            return Status::failed;
    return Status::done;
}

Status SerialList::store(const std::function<Status()>& change) const
{
    return run_asking(database_, owner_, [&] { return store_all(database_, change); });
}

Status SerialList::replace_text(std::vector<SerialRecord> serials)
{
    auto change = [&]() -> Status {
        const std::string lock = text_printf("update %s set can=can where ide=?", line_table_name(type_));
        Cvar stored;
        if (database_.execute_sql({lock, line_}) != 0 || !table_->read_column(line_, "serdesdat", stored))
            return Status::failed;
        if (serials_to_text(serials_from_text(stored.to_text())) != serials_to_text(serials_))
            return changed_meanwhile();
        return table_->write_column(line_, "serdesdat", serials_to_text(serials));
    };
    if (!store(change))
        return Status::failed;
    serials_ = std::move(serials);
    return Status::done;
}

Status SerialList::create_row(SerialRecord& serial) const
{
    const Read<int> created = table_->create_with_keys(line_, {},
                                                       {{"ser", serial.ser},
                                                        {"can", serial.can},
                                                        {"fec", serial.fec},
                                                        {"tex", serial.tex},
                                                        {"NScod1", serial.NScod1},
                                                        {"NScod2", serial.NScod2}});
    if (!created)
        return Status::failed;
    serial.ide = *created;
    return Status::done;
}

// Serials go the way of their line, whose quantity is negative for a return.
Status SerialList::move_stock(const SerialRecord& serial, SerialEffect effect) const
{
    if (has_material_serials(type_))
        return move_material_serial(database_, type_, line_, serial, effect);
    std::string lines = line_table_name(type_);
    Cvar product, warehouse, quantity, date;
    if (database_.query_row({text_printf("select l.proide,l.almide,l.can,c.fec from con c,%s l"
                                         " where l.ide=? and l.%s=c.ide",
                                         lines, database_.table(lines).record().key1),
                             line_},
                            {&product, &warehouse, &quantity, &date}) != 0)
        return Status::failed;
    bool leaves = type_ == document_type::sales_delivery;
    SerialMovement movement{.date = date.to_int(),
                            .type = leaves ? Movement::exit : Movement::entry,
                            .product = product.to_int(),
                            .origin = leaves ? warehouse.to_int() : 0,
                            .destination = leaves ? 0 : warehouse.to_int(),
                            .quantity = std::copysign(serial.can, quantity.to_double())};
    return apply_serial_movement(database_, movement, serial, effect);
}

} // namespace business
