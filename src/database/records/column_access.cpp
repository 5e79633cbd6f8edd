#include "ado/field.hpp"
#include "core/error_record.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "database/com_error.hpp"
#include "database/database.hpp"
#include "database/records/held_references.hpp"
#include "database/transaction_scope.hpp"

namespace database {

using namespace core;

namespace {

ado::DataType data_type_of(FieldType type, EngineType engine)
{
    switch (type) {
    case FieldType::small_integer:
    case FieldType::small_code:
        return ado::DataType::small_integer;
    case FieldType::integer:
    case FieldType::integer_date:
    case FieldType::integer_time:
        return ado::DataType::integer;
    case FieldType::text:
        return ado::DataType::variable_wide_character;
    case FieldType::memo:
        // A BLOB on Oracle, which would read characters as hexadecimal digits.
        return engine == EngineType::oracle ? ado::DataType::long_binary : ado::DataType::long_wide_character;
    case FieldType::binary:
        return ado::DataType::long_binary;
    case FieldType::date:
    case FieldType::date_time:
        return ado::DataType::timestamp;
    case FieldType::none:
        return ado::DataType::empty;
    default:
        return ado::DataType::real;
    }
}

// In a message. A document may hold keys, and would fill it.
std::string shown_value(const FieldRecord* field, const Cvar& value)
{
    if (value.type() == Cvar::Type::bytes || (field && field->type == FieldType::memo))
        return text_printf("memo.size:%d", value.text().size());
    return field && field->secret ? "***" : value.to_text();
}

} // namespace

Cvar value_for_column(const FieldRecord& field, const Cvar& value, EngineType engine)
{
    ado::Field column;
    column.name = field.name;
    column.type = data_type_of(field.type, engine);
    return ado::value_for(column, value);
}

Cvar TableDefinition::column(int id, std::string_view column) const
{
    Cvar value;
    if (!read_column(id, column, value))
        database_->count_failed_read();
    return value;
}

Status TableDefinition::read_column(int id, std::string_view column, Cvar& value) const
{
    value.clear();
    if (id == 0)
        return Status::done;
    return database_->query_scalar({text_printf("select [%s] from %s where ide=?", column, name()), id},
                                   value);
}

Status TableDefinition::write_column(int id, std::string_view column, const Cvar& value) const
{
    return write_columns(
        id, {{std::string{column}, stored_value(value, database_->engine_type(), Written::column)}});
}

Status TableDefinition::write_columns(int id, const ColumnValues& values) const
{
    if (id == 0 || values.empty() || !database_->is_open())
        return Status::done;
    Statement update{text_printf("update %s set ", name())};
    for (const char* separator = ""; const auto& [column, value] : values) {
        const FieldRecord* field = record_->find_field(column);
        try {
            update.add(text_printf("%s[%s]=?", separator, column),
                       field ? value_for_column(*field, value, database_->engine_type()) : value);
        } catch (const ado::Error& error) {
            return report_com_error(error, text_printf("{ %s.%s }", name(), column));
        }
        separator = ",";
    }
    int changed = 0;
    TransactionScope scope{*database_};
    if (!hold_references(scope, *this, id, values) ||
        database_->execute_sql(update.add(" where ide=?", id), &changed) != 0)
        return Status::failed;
    if (changed > 0)
        return scope.commit_transaction();
    const auto& [column, value] = *values.begin();
    return error_printf("%s.%s: %s (%d -> [%s])", name(), column, translate("No encontrado registro con ide"),
                        id, shown_value(record_->find_field(column), value));
}

} // namespace database
