#include "business/documents/faceb2b.hpp"

#include "business/document_types.hpp"
#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "database/cursor.hpp"
#include "dictionary/concepts/concept_columns.hpp"

namespace business {

using namespace core;
using database::ColumnValues;

namespace {

// Units stand in columns with a number: reccod1, recnom1 and recrol1, up to 5.
std::vector<FACeB2BUnit> read_units(const database::DbCursor& row, std::string_view prefix)
{
    std::vector<FACeB2BUnit> units;
    for (int number = 1; number <= 5; ++number) {
        auto text = [&](std::string_view what) {
            return row.value(text_printf("%s%s%d", prefix, what, number)).to_text();
        };
        if (std::string code = text("cod"); !code.empty())
            units.push_back({std::move(code), text("nom"), text("rol")});
    }
    return units;
}

Status read_receiver(CompanyDatabase& database, int customer, Cvar& code, Cvar& name)
{
    return dictionary::read_concept_subtype_column(database, customer, "coddire", code) &&
                   dictionary::read_concept_subtype_column(database, customer, "raz", name)
               ? Status::done
               : Status::failed;
}

Status name_customer_as_receiver(CompanyDatabase& database, FACeB2BData& data, ColumnValues& values)
{
    Cvar customer;
    Cvar code;
    Cvar name;
    if (!dictionary::read_concept_subtype_column(database, data.invoice, "entide", customer) ||
        !read_receiver(database, customer.to_int(), code, name))
        return Status::failed;
    data.receiver_code = code.to_text();
    data.receiver_name = name.to_text();
    values.set("reccod", code);
    values.set("recnom", name);
    return Status::done;
}

} // namespace

Status load_faceb2b_data(CompanyDatabase& database, int invoice, FACeB2BData& data)
{
    data = {};
    data.invoice = invoice;
    database::DbCursor row{database};
    if (row.open_cursor({"select * from conb2b where ide=?", invoice}) != 0)
        return Status::failed;
    if (row.at_end())
        return Status::done;
    data.id = row.value("ide").to_int();
    data.is_sent = row.value("envb2b").to_bool();
    data.managing_body = row.value("codorgges").to_text();
    data.file_number = row.value("numexpcon").to_text();
    data.receiver_code = row.value("reccod").to_text();
    data.receiver_name = row.value("recnom").to_text();
    data.receivers = read_units(row, "rec");
    data.issuers = read_units(row, "emi");
    return Status::done;
}

Status prepare_faceb2b_data(CompanyDatabase& database, FACeB2BData& data, bool send)
{
    if (send) {
        Cvar customer;
        Cvar wants_it;
        if (!dictionary::read_concept_subtype_column(database, data.invoice, "entide", customer) ||
            !dictionary::read_concept_subtype_column(database, customer.to_int(), "envb2b", wants_it))
            return Status::failed;
        if (customer.to_int() == 0)
            return error_text(translate("Falta la entidad del documento."));
        if (!wants_it.to_bool())
            return error_text(translate("El cliente no envía facturas al FACeB2B."));
    }
    return save_faceb2b_data(database, data, send);
}

Status save_faceb2b_data(CompanyDatabase& database, FACeB2BData& data, bool send)
{
    database::TableDefinition table = database.table("conb2b");
    int type = 0;
    if (!dictionary::read_concept_type(database, data.invoice, type))
        return Status::failed;
    // The former customer may have left without another one.
    const bool has_receiver = data.id != 0 && !(data.receiver_code + data.receiver_name).empty();
    ColumnValues values{{"envb2b", send ? 1 : 0}};
    if (type == document_type::sales_invoice && !has_receiver &&
        !name_customer_as_receiver(database, data, values))
        return Status::failed;
    if (data.id != 0) {
        if (!table.write_columns(data.id, values))
            return Status::failed;
    } else {
        if (!is_invoice_type(type))
            return error_text(translate("El concepto no es una factura recida o emitida."));
        const Read<int> created = table.create_record(std::move(values), data.invoice);
        if (!created)
            return error_printf("%s\n(%s)", translate("Error al agregar los datos de FACeB2B"),
                                std::string{last_error().message});
        data.id = *created;
    }
    data.is_sent = send;
    return Status::done;
}

Status replace_faceb2b_customer(CompanyDatabase& database, int invoice, int former)
{
    FACeB2BData data;
    Cvar code, name, customer, wants_it;
    ColumnValues values;
    if (!load_faceb2b_data(database, invoice, data) || !read_receiver(database, former, code, name))
        return Status::failed;
    if (data.id == 0 || data.receiver_code != code.to_text() || data.receiver_name != name.to_text())
        return Status::done;
    if (!dictionary::read_concept_subtype_column(database, invoice, "entide", customer) ||
        !dictionary::read_concept_subtype_column(database, customer.to_int(), "envb2b", wants_it) ||
        !name_customer_as_receiver(database, data, values))
        return Status::failed;
    values.set("envb2b", data.is_sent && wants_it.to_bool() ? 1 : 0);
    return database.table("conb2b").write_columns(data.id, values);
}

} // namespace business
