/*
 * Builds the fixture on which database tests run once for each engine of their suite. Its
 * constructor makes a new database for the engine at hand, connects, and turns the table records
 * into statements executed in one transaction, so a test starts with empty tables. The connection
 * text is kept to let a test close the database and open the same one again.
 */
#pragma once

#include "core/error_record.hpp"
#include "database/database.hpp"
#include "database/schema/ddl.hpp"
#include "database/transaction_scope.hpp"
#include "engines.hpp"

#include <gtest/gtest.h>

#include <string>

namespace database {

// Three tables like those of a company: concepts, the lines of one, and a twin of the concepts.
inline constexpr FieldRecord concept_fields[] = {
    {.name = "ide", .type = FieldType::integer, .required = true},
    {.name = "emp", .type = FieldType::integer},
    {.name = "tip", .type = FieldType::integer},
    {.name = "cod", .type = FieldType::text, .length = 24},
    {.name = "res", .type = FieldType::text, .length = 255},
    {.name = "pre", .type = FieldType::price},
    {.name = "fec", .type = FieldType::integer_date},
    {.name = "tex", .type = FieldType::memo},
    {.name = "fot", .type = FieldType::binary},
    {.name = "mod", .type = FieldType::integer}, // a word of SQL on MariaDB
};
inline constexpr FieldRecord line_fields[] = {
    {.name = "ide", .type = FieldType::integer, .required = true},
    {.name = "conide", .type = FieldType::integer},
    {.name = "can", .type = FieldType::quantity},
    {.name = "pre", .type = FieldType::price},
};
// The twin shares the field array of the concepts, so a column added there appears in both. Its
// name mixes upper and lower case, which matters on engines that tell table names apart by case.
inline constexpr TableRecord test_tables[] = {
    {.name = "con",
     .description = "Conceptos",
     .kind = TableKind::concept_master,
     .key1 = "tip",
     .key2 = "cod",
     .fields = concept_fields},
    {.name = "lin",
     .description = "Líneas",
     .kind = TableKind::detail,
     .key1 = "conide",
     .fields = line_fields},
    {.name = "gEm", .description = "Gemelos", .kind = TableKind::plain, .fields = concept_fields},
};

// Runs each test on every engine, in a database of its own.
class DatabaseTest : public testing::TestWithParam<EngineType> {
protected:
    explicit DatabaseTest(const Schema& schema = {.tables = test_tables})
        : db(schema)
        , connection_text(new_database(GetParam(), "test", folder))
    {
        // Checks in a constructor have to be EXPECT: the ASSERT macros return from the function,
        // which gtest does not support here.
        EXPECT_EQ(db.connect_database(connection_text, Database::Missing::create), 0) << error();
        TransactionScope scope{db};
        EXPECT_EQ(scope.begin_transaction(), 0);
        for (const TableRecord& table : schema.tables)
            for (const std::string& statement : create_table_sql(table, db.engine_type()))
                run(statement);
        EXPECT_EQ(scope.commit_transaction(), 0);
    }

    // A failed ASSERT leaves only this function; the calling test goes on.
    void run(const Statement& statement) { ASSERT_EQ(db.execute_sql(statement), 0) << error(); }
    static std::string error() { return core::last_error().message; }

    // The order of these members matters. The folder must exist before the connection text is made
    // from it, and it is destroyed after the database has gone.
    TemporaryFolder folder;
    Database db;
    std::string connection_text;
};

} // namespace database
