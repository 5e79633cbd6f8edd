#include "ado/row_writer.hpp"

#include "ado/catalogue.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>

namespace ado {

using core::translate;
using core::translate_printf;

RowWriter::RowWriter(Connection& connection, std::string_view sql, std::span<const Cvar> values,
                     RowBuffer& rows)
    : connection_(connection)
    , shape_(select_shape(sql))
{
    if (shape_.may_select_ide || !shape_.takes_key()) {
        read(sql, values, rows);
        if (selects_ide() || !shape_.takes_key())
            return;
    }
    std::string keys;
    for (const std::string& name : key_names()) {
        keys += ", " + quoted(name) + " ";
        ++added_;
    }
    std::string text{sql};
    read(text.insert(shape_.list_end, keys), values, rows);
}

void RowWriter::read(std::string_view sql, std::span<const Cvar> values, RowBuffer& rows)
{
    connection_.run(sql, values, rows);
    // SQL Server's driver does not tell where columns come from.
    bool is_told =
        std::ranges::any_of(rows.fields, [](const Field& field) { return !field.base_table.empty(); });
    if (!is_told && shape_.takes_key())
        for (Field& field : rows.fields) {
            field.base_table = shape_.tables[0].name;
            field.base_column = field.name;
        }
    fields_ = rows.fields;
}

bool RowWriter::selects_ide() const
{
    return std::ranges::any_of(fields_,
                               [](const Field& field) { return equal_names(field.base_column, "ide"); });
}

std::vector<std::string> RowWriter::key_names() const
{
    if (connection_.property("DBMS Name") == "SQLite")
        return {"_rowid_"};
    std::vector<std::string> names;
    RowBuffer indexes = read_catalogue(connection_, Schema::indexes, shape_.tables[0].name);
    for (std::size_t row = 0; row < indexes.size(); ++row)
        if (indexes.value(row, 4).to_bool())
            names.push_back(indexes.value(row, 2).text());
    return names;
}

std::vector<std::size_t> RowWriter::key_of(const SelectShape::Table& table) const
{
    std::vector<std::size_t> key;
    for (std::size_t column = fields_.size() - added_; column < fields_.size(); ++column)
        key.push_back(column);
    for (std::size_t column = 0; key.empty() && column < fields_.size(); ++column)
        if (equal_names(fields_[column].base_column, "ide") &&
            equal_names(fields_[column].base_table, table.name))
            key.push_back(column);
    return key;
}

std::string RowWriter::quoted(std::string_view name) const
{
    char quote = connection_.quote();
    std::string text(1, quote);
    for (char letter : name)
        text.append(letter == quote ? 2 : 1, letter);
    return text + quote;
}

void RowWriter::write(const RowBuffer& rows, std::size_t row, const std::map<int, Cvar>& changes)
{
    const std::string& name = fields_[changes.begin()->first].base_table;
    auto is_written = [&](const SelectShape::Table& table) { return equal_names(table.name, name); };
    auto table = std::ranges::find_if(shape_.tables, is_written);
    std::vector<std::size_t> key;
    // Beside itself in a join, a table has rows that its name does not tell apart.
    if (std::ranges::count_if(shape_.tables, is_written) == 1 && !shape_.is_compound)
        key = key_of(*table);

    std::string columns;
    std::vector<Cvar> values;
    for (const auto& [field, value] : changes) {
        if (key.empty() || fields_[field].base_table != name)
            throw Error(ErrorCode::not_updatable, "ado",
                        translate_printf("No se puede modificar el campo %s", fields_[field].name));
        columns += (columns.empty() ? "" : ",") + quoted(fields_[field].base_column) + "=?";
        values.push_back(value);
    }
    std::string condition;
    for (std::size_t column : key) {
        condition += (condition.empty() ? "" : " and ") + quoted(fields_[column].base_column) + "=?";
        values.push_back(rows.value(row, column));
    }
    if (connection_.execute("update " + table->written + " set " + columns + " where " + condition, values) ==
        0)
        throw Error(ErrorCode::row_vanished, "ado", translate("El registro ya no existe"));
}

} // namespace ado
