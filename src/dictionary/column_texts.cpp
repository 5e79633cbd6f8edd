/*
 * Measures texts against the length that the table definition gives their column, and cuts them
 * where asked. Both public functions rest on what_fits, so they agree on what is too long.
 */
#include "dictionary/column_texts.hpp"

#include "core/text/text.hpp"

#include <algorithm>

namespace dictionary {

using namespace database;

namespace {

std::string what_fits(const TableDefinition& table, std::string_view column, std::string_view text)
{
    auto fields = table.record().fields;
    auto field = std::ranges::find(fields, column, &FieldRecord::name);
    // A column that is unknown or has length 0 sets no limit.
    return field == fields.end() || field->length == 0 ? std::string{text}
                                                       : core::str_left(text, field->length);
}

} // namespace

bool fits_column(const TableDefinition& table, std::string_view column, std::string_view text)
{
    return what_fits(table, column, text) == text;
}

void cut_to_columns(const TableDefinition& table, std::initializer_list<std::string_view> columns,
                    ColumnValues& values)
{
    for (std::string_view column : columns)
        if (const Cvar* value = values.find(column); value && !fits_column(table, column, value->to_text()))
            values.set(column, what_fits(table, column, value->to_text()));
}

} // namespace dictionary
