#include "business/master_data/product_characteristics.hpp"

#include "business/document_types.hpp"
#include "core/dates/date_text.hpp"
#include "core/error_record.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "database/cursor.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/concepts/line_tables.hpp"
#include "dictionary/store_all.hpp"

#include <algorithm>

namespace business {

using namespace core;
using database::ColumnValues;
using database::DbCursor;
using namespace document_type;
namespace type_code = dictionary::type_code;
using type_code::product;

namespace {

constexpr int date_characteristic = 3;

// The code of the product that an element is or names.
Status read_element_code(CompanyDatabase& database, int element, int element_type, std::string& code)
{
    const dictionary::LineTable* lines = dictionary::find_line_table(element_type);
    bool has_product = lines && is_one_of(element_type, purchase_offer, purchase_delivery, purchase_contract,
                                          type_code::purchase_planning, type_code::requisition);
    Cvar of_product = element_type == product ? element : 0;
    if (has_product && !database.table(lines->name).read_column(element, "proide", of_product))
        return Status::failed;
    Cvar found;
    if (!database.table("con").read_column(of_product.to_int(), "cod", found))
        return Status::failed;
    code = found.to_text();
    return Status::done;
}

// Where a characteristic keeps its value, by its type.
ColumnValues value_columns(int type, std::string_view text)
{
    switch (type) {
    case 1:
        return {{"valn", text_to_int(text)}};
    case 2: {
        std::string number{text};
        std::ranges::replace(number, ',', '.');
        return {{"vali", text_to_double_plain(number)}};
    }
    case date_characteristic:
        return {{"valf", date_parse(text)}};
    case 7: // one of a list
        return {{"vallsel", text_to_int(text)}};
    default: // a text, a section, a file
        return {{"valt", text}};
    }
}

} // namespace

Status copy_product_characteristics(CompanyDatabase& database, int from_product, int element,
                                    int element_type)
{
    if (from_product == 0 || element == 0)
        return Status::done;
    std::string code;
    DbCursor row{database};
    return store_all(database, [&] {
        if (!read_element_code(database, element, element_type, code) ||
            row.open_cursor({"select * from relelecar where tipele=? and proide=? order by pos", product,
                             from_product}) != 0)
            return -1;
        bool goes_by_characteristic = is_one_of(element_type, type_code::catalogue, type_code::budget);
        for (; !row.at_end(); row.move_next()) {
            ColumnValues values{{"tipele", element_type},
                                {"proide", element},
                                {"codele", goes_by_characteristic ? row.value("codcar") : code}};
            for (std::string_view column :
                 {"caride", "codcar", "valtip", "valt", "valn", "vali", "valf", "vallsel"})
                values.set(column, row.value(column));
            if (!database.table("relelecar").create_record(std::move(values)))
                return -1;
        }
        return 0;
    });
}

Status delete_element_characteristics(CompanyDatabase& database, int element, int element_type)
{
    if (element <= 0)
        return Status::done;
    return database.table("relelecar").delete_where({"proide=? and tipele=?", element, element_type});
}

Read<int> set_product_characteristic(CompanyDatabase& database, int characteristic, int element,
                                     int element_type)
{
    if (characteristic == 0 || element == 0 || element_type == 0)
        return 0;
    auto table = database.table("relelecar");
    const Read<int> row =
        table.find_id({"proide=? and caride=? and tipele=?", element, characteristic, element_type});
    if (!row || *row != 0)
        return row;
    Cvar code;
    if (element_type == product && !database.table("con").read_column(element, "cod", code))
        return Read<int>::failed();
    database::ValueRows definition;
    if (database.query_values({"select cod, valtip from auxcartec where ide=?", characteristic},
                              definition) != 0)
        return Read<int>::failed();
    if (definition.empty())
        return 0;
    return table.create_record({{"tipele", element_type},
                                {"proide", element},
                                {"caride", characteristic},
                                {"codcar", definition[0][0]},
                                {"codele", code.to_text()},
                                {"valtip", definition[0][1]}});
}

std::string characteristic_type_name(int value_type)
{
    constexpr std::string_view names[] = {"Sin definir", "Entero",  "Decimal", "Fecha",
                                          "Texto",       "Sección", "Archivo", "Lista Valores"};
    return translate(names[value_type > 0 && value_type < std::ssize(names) ? value_type : 0]);
}

Read<int> characteristic_value_type(CompanyDatabase& database, int characteristic)
{
    Cvar type;
    if (!database.table("auxcartec").read_column(characteristic, "valtip", type))
        return Read<int>::failed();
    return std::max(0, type.to_int());
}

Status element_characteristic_ids(CompanyDatabase& database, int element, int element_type,
                                  std::vector<int>& rows)
{
    return database.query_int_list(
        {"select ide from relelecar where proide=? and tipele=? order by pos,ide", element, element_type},
        rows);
}

Status write_characteristic_value(CompanyDatabase& database, int row, std::string_view text)
{
    auto table = database.table("relelecar");
    Cvar type;
    if (!table.read_column(row, "valtip", type))
        return Status::failed;
    if (type.to_int() == date_characteristic && !text.empty() && date_parse(text) == 0)
        return error_printf("%s: %s", translate("Fecha incorrecta"), text);
    return table.write_columns(row, value_columns(type.to_int(), text));
}

} // namespace business
