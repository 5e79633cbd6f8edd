#pragma once

#include "ado/connection.hpp"
#include "database/connection_descriptor.hpp"
#include "database/engine.hpp"
#include "database/records/table_definition.hpp"
#include "database/records/table_record.hpp"
#include "database/statement.hpp"

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace database {

// The rows of a query: values[row][column].
using ValueRows = std::vector<std::vector<Cvar>>;

enum class SqlTrace { off, on };

// A cell as an int, a double or a std::string.
template <typename Value>
Value value_as(const Cvar& value)
{
    if constexpr (std::is_same_v<Value, std::string>)
        return value.to_text();
    else if constexpr (std::is_same_v<Value, double>)
        return value.to_double();
    else
        return value.to_int();
}

// One database: its open connection with what the layers above ask about it. It serves one
// thread at a time. Operations answer 0, or -1 with the reason in the last-error record.
class Database {
public:
    explicit Database(const Schema& schema = {}); // constant tables, which outlive the database
    virtual ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    // Connecting. The text comes from build_connection_string.
    using Missing = ado::Connection::Missing;
    int connect_database(std::string_view connection_text, Missing missing = Missing::refuse);
    int attach_connection(std::shared_ptr<ado::Connection> connection); // stays open when this one closes
    virtual int close();
    bool is_open() const; // also when the server was restarted: then connect_database begins anew

    const std::shared_ptr<ado::Connection>& connection() const { return connection_; }
    std::string connection_text() const; // as it was given; empty when closed
    std::string descriptor_text(DescriptorUser user) const;
    std::string access_file_name() const; // empty on other engines
    std::string connection_property(std::string_view name) const;
    bool is_on_cluster() const { return !connection_property("Cluster").empty(); }
    EngineType engine_type() const { return engine_type_; }
    DatabaseRole role() const { return role_; }
    void set_system_role() { role_ = DatabaseRole::system; }
    // Differs after every connect, attach, close and rollback: caches of this database compare it.
    std::uint64_t stamp() const { return stamp_; }
    void renew_stamp();

    // Whether rows may be changed, and deleted although others refer to them.
    bool is_editable() const { return editable_; }
    void set_editable(bool editable) { editable_ = editable; }
    bool is_admin() const { return admin_; }
    void set_admin(bool admin) { admin_ = admin; }

    // The statement as this engine understands it.
    virtual Statement in_engine_sql(Statement statement) const;
    // Runs a statement that answers no rows.
    [[nodiscard]] int execute_sql(const Statement& statement, int* changed_rows = nullptr,
                                  SqlTrace trace = SqlTrace::off);

    // The first row of a query. No row is a success that leaves the values empty.
    int query_scalar(const Statement& statement, Cvar& value);
    int query_row(const Statement& statement, std::initializer_list<Cvar*> values);
    // The same value, empty also after an error, which is counted: ask read_value where that makes a
    // difference.
    int query_int(const Statement& statement);
    double query_double(const Statement& statement);
    std::string query_text(const Statement& statement);

    // Forms that answer a value and nothing else, such as these, give an empty one for what could not be
    // read. Whatever was decided meanwhile must not be stored: see Readings.
    int failed_reads() const { return failed_reads_; }
    void count_failed_read() { ++failed_reads_; }

    // All rows: whole, or each column in a list of its own.
    int query_values(const Statement& statement, ValueRows& rows);
    int query_int_list(const Statement& statement, std::vector<int>& values)
    {
        return query_lists(statement, values);
    }
    template <typename... Values>
    int query_lists(const Statement& statement, std::vector<Values>&... lists);

    // The descriptors of the other databases that this one works with.
    int external_connections(std::vector<std::string>& descriptors);
    bool is_free_sqlserver_edition();

    // 1 when a row of the table has this number in the column, 0 when none, -1 when asking failed.
    int row_exists(std::string_view table, std::string_view column, int value);
    int find_first_id(std::string_view table, std::string_view column, int value);

    // The tables that this database is made of, named in any letter case.
    const Schema& schema() const { return schema_; }
    std::optional<TableDefinition> find_table(std::string_view name);
    const FieldRecord* find_column(std::string_view table_and_column) const; // "con.res"
    FieldType column_type(std::string_view table_and_column) const;

    // What a company database answers in its own way.
    virtual int current_company() const { return 0; }
    virtual bool is_multi_company() const { return false; }
    virtual bool uses_sequences() const { return engine_type_ == EngineType::oracle; }
    virtual bool uses_id_counter_table() const { return false; }
    virtual bool uses_decimal_columns() const { return false; }
    virtual int amount_decimals() const { return 2; }
    virtual int price_decimals() const { return 2; }
    virtual int quantity_decimals() const { return 0; }
    virtual int second_amount_decimals() const { return 2; } // divisa_decs
    virtual bool is_system_table(std::string_view) const { return false; }
    virtual bool is_auxiliary_table(std::string_view) const { return false; }
    // The rows of a code table that a code stands for.
    virtual Statement code_condition(const TableRecord& table, std::string_view code);
    virtual std::string record_caption(const TableRecord&, int /*id*/) { return {}; }
    // Writes the default values of a row that was just inserted, beside those given.
    virtual Status new_record_defaults(const TableRecord&, int /*id*/, const ColumnValues& /*given*/)
    {
        return Status::done;
    }

private:
    friend class TransactionScope;
    void take(std::shared_ptr<ado::Connection> connection);

    Schema schema_;
    std::shared_ptr<ado::Connection> connection_;
    std::string connection_text_;
    EngineType engine_type_ = EngineType::none;
    DatabaseRole role_ = DatabaseRole::ordinary;
    std::uint64_t stamp_ = 0;
    int transaction_depth_ = 0;
    int failed_reads_ = 0;
    bool owns_connection_ = false;
    bool editable_ = false;
    bool admin_ = false;
};

// The first value of a query, 0 or empty when there is no row.
template <typename Value>
core::Read<Value> read_value(Database& database, const Statement& query)
{
    Cvar value;
    return database.query_scalar(query, value) == 0 ? core::Read{value_as<Value>(value)}
                                                    : core::Read<Value>::failed();
}

// Whether all that was asked of a database since this was made could be read.
class Readings {
public:
    explicit Readings(const Database& database)
        : database_(database)
        , failed_before_(database.failed_reads())
    {
    }
    Status status() const
    {
        return database_.failed_reads() == failed_before_ ? Status::done : Status::failed;
    }

private:
    const Database& database_;
    int failed_before_;
};

template <typename... Values>
int Database::query_lists(const Statement& statement, std::vector<Values>&... lists)
{
    (lists.clear(), ...);
    ValueRows rows;
    if (query_values(statement, rows) != 0)
        return -1;
    for (std::vector<Cvar>& row : rows) {
        row.resize(sizeof...(lists));
        std::size_t column = 0;
        (lists.push_back(value_as<Values>(row[column++])), ...);
    }
    return 0;
}

} // namespace database
