#include "business/stock/material_documents.hpp"

#include "business/business_test.hpp"
#include "business/features.hpp"
#include "business/master_data/product_characteristics.hpp"
#include "business/stock/material_document.hpp"
#include "business/stock/serial_list.hpp"
#include "dictionary/concepts/line_tables.hpp"

namespace business {
namespace {

class MaterialDocumentsTest : public BusinessTest {
protected:
    MaterialDocumentsTest()
        : BusinessTest({"pro",    "alm",       "obr",       "mov",    "proalm", "proalmser", "proprv",
                        "dma",    "dmapro",    "dmaproser", "hpc",    "hpcpro", "hpcproser", "dmm",
                        "dmmpro", "dmmproser", "dmmdvf",    "dmp",    "dmppro", "cta",       "ctapro",
                        "ort",    "ortpro",    "ortprocan", "dvapro", "ina",    "inapro",    "rqs",
                        "rqspro", "rqsprohis", "relelecar", "comlin", "obrpar", "dncpro",    "dcopro",
                        "ctrpro", "dnc",       "dvopro",    "dvppro", "cerpro", "dcppro",    "dcapro",
                        "dcfpro"})
    {
    }

    Verdict remove(int type, int id) { return delete_material_lines(company, type, id); }
    Verdict check(int type, int id) { return check_material_document(company, type, id); }

    void stock(int warehouse, std::string_view serial, double quantity)
    {
        add_row("proalmser",
                {{"proide", product}, {"almide", warehouse}, {"ser", serial}, {"can", quantity}});
    }
    std::string stocks() // "warehouse serial quantity"
    {
        return rows(
            "select c.cod,s.ser,s.can from proalmser s, con c where c.ide=s.almide order by c.cod,s.ser");
    }

    int product = add_concept(3, "P", {{"tipcns", 1}});
    int from = add_concept(2, "A");
    int to = add_concept(2, "B");
};

INSTANTIATE_TEST_SUITE_P(Engines, MaterialDocumentsTest, all_engines);

TEST_P(MaterialDocumentsTest, NothingRefersToTheLinesOfADeletedBudget)
{
    int budget = add_concept(36, "B1");
    add_row("ctrpro",
            {{"docide", 1}, {"dncproide", add_row("dncpro", {{"dncide", budget}, {"proide", product}})}});
    ASSERT_EQ(remove(36, budget), Verdict::allowed) << error();
    EXPECT_EQ(rows("select dncproide from ctrpro"), "0");
}

TEST_P(MaterialDocumentsTest, ALineStaysWhenItIsNeededOrAnotherDocuments)
{
    int document = add_concept(30, "D");
    int line = add_row("dmapro", {{"dmaide", document}, {"proide", product}});
    EXPECT_EQ(delete_material_line(company, 30, add_concept(30, "E"), line), Verdict::allowed) << error();
    add_row("dmppro", {{"dmpide", 1}, {"proide", product}, {"dmaproide", line}});
    EXPECT_EQ(remove(30, document), Verdict::refused) << error();
    EXPECT_EQ(rows("select count(*) from dmapro"), "1");
}

TEST_P(MaterialDocumentsTest, GiveTheirSerialNumbersBack)
{
    int work = add_concept(2, "W"); // one that is its own warehouse
    struct {
        int type;
        std::string_view lines;
        std::string_view owner;
        ColumnValues document;
        double quantity;
        std::string_view before, after; // with 1 of S1 and 2 of S2 on the line
    } const cases[] = {
        {30, "dmapro", "dmaide", {{"tipdoc", 1}, {"alm1", from}, {"alm2", to}}, 3, "B", "A"},
        {30, "dmapro", "dmaide", {{"tipdoc", 5}, {"alm2", to}}, 3, "B", ""},
        {30, "dmapro", "dmaide", {{"tipdoc", 6}, {"alm1", from}}, 3, "", "A"},
        {30, "dmapro", "dmaide", {{"tipdoc", 2}, {"alm1", from}}, -3, "", "A"},
        {49, "hpcpro", "hpcide", {{"almide", from}}, 3, "", "A"},
        {50, "dmmpro", "dmmide", {{"tipdoc", 1}, {"almide", from}, {"obride", work}}, 3, "W", "A"},
        {50, "dmmpro", "dmmide", {{"tipdoc", 2}, {"almide", from}, {"obride", work}}, 3, "A", "W"},
    };
    auto both_at = [](std::string_view place) {
        return place.empty() ? std::string{} : core::text_printf("%s S1 1|%s S2 2", place, place);
    };
    for (int number = 0; auto& [type, lines, owner, columns, quantity, before, after] : cases) {
        SCOPED_TRACE(core::text_printf("%d from '%s' back to '%s'", type, before, after));
        EXPECT_EQ(company.execute_sql("delete from proalmser"), 0);
        int document = add_concept(type, std::to_string(++number), columns);
        int line = add_row(lines, {{owner.data(), document}, {"proide", product}, {"can", quantity}});
        for (auto [serial, units] : {std::pair{"S1", 1.0}, {"S2", 2.0}}) {
            add_row(core::text_printf("%sser", lines),
                    {{core::text_printf("%side", lines), line}, {"ser", serial}, {"can", units}});
            if (!before.empty())
                stock(before == "A" ? from : before == "B" ? to : work, serial, units);
        }
        EXPECT_EQ(remove(type, document), Verdict::allowed) << error();
        EXPECT_EQ(stocks(), both_at(after));
        EXPECT_EQ(rows(core::text_printf("select ide from %s union select ide from %sser", lines, lines)),
                  "");
    }
}

TEST_P(MaterialDocumentsTest, StayWhileOthersBuildOnTheirLines)
{
    int out = add_concept(50, "OUT", {{"tipdoc", 1}});
    int back = add_concept(50, "BACK", {{"tipdoc", 2}});
    add_row("dmmpro", {{"dmmide", out}, {"proide", product}});
    int returned = add_row("dmmpro", {{"dmmide", out}, {"proide", product}});
    add_row("dmmdvf", {{"dmmide", out}, {"dvfide", 1}});
    EXPECT_EQ(check(50, out), Verdict::allowed) << error();
    int line = add_row("dmmpro", {{"dmmide", back}, {"proide", product}, {"salproide", returned}});
    EXPECT_EQ(check(50, out), Verdict::refused);
    EXPECT_EQ(error(),
              "No se puede eliminar el documento ya que alguna de sus líneas tiene enlaces (Nº lin. 2)");
    MaterialDocument report{company};
    ASSERT_TRUE(report.load(out)) << error();
    ASSERT_EQ(report.links.size(), 1u);
    EXPECT_EQ(report.links[0].document, back);
    EXPECT_EQ(report.links[0].document_class, 2);
    EXPECT_EQ(report.header.tipdoc, 1);
    EXPECT_EQ(report.lines.at(1).procod, "P");
    EXPECT_EQ(report.delete_line(1), Verdict::refused);
    EXPECT_EQ(remove(50, out), Verdict::refused) << "although nobody checked";
    EXPECT_EQ(rows({"select count(*) from dmmpro where dmmide=?", out}), "2");
    EXPECT_EQ(company.execute_sql({"delete from dmmpro where ide=?", line}), 0);
    EXPECT_EQ(report.delete_line(1), Verdict::allowed) << error();
    EXPECT_EQ(rows("select count(*) from dmmpro"), "1");
    EXPECT_EQ(remove(50, out), Verdict::allowed) << error();
    EXPECT_EQ(rows("select ide from dmmpro union select ide from dmmdvf"), "");

    int provisional = add_concept(56, "PROV");
    int used = add_row("dmppro", {{"dmpide", provisional}, {"proide", product}, {"nueusa", 1}});
    EXPECT_EQ(check(56, provisional), Verdict::allowed) << error();
    add_row("dmmpro", {{"dmmide", back}, {"proide", product}, {"dmpproide", used}});
    EXPECT_EQ(check(56, provisional), Verdict::refused);
    EXPECT_TRUE(error().ends_with("(Nº lin. 1)")) << error();

    int order = add_concept(87, "WORK");
    int made = add_row("ortpro", {{"ortide", order}});
    EXPECT_EQ(check(87, order), Verdict::allowed) << error();
    add_row("ortprocan", {{"ortproide", made}});
    EXPECT_EQ(check(87, order), Verdict::refused);

    int contract = add_concept(55, "RENT");
    int rented = add_row("ctapro", {{"docide", contract}, {"proide", product}});
    EXPECT_EQ(check(55, contract), Verdict::allowed) << error();
    int next = add_concept(55, "NEXT");
    add_row("ctapro", {{"docide", next}, {"proide", product}, {"orictapro", rented}});
    EXPECT_EQ(check(55, contract), Verdict::refused);
    EXPECT_EQ(check(55, next), Verdict::allowed) << "where its lines come from does not hold it";
    add_row("dmmpro", {{"dmmide", back}, {"proide", product}, {"oricta", next}});
    EXPECT_EQ(check(55, next), Verdict::refused);

    int regularisation = add_concept(30, "REG");
    int inventory = add_concept(82, "INV", {{"dmaregide", regularisation}});
    EXPECT_EQ(check(82, inventory), Verdict::refused);
    EXPECT_EQ(error(), "Debe eliminarse el documento de regularización de almacén asociado");
    EXPECT_EQ(company.execute_sql({"delete from dma where ide=?", regularisation}), 0);
    EXPECT_EQ(check(82, inventory), Verdict::allowed) << error();
}

TEST_P(MaterialDocumentsTest, TakeHistoryAndCharacteristicsAlong)
{
    int requisition = add_concept(48, "REQ");
    int line = add_row("rqspro", {{"rqside", requisition}, {"proide", product}});
    add_row("rqsprohis", {{"rqsproide", line}, {"proide", product}});
    add_row("relelecar", {{"tipele", 48}, {"proide", line}, {"caride", 1}});
    add_row("relelecar", {{"tipele", 3}, {"proide", line}, {"caride", 1}});
    EXPECT_EQ(remove(48, requisition), Verdict::allowed) << error();
    EXPECT_EQ(rows("select ide from rqspro union select ide from rqsprohis"), "");
    EXPECT_EQ(rows("select tipele from relelecar"), "3");
}

TEST_P(MaterialDocumentsTest, SerialsOfAReportLeaveTheWarehouseOfItsHeader)
{
    int store = add_concept(2, "STORE");
    stock(store, "A", 5);
    int work = add_concept(2, "WORK");
    struct {
        int type;
        std::string lines, owner;
        ColumnValues header;
        std::string stocks;
    } cases[] = {
        {49, "hpcpro", "hpcide", {{"almide", store}}, "STORE A 3"},
        {50, "dmmpro", "dmmide", {{"almide", store}, {"tipdoc", 1}, {"obride", work}}, "STORE A 3|WORK A 2"},
    };
    SerialRecord serial;
    serial.ser = "A";
    serial.can = 2;
    for (auto& [type, lines, owner, header, moved] : cases) {
        int report = add_concept(type, "R", header);
        SerialList serials{company, type};
        ASSERT_TRUE(serials.load(add_row(lines, {{owner, report}, {"proide", product}, {"can", 2}})));
        ASSERT_TRUE(serials.add(serial)) << error();
        EXPECT_EQ(stocks(), moved);
        ASSERT_EQ(remove(type, report), Verdict::allowed) << error();
        EXPECT_EQ(stocks(), "STORE A 5");
    }
}

TEST_P(MaterialDocumentsTest, AreLoadedWithTheirLinesWhateverTheirType)
{
    MaterialDocument document{company};
    for (int type : {30, 36, 48, 49, 50, 55, 56, 82}) {
        const dictionary::LineTable& lines = *dictionary::find_line_table(type);
        int id = add_concept(type, "D");
        add_row(lines.name, {{std::string{lines.owner}, id}, {"proide", product}});
        ASSERT_TRUE(document.load(id)) << type << error();
        ASSERT_EQ(document.lines.size(), 1u) << type;
        EXPECT_TRUE(document.lines[0].procod == "P" && document.lines[0].pronumser == 1) << type;
    }
}

TEST_P(MaterialDocumentsTest, RentalsKnowWhetherTheUserHasTheirRole)
{
    int contract = add_concept(55, "RENT");
    MaterialDocument document{company};
    struct {
        bool has_feature;
        std::string role;
        bool passes, has_role;
    } cases[] = {{true, "YARD", true, true},
                 {true, "YARD", false, false},
                 {true, "", true, false},
                 {false, "YARD", true, false}};
    for (const auto& expected : cases) {
        set_feature_query([&](std::string_view code) { return expected.has_feature && code == "[06]"; });
        dictionary::set_role_override(expected.passes);
        set_parameter("cta_rolsalvaltip", expected.role);
        EXPECT_TRUE(document.load(contract)) << error();
        EXPECT_EQ(document.rental.has_role, expected.has_role) << expected.role;
    }
    set_feature_query({});
    dictionary::set_role_override(false);
}

} // namespace
} // namespace business
