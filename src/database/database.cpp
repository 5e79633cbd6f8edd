#include "database/database.hpp"

#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "database/com_error.hpp"
#include "database/sql/sql_dialect.hpp"
#include "database/sql/sql_rewriting.hpp"

#include <atomic>

namespace database {

using namespace core;

Database::Database(const Schema& schema)
    : schema_(schema)
{
    renew_stamp();
}

Database::~Database()
{
    Cerror_mute keep_the_last_error;
    Database::close();
}

void Database::renew_stamp()
{
    static std::atomic<std::uint64_t> last_stamp{0};
    stamp_ = ++last_stamp;
}

int Database::connect_database(std::string_view connection_text, Missing missing)
{
    std::string text{connection_text}; // may be this database's own, which closing forgets
    if (close() != 0)
        return -1;
    try {
        auto connection = std::make_shared<ado::Connection>();
        connection->open(text, missing);
        take(std::move(connection));
    } catch (const ado::Error& error) {
        return report_com_error(error);
    }
    connection_text_ = std::move(text);
    owns_connection_ = true;
    return 0;
}

int Database::attach_connection(std::shared_ptr<ado::Connection> connection)
{
    if (!connection)
        return error_text(translate("No se existe BD"));
    if (close() != 0)
        return -1;
    try {
        take(std::move(connection));
        return 0;
    } catch (const ado::Error& error) {
        return report_com_error(error);
    }
}

void Database::take(std::shared_ptr<ado::Connection> connection)
{
    ConnectionDescriptor descriptor = read_connection_properties(*connection);
    engine_type_ = descriptor.engine;
    role_ = database_role(descriptor);
    connection_ = std::move(connection);
    set_editable(true);
    renew_stamp();
}

int Database::close()
{
    int result = 0;
    if (owns_connection_ && is_open()) {
        try {
            connection_->close();
        } catch (const ado::Error& error) {
            result = report_com_error(error);
        }
    }
    connection_.reset();
    connection_text_.clear();
    engine_type_ = EngineType::none;
    role_ = DatabaseRole::ordinary;
    transaction_depth_ = 0;
    owns_connection_ = editable_ = admin_ = false;
    renew_stamp();
    return result;
}

bool Database::is_open() const
{
    return connection_ && connection_->is_open();
}

std::string Database::connection_text() const
{
    return is_open() ? connection_text_ : std::string{};
}

std::string Database::descriptor_text(DescriptorUser user) const
{
    if (!is_open())
        return {};
    return format_connection_descriptor(read_connection_properties(*connection_), user);
}

std::string Database::access_file_name() const
{
    if (engine_type_ != EngineType::access || !is_open())
        return {};
    return read_connection_properties(*connection_).catalog;
}

std::string Database::connection_property(std::string_view name) const
{
    if (!connection_)
        return {};
    try {
        return connection_->property(name);
    } catch (const ado::Error& error) {
        report_com_error(error, text_printf("{ %s }", name));
        return {};
    }
}

Statement Database::in_engine_sql(Statement statement) const
{
    return translate_sql_if_needed(rewrite_sql_dialect(std::move(statement), engine_type_),
                                   dialect_of_engine(engine_type_));
}

int Database::execute_sql(const Statement& statement, int* changed_rows, SqlTrace trace)
{
    if (!is_open())
        return 0;
    if (changed_rows)
        *changed_rows = 0;
    bool traced = trace == SqlTrace::on;
    if (traced)
        trace_printf("SQL>\t%s \t...", statement.text);
    try {
        Statement sent = in_engine_sql(statement);
        int changed = connection_->execute(sent.text, sent.values);
        if (changed_rows)
            *changed_rows = changed;
        if (traced)
            trace_printf("\tOK\t%d cambios.\n", changed);
        return 0;
    } catch (const ado::Error& error) {
        report_com_error(error, statement.text);
        if (traced)
            trace_printf("ERROR (0006): %s\n", last_error().message);
        return -1;
    }
}

std::optional<TableDefinition> Database::find_table(std::string_view name)
{
    const TableRecord* record = schema_.find_table(name);
    return record ? std::optional<TableDefinition>{{*this, *record}} : std::nullopt;
}

Statement Database::code_condition(const TableRecord& table, std::string_view code)
{
    return {text_printf("%s=?", table.key1), code};
}

const FieldRecord* Database::find_column(std::string_view table_and_column) const
{
    table_and_column = trim_view(table_and_column);
    std::size_t point = table_and_column.find('.');
    if (point == std::string_view::npos)
        return nullptr;
    const TableRecord* table = schema_.find_table(table_and_column.substr(0, point));
    return table ? table->find_field(table_and_column.substr(point + 1)) : nullptr;
}

FieldType Database::column_type(std::string_view table_and_column) const
{
    const FieldRecord* column = find_column(table_and_column);
    return column ? column->type : FieldType::none;
}

} // namespace database
