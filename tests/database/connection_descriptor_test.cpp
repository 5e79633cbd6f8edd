#include "database/connection_descriptor.hpp"

#include <gtest/gtest.h>

namespace database {

TEST(ConnectionDescriptor, LeadsFromALineToAConnectionString)
{
    const std::pair<const char*, const char*> cases[] = {
        {"SRV01 - TALDB (SQLSERVER <ana|clave1>) [[[3]]]",
         "Provider=SQLOLEDB;Data Source=SRV01;Initial Catalog=TALDB;User ID=ana;Password=clave1;MARS "
         "Connection=True;"},
        {"EMPRESA (sqlserver)", "Provider=SQLOLEDB;Data Source=;Initial "
                                "Catalog=EMPRESA;Trusted_Connection=yes;MARS Connection=True;"},
        {"SRV01,1433 - TALDB (SQLSERVER &lt;ana|x;MARS=no (1)&gt;)",
         "Provider=SQLOLEDB;Data Source=SRV01,1433;Initial Catalog=TALDB;User ID=ana;Password=\"x;MARS=no "
         "(1)\";"
         "MARS Connection=True;"},
        {"ORCL - X (ORACLE <ana|a#b/c>)",
         "Provider=OraOLEDB.Oracle;Persist Security Info=True;User ID=\"ana\";"
         "Data Source=\"ORCL\";Password=a#b/c;Option=3;"},
        {"obra - X (MySQL)", "DSN=obra"},
        {"/datos/empresa.db (SQLITE)", "Driver=SQLite3 ODBC Driver;Database=/datos/empresa.db"},
        {"/datos/empresa.TAL",
         "Provider=Microsoft.Jet.OLEDB.4.0;Data Source=/datos/empresa.TAL;User Id=;Password=;"},
        {"/datos/empresa.mdf (SQLLOCALDB)",
         "Provider=SQLNCLI11;Data Source=(LocalDB)\\MSSQLLocalDB;AttachDBFileName=/datos/empresa.mdf;"
         "Initial Catalog=empresa;Integrated Security=SSPI;"},
        {"Driver=X;Database=/datos/a.tal", "Driver=X;Database=/datos/a.tal"},
        {"Server=(LocalDB)", "Server=(LocalDB)"},
        {"x (INFORMIX)", ""},
        {"", ""},
    };
    for (auto [line, connection_string] : cases)
        EXPECT_EQ(build_connection_string(parse_connection_descriptor(line)), connection_string) << line;
}

TEST(ConnectionDescriptor, IsWrittenWithoutItsPassword)
{
    ConnectionDescriptor descriptor =
        parse_connection_descriptor("SRV01 - TALDB (SQLSERVER <ana|clave1>) [[[3]]]");
    EXPECT_EQ(descriptor.number, 3);
    EXPECT_EQ(format_connection_descriptor(descriptor, DescriptorUser::shown),
              "SRV01 - TALDB (SQLSERVER  <ana>) [[[3]]]");
    EXPECT_EQ(format_connection_descriptor(descriptor, DescriptorUser::hidden),
              "SRV01 - TALDB (SQLSERVER) [[[3]]]");
    descriptor = parse_connection_descriptor("DSN=obra;UID=ana;PWD=clave1");
    EXPECT_EQ(format_connection_descriptor(descriptor, DescriptorUser::shown), "DSN=obra;UID=ana;");
    descriptor = parse_connection_descriptor("Provider=MSDASQL;Description=Obra;SERVER=srv;PWD=clave1;");
    EXPECT_EQ(format_connection_descriptor(descriptor, DescriptorUser::shown), "Obra srv (ODBC)");
}

TEST(ConnectionDescriptor, ReadsScrambledPasswords)
{
    EXPECT_EQ(parse_connection_descriptor("A (SQLSERVER <ana/;2=(9m>)").password, "clave1");
    EXPECT_EQ(parse_connection_descriptor("A (SQLSERVER <ana#gdgtgbhggfdb>)").password, "clave1");
}

TEST(ConnectionDescriptor, TheFileTellsTheRole)
{
    EXPECT_EQ(database_role(parse_connection_descriptor("/datos/a.GK (SQLITE)")), DatabaseRole::gk);
    EXPECT_EQ(database_role(parse_connection_descriptor("/datos/a.vtdb (ACCESS)")), DatabaseRole::vtdb);
    EXPECT_EQ(database_role(parse_connection_descriptor("S - a.gk (SQLSERVER)")), DatabaseRole::ordinary);
}

} // namespace database
