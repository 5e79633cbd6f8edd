#include "database/schema/oracle_numbers.hpp"

#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/text/text_printf.hpp"
#include "database/schema/column_changes.hpp"

namespace database {

using namespace core;

OracleNumbers oracle_numbers_of(const FieldRecord& field, const ReportedColumn& reported, EngineType engine,
                                ColumnStorage storage)
{
    if (engine != EngineType::oracle || !is_decimal_type(field.type))
        return OracleNumbers::kept;
    if (reported.data_type == ado::DataType::real && storage.decimal)
        return OracleNumbers::to_decimal;
    if (reported.data_type == ado::DataType::numeric && reported.scale > 0 && !storage.decimal)
        return OracleNumbers::to_float;
    return OracleNumbers::kept;
}

int convert_oracle_numbers(const TableDefinition& table, const FieldRecord& field, OracleNumbers conversion)
{
    bool to_decimal = conversion == OracleNumbers::to_decimal;
    std::string_view name = table.name();
    std::string_view column = field.name;
    std::string second = std::string{column} + (to_decimal ? "__F" : "__D");
    std::string_view old_type = to_decimal ? "FLOAT" : "DECIMAL(28,8)";
    std::string_view new_type = to_decimal ? "DECIMAL(28,8)" : "FLOAT";

    auto run = [&](int step, const std::string& statement) {
        progress_printf("%s.%s (%d/10)", name, column, step);
        return table.database().execute_sql(statement);
    };
    trace_printf("\n**** %s.%s CONVERSIÓN MANUAL ESPECIAL DECIMAL <-> FLOAT\n", name, column);
    if (to_decimal) {
        constexpr std::string_view limit = "9999999999999999";
        if (run(1, text_printf("update %s set %s=%s where %s>%s", name, column, limit, column, limit)) != 0)
            trace_warning();
        if (run(2, text_printf("update %s set %s=-%s where %s<-%s", name, column, limit, column, limit)) != 0)
            trace_warning();
        if (run(3, text_printf("update %s set %s=ROUND(%s,%d)", name, column, column, 8)) != 0)
            trace_warning();
    }
    run(4, text_printf("alter table %s drop column %s", name, second)); // of an earlier conversion
    if (run(5, text_printf("alter table %s add %s %s", name, second, old_type)) != 0 ||
        run(6, text_printf("update %s set %s=%s", name, second, column)) != 0 ||
        run(7, text_printf("update %s set %s=null", name, column)) != 0)
        return -1;
    constexpr std::string_view change = "alter table %s modify %s %s";
    bool is_changed = run(8, text_printf(change, name, column, new_type)) == 0;
    if (!is_changed)
        trace_text("ERROR al convertir. No se cambia el tipo original\n");
    std::string bring_back = text_printf("update %s set %s=%s", name, column, second);
    if (run(9, bring_back) == 0)
        return is_changed ? 0 : -1;
    trace_text("ERROR al traspasar los datos.\n");
    if (is_changed && run(10, text_printf(change, name, column, old_type)) != 0)
        trace_warning();
    if (run(10, bring_back) != 0)
        trace_warning();
    return -1;
}

} // namespace database
