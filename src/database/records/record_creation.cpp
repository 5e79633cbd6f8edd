#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "database/com_error.hpp"
#include "database/database.hpp"
#include "database/records/held_references.hpp"
#include "database/schema/ddl.hpp"
#include "database/transaction_scope.hpp"

#include <functional>

namespace database {

using namespace core;

namespace {

// "INSERT INTO con (ide,[emp],[cod]) VALUES (?,?,?)"
Statement insert_statement(const TableRecord& table, int id, const ColumnValues& values, EngineType engine)
{
    std::string columns;
    Statement markers{"?", id};
    for (auto& [column, value] : values) {
        const FieldRecord* field = table.find_field(column);
        columns += ",[" + column + ']';
        markers.add(",?", field ? value_for_column(*field, value, engine) : value);
    }
    Statement insert{text_printf("INSERT INTO %s (ide%s) VALUES (", table.name, columns)};
    return insert.add(markers).add(")");
}

int int_value(const ColumnValues& values, std::string_view column)
{
    const Cvar* value = column.empty() ? nullptr : values.find(column);
    return value ? value->to_int() : 0;
}

// Inserts the row of a new record under an id that nobody else has, at the end of its list.
class RowInsertion {
public:
    RowInsertion(const TableDefinition& table, ColumnValues& values)
        : table_(table)
        , database_(table.database())
        , values_(values)
        , order_(values.find(table.record().order) ? "" : table.record().order)
    {
    }

    int insert(int id)
    {
        if (id != 0)
            return insert_as(id);
        if (database_.uses_id_counter_table())
            return insert_counted([&] { return next_counter_id(); });
        if (database_.uses_sequences())
            return insert_counted([&] { return next_sequence_id(); });
        return insert_behind_last();
    }

private:
    int insert_as(int id)
    {
        // Whoever came first with this id has also taken the position that was the next one then.
        if (!order_.empty()) {
            const TableRecord& record = table_.record();
            const Read<int> last =
                table_.next_position(int_value(values_, record.parent), int_value(values_, record.key1));
            if (!last)
                return 0;
            values_.set(order_, *last + 64);
        }
        try {
            return database_.execute_sql(
                       insert_statement(table_.record(), id, values_, database_.engine_type())) == 0
                       ? id
                       : 0;
        } catch (const ado::Error& error) {
            report_com_error(error, table_.name());
            return 0;
        }
    }

    // Rows that came with an id of their own can lie in front of a counter, which skips them.
    int insert_counted(const std::function<int()>& next_id)
    {
        for (;;) {
            int id = next_id();
            if (id < 1)
                return 0;
            if (insert_as(id) != 0)
                return id;
            if (!is_taken(id))
                return 0;
        }
    }

    // Others may take the next id at the same moment: the one who comes second tries again, and at once, or
    // those who come later would always be faster. Each try waits until the other is done.
    int insert_behind_last()
    {
        constexpr int tries = 200;
        for (int attempt = 0; attempt < tries; ++attempt) {
            Cvar last;
            if (database_.query_scalar(text_printf("select MAX(ide) from %s", table_.name()), last) != 0)
                return 0;
            int id = last.to_int() + 1;
            if (insert_as(id) != 0)
                return id;
            if (!is_taken(id))
                return 0;
        }
        return 0;
    }

    bool is_taken(int id)
    {
        Cerror_mute keep_the_reason;
        return database_.row_exists(table_.name(), "ide", id) == 1;
    }

    int next_counter_id()
    {
        const Read<int> id = table_.next_counter_id();
        if (!id)
            return 0;
        if (*id < 1)
            error_printf("%s (%s)", translate("ide incorrecto"), table_.name());
        return *id;
    }

    int next_sequence_id()
    {
        if (database_.engine_type() == EngineType::oracle)
            return database_.query_int(text_printf("select %s_seq.nextval from  dual", table_.name()));
        Cvar id;
        if (database_.query_scalar(text_printf("select NEXT VALUE FOR %s%s_seq",
                                               schema_prefix(database_.engine_type()), table_.name()),
                                   id) == 0)
            return id.to_int();
        if (database_.query_scalar(text_printf("select MAX(ide) from %s", table_.name()), id) != 0)
            return 0;
        return id.to_int() + 2;
    }

    const TableDefinition& table_;
    Database& database_;
    ColumnValues& values_;
    std::string_view order_; // the column for the position, unless that is given
};

// The counter of a table begins behind the rows that it already has. Who comes second takes the next step.
Status begin_counter(const TableDefinition& table, const Statement& next_step)
{
    Database& database = table.database();
    Cvar last;
    if (database.query_scalar(text_printf("select MAX(ide) from %s", table.name()), last) != 0)
        return Status::failed;
    Statement insert{"INSERT INTO tal_ides (cod,ideult) VALUES (?,?)", table.name(), last.to_int() + 1};
    // There all who come second would hold the row, and wait for each other to change it.
    if (is_mysql(database.engine_type()))
        return database.execute_sql(insert.add(" ON DUPLICATE KEY UPDATE ideult=ideult+1"));
    int changed = 0;
    bool is_begun =
        database.execute_sql(insert) == 0 || (database.execute_sql(next_step, &changed) == 0 && changed == 1);
    return is_begun ? Status::done : Status::failed;
}

} // namespace

Read<int> TableDefinition::create_record(ColumnValues values, int id) const
{
    TransactionScope scope{*database_};
    if (scope.begin_transaction() != 0 || !hold_references(scope, *this, 0, values))
        return Read<int>::failed();
    id = RowInsertion{*this, values}.insert(id);
    if (id == 0) {
        error_printf("%s (%s): %s", translate("No se pudo crear registro"), name(), last_error().message);
        return Read<int>::failed();
    }
    if (!database_->new_record_defaults(*record_, id, values) || scope.commit_transaction() != 0)
        return Read<int>::failed();
    return id;
}

Read<int> TableDefinition::next_position(int parent, int group) const
{
    Statement highest{text_printf("select MAX(%s) from %s", record_->order, name())};
    auto only = [&](std::string_view column, int value) {
        if (!column.empty() && value != 0)
            highest.add(text_printf("%s%s=?", highest.values.empty() ? " where " : " and ", column), value);
    };
    only(record_->kind == TableKind::typed_code ? record_->key1 : "", group);
    only(record_->parent, parent);
    Cvar position;
    if (database_->query_scalar(highest, position) != 0)
        return Read<int>::failed();
    return position.to_int();
}

Read<int> TableDefinition::next_counter_id() const
{
    const Statement next_step{"update tal_ides set ideult=ideult+1 where cod=?", name()};
    int changed = 0;
    if (database_->execute_sql(next_step, &changed) != 0)
        return Read<int>::failed();
    if (changed == 0 && !begin_counter(*this, next_step))
        return Read<int>::failed();
    Cvar id;
    if (database_->query_scalar({"select ideult from tal_ides where cod=?", name()}, id) != 0)
        return Read<int>::failed();
    return id.to_int();
}

} // namespace database
