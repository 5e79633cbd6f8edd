#include "dictionary/concepts/concept_deletion.hpp"

#include "core/text/tokens.hpp"
#include "database/failing_driver.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_creation.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/new_company.hpp"
#include "dictionary/several_users.hpp"
#include "dictionary/store_all.hpp"
#include "dictionary/test_company.hpp"

namespace dictionary {

using core::last_error;

// On a complete database, where any table may refer to a concept.
class ConceptsOfNewCompany : public NewCompanyTest {
protected:
    int create(int type, const std::string& code, const ColumnValues& own = {})
    {
        int id =
            *create_concept(database, {.type = type, .code = code, .checks = ConceptRequest::Checks::none});
        EXPECT_NE(id, 0) << type << last_error().message;
        EXPECT_TRUE(table_of_concept_type(database, type).write_columns(id, own)) << last_error().message;
        return id;
    }
};

TEST_F(ConceptsOfNewCompany, OfEveryTypeComeAndGo)
{
    int concepts = database.query_int("select count(*) from con");
    for (auto& type : concept_types()) {
        int id = create(type.type, "A");
        EXPECT_EQ(*find_concept_by_code(database, "A", type.type), id);
        EXPECT_EQ(set_concept_withdrawn(database, id, Withdrawal::withdraw), Verdict::allowed)
            << last_error().message;
        EXPECT_NE(database.table("con").column(id, "fecbaj").to_int(), 0);
        EXPECT_EQ(set_concept_withdrawn(database, id, Withdrawal::recover), Verdict::allowed)
            << last_error().message;
        EXPECT_EQ(database.table("con").column(id, "fecbaj").to_int(), 0);
        EXPECT_EQ(delete_concept(database, id), Verdict::allowed)
            << type.name << ": " << last_error().message;
        EXPECT_EQ(database.row_exists(type.table, "ide", id), 0) << type.table;
    }
    EXPECT_EQ(database.query_int("select count(*) from con"), concepts);
    EXPECT_EQ(database.query_int("select count(*) from log where est=1 and ope in (2,8,9)"), 3 * 128);
}

TEST_F(ConceptsOfNewCompany, StayWhileOthersReferToThem)
{
    int account = create(17, "43000001");
    int customer = create(4, "C", {{"cueide", account}});
    EXPECT_EQ(delete_concept(database, account), Verdict::refused);
    EXPECT_TRUE(last_error().message.starts_with("cua: Existen referencias al registro: Tabla cli"))
        << last_error().message;
    EXPECT_TRUE(last_error().message.ends_with("\n(Utilice el modo administrador para eliminar sin comprobar "
                                               "referencias)"));
    EXPECT_EQ(database.query_text("select tab||' '||tip||' '||cod||' '||est from log"), "con 17 43000001 2");
    EXPECT_EQ(database.query_text("select err from log"), last_error().message);

    EXPECT_EQ(database.execute_sql("drop table cli"), 0);
    EXPECT_EQ(delete_concept(database, account), Verdict::failed)
        << "deleted although nobody knows who refers to it";
    EXPECT_EQ(concept_code(database, account), "43000001");
    EXPECT_EQ(concept_code(database, customer), "C");
}

TEST_F(ConceptsOfNewCompany, GoWithWhatIsTheirOwn)
{
    const int product = create(3, "P"), folder = create(1, "F"), below = create(3, "Q");
    const std::pair<const char*, ColumnValues> own[] = {
        {"rcg", {{"con", product}, {"gra", *database.table("gra").create_record({{"cod", "photo"}})}}},
        {"rca", {{"con", product}, {"cla", *database.table("cla").create_record({{"cod", "steel"}})}}},
        {"rcc", {{"com", folder}, {"des", product}}},
        {"concam", {{"conide", product}, {"cam", "pvp"}}},
        {"relelecar", {{"tipele", 3}, {"proide", product}, {"caride", 1}}},
    };
    for (auto& [table, values] : own)
        ASSERT_TRUE(database.table(table).create_record(values)) << last_error().message;
    const int child = *database.table("rcc").create_record({{"com", product}, {"des", below}});
    EXPECT_EQ(delete_concept(database, product), Verdict::refused) << "what hangs below it would be lost";
    ASSERT_TRUE(database.table("rcc").delete_record(child));
    EXPECT_EQ(delete_concept(database, product), Verdict::allowed) << last_error().message;
    EXPECT_EQ(database.query_int("select count(*) from relelecar"), 0) << "its characteristics";

    const int root = 1;
    EXPECT_EQ(delete_concept(database, root), Verdict::refused);
}

TEST_F(ConceptsOfNewCompany, StayInAClosedYearUnlessForced)
{
    ASSERT_TRUE(database.parameters().set_parameter("eje_feccierre", "20231231"));
    const int invoice = create(11, "F"), customer = create(4, "C");
    for (int id : {invoice, customer})
        ASSERT_TRUE(database.table("con").write_column(id, "fec", 20231231));
    EXPECT_EQ(delete_concept(database, customer), Verdict::allowed) << last_error().message;
    EXPECT_EQ(delete_concept(database, invoice), Verdict::refused);
    EXPECT_TRUE(last_error().message.find("No se puede modificar ni eliminar") != std::string::npos);
    EXPECT_EQ(delete_concept(database, invoice, {.follows_rules = false}), Verdict::allowed);
}

TEST_F(ConceptsOfNewCompany, AreClearedFromOtherRowsWhenNobodyChecks)
{
    int account = create(17, "43000001");
    int customer = create(4, "C", {{"cueide", account}});
    EXPECT_EQ(delete_concept(database, account, {.follows_rules = false}), Verdict::allowed)
        << last_error().message;
    EXPECT_EQ(concept_subtype_column(database, customer, "cueide").to_int(), 0);
}

// With the tables that a deletion works on, without their indexes.
class ConceptDeletionTest : public CompanyTest {
protected:
    ConceptDeletionTest()
    {
        make("rcc rac conext conque concue conact conala rcg gra rca cla cli cliobrpag cliweb dvf");
    }

    void make(std::string_view tables)
    {
        while (auto name = core::str_token(tables, ' '))
            EXPECT_EQ(
                database::create_table(company, company.table(*name).record(), database::WithIndexes::no), 0)
                << error();
    }
    void make_invoices() { make("dvfpro dvfprodes conb2b confaceb2b conface cob cypcyp cvecyp consii"); }

    int add(int type, const std::string& code, const ColumnValues& own = {}, int of_company = 0)
    {
        int id = *company.table("con").create_record({{"emp", of_company}, {"tip", type}, {"cod", code}});
        const TableDefinition table = table_of_concept_type(company, type);
        EXPECT_EQ(
            company.execute_sql({core::text_printf("insert into %s (ide) values (?)", table.name()), id}), 0);
        EXPECT_TRUE(table.write_columns(id, own)) << error();
        return id;
    }
    int add(std::string_view table, const ColumnValues& values)
    {
        return *company.table(table).create_record(values);
    }
    Verdict remove(int id) { return delete_concept(company, id, {.minds_references = false}); }
};

INSTANTIATE_TEST_SUITE_P(Engines, ConceptDeletionTest, database::all_and_pretended_engines);

TEST_P(ConceptDeletionTest, LeavesNobodyWithAReferenceToWhatIsGone)
{
    if (database::is_pretended(GetParam()))
        GTEST_SKIP() << "its locks are those of SQLite";
    make("cua cug cuepre sal apu");
    std::vector<int> accounts, lines;
    for (int i = 0; i < 200; ++i) {
        accounts.push_back(add(17, std::to_string(i)));
        lines.push_back(add("apu", {{"deb", 1}}));
    }
    at_once(connection_text, 2, 200, [&](CompanyDatabase& own, int user, int i) {
        if (user == 0)
            return void(delete_concept(own, accounts[i], {.minds_references = false}));
        const ColumnValues account{{"cueide", accounts[i]}};
        const TableDefinition table = own.table("apu");
        if (i % 4 == 0)
            std::ignore = table.write_columns(lines[i], account);
        else if (i % 4 == 1)
            std::ignore = table.save_record(lines[i], account);
        else if (i % 4 == 2)
            std::ignore = table.create_record(account);
    });
    EXPECT_EQ(rows("select count(*) from apu where cueide<>0 and cueide not in (select ide from con)"), "0");
    EXPECT_LE(company.query_int("select count(*) from con where tip=17"), 150) << "none was deleted";
}

TEST_P(ConceptDeletionTest, AsksForARoleThatItCouldNotRead)
{
    make_invoices();
    const int invoice = add(11, "F1");
    add("rac", {{"conide", invoice}});
    set_parameter("var_docelimina", "1");
    set_parameter("var_doceliminarol", "JEFE"); // which the user lacks
    company.close();
    FailingDriver::insert(connection_text);
    for (int call = 1, has_failed = true; has_failed; ++call) {
        ASSERT_TRUE(company.open_company_database(connection_text)) << error(); // with no parameter read
        FailingDriver::fail_at(call);
        EXPECT_NE(remove(invoice), Verdict::allowed) << call;
        has_failed = FailingDriver::has_failed();
        FailingDriver::fail_at(-1);
    }
}

TEST_P(ConceptDeletionTest, TakesAllAlongThatHangsOnAConcept)
{
    make("cat clicat tracam catpro catidi catprolis catpli catpar catgeo catfct catmar catele catdog cataso "
         "catpropre catamb catprocar catprored catprodog catprogra catgra catest relelecar jer jeg jep");
    int first = add(4, "A");
    int second = add(4, "B");
    int own = add("gra", {{"cod", "own"}});
    int shared = add("gra", {{"cod", "shared"}});
    add("rcg", {{"con", first}, {"gra", own}});
    add("rcg", {{"con", first}, {"gra", shared}});
    add("rcg", {{"con", second}, {"gra", shared}});
    add("cliweb", {{"conide", first}});
    add("cliweb", {{"conide", second}});
    EXPECT_EQ(remove(first), Verdict::allowed) << error();
    EXPECT_EQ(rows("select cod from gra"), "shared");
    EXPECT_EQ(rows("select con from rcg"), std::to_string(second));
    EXPECT_EQ(rows("select conide from cliweb"), std::to_string(second));

    int catalogue = add(73, "C");
    int product = add("catpro", {{"conide", catalogue}});
    add("tracam", {{"tab", "catpro"}, {"regide", product}});
    add("tracam", {{"tab", "ppopro"}, {"regide", product}});
    add("relelecar", {{"tipele", 73}, {"proide", product}});
    add("relelecar", {{"tipele", 83}, {"proide", product}});
    add("clicat", {{"conide", second}, {"catide", catalogue}});
    EXPECT_EQ(remove(catalogue), Verdict::allowed) << error();
    EXPECT_EQ(rows("select tab from tracam"), "ppopro");
    EXPECT_EQ(rows("select tipele from relelecar"), "83");
    EXPECT_EQ(rows("select catide from clicat"), "0");

    int hierarchy = add(300, "J");
    int group = add(301, "J.1", {{"jeride", hierarchy}});
    add(301, "J.11", {{"jeride", hierarchy}, {"padide", group}});
    EXPECT_EQ(remove(hierarchy), Verdict::allowed) << error();
    EXPECT_EQ(rows("select cod from con where tip in (300,301)"), "") << "a group without its hierarchy";
}

TEST_P(ConceptDeletionTest, OfAConsolidationCompanyTakesItsAccounting)
{
    make("c_emp auxemp apu asi sal cua cug c_cns c_tcs c_ico c_icosal c_opeico c_car c_carcta c_elifp c_asp "
         "c_semopi");
    for (int number : {0, 7, 8, 1007}) {
        int account = add(17, "430", {}, number);
        int entry = add(20, "1", {}, number);
        add("sal", {{"cueide", account}, {"eje", number}});
        add("apu", {{"asiide", entry}, {"num1", number}});
        add("auxemp", {{"numemp", number}, {"cod", number}});
    }
    EXPECT_EQ(remove(add(400, "unnumbered")), Verdict::allowed) << error();
    EXPECT_EQ(remove(add(400, "seven", {{"numdes", 7}})), Verdict::allowed) << error();
    add(4, "customer", {}, 8);
    EXPECT_EQ(remove(add(400, "eight", {{"numdes", 8}})), Verdict::allowed)
        << error(); // somebody works in it
    for (auto query : {"select emp from con where tip=17 order by 1",
                       "select emp from con where tip=20 order by 1", "select eje from sal order by 1",
                       "select num1 from apu order by 1", "select numemp from auxemp order by 1"})
        EXPECT_EQ(rows(query), "0|8") << query;
}

TEST_P(ConceptDeletionTest, IsRefusedByTheBusinessRules)
{
    make_invoices();
    make("apu cua cuepre sal pro dvopro dvppro dvapro dmm dmmdvf");
    int account = add(17, "430");
    add("apu", {{"asiide", 1}, {"cueide", account}});
    int customer = add(4, "C");
    add(11, "F0", {{"entide", customer}});
    int with_processes = add(4, "P");
    add("rac", {{"conide", with_processes}});
    int in_extended_field = add(4, "X");
    add("conext", {{"conide", customer}, {"cod", "a"}, {"camtip", 6}, {"valn", in_extended_field}});
    int product = add(3, "P1");
    int delivered = add(11, "F1");
    int line = add("dvfpro", {{"docide", delivered}, {"proide", product}});
    add("dvfprodes", {{"docproide", line}});
    int reported = add(11, "F2");
    add("consii", {{"conide", reported}, {"fecrec", 20240115}});
    int collected = add(11, "F3");
    add("cvecyp", {{"cypide", add(24, "E", {{"conide", collected}})}});
    int rented = add(11, "F4", {{"tipalq", 1}});
    int rental_report = add(50, "R");
    add("dmmdvf", {{"dmmide", rental_report}, {"dvfide", rented}, {"fecult", 20240101}});
    add("dmmdvf", {{"dmmide", rental_report}, {"dvfide", add(11, "F5")}, {"fecult", 20240201}});

    const std::pair<int, std::string_view> cases[] = {
        {account, "430 · :\nLa cuenta no se puede eliminar porque tiene movimientos"},
        {customer, "C · :\nLa entidad no se puede eliminar porque tiene facturas"},
        {with_processes, "Cliente: P · :\nNo se puede eliminar porque tiene procesos realizados."},
        {in_extended_field,
         "Cliente: X · :\nNo se puede eliminar porque se referencia en campos extendidos."},
        {product, "P1 · :\nEl producto no se puede eliminar porque tiene referencias"},
        {delivered, "Factura de venta: F1 · :\nNo se puede eliminar porque alguna de sus líneas ha pasado"},
        {reported,
         "F2 · :\nEl documento no se puede eliminar porque tiene fecha de recepción en el SII (15/01/2024)."},
        {collected, "Al intentar eliminar efecto : E · \nE · :\nEl cobro no se puede eliminar"},
        {rented,
         "F4 · :\nLa factura no se puede eliminar porque el parte de alquiler \"R · \" tiene factura/s con "
         "fecha/s posterior/es (F5 · )."},
        {99, "Tipo no encontrado"},
    };
    std::string before = rows("select count(*) from con");
    for (auto& [id, message] : cases) {
        EXPECT_EQ(remove(id), Verdict::refused) << message;
        EXPECT_TRUE(error().starts_with(message)) << error();
    }
    EXPECT_EQ(rows("select count(*) from con"), before);

    EXPECT_EQ(delete_concept(company, account, {.follows_rules = false, .minds_references = false}),
              Verdict::allowed)
        << error();
}

TEST_P(ConceptDeletionTest, LeavesLinesToTheirRules)
{
    make_invoices();
    int invoice = add(11, "F");
    add("dvfpro", {{"docide", invoice}});
    int collection = add(24, "E", {{"conide", invoice}});
    EXPECT_EQ(remove(invoice), Verdict::refused);
    EXPECT_EQ(error(), "F · :\nNo se puede eliminar porque tiene líneas.");

    set_line_rules({.check_lines = [](CompanyDatabase&, int, int) { return Verdict::allowed; },
                    .delete_lines =
                        [](CompanyDatabase& database, int, int id, const ConceptDeletion&) {
                            return verdict_after(database.table("dvfpro").delete_where({"docide=?", id}));
                        }});
    EXPECT_EQ(remove(invoice), Verdict::allowed) << error();
    set_line_rules({});
    EXPECT_EQ(rows({"select ide from con where ide in (?,?)", invoice, collection}), "");
}

TEST_P(ConceptDeletionTest, OfAListIsAllOrNothing)
{
    make_invoices();
    std::vector<int> ids{add(4, "A"), add(4, "B"), add(4, "C")};
    add(11, "F", {{"entide", ids[1]}});
    EXPECT_EQ(delete_concept_list(company, ids, {.minds_references = false}), Verdict::refused);
    EXPECT_EQ(rows("select count(*) from cli"), "3");

    // So is each deletion, whatever call to the database fails.
    company.close();
    FailingDriver::insert(connection_text);
    ASSERT_TRUE(company.open_company_database(connection_text)) << error();
    EXPECT_EQ(remove(ids[2]), Verdict::allowed) << error(); // the parameters are known now
    int call = 0;
    for (bool is_deleted = false; !is_deleted;) {
        FailingDriver::fail_at(++call);
        Verdict verdict = remove(ids[0]);
        FailingDriver::fail_at(-1);
        std::string left = rows({"select c.cod from con c, cli t where t.ide=c.ide and c.ide=?", ids[0]});
        EXPECT_NE(verdict, Verdict::refused) << call << ": a failure was taken for a refusal";
        is_deleted = verdict == Verdict::allowed;
        ASSERT_EQ(left, is_deleted ? "" : "A") << call;
    }
    EXPECT_GT(call, 30) << "some failure was taken for an answer";
}

} // namespace dictionary
