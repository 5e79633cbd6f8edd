#include "service/settings.hpp"

#include "core/text/text_printf.hpp"
#include "dictionary/secrets.hpp"
#include "service/errors.hpp"
#include "service/list_query.hpp"
#include "service/secrets.hpp"
#include "temporary_folder.hpp"

namespace service {
namespace {

using vti::ibundle;

TEST(SettingsTest, TheModulesOwnFileWins)
{
    TemporaryFolder folder;
    EXPECT_FALSE(read_settings(folder.path, "own"));
    folder.write("vtws-settings.ini", "LOG.LVL=4\nDB.DATA=shared (SQLITE)\n");
    folder.write("own.ini", "/* LOG.LVL=1\n*/LOG.LVL=9 // all\n");
    ibundle settings = *read_settings(folder.path, "own");
    EXPECT_EQ(settings.get_long("LOG.LVL"), 9);
    EXPECT_EQ(settings.get_string("DB.DATA"), "shared (SQLITE)");
}

TEST(SettingsTest, AreKeptUntilAFileChanges)
{
    TemporaryFolder folder;
    auto kept = [&] {
        auto settings = read_settings(folder.path, "own");
        while (settings != read_settings(folder.path, "own")) // files of just now are not trusted
            settings = read_settings(folder.path, "own");
        return settings;
    };
    for (int level = 1; level < 9; ++level) {
        folder.write("own.ini", "LOG.LVL=" + std::to_string(level));
        EXPECT_EQ(read_settings(folder.path, "own")->get_long("LOG.LVL"), level);
        if (level % 2 == 0)
            kept();
    }
    folder.write("VTWS-Settings.ini", "A=1");
    EXPECT_EQ(read_settings(folder.path, "own")->get_long("A"), 1);
}

TEST(SettingsTest, ConnectionsAreFoundByClientAndSubdomain)
{
    const ibundle settings{
        {"DB.DATA", "plain (SQLITE)"},       {"norte-DB.DATA", "n (SQLSERVER <ana|clave>)|7"},
        {"c1-DB.DATA", "DSN=one|3"},         {"bar-DB.DATA", "DSN=one;PWD=a|b)|c|3"},
        {"bare-DB.DATA", "PWD=a|1;DSN=one"}, {"blank-DB.DATA", "n (SQLITE) | 2"},
        {"letter-DB.DATA", "n (SQLITE)|x"},  {"empty-DB.DATA", ""}};
    struct Case {
        ibundle parameters;
        std::string descriptor;
        int company;
    };
    for (const auto& [parameters, descriptor, company] : {
             Case{{{"subdominio", "bar"}}, "DSN=one;PWD=a|b)|c", 3},
             Case{{{"subdominio", "bare"}}, "PWD=a|1;DSN=one", 1},
             Case{{}, "plain (SQLITE)", 1},
             Case{{{"subdominio", "norte"}}, "n (SQLSERVER <ana|clave>)", 7},
             Case{{{"subdominio", "blank"}}, "n (SQLITE)", 2},
             Case{{{"clientUUID", "unknown"}, {"subdominio", "norte"}}, "n (SQLSERVER <ana|clave>)", 7},
             Case{{{"clientUUID", "c1"}, {"subdominio", "norte"}}, "DSN=one", 3},
         })
    {
        CompanyConnection connection = find_connection(settings, parameters, "DB.DATA");
        EXPECT_EQ(connection.descriptor, descriptor);
        EXPECT_EQ(connection.company, company) << descriptor;
    }
    for (std::string name : {"empty", "letter"})
        EXPECT_THROW(find_connection(settings, {{"subdominio", name}}, "DB.DATA"), coded_exception) << name;
}

TEST(SecretsTest, NoListAndNoStatementShowsASecretColumn)
{
    dictionary::CompanyDatabase database;
    int columns = 0;
    for (const database::TableRecord& table : database.schema().tables)
        for (const database::FieldRecord& field : table.fields) {
            if (!field.secret)
                continue;
            ++columns;
            ListQuery list{{}, "", {}, {""}, {}};
            EXPECT_THROW(list.add_columns(database, table.name, {{std::string{field.name}, "x"}}),
                         coded_exception)
                << table.name << '.' << field.name;
            const core::Cvar values[] = {"secret"};
            std::string statement = core::text_printf("update %s set %s=?", table.name, field.name);
            EXPECT_EQ(dictionary::shown_statement(statement, values), statement + " [***]");
        }
    EXPECT_GT(columns, 0);
}

TEST(SecretsTest, TheLogShowsNone)
{
    const ibundle request{
        {"apiKey", "s1"},
        {"X-Api-Key", "s1"},
        {"usuarios", vti::ivarray::of(ibundle{{"name", "Ana"}, {"SMTP.PASS", "s2"}})},
        {"row", ibundle{{"cod", "SW_auth_keys"}, {"datbin", "s3"}}},
        {"other", ibundle{{"cod", "gra_cnxext"}, {"dat", "s4"}}},
        {"correo", ibundle{{"clave", "s5"}, {"cla", "a class"}}},
        {"datbin", R"( {"smtp":{"pass":"s6","port":"a port"}})"},
        {"broken", R"({"pass":"s7")"},
        {"rows", vti::ivarray::of(ibundle{{"datbin", "<mail><pass>s8</pass></mail>"}})},
        {"reply", ibundle{{"datbin", vti::ibinary{R"({"pass":"s9"})"}}}},
    };
    std::string shown = without_secrets(request).to_json_text();
    for (std::string secret : {"s1", "s2", "s3", "s4", "s5", "s6", "s7", "s8", "s9"})
        EXPECT_EQ(shown.find(secret), std::string::npos) << shown;
    for (std::string word : {"Ana", "a class", "a port"})
        EXPECT_NE(shown.find(word), std::string::npos) << shown;
    EXPECT_EQ(without_credentials("S - D (SQLSERVER <ana|s4>)|2"), "S - D (SQLSERVER )|2");
    EXPECT_EQ(without_credentials("DSN=x;UID=ana;PWD=s5;Port=1"), "DSN=x;UID=;PWD=;Port=1");
    for (std::string connection : {"S - D (SQLSERVER <ana|s>6>)|2", "S - D (SQLSERVER &lt;ana|s6&gt;)",
                                   "DSN=x;PWD={s;6};Port=1", "DSN=x;pwd = s6;Port=1"})
        EXPECT_EQ(without_credentials(connection).find('6'), std::string::npos)
            << without_credentials(connection);
}

} // namespace
} // namespace service
