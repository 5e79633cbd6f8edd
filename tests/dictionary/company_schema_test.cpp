#include "dictionary/company_schema.hpp"

#include "dictionary/database_version.hpp"
#include "dictionary/schema_versions.hpp"
#include "schema_text.hpp"

#include <gtest/gtest.h>

#include <sstream>

namespace dictionary {

using database::FieldType;
using database::TableKind;

TEST(CompanySchema, HasAVersionForItsShape)
{
    const std::uint32_t shape = shape_of(company_schema.tables);
    ASSERT_EQ(program_db_version, last_version.version)
        << "write the new version and its shape into schema_versions.hpp: " << shape;
    EXPECT_EQ(shape, last_version.shape) << "the schema changed: new version, new step";
    EXPECT_EQ(shape_of(former_tables()), version_before.shape)
        << "write into schema_versions.hpp all that the last version changed";
}

TEST(CompanySchema, FindsEveryTable)
{
    for (auto& table : company_schema.tables)
        EXPECT_EQ(company_schema.find_table(table.name), &table) << table.name;
}

TEST(CompanySchema, DescribesTablesAsTheyStand)
{
    auto con = company_schema.find_table("CON");
    ASSERT_TRUE(con);
    EXPECT_EQ(con->description, "Conceptos");
    EXPECT_EQ(con->kind, TableKind::concept_master);
    EXPECT_EQ(con->key2, "cod");
    EXPECT_TRUE(con->unique_key);
    EXPECT_EQ(con->fields.size(), 19u);
    EXPECT_TRUE(con->fields[0].name == "ide" && con->fields[0].required);
    EXPECT_EQ(con->find_field("RES")->length, 128);

    // The tables that refer to a table know it, whichever of the two stands first.
    auto field = company_schema.find_table("dCam")->find_field("venide");
    EXPECT_EQ(field->reference, company_schema.find_table("dVen"));
    ASSERT_EQ(field->reference->referrers.size(), 1u);
    EXPECT_EQ(field->reference->referrers[0].field, field);

    EXPECT_EQ(company_schema.find_table("tal_ides")->find_field("ide"), nullptr);
    EXPECT_EQ(company_schema.find_table("tal_id"), nullptr);
    EXPECT_EQ(company_schema.find_table("dvf")->find_field("entide")->alternatives, "cli|ref");
}

TEST(SchemaCompiler, NamesTheLineOfAMistake)
{
    constexpr std::string_view good = "cli \"Clients\" code key=cod\n  cod t24, res t48\n";
    struct {
        std::string_view text;
        int line;
        std::string_view message;
    } cases[] = {
        {"  ageide>agent", 3, "column ageide refers to the unknown table \"agent\""},
        {"  ageide t8>cli", 3, "column ageide refers to a table and is no integer"},
        {"  nam t24, COD", 3, "column cli.COD stands twice"},
        {"  nam t24 fax t24", 3, "unknown word \"fax\" at column nam"},
        {"  nam t0", 3, "unknown word \"t0\" at column nam"},
        {"  index nam nam", 3, "table cli has no column \"nam\""},
        {"  index cod cod single", 3, "an index is written: index NAME COLUMN|COLUMN [unique]"},
        {"CLI \"Again\" plain\n  nam", 3, "table CLI stands twice"},
        {"age \"Agents\" typed key=cod\n  cod", 3, "a typed table has 2 key columns, age has 1"},
        {"age \"Agents\" code key=code\n  cod", 3, "table age has no column \"code\""},
        {"age \"Agents\" coded\n  cod", 3, "unknown kind of table \"coded\""},
        {"age \"Agents\" plain", 3, "table age has no columns"},
        {"age \"Agents\" plain\n  like clients", 3, "age cannot be like \"clients\""},
    };
    for (auto& [text, line, message] : cases) {
        std::stringstream stream;
        stream << good << text;
        auto mistakes = schema::read_schema(stream).mistakes;
        ASSERT_FALSE(mistakes.empty()) << text;
        EXPECT_EQ(mistakes[0].message, message);
        EXPECT_EQ(mistakes[0].line, line) << message;
    }
}

} // namespace dictionary
