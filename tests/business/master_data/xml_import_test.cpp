#include "business/master_data/xml_import.hpp"

#include "business/business_test.hpp"
#include "core/files/standard_folders.hpp"
#include "core/text/text_search.hpp"
#include "database/cursor.hpp"

#include <unistd.h>

#include <filesystem>
#include <fstream>

namespace business {
namespace {

// Records leave the company as files, its tables are emptied, and the records come back among others.
class XmlImportTest : public BusinessTest {
protected:
    XmlImportTest()
        : BusinessTest({"cli", "auxpai", "concnt", "e_tre", "e_treele", "auxfam"})
    {
    }
    ~XmlImportTest() override
    {
        for (const std::string& file : files)
            std::filesystem::remove(file);
    }

    std::vector<ExportRecord> collect(std::string_view table, int id)
    {
        std::vector<ExportRecord> records;
        EXPECT_TRUE(collect_export_records(company, table, id, records)) << error();
        return records;
    }

    void save_and_empty_tables()
    {
        for (std::string_view table : {"con", "cli", "auxpai", "concnt", "e_tre", "e_treele", "auxfam"}) {
            files.push_back(core::temp_path(core::text_printf("%s_%d", table, batch), "xml"));
            std::ofstream{files.back()} << saved_rows(table);
            ASSERT_EQ(company.execute_sql(
                          core::text_printf("delete from %s where ide>%d", table, table == "con" ? 1 : 0)),
                      0);
        }
    }

    std::string saved_rows(std::string_view table)
    {
        database::DbCursor row{company};
        EXPECT_EQ(row.open_cursor(table), 0) << error();
        std::string schema, data;
        for (int i = 0; i < row.field_count(); ++i)
            schema += core::text_printf(
                "<s:AttributeType name='%s'><s:datatype dt:type='%s'/></s:AttributeType>", row.field_name(i),
                row.field_type(row.field_name(i)) == database::FieldType::text ? "string" : "int");
        for (; !row.at_end(); row.move_next()) {
            data += "<z:row";
            for (int i = 0; i < row.field_count(); ++i)
                if (!row.value_at(i).is_empty())
                    data += core::text_printf(" %s='%s'", row.field_name(i), row.value_at(i).to_text());
            data += "/>";
        }
        return "<xml xmlns:s='schema' xmlns:dt='types' xmlns:rs='rowset' xmlns:z='row'><s:Schema>"
               "<s:ElementType name='row'>" +
               schema + "</s:ElementType></s:Schema><rs:data>" + data + "</rs:data></xml>";
    }

    const int batch = getpid(); // the folder of the files is shared with other programs
    std::vector<std::string> files;
};

TEST_P(XmlImportTest, RecordsComeOnceWithWhatTheyReferTo)
{
    int country = add_row("auxpai", {{"cod", "ES"}, {"res", "there"}});
    int head_office = add_concept(4, "C1", {{"raz", "Peña"}, {"paiide", country}});
    int customer = add_concept(4, "C2", {{"raz", "Gil"}, {"diside", head_office}});
    ASSERT_TRUE(company.table("cli").write_column(head_office, "diside", customer)); // in a circle
    std::vector<ExportRecord> records = collect("con", customer);
    EXPECT_EQ(records.size(), 5u);
    save_and_empty_tables();
    add_row("auxpai", {{"cod", "ES"}, {"res", "here"}}, 90);
    add_row("con", {{"emp", 0}, {"tip", 4}, {"cod", "C9"}}, 99);

    for (bool again : {false, true}) {
        ImportedIds ids;
        ASSERT_TRUE(import_xml_records(company, batch, records, ids)) << error();
        EXPECT_GT((ids[{&company.table("con").record(), customer}]), 99) << again;
        EXPECT_EQ(rows("select c.cod,l.raz,d.cod,l.paiide from con c join cli l on l.ide=c.ide"
                       " join con d on d.ide=l.diside order by c.cod"),
                  "C1 Peña C2 90|C2 Gil C1 0")
            << again;
    }
    EXPECT_EQ(rows("select res from auxpai"), "here");

    ImportedIds ids;
    ASSERT_TRUE(
        import_xml_records(company, batch, records, ids, {.overwrite = true, .never_overwritten = {"cli"}}));
    EXPECT_EQ(rows("select res from auxpai"), "there");
}

TEST_P(XmlImportTest, NoConceptComesWithoutATypeOrWithACodeThatDoesNotFit)
{
    files.push_back(core::temp_path(core::text_printf("con_%d", batch), "xml"));
    for (auto [type, code] : {std::pair{777777, std::string{"A"}}, {4, std::string(5000, 'L')}}) {
        add_row("con", {{"emp", 0}, {"tip", type}, {"cod", "X"}}, 50);
        std::ofstream{files.back()} << core::str_replace(saved_rows("con"), "cod='X'", "cod='" + code + "'");
        ASSERT_EQ(company.execute_sql("delete from con where ide=50"), 0);
        ImportedIds ids;
        const ExportRecord record{&company.table("con").record(), 50};
        EXPECT_FALSE(import_xml_records(company, batch, {&record, 1}, ids)) << type;
    }
}

TEST_P(XmlImportTest, DetailRowsFollowTheirMaster)
{
    int table = add_row("e_tre", {{"cod", "T1"}});
    add_row("e_treele", {{"treide", table}, {"cod", "A"}, {"res", "first"}});
    add_row("e_treele", {{"treide", table}, {"cod", "B"}, {"res", "second"}});
    std::vector<ExportRecord> records = collect("e_tre", table);
    save_and_empty_tables();
    add_row("e_tre", {{"cod", "T1"}}, 50);
    add_row("e_treele", {{"treide", 50}, {"cod", "B"}, {"res", "own"}}, 60);
    ImportedIds ids;
    ASSERT_TRUE(import_xml_records(company, batch, records, ids)) << error();
    EXPECT_EQ(rows("select treide,cod,res from e_treele order by cod"), "50 A first|50 B own");
}

TEST_P(XmlImportTest, RowsThatReferToEachOtherComeOnce)
{
    int customer = add_concept(4, "C1");
    int contact = add_row("concnt", {{"conide", customer}, {"res", "Gil"}});
    ASSERT_TRUE(company.table("cli").write_column(customer, "osbcntide", contact));
    std::vector<ExportRecord> records = collect("concnt", contact);
    save_and_empty_tables();
    ImportedIds ids;
    ASSERT_TRUE(import_xml_records(company, batch, records, ids)) << error();
    EXPECT_EQ(rows("select t.res,c.cod from concnt t join con c on c.ide=t.conide"
                   " join cli l on l.ide=c.ide and l.osbcntide=t.ide"),
              "Gil C1");
    EXPECT_EQ(rows("select count(*) from concnt"), "1");
}

TEST_P(XmlImportTest, TheCodesOfAnotherCompanyAreNotTakenOver)
{
    std::vector<ExportRecord> records = collect("auxfam", add_row("auxfam", {{"cod", "N"}, {"res", "ours"}}));
    save_and_empty_tables();
    add_row("auxfam", {{"cod", "N"}, {"numemp", 2}, {"res", "theirs"}});
    ImportedIds ids;
    ASSERT_TRUE(import_xml_records(company, batch, records, ids, {.overwrite = true})) << error();
    EXPECT_EQ(rows("select numemp,res from auxfam order by numemp"), "0 ours|2 theirs");
}

TEST_P(XmlImportTest, NothingRefersToARowThatCouldNotBeSaved)
{
    int head_office = add_concept(4, "C1", {{"raz", "Gil"}});
    int branch = add_concept(4, "C2", {{"diside", head_office}});
    int contact = add_row("concnt", {{"conide", head_office}});
    ASSERT_TRUE(
        company.table("cli").write_columns(head_office, {{"diside", branch}, {"osbcntide", contact}}));
    save_and_empty_tables();
    ASSERT_EQ(company.execute_sql("alter table cli add column guard int check (raz<>'Gil')"), 0) << error();
    std::vector<ExportRecord> first{{&company.table("con").record(), head_office}};
    ImportedIds ids;
    EXPECT_FALSE(import_xml_records(company, batch, first, ids));
    EXPECT_EQ(rows("select c.cod,l.diside from con c left join cli l on l.ide=c.ide where c.tip=4"), "C2 0");
    EXPECT_EQ(rows("select ide from concnt"), "");
    EXPECT_EQ(ids.size(), 2u);
}

TEST_P(XmlImportTest, RowsThatCannotBeSavedAreTriedOnce)
{
    int customer = 0;
    for (int i = 0; i < 20; ++i) // a million ways lead to the first
        customer = add_concept(4, std::to_string(i),
                               {{"raz", "Gil"}, {"diside", customer}, {"crecedide", customer}});
    save_and_empty_tables();
    ASSERT_EQ(company.execute_sql("alter table cli add column guard int check (raz<>'Gil')"), 0) << error();
    ImportedIds ids;
    EXPECT_FALSE(import_referenced_record(company, batch, {&company.table("con").record(), customer}, 0, ids,
                                          {.traces_warnings = false}));
    EXPECT_EQ(rows("select cod from con where tip=4"), "");
}

TEST_P(XmlImportTest, ARecordMayComeIntoAGivenRow)
{
    ExportRecord country{&company.table("auxpai").record(), add_row("auxpai", {{"cod", "ES"}})};
    save_and_empty_tables();
    ImportedIds ids;
    EXPECT_EQ(*import_referenced_record(company, batch, country, 70, ids), 70) << error();
    EXPECT_EQ(rows("select ide,cod from auxpai"), "70 ES");
}

TEST_P(XmlImportTest, LongTextsMayComeAsBytes)
{
    files.push_back(core::temp_path(core::text_printf("con_%d", batch), "xml"));
    std::ofstream{files.back()}
        << "<xml xmlns:s='schema' xmlns:dt='types' xmlns:rs='rowset' xmlns:z='row'><s:Schema>"
           "<s:ElementType name='row'><s:AttributeType name='ide'><s:datatype "
           "dt:type='int'/></s:AttributeType>"
           "<s:AttributeType name='tex'><s:datatype dt:type='bin.hex'/></s:AttributeType>"
           "</s:ElementType></s:Schema><rs:data><z:row ide='5' tex='41f16f'/></rs:data></xml>";
    std::vector<ExportRecord> first{{&company.table("con").record(), 5}};
    ImportedIds ids;
    ASSERT_TRUE(import_xml_records(company, batch, first, ids)) << error();
    EXPECT_EQ(value("con", ids[first[0]], "tex"), "Año");
}

TEST_P(XmlImportTest, AConceptDoesNotComeWithoutItsOwnRow)
{
    std::vector<ExportRecord> first{{&company.table("con").record(), add_concept(4, "C1")}};
    save_and_empty_tables();
    ASSERT_EQ(company.execute_sql("drop table cli"), 0);
    ImportedIds ids;
    EXPECT_FALSE(import_xml_records(company, batch, first, ids));
    EXPECT_EQ(rows("select cod from con where tip=4"), "");
    EXPECT_TRUE(ids.empty());

    create_table("cli", database::WithIndexes::no);
    std::filesystem::resize_file(files[1], std::filesystem::file_size(files[1]) / 2);
    EXPECT_FALSE(import_xml_records(company, batch, first, ids)) << "of a file that was cut short";
    EXPECT_EQ(rows("select cod from con where tip=4"), "");
}

TEST_P(XmlImportTest, NothingComesOfAForbiddenTypeOrOfAFileWithEntities)
{
    std::vector<ExportRecord> first{{&company.table("con").record(), add_concept(4, "C1")}};
    const std::string concepts = saved_rows("con");
    save_and_empty_tables();
    ImportedIds ids;
    EXPECT_FALSE(import_xml_records(company, batch, first, ids, {.forbidden_type = 4}));
    std::ofstream{files.front()} << "<!DOCTYPE xml [<!ENTITY a 'b'>]>" << concepts;
    EXPECT_FALSE(import_xml_records(company, batch, first, ids));
    EXPECT_EQ(rows("select cod from con where tip=4"), "");
}

TEST_P(XmlImportTest, LongChainsOfReferencesStop)
{
    int customer = 0;
    for (int i = 0; i < 30; ++i)
        customer = add_concept(4, std::to_string(i), {{"diside", customer}});
    save_and_empty_tables();
    std::vector<ExportRecord> first{{&company.table("con").record(), customer}};
    ImportedIds ids;
    ASSERT_TRUE(import_xml_records(company, batch, first, ids)) << error();
    EXPECT_EQ(error(), "Importación recursiva");
    EXPECT_EQ(rows("select count(*) from cli"), "22");
}

INSTANTIATE_TEST_SUITE_P(Engines, XmlImportTest, all_engines, testing::PrintToStringParamName());

} // namespace
} // namespace business
