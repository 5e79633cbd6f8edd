#include "ado/catalogue.hpp"

#include "core/translation/translation.hpp"

#include <algorithm>
#include <array>

namespace ado {

namespace {

struct Query {
    std::string_view all;
    std::string_view of_table;
    std::string_view order = {};
};

struct Catalogue {
    std::string_view engine; // part of its name
    Query tables;
    Query columns; // the third is the declaration: "varchar(40)"
    Query indexes; // the columns of one after the other
};

constexpr Query mariadb_tables = {"select table_name from information_schema.tables where "
                                  "table_schema=database() and table_type='BASE TABLE'",
                                  " and table_name=lower(?)"};
constexpr Query mariadb_columns = {"select table_name, column_name, column_type from "
                                   "information_schema.columns where table_schema=database()",
                                   " and table_name=lower(?)"};
constexpr Query mariadb_indexes = {"select table_name, index_name, column_name, non_unique=0, "
                                   "index_name='PRIMARY' from information_schema.statistics "
                                   "where table_schema=database()",
                                   " and table_name=lower(?)"};

constexpr Catalogue catalogues[] = {
    {.engine = "SQLite",
     .tables = {"select name from sqlite_schema where type='table' and name not like 'sqlite%'",
                " and name=? collate nocase"},
     .columns = {"select t.name, c.name, c.type from sqlite_schema t join pragma_table_info(t.name) c where "
                 "t.type='table'",
                 " and t.name=? collate nocase"},
     // Without those that the engine makes for itself.
     .indexes = {"select t.name, i.name, c.name, i.\"unique\", 0 from sqlite_schema t join "
                 "pragma_index_list(t.name) i "
                 "join pragma_index_info(i.name) c where t.type='table' and i.origin='c'",
                 " and t.name=? collate nocase"}},
    {.engine = "MariaDB", .tables = mariadb_tables, .columns = mariadb_columns, .indexes = mariadb_indexes},
    {.engine = "MySQL", .tables = mariadb_tables, .columns = mariadb_columns, .indexes = mariadb_indexes},
    {.engine = "SQL Server",
     .tables = {"select table_name from information_schema.tables where table_type='BASE TABLE'",
                " and table_name=?"},
     .columns = {"select table_name, column_name, concat(data_type, '(', coalesce(character_maximum_length, "
                 "numeric_precision), ',', numeric_scale, ')') from information_schema.columns where 1=1",
                 " and table_name=?"},
     .indexes =
         {"select object_name(i.object_id), i.name, c.name, i.is_unique, i.is_primary_key from sys.indexes i "
          "join sys.index_columns x on x.object_id=i.object_id and x.index_id=i.index_id join sys.columns c "
          "on "
          "c.object_id=x.object_id and c.column_id=x.column_id where i.name is not null",
          " and i.object_id=object_id(?)", " order by i.object_id, i.index_id, x.key_ordinal"}},
    {.engine = "Oracle",
     .tables = {"select table_name from user_tables where 1=1", " and table_name=upper(?)"},
     .columns = {"select table_name, column_name, data_type || '(' || coalesce(data_precision, char_length) "
                 "|| ',' || "
                 "data_scale || ')' from user_tab_columns where 1=1",
                 " and table_name=upper(?)"},
     .indexes = {"select i.table_name, i.index_name, c.column_name, case i.uniqueness when 'UNIQUE' then 1 "
                 "else 0 end, "
                 "(select count(*) from user_constraints k where k.index_name=i.index_name and "
                 "k.constraint_type='P') "
                 "from user_indexes i join user_ind_columns c on c.index_name=i.index_name where 1=1",
                 " and i.table_name=upper(?)", " order by i.table_name, i.index_name, c.column_position"}},
};

const Catalogue& catalogue_of(const Connection& connection)
{
    std::string engine = connection.property("DBMS Name");
    auto found = std::ranges::find_if(
        catalogues, [&](const Catalogue& catalogue) { return contains_name(engine, catalogue.engine); });
    if (found == std::end(catalogues))
        throw Error(ErrorCode::other, "ado",
                    core::translate_printf("No se conoce el catálogo de la BD: %s", engine));
    return *found;
}

void name_fields(RowBuffer& rows, std::initializer_list<const char*> names)
{
    rows.fields.resize(names.size());
    for (Field* field = rows.fields.data(); const char* name : names)
        (field++)->name = name;
}

// Declarations become the types that the schema comparison knows.
RowBuffer described_columns(const RowBuffer& declared)
{
    RowBuffer columns;
    name_fields(columns,
                {"TABLE_NAME", "COLUMN_NAME", "DATA_TYPE", "CHARACTER_MAXIMUM_LENGTH", "NUMERIC_SCALE"});
    for (std::size_t row = 0; row < declared.size(); ++row) {
        Field field = declared_field(declared.value(row, 2).text());
        columns.add(declared.value(row, 0));
        columns.add(declared.value(row, 1));
        columns.add(static_cast<int>(field.type));
        columns.add(field.type == DataType::variable_wide_character ? Cvar(field.size) : Cvar());
        columns.add(field.scale);
    }
    return columns;
}

} // namespace

RowBuffer read_catalogue(Connection& connection, Schema schema, const std::string& table)
{
    const Catalogue& catalogue = catalogue_of(connection);
    const Query& query = schema == Schema::tables    ? catalogue.tables
                         : schema == Schema::columns ? catalogue.columns
                                                     : catalogue.indexes;
    std::string sql{query.all};
    std::vector<Cvar> values;
    if (!table.empty()) {
        sql += query.of_table;
        values.push_back(table);
    }
    sql += query.order;
    RowBuffer rows;
    connection.run(sql, values, rows);
    if (schema == Schema::columns)
        return described_columns(rows);
    if (schema == Schema::tables)
        name_fields(rows, {"TABLE_NAME"});
    else
        name_fields(rows, {"TABLE_NAME", "INDEX_NAME", "COLUMN_NAME", "UNIQUE", "PRIMARY_KEY"});
    return rows;
}

} // namespace ado
