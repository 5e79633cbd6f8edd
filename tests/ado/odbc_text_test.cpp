#include "ado/odbc_text.hpp"

#include "test_database.hpp"

namespace ado {

// Behind the driver, whose place depends on the machine.
std::string settings_of(const char* text)
{
    std::string settings = odbc_texts(ConnectionText{text}).front();
    return settings.substr(settings.find(';') + 1);
}

TEST(OdbcText, SpeaksTheLanguageOfEachDriver)
{
    const std::pair<const char*, const char*> cases[] = {
        {"Provider=SQLOLEDB;Data Source=SRV01;Initial Catalog=TALDB;User ID=ana;Password=clave1;MARS "
         "Connection=True;",
         "Server=SRV01;Database=TALDB;UID=ana;PWD=clave1;TDS_Version=7.4;ClientCharset=UTF-8;"},
        {"Provider=MSOLEDBSQL;Data Source=tcp:SRV01,1500;Initial Catalog=TALDB;UID=ana;PWD=\"a;b}\";",
         "Server=SRV01;Port=1500;Database=TALDB;UID=ana;PWD={a;b}}};TDS_Version=7.4;ClientCharset=UTF-8;"},
        {"driver={MySQL ODBC 8.0 Driver}; server = db1 ;OPTION=3;charset=latin1",
         "Server=db1;OPTION=3;CHARSET=utf8mb4;"},
        {"Driver=MariaDB;Server=db1:3307,::1;Port=3306", "Server=db1;Port=3307;OPTION=2;CHARSET=utf8mb4;"},
    };
    for (const auto& [text, settings] : cases)
        EXPECT_EQ(settings_of(text), settings) << text;
}

TEST(OdbcText, WhatHasNoDriverIsRefused)
{
    for (const char* text : {"Provider=Microsoft.Jet.OLEDB.4.0;Data Source=a.mdb",
                             "Provider=SQLNCLI11;Data Source=x", "Driver=Nobody's Driver;Server=x"})
    {
        Connection connection;
        try {
            connection.open(text);
            ADD_FAILURE() << text;
        } catch (const Error& error) {
            EXPECT_EQ(error.code, ErrorCode::provider_not_found) << text;
        }
    }
}

TEST(OdbcText, ADataSourceTellsItsEngine)
{
    std::string text = MariadbServer::new_database("source");
    TemporaryFolder folder;
    std::string settings = "[company]\n" + odbc_texts(ConnectionText{text}).front();
    std::ranges::replace(settings, ';', '\n');
    setenv("ODBCINI", folder.write("odbc.ini", settings).c_str(), 1);
    Connection connection;
    connection.open("DSN=company");
    unsetenv("ODBCINI");
    EXPECT_EQ(connection.property("DBMS Name"), "MariaDB");
    EXPECT_EQ(connection.property("Current Catalog"), "source");
    EXPECT_EQ(connection.provider(), "MSDASQL.1");
}

} // namespace ado
