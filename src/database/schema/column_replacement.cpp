#include "database/schema/column_replacement.hpp"

#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "database/cursor.hpp"
#include "database/savepoint.hpp"
#include "database/schema/column_changes.hpp"
#include "database/schema/own_objects.hpp"
#include "database/schema/table_catalogue.hpp"
#include "database/transaction_scope.hpp"

namespace database {

using namespace core;

namespace {

// A second column that takes the place of the first one.
class Replacement {
public:
    Replacement(const TableDefinition& table, const FieldRecord& field)
        : table_(table)
        , database_(table.database())
        , engine_(database_.engine_type())
        , field_(field)
        , name_(text_printf("%.20s_tmp", field.name))
        , column_(field)
    {
        column_.name = name_;
    }

    const FieldRecord& column() const { return column_; }

    int add()
    {
        std::string statement = add_column_sql(table_.name(), column_, engine_, storage_of(database_));
        if (run(statement) == 0)
            return 0;
        // One that an interrupted change left behind is in the way.
        if (database_.connection()->cause() != ado::Cause::present)
            return -1;
        return drop_column(table_, name_) == 0 ? run(statement) : -1;
    }

    int give_up()
    {
        Cerror_mute keep_the_reason;
        std::ignore = drop_column(table_, name_); // else the next change does
        return -1;
    }

    // Some engines refuse to drop a column with its indexes, others cut them.
    int take_over()
    {
        std::vector<ReportedIndex> indexes;
        if (read_indexes_of(table_, field_.name, indexes) != 0)
            return -1;
        std::vector<std::string> statements;
        for (const ReportedIndex& index : indexes)
            statements.push_back(drop_index_sql(table_.name(), index.name, engine_));
        std::ranges::move(replace_column_sql(table_.name(), field_, name_, engine_, storage_of(database_)),
                          std::back_inserter(statements));
        for (const ReportedIndex& index : indexes)
            statements.push_back(create_index_sql(table_.name(), index.columns, index.name,
                                                  index.is_unique ? IndexKeys::unique : IndexKeys::repeated,
                                                  engine_));

        if (engine_ == EngineType::sql_server && drop_default_constraint(table_, field_.name) != 0)
            return -1;
        for (const std::string& statement : statements)
            if (run(statement) != 0)
                return -1;
        return 0;
    }

private:
    int run(const std::string& statement) { return database_.execute_sql(statement, nullptr, SqlTrace::on); }

    const TableDefinition& table_;
    Database& database_;
    EngineType engine_;
    const FieldRecord& field_;
    std::string name_;
    FieldRecord column_;
};

// The value as another column takes it; empty when there is nothing to write.
Cvar converted_value(const Cvar& value, const FieldRecord& to)
{
    if (value.is_empty() || (!is_text_type(to.type) && to.type != FieldType::binary))
        return value;
    std::string text = value.to_text();
    bool is_zero = value.type() != Cvar::Type::text && text == "0";
    if (text.empty() || (to.type == FieldType::text && is_zero))
        return {};
    if (to.type != FieldType::binary)
        return text;
    Cvar bytes;
    bytes.set_bytes(std::move(text));
    return bytes;
}

// What a shorter column loses is still in the log.
void trace_cut_text(const TableDefinition& table, const FieldRecord& to, int row, int id,
                    std::string_view text)
{
    trace_printf("%s.%d (ide=%d). %s (%s):\n[%s]->\n[%s]\n", table.name(), row, id, translate("TRUNCADO"),
                 to.name, to.secret ? "***" : text, to.secret ? "***" : str_left(text, to.length));
}

// No warning: an upgrade has most of them in another column by then.
int trace_texts_to_cut(const TableDefinition& table, const FieldRecord& field)
{
    ValueRows rows;
    if (!table.record().find_field("ide"))
        return 0;
    if (table.database().query_values(text_printf("select ide,[%s] from %s where MID([%s],%d,255)<>''",
                                                  field.name, table.name(), field.name, field.length + 1),
                                      rows) != 0)
        return -1;
    for (int number = 0; const std::vector<Cvar>& row : rows)
        trace_cut_text(table, field, ++number, row[0].to_int(), row[1].text());
    return 0;
}

} // namespace

int replace_column(const TableDefinition& table, const FieldRecord& field,
                   const std::function<int(const FieldRecord&)>& copy)
{
    Replacement replacement{table, field};
    auto replace = [&] {
        if (replacement.add() != 0)
            return -1;
        return copy(replacement.column()) == 0 ? replacement.take_over() : replacement.give_up();
    };
    if (table.database().engine_type() == EngineType::sqlite) {
        // People's own indexes may name it in a condition or in an expression.
        const std::string holders =
            text_printf("%s or (type='index' and tbl_name='%s' collate nocase and sql like '%%%s%%')",
                        views_and_triggers, table.name(), field.name);
        return change_wholly(table.database(), // an upgrade may go on without it
                             [&] { return without_objects(table.database(), holders, replace); });
    }
    // Where transactions hold changes of tables, a failure undoes them all.
    TransactionScope scope{table.database()};
    return scope.begin_transaction() == 0 && replace() == 0 ? scope.commit_transaction() : -1;
}

int copy_in_one_statement(const TableDefinition& table, const FieldRecord& from, const FieldRecord& to,
                          std::string_view value)
{
    std::string statement = text_printf("update %s set [%s]=%s", table.name(), to.name, value);
    if (to.required)
        statement += text_printf(" where [%s] is not null", from.name);
    int changed = 0;
    if (table.database().execute_sql(statement, &changed) != 0)
        return -1;
    trace_printf(" (%d %s)\n", changed, translate("Cambios"));
    return 0;
}

int convert_long_column(const TableDefinition& table, const FieldRecord& field, FieldType old_type)
{
    trace_printf("  %s.%s: %s (%d <> %d)\n", table.name(), field.name,
                 translate("Conversión especial campos Memo"), static_cast<int>(old_type),
                 static_cast<int>(field.type));
    return replace_column(table, field, [&](const FieldRecord& replacement) {
        std::string work = text_printf("   %s.%s: %s  (%s -> %s)", table.name(), field.name,
                                       translate("Pasar datos"), field.name, replacement.name);
        const bool has_bytes = table.database().engine_type() == EngineType::oracle; // in place of memos
        if (field.type != FieldType::text || old_type != FieldType::memo || has_bytes) {
            trace_printf("%s\n", work);
            return copy_column_values(table, field.name, replacement);
        }
        if (trace_texts_to_cut(table, field) != 0)
            return -1;
        trace_printf("%s ...", work);
        return copy_in_one_statement(table, field, replacement,
                                     text_printf("MID([%s],1,%d)", field.name, field.length));
    });
}

int copy_column_values(const TableDefinition& table, std::string_view from, const FieldRecord& to)
{
    DbCursor rows{table.database()};
    if (rows.open_cursor(text_printf("select ide,[%s],[%s] from %s", from, to.name, table.name()),
                         DbCursor::Use::editing) != 0)
        return -1;
    int result = 0;
    for (int row = 1; !rows.at_end(); ++row) {
        if (row % 100 == 0)
            progress_printf("%s.%s (%d)", table.name(), from, row);
        int id = rows.value("ide").to_int();
        Cvar value = converted_value(rows.value(from), to);
        if (to.type == FieldType::text && character_count(value.text()) > to.length) {
            trace_text("  *** AVISO: ");
            trace_cut_text(table, to, row, id, value.text());
            value = str_left(value.text(), to.length);
        }
        if (!value.is_empty() && rows.write_column(to.name, value) != 0) {
            trace_printf("%s.%d (ide=%d). %s. [%s]\n", table.name(), row, id, translate("Al grabar registro"),
                         last_error().message);
            result = -1;
        }
        if (rows.move_next() != 0)
            return -1;
    }
    return result;
}

} // namespace database
