/*
 * Compares the SQL text built for creating a table, changing its columns and dropping or creating
 * indexes with the exact words expected for various engines. No database is opened: the tests hand
 * constant records or plain names together with an EngineType to the builders and compare what
 * comes back. Expectations stand in local arrays of cases, one engine to a case, and a loop runs
 * through them. Spaces and line breaks count, so a change of layout in a builder fails here just
 * as a change of meaning does.
 */
#include "database/schema/ddl.hpp"

#include <gtest/gtest.h>

namespace database {
namespace {

using enum EngineType;

// The length of 300 is chosen to pass 255, where only the Access case is cut to VARCHAR(255). The
// order matters as well, because the test of column changes takes the third entry, "mod", by its
// position.
constexpr FieldRecord fields[] = {
    {.name = "ide", .type = FieldType::integer, .required = true},
    {.name = "cod", .type = FieldType::text, .length = 300, .required = true},
    {.name = "mod", .type = FieldType::small_integer},
    {.name = "imp", .type = FieldType::amount},
    {.name = "tex", .type = FieldType::memo},
};
// The capital in the name shows which engines keep it: MariaDB is expected to say "inv", the
// others "Inv". Although key1 names "cod", the expected statements hold no index on it, only the
// key on "ide".
constexpr TableRecord inventory{.name = "Inv", .kind = TableKind::code, .key1 = "cod", .fields = fields};

TEST(Ddl, CreatesATableInTheWordsOfEachEngine)
{
    // The statements are a list because SQLite needs two: its table is created without a key, and
    // a unique index on "ide" follows. The other engines state the key within CREATE TABLE, some
    // behind the column and some as a named constraint.
    struct {
        EngineType engine;
        std::vector<std::string> statements;
    } cases[] = {
        {access,
         {"CREATE TABLE [Inv] ([ide] INTEGER DEFAULT 0 NOT NULL,\n[cod] VARCHAR(255) DEFAULT '' NOT NULL,\n"
          "[mod] TINYINT DEFAULT 0,\n[imp] FLOAT DEFAULT 0,\n[tex] TEXT DEFAULT NULL "
          ",CONSTRAINT [Inv_indide] PRIMARY KEY NONCLUSTERED ([ide]) )"}},
        {sql_server,
         {"CREATE TABLE dbo.Inv ([ide] INTEGER DEFAULT 0 NOT NULL,\n[cod] VARCHAR(300) DEFAULT '' NOT NULL,\n"
          "[mod] TINYINT DEFAULT 0,\n[imp] FLOAT DEFAULT 0,\n[tex] TEXT DEFAULT NULL "
          ",CONSTRAINT [Inv_indide] PRIMARY KEY CLUSTERED ([ide]) )"}},
        {oracle,
         {"CREATE TABLE Inv (ide INTEGER DEFAULT 0 NOT NULL PRIMARY KEY,\n"
          "cod VARCHAR(300 char) DEFAULT '' NOT NULL,\nmod SMALLINT DEFAULT 0,\nimp FLOAT DEFAULT 0,\n"
          "tex BLOB DEFAULT NULL )"}},
        {mariadb,
         {"CREATE TABLE inv (`ide` INTEGER DEFAULT 0 NOT NULL PRIMARY KEY,\n"
          "`cod` VARCHAR(300) DEFAULT '' NOT NULL,\n`mod` SMALLINT DEFAULT 0,\n`imp` DOUBLE DEFAULT 0,\n"
          "`tex` LONGTEXT DEFAULT NULL )"}},
        {sqlite,
         {"CREATE TABLE Inv ([ide] INTEGER DEFAULT 0 NOT NULL,\n[cod] VARCHAR(300) DEFAULT '' NOT NULL,\n"
          "[mod] TINYINT DEFAULT 0,\n[imp] FLOAT DEFAULT 0,\n[tex] TEXT DEFAULT NULL )",
          "CREATE UNIQUE INDEX Inv_indide ON Inv(ide)"}},
    };
    for (const auto& it : cases)
        EXPECT_EQ(create_table_sql(inventory, it.engine), it.statements);
}

// For SQLite one statement is proof enough, since a key would add a second one. SQL Server has one
// statement either way, so its text is compared too, and must hold no CONSTRAINT.
TEST(Ddl, ATableOfTheSystemHasNoKey)
{
    constexpr FieldRecord code[] = {{.name = "cod", .type = FieldType::text, .length = 8}};
    const TableRecord table{.name = "usucon", .kind = TableKind::system, .fields = code};
    for (EngineType engine : {sql_server, sqlite})
        EXPECT_EQ(create_table_sql(table, engine).size(), 1u);
    EXPECT_EQ(create_table_sql(table, sql_server)[0],
              "CREATE TABLE dbo.usucon ([cod] VARCHAR(8) DEFAULT '' )");
}

TEST(Ddl, ChangesColumnsAsEachEngineCan)
{
    // An empty "change" means that the engine has no statement for altering a column in place, as
    // with SQLite. "replace" drops the old column before the other one takes its name, since two
    // columns cannot share it; MariaDB does both in one statement, the others in two that must
    // keep this order.
    struct {
        EngineType engine;
        std::string_view add, change;
        std::vector<std::string> replace;
        std::string_view drop_index;
    } cases[] = {
        {access,
         "ALTER TABLE Inv ADD [mod] TINYINT DEFAULT 0",
         "ALTER TABLE Inv ALTER COLUMN [mod] TINYINT",
         {"ALTER TABLE Inv DROP COLUMN [mod]", "ALTER TABLE Inv RENAME COLUMN [x] TO [mod]"},
         "drop index i on Inv"},
        {sql_server,
         "ALTER TABLE Inv ADD [mod] TINYINT DEFAULT 0",
         "ALTER TABLE Inv ALTER COLUMN [mod] TINYINT",
         {"ALTER TABLE Inv DROP COLUMN [mod]", "EXEC sp_rename 'Inv.x', 'mod', 'COLUMN'"},
         "drop index Inv.i"},
        {oracle,
         "ALTER TABLE Inv ADD mod SMALLINT DEFAULT 0",
         "ALTER TABLE Inv MODIFY mod SMALLINT",
         {"ALTER TABLE Inv DROP COLUMN mod", "ALTER TABLE Inv RENAME COLUMN x TO mod"},
         "drop index i"},
        {mariadb,
         "ALTER TABLE inv ADD `mod` SMALLINT DEFAULT 0",
         "ALTER TABLE inv MODIFY `mod` SMALLINT DEFAULT 0",
         {"ALTER TABLE inv DROP COLUMN `mod`, CHANGE `x` `mod` SMALLINT DEFAULT 0"},
         "drop index i on inv"},
        {sqlite,
         "ALTER TABLE Inv ADD [mod] TINYINT DEFAULT 0",
         "",
         {"ALTER TABLE Inv DROP COLUMN [mod]", "ALTER TABLE Inv RENAME COLUMN [x] TO [mod]"},
         "drop index i"},
    };
    // A small integer that is not required, so NOT NULL appears nowhere, and the type reads
    // TINYINT or SMALLINT depending on the engine.
    const FieldRecord& field = fields[2];
    for (const auto& it : cases) {
        EXPECT_EQ(add_column_sql("Inv", field, it.engine), it.add);
        EXPECT_EQ(change_column_sql("Inv", field, it.engine), it.change);
        // Here "x" is the column that stays and is called "mod" afterwards.
        EXPECT_EQ(replace_column_sql("Inv", field, "x", it.engine), it.replace);
        EXPECT_EQ(drop_index_sql("Inv", "i", it.engine), it.drop_index);
    }
}

TEST(Ddl, IndexesAreNamedAfterTheirColumns)
{
    // An empty name is derived from the columns. "cod|emp" gives con_codemp, but Informix gets
    // shorter names: of two columns the first three letters each, so "ortproide|fabproide" ends in
    // ortfab, and of a single one the first seven, so "obridecosnide" ends in obridec. Oracle
    // keeps both columns in full. A given name such as "m" is only put behind the table, which
    // MySQL has in small letters.
    struct {
        EngineType engine;
        std::string_view table, columns, name;
        IndexKeys keys;
        std::string_view statement;
    } cases[] = {
        {sql_server, "con", "cod|emp", "", IndexKeys::unique,
         "CREATE UNIQUE INDEX con_codemp ON con([cod],[emp])"},
        {mysql, "dVen", "mod", "m", IndexKeys::repeated, "CREATE INDEX dven_m ON dven(`mod`)"},
        {informix, "ortprocan", "ortproide|fabproide", "", IndexKeys::repeated,
         "CREATE INDEX ortprocan_ortfab ON ortprocan(ortproide,fabproide)"},
        {informix, "obrparpre", "obridecosnide", "", IndexKeys::repeated,
         "CREATE INDEX obrparpre_obridec ON obrparpre(obridecosnide)"},
        {oracle, "ortprocan", "ortproide|fabproide", "", IndexKeys::repeated,
         "CREATE INDEX ortprocan_ortproidefabproide ON ortprocan(ortproide,fabproide)"},
    };
    for (const auto& it : cases)
        EXPECT_EQ(index_statement(it.table, it.columns, it.name, it.keys, it.engine), it.statement);
}

} // namespace
} // namespace database
