/*
 * Takes a company database on SQLite through its life: creation, opening, upgrade, reopening, new
 * records, parameters, settings and several companies. The fixture gives each test a new database
 * file, and tests bring about other states by changing rows, such as the version, before they open
 * it again. Version and settings are read on opening, so such changes count only from then on. The
 * upgrade function, the window mode and the user interface belong to the whole process, and
 * whoever sets them has to put them back. The tests of concept types at the end need no open
 * database.
 */
#include "dictionary/company_database.hpp"

#include "core/error_record.hpp"
#include "core/system/database_opened.hpp"
#include "core/user_interface.hpp"
#include "database/records/lookup_cache.hpp"
#include "database/schema/database_creation.hpp"
#include "database/schema/table_synchronisation.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/database_version.hpp"
#include "new_company.hpp"

#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <set>
#include <thread>

namespace dictionary {

using core::last_error;

class CompanyDatabaseTest : public NewCompanyTest {
protected:
    // The upgrade functions set by the tests capture their local variables by reference. One left
    // in place would be called by a later opening when those variables are gone.
    ~CompanyDatabaseTest() override { set_database_upgrade({}); }
};

TEST_F(CompanyDatabaseTest, IsCompleteWhenNew)
{
    // This counts the tables in the file, so adding or removing one in the schema changes the
    // number.
    EXPECT_EQ(database.query_int("select count(*) from sqlite_master where type='table'"), 1024);
    EXPECT_EQ(database.query_text("select emp||' '||tip||' '||cod from con where ide=1"), "0 1 .");
    EXPECT_EQ(database.query_int("select count(*) from car"), 1);
    EXPECT_EQ(database.query_text("select ver from ver where ide=1"), program_db_version);

    // Creating over an existing database is refused with a message.
    EXPECT_FALSE(database.create_company_database());
    EXPECT_TRUE(last_error().message.starts_with("AVISO: No se puede crear")) << last_error().message;
}

// What a check or a renewal of the indexes writes on the trace, without its first and last line.
template <typename Work>
std::string trace_of(Work work)
{
    std::string trace;
    // The output writes into a local string, so it has to be taken away again before this function
    // returns.
    core::set_trace_output([&](std::string_view text) { trace += text; });
    EXPECT_EQ(work(), 0) << last_error().message;
    core::set_trace_output({});
    std::erase(trace, '\r');
    // Cuts after the first line break and after the last but one. From "start\nx\nend\n" this
    // leaves "x\n", and from "start\nend\n" nothing, which is how a check without findings looks.
    std::size_t first = trace.find('\n') + 1;
    return trace.substr(first, trace.rfind('\n', trace.size() - 2) + 1 - first);
}

TEST_F(CompanyDatabaseTest, NeedsNoMendingWhenNew)
{
    EXPECT_EQ(trace_of([&] { return database::check_database(database); }), "");
}

TEST_F(CompanyDatabaseTest, RenewsTheIndexesOfATable)
{
    // The definitions are joined in the order of their names, so two equal texts mean the same
    // indexes however they were created.
    const Statement indexes =
        "select group_concat(sql) from (select sql from sqlite_master where type='index' and "
        "tbl_name='cab' order by name)";
    std::string before = database.query_text(indexes);
    // One index too many and one too few: the renewal has to remove the first and bring back the
    // second. The table is named in capitals to show that case does not matter.
    EXPECT_EQ(database.execute_sql("create index cab_old on cab(dat)"), 0);
    EXPECT_EQ(database.execute_sql("drop index cab_indide"), 0);
    std::string trace = trace_of(
        [&] { return database::regenerate_indexes(database, database::Regenerate::drop_and_create, "CAB"); });
    EXPECT_NE(trace.find("cab.cab_old: Eliminando índice... OK"), trace.npos) << trace;
    EXPECT_NE(trace.find("No existe índice: cab_indide. SE CREARÁ ***\n OK"), trace.npos) << trace;
    EXPECT_EQ(database.query_text(indexes), before);
}

TEST_F(CompanyDatabaseTest, HasTheIndexesOfEachKindOfTable)
{
    // An index missing from these lists fails the test just as one too many does, because the
    // whole text is compared.
    struct {
        std::string_view table;
        std::string_view indexes; // the unique ones with "!"
    } cases[] = {
        {"con", "con_ddeloobr con_empdoc con_emptip con_emptipcod! con_emptipdoc con_emptipfec con_emptipres "
                "con_tip "
                "con_tipcod con_tipfec"},
        {"cab", "cab_emp cab_empcod!"},
        {"rcc", "rcc_com rcc_comdes rcc_des rcc_poscom"},
        {"tal_ides", "tal_ides_cod!"},
    };
    for (auto& [table, expected] : cases) {
        std::string indexes;
        database::ValueRows rows;
        // The index ending in _indide is left out here and in the expected lists. The brackets are
        // needed because unique is a keyword.
        database.query_values(
            {"select name,[unique] from pragma_index_list(?) where name<>?||'_indide' order by name", table,
             table},
            rows);
        for (auto& row : rows)
            indexes += (indexes.empty() ? "" : " ") + row[0].to_text() + (row[1].to_int() != 0 ? "!" : "");
        EXPECT_EQ(indexes, expected);
    }
}

TEST_F(CompanyDatabaseTest, RefusesWhatItCannotRead)
{
    // This test sets no upgrade function, so the older version cannot be opened. The message names
    // the version, and the database is left closed.
    EXPECT_EQ(database.execute_sql("update ver set ver='20230501'"), 0);
    EXPECT_FALSE(reopen());
    EXPECT_NE(last_error().message.find("20230501"), std::string::npos) << last_error().message;
    EXPECT_FALSE(database.is_open());

    // A plain connection does not check the version, which lets the test look inside and prepare
    // the next state. The refused opening must not have changed the version.
    database.connect_database(connection_string(file));
    EXPECT_EQ(database.query_text("select ver from ver"), "20230501");
    EXPECT_EQ(database.execute_sql("delete from ver"), 0);
    EXPECT_FALSE(reopen());
    EXPECT_TRUE(last_error().message.starts_with("Versión incorrecta")) << last_error().message;

    database.connect_database(connection_string(file));
    // With a version of 20301231 the database opens, although 20230501 was refused.
    EXPECT_EQ(database.execute_sql("insert into ver (ide,ver) values (1,'20301231')"), 0);
    EXPECT_TRUE(reopen()) << last_error().message;
}

TEST_F(CompanyDatabaseTest, IsUpgradedWithoutWindowsAndGivesThemBack)
{
    // The function reports success without writing a version, so the second round of the loop
    // finds an old database again.
    set_database_upgrade([](CompanyDatabase&, std::string_view) {
        EXPECT_TRUE(core::no_window_mode());
        return 0;
    });
    EXPECT_EQ(database.execute_sql("update ver set ver='20230501'"), 0);
    // The window mode must come back as it was found, whether on or off. The other two flags are
    // not restored but switched on: they start as false and must be true after the opening.
    for (bool without_windows : {true, false}) {
        database.close();
        core::set_no_window_mode(without_windows);
        core::permit_file_dialogs(false);
        core::database_opened_flag = false;
        EXPECT_TRUE(reopen()) << last_error().message;
        EXPECT_EQ(core::no_window_mode(), without_windows);
        EXPECT_TRUE(core::file_dialogs_permitted() && core::database_opened_flag);
    }
}

TEST_F(CompanyDatabaseTest, IsReopenedWithTheParametersOfItsCompany)
{
    EXPECT_TRUE(database.parameters().set_database_parameter("emp_multiples", 1));
    // Several companies are possible only after the parameter has been read on opening.
    ASSERT_TRUE(reopen());
    EXPECT_TRUE(database.set_current_company(5));
    EXPECT_TRUE(database.parameters().set_parameter("eje_actual", "2031"));
    // No company is chosen after this reopening. The year 2031 was stored for company 5, so
    // finding it shows that the company was kept.
    ASSERT_TRUE(database.reopen_database(connection_string(file), CompanyDatabase::Upgrade::skipped));
    EXPECT_EQ(database.settings().fiscal_year, 2031);
}

TEST_F(CompanyDatabaseTest, IsReopenedWithItsUser)
{
    using enum CompanyDatabase::Upgrade;
    // Message titles and upgrade versions go into one text, so their order is checked too.
    std::string seen;
    bool keys_held = false;
    core::set_user_interface({.show_message =
                                  [&](const core::Message& message) {
                                      seen += message.title + ";";
                                      return 0;
                                  },
                              .control_and_shift_held = [&] { return keys_held; }});
    set_database_upgrade([&](CompanyDatabase&, std::string_view version) {
        seen += version;
        return 0;
    });
    // The steps build on each other, as each change stays in the file. An upgrade that is skipped
    // is not reported, and the row seg_rolchequeo keeps the fourth step silent. An empty version
    // opens with a warning while Control and Shift are held. A missing version row without the
    // keys gives one warning and fails.
    struct {
        std::string_view change;
        CompanyDatabase::Upgrade upgrade;
        bool keys_held;
        int result;
        std::string_view seen;
    } cases[] = {
        {"update ver set ver=ver", allowed, false, 0, ""},
        {"update ver set ver='20230501'", skipped, false, 0, ""},
        {"update ver set ver='20301231'", allowed, false, 0, "20301231"},
        {"insert into cab (ide,emp,cod,dat) values (900,-99,'seg_rolchequeo','A')", allowed, false, 0, ""},
        {"update ver set ver=''", allowed, true, 0, "Aviso;Apertura especial;"},
        {"delete from ver", allowed, false, -1, "Aviso;"},
    };
    for (auto& step : cases) {
        SCOPED_TRACE(step.change);
        seen.clear();
        keys_held = step.keys_held;
        // This needs an open database, so the step that ends with a closed one has to be the last.
        EXPECT_EQ(database.execute_sql(std::string{step.change}), 0);
        EXPECT_EQ(bool{database.reopen_database(connection_string(file), step.upgrade)}, step.result == 0);
        EXPECT_EQ(database.is_open(), step.result == 0);
        EXPECT_EQ(seen, step.seen);
    }
    // The callbacks refer to local variables and must be gone before those are.
    core::set_user_interface({});
}

class CompanyDatabaseThreads : public CompanyDatabaseTest {};

TEST_F(CompanyDatabaseThreads, UpgradeAnOlderDatabaseOnce)
{
    EXPECT_EQ(database.execute_sql("update ver set ver='20230501'"), 0);
    // The connection of the fixture is closed first, so only the four threads compete for the
    // file.
    database.close();
    std::atomic<int> upgrades = 0;
    // The function writes the current version, so a thread that opens the database later finds
    // nothing left to upgrade. The counter is atomic because the call may come from different
    // threads.
    set_database_upgrade([&](CompanyDatabase& old, std::string_view version) {
        EXPECT_EQ(version, "20230501");
        ++upgrades;
        return old.table("ver").write_column(1, "ver", program_db_version);
    });
    std::vector<std::jthread> requests;
    for (int request = 0; request < 4; ++request)
        requests.emplace_back([&] {
            // Each thread has a database object of its own; they share just the file and what the
            // process holds.
            CompanyDatabase database;
            EXPECT_TRUE(database.open_company_database(connection_string(file))) << last_error().message;
        });
    // Destroying a jthread joins it, so the counter is read only after the threads have finished.
    requests.clear();
    EXPECT_EQ(upgrades, 1);
}

TEST_F(CompanyDatabaseTest, EveryTableTakesANewRecord)
{
    // The scope is never committed, so the rows created here are undone at the end.
    database::TransactionScope scope{database};
    ASSERT_EQ(scope.begin_transaction(), 0);
    ASSERT_EQ(*database.table("con").create_record({{"cod", "x"}}, 1000), 1000);
    for (auto& table : database.schema().tables) {
        // A record may bring rows of other tables with it. Those that already exist under id 1000
        // are passed over, since creating them again would clash.
        if (table.kind == database::TableKind::system || database.row_exists(table.name, "ide", 1000) == 1)
            continue;
        EXPECT_EQ(*database.table(table.name).create_record({}, 1000), 1000)
            << table.name << last_error().message;
        if (table.name == "obrx") { // a work brings its own
            // The row is removed again to leave its place free for the one that comes with the
            // work.
            EXPECT_EQ(database.execute_sql("delete from obrx"), 0);
        }
    }
}

TEST_F(CompanyDatabaseTest, FillsTheDefaultsOfNewRecords)
{
    // The text and the date of this concept flow into the records made under its id: 20240315
    // gives hgv the year 2024 and the month 3, and obr takes over "Work".
    int concept_id =
        *database.table("con").create_record({{"tip", 42}, {"cod", "w"}, {"res", "Work"}, {"fec", 20240315}});
    // These rows and parameters must exist before the loop, because defaults are worked out when a
    // record is created. The parameter 472 leads to the account 47200000, and the code ES to the
    // bank type with id 5.
    int account = *database.table("con").create_record({{"tip", 17}, {"cod", "47200000"}});
    EXPECT_TRUE(database.table("auxobramb").create_record({{"cod", "A"}}, 3));
    ASSERT_TRUE(database.parameters().set_parameter("cuecomiva", "472"));
    EXPECT_TRUE(database.table("auxcueban").create_record({{"cod", "ES"}}, 5));
    ASSERT_TRUE(database.parameters().set_parameter("cyp_bantip", "ES"));
    struct {
        std::string_view table;
        std::string_view column;
        std::string expected;
    } cases[] = {
        {"sercon", "tam", "4"},
        {"pro", "cla", "3"},
        {"hgv", "ano", "2024"},
        {"hgv", "mes", "3"},
        {"cal", "fec", "20240315"},
        {"obr", "res", "Work"},
        {"obr", "ambact2", "3"},
        {"obr", "decmu", "-1"},
        {"iva", "abr", "I.V.A."},
        {"iva", "repide", "0"},
        {"cli", "bantipide", "5"},
        {"c_emp", "numdes", "1"},
        {"iva", "sonide", std::to_string(account)},
    };
    for (auto& [table, column, expected] : cases) {
        // Several cases share a table, and the first of them creates its record. The later ones
        // read the same row.
        if (database.row_exists(table, "ide", concept_id) == 0) {
            ASSERT_EQ(*database.table(table).create_record({}, concept_id), concept_id)
                << last_error().message;
        }
        EXPECT_EQ(database.table(table).column(concept_id, column).to_text(), expected)
            << table << '.' << column;
    }
    // Creating the work also gave it a row for the one entry in auxobramb.
    EXPECT_EQ(database.query_int({"select count(*) from obramb where obride=? and ambide=3", concept_id}), 1);

    // A value that is given wins over the default, here 6 over 4, while columns not mentioned are
    // still filled.
    int given = *database.table("sercon").create_record({{"cod", "A"}, {"tam", 6}});
    EXPECT_EQ(database.table("sercon").column(given, "tam").to_int(), 6);
    EXPECT_EQ(database.table("sercon").column(given, "act").to_int(), 1);
}

TEST_F(CompanyDatabaseTest, ReadsParametersOnceAndForItsCompany)
{
    ParameterCache& parameters = database.parameters();
    // Names are found whatever their case, and a parameter nobody has stored answers with a
    // default of its own.
    EXPECT_EQ(parameters.get_parameter_int("EJE_MES2"), 12);
    EXPECT_EQ(parameters.get_parameter_text("obr_mascap"), "");
    EXPECT_EQ(parameters.get_parameter_int_or("codtammax4", 1500), 1500);
    EXPECT_EQ(parameters.get_parameter_int("codtammax4"), 1500); // who asks first decides
    EXPECT_EQ(parameters.get_parameter_double("fac_univen"), 1.0);

    // The value is stored for company 3 while another is current, so the reading below must still
    // be empty.
    ASSERT_TRUE(parameters.set_parameter("Obr_Mascap", "it's 5", 3));
    EXPECT_EQ(parameters.get_parameter_text("obr_mascap"), "");
    ASSERT_TRUE(parameters.set_database_parameter("emp_multiples", 1));
    ASSERT_TRUE(reopen());
    EXPECT_EQ(database.current_company(), 0);
    // Changing the company has to drop the empty answer remembered above, or the value of company
    // 3 would stay hidden.
    EXPECT_TRUE(database.set_current_company(3));
    EXPECT_EQ(database.current_company(), 3);
    EXPECT_EQ(parameters.get_parameter_text("Obr_Mascap"), "it's 5");
    // Both changes of parameters left a row in the log, the one for the whole database with a mark
    // in front.
    EXPECT_EQ(database.query_text("select group_concat(res,'|') from log"), "<=it's 5|[CONFIGBD]<=1");

    // A failed reading is no answer: the next one finds the value.
    EXPECT_TRUE(database.table("cab").create_record({{"emp", 3}, {"cod", "grucli"}, {"dat", "7"}}));
    // Without its table the reading fails and answers 0, just like a parameter that is zero. That
    // 0 must not be remembered.
    EXPECT_EQ(database.execute_sql("alter table cab rename to away"), 0);
    EXPECT_EQ(parameters.get_parameter_int("grucli"), 0);
    EXPECT_EQ(database.execute_sql("alter table away rename to cab"), 0);
    EXPECT_EQ(parameters.get_parameter_int("grucli"), 7);

    // The answer for an unknown code is 0 as well; only the status of the readings shows that
    // something was wrong.
    const database::Readings readings{database};
    EXPECT_EQ(parameters.get_parameter_int("gruclo"), 0);
    EXPECT_FALSE(readings.status()) << "a mistake in a code went unnoticed";
}

TEST_F(CompanyDatabaseTest, ForgetsWithATransactionWhatItReadThere)
{
    database::LookupCache lookups{database};
    // Joins what three caches answer: a parameter, a looked-up column and the code of a subtype,
    // or nothing where there is no subtype.
    auto seen = [&] {
        const ConceptSubtype* subtype = database.subtypes().find(4, 1);
        return database.parameters().get_parameter_text("obr_mascap") +
               lookups.get("con", "res", 1).to_text() + (subtype ? subtype->code : "");
    };
    ASSERT_TRUE(database.table("con").write_column(1, "res", "b"));
    {
        // The scope ends without a commit. The rows are undone, and the caches that read them as
        // "ABC" have to forget them, which leaves the "b" written before.
        database::TransactionScope undone{database};
        ASSERT_EQ(undone.begin_transaction(), 0);
        EXPECT_TRUE(database.parameters().set_parameter("obr_mascap", "A"));
        EXPECT_TRUE(database.table("con").write_column(1, "res", "B"));
        EXPECT_TRUE(database.table("consubtip").create_record({{"tip", 4}, {"subtip", 1}, {"cod", "C"}}));
        EXPECT_EQ(seen(), "ABC");
    }
    EXPECT_EQ(seen(), "b");
}

TEST_F(CompanyDatabaseTest, LoadsItsSettings)
{
    EXPECT_EQ(database.amount_decimals(), 2);
    EXPECT_EQ(database.settings().fiscal_year, 2002);
    EXPECT_EQ(database.concept_type_name(38), "Promoción");
    // Settings are loaded on opening, so none of these parameters shows before the database is
    // reopened below. Two of them change the names of concept types.
    ASSERT_TRUE(database.parameters().set_parameter("divisa_deci", "3"));
    ASSERT_TRUE(database.parameters().set_parameter("pro_alqprm", "2"));
    ASSERT_TRUE(database.parameters().set_parameter("obr_prj", "1"));
    EXPECT_TRUE(database.table("auxnap").create_record({{"cod", "N'1"}}, 9));
    // The list holds codes, while the setting holds ids: N'1 becomes 9, and x, which has no row,
    // is left out. The quote in the code must not break the query.
    ASSERT_TRUE(
        database.parameters().set_parameter("seg_notalrhnat", "x, N'1", ParameterCache::whole_database));
    ASSERT_TRUE(database.parameters().set_database_parameter("seg_notalrh", 1));
    ASSERT_TRUE(reopen());
    EXPECT_EQ(database.amount_decimals(), 3);
    EXPECT_EQ(database.concept_type_name(38), "Centro");
    EXPECT_EQ(database.concept_type_name(42), "Proyecto");
    EXPECT_EQ(database.settings().seg_notalrhnat, std::vector{9});
    // Closing brings back the default of two decimals instead of keeping the three of the closed
    // database.
    database.close();
    EXPECT_EQ(database.amount_decimals(), 2);
}

TEST_F(CompanyDatabaseTest, TellsRowsOfCompaniesApart)
{
    ASSERT_TRUE(database.parameters().set_database_parameter("emp_multiples", 1));
    ASSERT_TRUE(reopen());
    EXPECT_TRUE(database.set_current_company(3));
    // A row of company 0 is shared, so company 3 finds it. Once auxzon_priv makes the table
    // private, the same search answers 0, meaning no row.
    EXPECT_TRUE(database.table("auxzon").create_record({{"cod", "N"}, {"numemp", 0}}, 4));
    EXPECT_EQ(*database.table("auxzon").find_id_by_code("N"), 4);
    ASSERT_TRUE(database.parameters().set_parameter("auxzon_priv", "1"));
    EXPECT_EQ(*database.table("auxzon").find_id_by_code("N"), 0);
    // The filter admits rows of the current company and shared ones, with the company as a bound
    // value.
    EXPECT_EQ(database.company_filter("c").text, " and (c.emp=? or c.emp=0)");

    EXPECT_TRUE(
        database.table("consubtip").create_record({{"emp", 3}, {"tip", 4}, {"subtip", 1}, {"cladef", 7}}));
    ASSERT_TRUE(database.subtypes().find(4, 1));
    EXPECT_EQ(database.subtypes().find(4, 1)->default_class, 7);
    // The subtype was stored for company 3, so the change to company 4 must also drop it from the
    // cache.
    EXPECT_TRUE(database.set_current_company(4));
    EXPECT_EQ(database.subtypes().find(4, 1), nullptr);

    // Without this table the settings of company 5 cannot be loaded. The failed change leaves
    // company 4 in place and not a mixture of both.
    ASSERT_EQ(database.execute_sql("alter table cab rename to away"), 0);
    EXPECT_FALSE(database.set_current_company(5)); // its settings cannot be read
    EXPECT_EQ(database.current_company(), 4);
    ASSERT_EQ(database.execute_sql("alter table away rename to cab"), 0);
    EXPECT_TRUE(database.set_current_company(5));
    EXPECT_EQ(database.current_company(), 5);
}

TEST(ConceptTypes, StandOnTablesOfTheirOwn)
{
    // The schema belongs to the program, so it can be read without a connection.
    CompanyDatabase database;
    std::set<std::string_view> tables;
    EXPECT_EQ(concept_types().size(), 128u);
    for (auto& type : concept_types()) {
        const TableRecord* table = database.schema().find_table(type.table);
        ASSERT_TRUE(table) << type.table;
        EXPECT_EQ(table->kind, database::TableKind::concept_subtype) << type.table;
        // The insertion fails when two concept types name the same table. Were that allowed, the
        // way back from table to type, checked next, would have two answers.
        EXPECT_TRUE(tables.insert(type.table).second) << type.table;
        EXPECT_EQ(concept_type_of_table(type.table), &type);
        // Types 707 and 708 are excused from having the class column in their table.
        bool keeps_class = type.has_class && type.type != 707 && type.type != 708;
        EXPECT_TRUE(!keeps_class || table->find_field(class_column_of_type(type.type))) << type.table;
    }
    // An unknown type yields null and leaves its reason in the last error.
    EXPECT_EQ(find_concept_type(9999), nullptr);
    EXPECT_EQ(last_error().message, "Tipo no encontrado");
    // The table is found in capitals too.
    EXPECT_EQ(short_identifier(*concept_type_of_table("CLI")), "CLI");
}

TEST(ConceptTypes, HaveIcons)
{
    struct {
        int type;
        IconPrefix prefix;
        std::string_view icon;
    } cases[] = {
        {4, IconPrefix::none, "!40tipos16"},    {42, IconPrefix::star, "*!52tipos16"},
        {-23, IconPrefix::none, "!88ICONOS16"}, {10500, IconPrefix::none, "¡E0BAR2"},
        {9999, IconPrefix::none, "¡F0BAR2"},
    };
    // The star prefix only puts an asterisk before the icon. Type 9999, which is no concept type,
    // still gets an icon and not an empty text.
    for (auto& [type, prefix, icon] : cases)
        EXPECT_EQ(concept_type_icon(type, 0, prefix), icon);
}

} // namespace dictionary
