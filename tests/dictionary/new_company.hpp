#pragma once

#include "core/error_record.hpp"
#include "dictionary/company_database.hpp"
#include "temporary_folder.hpp"

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

namespace dictionary {

inline std::string connection_string(const std::string& file)
{
    return database::build_connection_string(database::parse_connection_descriptor(file + " (SQLITE)"));
}

// A complete company database on SQLite, made once. Each test works on a copy.
class NewCompanyTest : public testing::Test {
protected:
    NewCompanyTest()
    {
        static TemporaryFolder made;
        static const std::string original = make(made / "new.db");
        std::filesystem::copy_file(original, file);
        EXPECT_TRUE(reopen()) << core::last_error().message;
    }

    core::Status reopen() { return database.open_company_database(connection_string(file)); }

    TemporaryFolder folder;
    const std::string file = folder / "company.db";
    CompanyDatabase database;

private:
    static std::string make(const std::string& path)
    {
        CompanyDatabase database;
        EXPECT_EQ(database.connect_database(connection_string(path), CompanyDatabase::Missing::create), 0);
        EXPECT_TRUE(database.create_company_database()) << core::last_error().message;
        return path;
    }
};

} // namespace dictionary
