#pragma once

#include "core/error_record.hpp"
#include "database/schema/database_creation.hpp"
#include "database/schema/table_catalogue.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/database_version.hpp"
#include "engines.hpp"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace dictionary {

// An open company on each engine, with the tables that a test needs, and indexes only on those of
// all tests: everything would take MariaDB a minute.
class CompanyTest : public testing::TestWithParam<EngineType> {
protected:
    explicit CompanyTest(const std::vector<std::string_view>& tables = {})
        : connection_text(database::new_database(GetParam(), "company", folder))
    {
        EXPECT_EQ(company.connect_database(connection_text, CompanyDatabase::Missing::create), 0) << error();
        database::TransactionScope scope{company};
        EXPECT_EQ(scope.begin_transaction(), 0);
        for (std::string_view table : {"ver", "cab", "con", "log", "sercon", "conest", "consubtip"})
            create_table(table, database::WithIndexes::yes);
        for (std::string_view table : tables)
            create_table(table, database::WithIndexes::no);
        EXPECT_TRUE(company.table("ver").create_record({{"ver", program_db_version}}, 1));
        EXPECT_TRUE(company.table("con").create_record({{"emp", 0}, {"tip", 1}, {"cod", "."}}, 1));
        EXPECT_EQ(scope.commit_transaction(), 0);
        EXPECT_TRUE(company.open_company_database(connection_text)) << error();
    }

    // One that is there already stays: a test may name it beside those that its fixture makes.
    void create_table(std::string_view name, database::WithIndexes indexes)
    {
        const auto table = company.table(name);
        if (database::table_exists(table) == 1)
            return;
        EXPECT_EQ(database::create_table(company, table.record(), indexes), 0) << error();
    }

    void create_tables(const std::vector<std::string_view>& names)
    {
        for (std::string_view name : names)
            create_table(name, database::WithIndexes::no);
    }

    static std::string error() { return core::last_error().message; }

    void set_parameter(std::string_view code, std::string_view value,
                       int of_company = ParameterCache::current_company)
    {
        ASSERT_TRUE(company.parameters().set_parameter(code, value, of_company, ParameterCache::Audit::skip))
            << error();
        ASSERT_TRUE(company.parameters().load_settings()) << error();
    }

    // The rows of a query, "a b|c d".
    std::string rows(const Statement& query)
    {
        database::ValueRows found;
        EXPECT_EQ(company.query_values(query, found), 0) << error();
        std::string text;
        for (auto& row : found) {
            text += text.empty() ? "" : "|";
            for (auto& value : row)
                text += (&value == &row.front() ? "" : " ") + value.to_text();
        }
        return text;
    }

    TemporaryFolder folder;
    std::string connection_text;
    CompanyDatabase company;
};

using database::all_engines;

} // namespace dictionary
