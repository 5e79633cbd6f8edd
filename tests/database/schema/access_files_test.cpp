/*
 * Checks the errors reported when Access and LocalDB files cannot be compacted or created, as on a
 * machine without their drivers.
 */
#include "database/schema/access_files.hpp"

#include "core/error_record.hpp"
#include "database/schema/database_creation.hpp"

#include <gtest/gtest.h>

namespace database {

TEST(AccessFiles, AreRefusedWithTheReason)
{
    // A missing path is refused before any driver is asked for, the destination and the source
    // each with its own message. The texts are compared in full, so their spelling and line ends
    // must match the code.
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"a.mdb", "", "No se ha indicado basde de datos destino"},
        {"", "b.mdb", "No se ha indicado basde de datos origen"},
        {"/a.mdb", "/b.mdb",
         "[COM Error]\n800a0e7a\nUnknown error 0x800A0E7A\nJRO.JetEngine\nNo hay controlador para la BD: "
         "Access\n\n"
         "Provider=Microsoft.Jet.OLEDB.4.0;Data Source=/a.mdb;User Id=;Password=;\n"
         "Provider=Microsoft.Jet.OLEDB.4.0;Data Source=/b.mdb;User Id=;Password=;\n"},
    };
    for (auto& [source, destination, reason] : cases) {
        EXPECT_EQ(compact_access_database(source, destination), -1);
        EXPECT_EQ(core::last_error().message, reason);
    }
    EXPECT_EQ(create_database_file("Provider=Microsoft.Jet.OLEDB.4.0;Data Source=/a.mdb"), -1);
    EXPECT_TRUE(core::last_error().message.starts_with("[COM Error]\n800a0e7a\n"));
    // The message before has the same beginning and would satisfy the last check if it were left.
    core::last_error() = {};
    EXPECT_EQ(create_localdb_database("/a.mdf"), -1);
    EXPECT_TRUE(core::last_error().message.starts_with("[COM Error]\n800a0e7a\n"));
}

} // namespace database
