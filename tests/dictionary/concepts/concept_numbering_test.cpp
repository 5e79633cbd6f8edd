#include "dictionary/concepts/concept_numbering.hpp"

#include "dictionary/test_company.hpp"

namespace dictionary {

class ConceptNumbering : public CompanyTest {
protected:
    struct Series {
        std::string_view code;
        std::string_view name = "";
        int width = 0;
        std::string_view mask = "";
        int company = 0;
        int all_companies = 0;
    };
    int add_series(const Series& series)
    {
        return *company.table("sercon").create_record({{"tip", 11},
                                                       {"cod", series.code},
                                                       {"res", series.name},
                                                       {"tam", series.width},
                                                       {"masnue", series.mask},
                                                       {"emp", series.company},
                                                       {"tipemp", series.all_companies}});
    }
    void add_codes(std::initializer_list<std::string_view> codes, int type = 11)
    {
        for (std::string_view code : codes)
            EXPECT_TRUE(company.table("con").create_record(
                {{"emp", company.current_company()}, {"tip", type}, {"cod", code}}))
                << error();
    }
    std::string next(std::string_view code, CodeValues values = {.date = 20240115})
    {
        AutomaticCode automatic;
        EXPECT_TRUE(next_automatic_code(company, 11, code, values, automatic)) << error();
        return automatic.code;
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, ConceptNumbering, database::all_and_pretended_engines);

TEST_P(ConceptNumbering, GoesOnBehindAMaskInAnotherWidth)
{
    add_series({"F<AÑO2>", "FAC", 6, "F__"});
    add_codes({"F230004"});
    EXPECT_EQ(next("FAC*"), "F24000005");
    add_codes({"F24000005"});
    EXPECT_EQ(next("FAC*"), "F24000006");
    add_codes({"F23250104000123"});
    EXPECT_EQ(next("FAC*"), "F24250104000124") << "beyond an int";
}

TEST_P(ConceptNumbering, GoesOnInASeries)
{
    add_series({"F<AÑO2>", "FAC", 5});
    add_series({"000", "", 6});
    add_series({"R<año2>", "", 3, "R__"}); // goes on from year to year
    add_codes(
        {"F2400017", "F24ZZZZZ", "F240000018", "F2300099", "004711", "8", "47A000", "R23007", "R22009"});
    EXPECT_EQ(next("FAC*"), "F2400018");
    EXPECT_EQ(next("F<AÑO2>*", {.date = 20250101}), "F2500001");
    EXPECT_EQ(next("000*"), "004712");
    EXPECT_EQ(next("R<año2>*"), "R24010");
    add_codes({"F2499999"});
    EXPECT_EQ(next("FAC*"), "F24100000");
}

TEST_P(ConceptNumbering, GoesOnBehindTheHighestCode)
{
    add_codes({"C001", "C009", "CX", "A'B001", "A_B700", "50%7", "F24", "N999", "N1000", "12"});
    add_codes({"C500"}, 12);
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"C0*", "C010"}, {"A'B*", "A'B002"}, {"A%*", "A%0001"}, {"50%*", "50%8"},         {"F24*", "F240001"},
        {"N*", "N1001"}, {"D*", "D0001"},    {"0*", "13"},      {"X<EMPNUM>*", "X00001"}, {"*", "*"},
        {" *", " *"},    {"plain", "plain"}, {"CX*", "CX0001"}, {"?*", "?0001"},
    };
    for (auto& [code, expected] : cases)
        EXPECT_EQ(next(code), expected) << code;
}

TEST_P(ConceptNumbering, CountsForACompanyOrForAll)
{
    set_parameter("emp_multiples", "1", ParameterCache::whole_database);
    add_series({.code = "F", .width = 3});
    add_series({.code = "F", .width = 5, .company = 2});
    add_series({.code = "G", .width = 3, .all_companies = 1});
    EXPECT_TRUE(company.set_current_company(1));
    add_codes({"F007", "G007"});
    EXPECT_TRUE(company.set_current_company(2));
    EXPECT_EQ(next("F*"), "F00001");
    EXPECT_EQ(next("G*"), "G008");
    EXPECT_TRUE(company.set_current_company(1));
    EXPECT_EQ(next("F*"), "F008");
}

TEST_P(ConceptNumbering, NumbersTheDocumentsOfAWork)
{
    std::string number;
    EXPECT_TRUE(next_document_number(company, "OBR-0001", number)) << error();
    EXPECT_EQ(number, "");
    set_parameter("var_documento", "1");
    for (std::string_view used :
         {"OBR-0001.000009", "OBR-0001.000010", "OBR-00019.000500", "OBR_0001.000600"})
        EXPECT_TRUE(
            company.table("con").create_record({{"emp", 0}, {"tip", 11}, {"cod", used}, {"doc", used}}));
    EXPECT_TRUE(next_document_number(company, "OBR-0001", number)) << error();
    EXPECT_EQ(number, "OBR-0001.000011");
}

TEST_P(ConceptNumbering, FillsTemplates)
{
    const CodeValues values{.date = 20240305, .work = "O1", .keys = "<FAM>=F7;<PRM>=P1|x"};
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"<DIA><mes><AÑO2><ANO4>", "0503242024"}, {"<EJE2>/<EJE>", "02/2002"}, {"<OBR>-<DEL>", "O1-*???*"},
        {"<FAM><PRM><NAT>", "F7P1*???*"},         {"<EMP>", "<multiempresa>"}, {"<b<USU>>", "<bdefecto>"},
    };
    for (auto& [code_template, expected] : cases)
        EXPECT_EQ(expand_code_template(company, code_template, values), expected);
}

} // namespace dictionary
