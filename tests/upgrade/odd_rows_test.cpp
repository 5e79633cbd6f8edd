/*
 * Runs the converting steps over a database in which ordinary rows are surrounded by awkward
 * copies of themselves. The test starts from the first version and passes through several eras: in
 * each it makes the tables and rows of that time, adds the odd copies and runs the steps up to the
 * next era. Rows that a step cannot convert must appear in the trace as warnings, which the
 * fixture collects and reduces to table and id. The original rows must come out as if the copies
 * had never been there.
 */
#include "database/schema/ddl.hpp"
#include "database/schema/table_catalogue.hpp"
#include "upgrade/first_version.hpp"
#include "upgrade/upgrade_test.hpp"

#include <set>

namespace upgrade {
namespace {

using core::text_printf;
using database::EngineType;

// Ids below this belong to the original rows and those from here on to copies, which is how the
// queries separate the two.
constexpr int first_odd_id = 1000;

// What the chain converts, besides the rows of the first version, as it stood in some years.
struct Era {
    std::string_view from;
    std::string_view tables; // that steps without conversions have made by then
    std::vector<std::string_view> statements;
};
// Must be in ascending order, since each era ends where the next begins.
const Era eras[] = {
    {"2000", "uve, cuepre", {}},
    {"2004",
     "auxtar, dmm, auxobramb, obramb",
     {"insert into auxtar (ide,cod) values (1,'T1')",
      "insert into dmm (ide,obride,fecult) values (40,6,20040102)",
      "insert into auxobramb (ide,cod) values (1,'A')",
      "insert into obramb (ide,obride,ambide) values (1,6,1)"}},
    {"2010",
     "pex",
     {"insert into con (ide,emp,tip,cod) values (60,1,77,'E1')", "insert into pex (ide) values (60)",
      "create table k_xpe (ide integer)", "insert into k_xpe values (60)",
      "create table auxcartec (ide integer, cod varchar(16), valtip integer)",
      "insert into auxcartec values (1,'DATE',3)",
      "create table catprocar (ide integer, proide integer, caride integer, val varchar(128))",
      "insert into catprocar values (1,5,1,'someday')"}},
};

// Steps that do more than to make tables. All of them would take MariaDB minutes.
std::vector<UpgradeStep> converting_steps(std::string_view from, std::string_view to)
{
    // Versions are compared as texts, so a bare year works as a limit: "20040102" is not less than
    // "2004" but is less than "2010". A step is chosen if at least one of its actions is something
    // other than log, check or sync, and it is then taken with all its actions.
    std::vector<UpgradeStep> result;
    for (Steps steps : upgrade_steps())
        for (const UpgradeStep& step : steps)
            if (step.from >= from && step.from < to &&
                std::ranges::any_of(step.actions, [](const Action& action) {
                    return !core::is_one_of(action.word, Action::Word::log, Action::Word::check,
                                            Action::Word::sync);
                }))
                result.push_back(step);
    return result;
}

// Each row once more as it is, with longer texts, and with references to nothing.
void add_odd_rows(CompanyDatabase& company, int first_id)
{
    for (const database::TableRecord& record : company.schema().tables) {
        const std::string_view name = record.name;
        // Counting only original rows also prevents the copies of an earlier era from being copied
        // again.
        if (core::is_one_of(name, "ver", "cab", "log", "DB") ||
            company.query_int(text_printf("select count(*) from %s where ide<%d", name, first_odd_id)) == 0)
            continue;
        std::vector<database::ReportedIndex> indexes;
        EXPECT_EQ(read_reported_indexes(company.table(name), indexes), 0);
        // Copies repeat the values of their original, which unique indexes would refuse. The one
        // on ide can stay, because every copy gets a new id.
        for (const database::ReportedIndex& index : indexes)
            if (index.is_unique && index.columns != "ide") {
                EXPECT_EQ(
                    company.execute_sql(database::drop_index_sql(name, index.name, company.engine_type())), 0)
                    << core::last_error().message;
            }
        // Columns are read from the database and not from the schema, because at this point a
        // table may still have its old shape.
        std::vector<database::ReportedColumn> columns;
        EXPECT_EQ(read_reported_columns(company.table(name), columns), 0);
        std::string names, same, longer, orphaned;
        int texts = 0;
        for (const database::ReportedColumn& column : columns) {
            const database::FieldRecord* field = record.find_field(column.name);
            if (column.name == "ide")
                continue;
            std::string value = text_printf("[%s]", column.name);
            // Only the first two text columns of a table are lengthened. The counter goes up for
            // text columns alone, as the type is tested first.
            bool is_longer = column.type == database::FieldType::text && ++texts <= 2;
            // MariaDB enforces the length of a varchar, so the column is widened before 100 more
            // characters go in. SQLite ignores the length.
            if (is_longer && company.engine_type() == EngineType::mariadb) {
                EXPECT_EQ(
                    company.execute_sql(text_printf("alter table %s modify %s varchar(255)", name, value)), 0)
                    << core::last_error().message;
            }
            // Each list begins with its comma because it follows ide directly in the statement. A
            // table with no other column, such as cen, gets empty lists and the statement is still
            // valid.
            names += "," + value;
            same += "," + value;
            longer += is_longer ? text_printf(",concat(%s,'%s')", value, std::string(100, 'x')) : "," + value;
            // A column counts as a reference if the current schema says so. One that the schema
            // does not know has no field record and keeps its value.
            orphaned += field && field->reference ? ",999999" : "," + value;
        }
        // With a first id of 1000, row 1 of obrcer is copied to 1001 as it is, to 2001 with longer
        // texts and to 3001 with lost references. Original ids stay below 1000, so the three
        // groups cannot overlap.
        for (int id = first_id; const std::string& values : {same, longer, orphaned}) {
            EXPECT_EQ(
                company.execute_sql(text_printf("insert into %s (ide%s) select ide+%d%s from %s where ide<%d",
                                                name, names, id, values, name, first_odd_id)),
                0)
                << core::last_error().message;
            id += 1000;
        }
    }
}

struct OddRowsTest : testing::TestWithParam<EngineType> {
    OddRowsTest()
    {
        core::set_trace_output([this](std::string_view text) { log += text; });
    }
    // The output function holds a pointer to this fixture and must not outlive it.
    ~OddRowsTest() override { core::set_trace_output({}); }

    // "obrcer 1001", once for each.
    std::set<std::string> rows_left_out() const
    {
        std::set<std::string> rows;
        constexpr std::string_view warning = "AVISO: ", key = " (ide=";
        // A line such as "AVISO: obrcer (ide=1001): ..." gives "obrcer 1001": the table lies
        // between the warning and the key, the id between the key and the closing bracket. Lines
        // without the key are passed over, since npos is not less than end.
        for (const std::string& line : core::split_lines(log))
            if (std::size_t end = line.find("): "); line.starts_with(warning) && end != line.npos)
                if (std::size_t at = line.find(key); at < end)
                    rows.insert(line.substr(warning.size(), at - warning.size()) + " " +
                                line.substr(at + key.size(), end - at - key.size()));
        return rows;
    }

    TemporaryFolder folder;
    std::string log;
};

TEST_P(OddRowsTest, AreLeftOutWithAWarning)
{
    const std::string connection = GetParam() == EngineType::mariadb
                                       ? MariadbServer::new_database("odd")
                                       : "Driver=SQLite3 ODBC Driver;Database=" + folder / "company.db";
    ASSERT_EQ(create_first_version(connection), 0) << core::last_error().message;
    CompanyDatabase company;
    ASSERT_EQ(company.connect_database(connection), 0);
    for (std::size_t era = 0; era < std::size(eras); ++era) {
        // Makes the tables of the era, which the statements below insert into.
        Upgrade(company, eras[era].from).check(eras[era].tables);
        for (std::string_view statement : eras[era].statements)
            ASSERT_EQ(company.execute_sql(statement), 0) << core::last_error().message;
        // The eras begin at 1000, 11000 and 21000. Each uses up less than 4000 ids, so an id tells
        // both its era and its kind of copy: 23060 is row 60 of the third era, with lost
        // references.
        add_odd_rows(company, first_odd_id + 10000 * static_cast<int>(era));
        // The last era has no successor. Any date that begins with 2 sorts before "3", so it takes
        // all the steps that remain.
        std::string_view next = era + 1 < std::size(eras) ? eras[era + 1].from : "3";
        for (const UpgradeStep& step : converting_steps(eras[era].from, next)) {
            // Each step runs in an upgrade of its own that starts at the version of that step,
            // wrapped as a list holding one list of one step.
            const Steps one{&step, 1};
            ASSERT_TRUE(Upgrade(company, step.from).run_steps({&one, 1})) << core::last_error().message;
        }
    }
    // All copies of the two obrcer rows are left out in the first two eras, which makes twelve. Of
    // the three copies of pex 60, the one with longer texts, 22060, is not expected here.
    std::set<std::string> expected{
        "obramb 11001", "obramb 12001", // another row has made theirs
        "obrcer 1001",  "obrcer 1002",  "obrcer 2001",  "obrcer 2002",  "obrcer 3001",
        "obrcer 3002",  "obrcer 11001", "obrcer 11002", "obrcer 12001", "obrcer 12002",
        "obrcer 13001", "obrcer 13002", "pex 21060",    "pex 23060",
    };
    // Both are copies with longer texts: 2001 from the first era and 12001 from the second.
    if (GetParam() == EngineType::mariadb) // the other one has no limits
        expected.insert({"cob 2001", "auxtar 12001"});
    EXPECT_EQ(rows_left_out(), expected);

    // What was there before is as if it had been alone.
    const std::pair<std::string_view, std::string_view> facts[] = {
        {"select tip from con where ide=1", "1"},
        {"select tip from con where ide=2", "37"},
        {"select dir1 from cli where ide=4", "Mayor 1"},
        {"select can from tar where ide=1", "90"},
        {"select coestr from obr where ide=6", "$GG$|Gastos Generales|13||\r\n"},
        {"select sum(totbas) from cer where ide in (select pasado from obrcer where ide<1000)", "250"},
        {"select ban from cob where ide=1", "06 2110352612"},
        {"select regnum from prvblo where ide=3", "3"},
        {"select cla from apu where ide=1", "3"},
        {"select cod from auxtarcli where ide=1", "T1"},
        {"select fecult from dmmdvf where dmmide=40", "20040102"},
        {"select padide from obrparpar where ide=2", "1"},
        {"select fasnum from obrfas where ide=6", "1"},
        {"select valt from relelecar where proide=5 and caride=1 and ide<1000", "someday"},
        {"select expide from k_xpe where expide=60", "60"},
        {"select pereje from conbatuz where conide=4", "2021"},
        {"select est from congeacam where ide=1", "01"},
    };
    for (auto [query, answer] : facts)
        EXPECT_EQ(company.query_text(query), answer) << query;
}

INSTANTIATE_TEST_SUITE_P(Engines, OddRowsTest, dictionary::all_engines);

} // namespace
} // namespace upgrade
