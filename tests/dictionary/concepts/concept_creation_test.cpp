#include "dictionary/concepts/concept_creation.hpp"

#include "database/failing_driver.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/several_users.hpp"
#include "dictionary/test_company.hpp"

#include <set>
#include <thread>

namespace dictionary {

using core::text_printf;

class ConceptCreation : public CompanyTest {
protected:
    explicit ConceptCreation(const std::vector<std::string_view>& tables = {"dvf", "cua", "cug", "caa", "cag",
                                                                            "cen", "cli", "consii",
                                                                            "conbatuz", "asi", "auxcueban"})
        : CompanyTest(tables)
    {
    }

    int create(const ConceptRequest& request)
    {
        int id = *create_concept(company, request);
        EXPECT_NE(id, 0) << request.type << " " << request.code << "\n" << error();
        return id;
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, ConceptCreation, database::engines_with_small_letters);

TEST_P(ConceptCreation, TakesCodeAndValuesOfTheSeries)
{
    EXPECT_TRUE(company.table("sercon").create_record(
        {{"tip", 11}, {"cod", "F<AÑO2>"}, {"res", "FAC"}, {"tam", 5}, {"estini", 3}, {"subtip", 2}}, 9));
    EXPECT_TRUE(company.table("consubtip")
                    .create_record({{"tip", 11}, {"subtip", 2}, {"cod", "R"}, {"ico", "star"}}));
    create({.type = 11, .code = "F2400017"});
    int id = create({.type = 11, .code = "FAC*", .description = "Factura", .date = 20240115});
    create({.type = 11, .code = "X1", .description = "Otra", .state = 7, .series = 9});
    EXPECT_EQ(rows({"select cod,res,fec,est,subtip,ico from con where ide>=? order by ide", id}),
              "F2400018 Factura 20240115 3 2 star|X1 Otra 0 7 2 star");
    EXPECT_EQ(rows("select count(*) from dvf"), "3");
}

TEST_P(ConceptCreation, RefusesAndStoresNothing)
{
    EXPECT_TRUE(company.table("sercon").create_record({{"tip", 11}, {"cod", "W<OBR>"}}));
    set_parameter("eje_feccierre", "20221231");
    set_parameter("seg_blofecha", "20230131");
    set_parameter("tipblo4", "20230131");
    set_parameter("codtammin4", "3");
    set_parameter("cue_nivel1", "3");
    const std::pair<ConceptRequest, std::string_view> cases[] = {
        {{.code = "a", .description = "b"},
         "No se puede crear un concepto sin tipo\n( tip=0 cod=[a] res=[b] )"},
        {{.type = 9999, .code = "a"}, "E070510"},
        {{.type = 20, .code = "a"}, "Para crear un asiento debe especificar una fecha (a)"},
        {{.type = 4, .code = "abc", .date = 20230131},
         "(31/01/2023 <= 31/01/2023)\nEl concepto está bloqueado"},
        {{.type = 11, .code = "a", .date = 20221231},
         "La fecha del concepto está por debajo de la fecha de cierre"},
        {{.type = 11, .code = "a", .date = 20230131}, "La fecha del concepto está bloqueada."},
        {{.type = 11, .code = "W<OBR>*"}, "Serie incorrecta (W*???*0001)"},
        {{.type = 4, .code = "añ"}, "Se ha especificado un tamaño mínimo para el código (añ ~ 2 < 3)"},
        {{.type = 19, .code = "C1.430"}, "No se encontró centro de coste (C1)"},
        {{.type = 11, .code = "123456789012345678901*"}, "Serie incorrecta (1234567890123456789010001)"},
    };
    for (auto& [request, message] : cases) {
        EXPECT_FALSE(create_concept(company, request)) << message;
        EXPECT_TRUE(error().starts_with(message)) << error();
    }
    EXPECT_EQ(rows("select count(*) from con"), "1");
    create({.type = 4, .code = "a", .date = 20230131, .checks = ConceptRequest::Checks::none});
}

TEST_P(ConceptCreation, GivesAccountsTheirPlace)
{
    set_parameter("cue_nivel1", "1");
    set_parameter("cue_nivel2", "3");
    set_parameter("cue_nivel3", "8");
    int group = create({.type = 16, .code = "430"});
    EXPECT_TRUE(company.table("cug").write_columns(group, {{"cla", 2}, {"codagr", "BAL"}}));
    int account = create({.type = 17, .code = "43000001"});
    EXPECT_EQ(rows({"select padide,niv,cla,codagr from cua where ide=?", account}),
              text_printf("%d 3 2 BAL", group));

    int centre = create({.type = 21, .code = "C1"});
    EXPECT_TRUE(company.table("cen").write_columns(centre, {{"niv1", 3}, {"niv2", 5}}));
    int analytic_group = create({.type = 18, .code = "C1.600"});
    int analytic = create({.type = 19, .code = "C1.60001"});
    EXPECT_EQ(rows({"select padide,niv,cenide from caa where ide=?", analytic}),
              text_printf("%d 2 %d", analytic_group, centre));
    EXPECT_FALSE(create_concept(company, {.type = 19, .code = "C1.6"}));
    EXPECT_TRUE(error().ends_with("no tiene el número de dígitos correctos (5)\n")) << error();

    set_parameter("grunueauto", "1");
    set_parameter("grucli", "430");
    int client = create({.type = 4, .code = "7", .description = "Ana"});
    EXPECT_EQ(rows({"select c.cod,c.res,e.raz,a.padide from cli e,con c,cua a "
                    "where e.ide=? and c.ide=e.cueide and a.ide=c.ide",
                    client}),
              text_printf("43000007 Ana Ana %d", group));
}

TEST_P(ConceptCreation, HandsDownDelegationAndDocumentNumber)
{
    set_parameter("var_delegaciones", "1");
    int origin = create({.type = 11, .code = "A"});
    EXPECT_TRUE(
        company.table("con").write_columns(origin, {{"del", "D1"}, {"obr", "W1"}, {"doc", "W1.000003"}}));
    create({.type = 11, .code = "B", .origin = origin});
    create({.type = 20, .code = "C", .date = 20240101, .origin = origin});
    set_parameter("tipddo_TIPASI", "1", ParameterCache::whole_database);
    create({.type = 20, .code = "D", .date = 20240101, .origin = origin});
    EXPECT_EQ(rows("select cod,del,obr,doc from con where ide>2 order by cod"),
              "B D1 W1 W1.000003|C D1 W1 W1.000003|D   ");
}

TEST_P(ConceptCreation, ANumberedCostCentreIsItsOwnWork)
{
    set_parameter("var_delegaciones", "3");
    EXPECT_TRUE(
        company.table("sercon").create_record({{"tip", 21}, {"cod", "OBRA-<AÑO4>-<MES>"}, {"tam", 3}}));
    create({.type = 21, .code = "OBRA-<AÑO4>-<MES>*", .date = 20240115});
    EXPECT_EQ(rows("select cod,obr from con where tip=21"), "OBRA-2024-01001 OBRA-2024-01001");
    EXPECT_FALSE(create_concept(company, {.type = 21, .code = "DELEGACIÓN NORTE 1"}));
}

TEST_P(ConceptCreation, PreparesTheReportsToTheTaxAuthorities)
{
    set_parameter("sii_est_obl_pre", "1");
    set_parameter("sii_est_ven_cla", "01");
    set_parameter("sii_est_ven_des", "Ventas");
    set_parameter("tbai_est_obl_pre", "1");
    set_parameter("tbai_est_res", "1");
    create({.type = 11, .code = "A", .date = 20161231});
    create({.type = 11, .code = "B", .date = 20170101});
    create({.type = 11, .code = "C", .description = "Obra", .date = 20220101});
    set_parameter("pais_cod", "PT");
    create({.type = 11, .code = "D", .date = 20220101});
    EXPECT_EQ(
        rows("select c.cod,s.tipdoc,s.fecope,s.claope,s.desope from consii s,con c where c.ide=s.conide "
             "order by c.cod"),
        "B F1 20170101 01 Ventas|C F1 20220101 01 Ventas");
    EXPECT_EQ(rows("select desope,capilroe,subcapilroe from conbatuz"), "Obra 1 1.1");
}

TEST_P(ConceptCreation, StoresAllOrNothing)
{
    set_parameter("cue_nivel1", "8");
    set_parameter("grunueauto", "1");
    set_parameter("sii_est_obl_pre", "1");
    EXPECT_TRUE(company.table("sercon").create_record({{"tip", 11}, {"cod", "F"}, {"estini", 3}}));
    const std::tuple<ConceptRequest, std::string_view, std::string_view> cases[] = {
        {{.type = 4, .code = "K*", .date = 20240115},
         "select c.cod,a.niv from cli e,cua a,con c where a.ide=e.cueide and c.ide=a.ide",
         "000K0001 1"},
        {{.type = 11, .code = "F*", .date = 20240115},
         "select c.cod,c.est,s.tipdoc from con c,consii s where c.ide=s.conide",
         "F0001 3 F1"},
        {{.type = 34, .code = "H", .date = 20240115}, "select ano,mes from hgv", "2024 1"},
        {{.type = 42, .code = "W", .description = "Work"}, "select res from obr", "Work"},
    };
    create_tables({"hgv", "obr", "obrx", "obramb", "auxobramb", "auxdel"});
    company.close();
    FailingDriver::insert(connection_text);
    for (auto& [request, query, result] : cases) {
        for (int call = 1; call < 200; ++call) {
            ASSERT_TRUE(company.open_company_database(connection_text)) << error(); // with no parameter read
            std::string before = rows("select count(*),max(ide) from con");
            core::last_error() = {};
            FailingDriver::fail_at(call);
            bool is_created{create_concept(company, request)};
            bool has_failed = FailingDriver::has_failed();
            FailingDriver::fail_at(-1);
            EXPECT_NE(is_created, has_failed) << "call " << call << error();
            if (!has_failed)
                break;
            EXPECT_NE(error().find("made to fail"), std::string::npos) << "call " << call << error();
            EXPECT_EQ(rows("select count(*),max(ide) from con"), before) << "call " << call;
        }
        EXPECT_EQ(rows(query), result);
    }
}

TEST_P(ConceptCreation, HasOneBoardMeetingADay)
{
    create_tables({"k_ses"});
    at_once(connection_text, 2, 200, [](CompanyDatabase& own, int user, int day) {
        std::ignore = create_concept(
            own, {.type = 602, .code = text_printf("%d-%d", user, day), .date = 20240101 + day});
    });
    EXPECT_EQ(rows("select count(*),count(distinct fec) from con where tip=602"), "200 200");
}

TEST_P(ConceptCreation, BelongsToItsCompanyOrToAll)
{
    create_tables({"car", "c_emp", "auxemp"});
    set_parameter("emp_multiples", "1", ParameterCache::whole_database);
    EXPECT_TRUE(company.set_current_company(1));
    for (int type : {1, 4, 400})
        for (const char* code : {"C0001", "C0002"})
            EXPECT_EQ(rows({"select cod,emp from con where ide=?", create({.type = type, .code = "C*"})}),
                      std::string{code} + (type == 4 ? " 1" : " 0"));
    EXPECT_EQ(rows("select numdes from c_emp order by ide"), "2|3") << "company 1 has its number";
}

TEST_P(ConceptCreation, IsNoModelOfItself)
{
    create_tables({"jer"});
    for (auto [parameter, value] : {std::pair{"cue_modelo", "MOD"},
                                    {"cue_virtuales", "1"},
                                    {"jer_modelo", "J"},
                                    {"jer_virtuales", "1"}})
        set_parameter(parameter, value);
    create({.type = 21, .code = "MOD"});
    create({.type = 300, .code = "J"});
    EXPECT_EQ(rows("select c.cenide,c.cuevir,j.jeride from cen c,jer j"), "0 0 0");
    create({.type = 21, .code = "OTHER"});
    EXPECT_EQ(rows("select cenide,cuevir from cen where cenide<>0"), "2 1");
}

class ConceptCreationThreads : public ConceptCreation {
protected:
    ConceptCreationThreads()
        : ConceptCreation({"dvf"})
    {
    }

    // Each thread creates some concepts; answers their codes.
    std::multiset<std::string> create_at_once(std::string_view code_of_thread)
    {
        constexpr int threads = 8;
        constexpr int concepts = 5;
        std::vector<std::jthread> creators;
        for (int thread = 0; thread < threads; ++thread)
            creators.emplace_back([&, thread] {
                CompanyDatabase own;
                ASSERT_TRUE(own.open_company_database(connection_text)) << error();
                for (int number = 0; number < concepts; ++number)
                    EXPECT_TRUE(create_concept(
                        own, {.type = 11, .code = core::text_vprintf(code_of_thread, {{thread}})}))
                        << error();
            });
        creators.clear();
        std::vector<std::string> codes;
        EXPECT_EQ(company.query_lists("select cod from con where tip=11", codes), 0);
        EXPECT_EQ(codes.size(), threads * concepts);
        return {codes.begin(), codes.end()};
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, ConceptCreationThreads, database::all_and_pretended_engines);

TEST_P(ConceptCreationThreads, GetDifferentCodesOfOneSeries)
{
    EXPECT_TRUE(company.table("sercon").create_record({{"tip", 11}, {"cod", "F"}, {"tam", 3}}));
    std::multiset<std::string> codes = create_at_once("F*");
    EXPECT_EQ(codes.count("F001") + codes.count("F040"), 2);
}

TEST_P(ConceptCreationThreads, DoNotLockEachOtherOut)
{
    for (int thread = 0; thread < 4; ++thread) // the others number without a series
        EXPECT_TRUE(company.table("sercon").create_record(
            {{"tip", 11}, {"cod", text_printf("S%d.", thread)}, {"tam", 3}}));
    std::multiset<std::string> codes = create_at_once("S%d.*");
    EXPECT_EQ(codes.count("S0.005") + codes.count("S7.0005"), 2);
}

class EveryConceptType : public ConceptCreation {
protected:
    EveryConceptType()
        : ConceptCreation(tables())
    {
    }

    static std::vector<std::string_view> tables()
    {
        std::vector<std::string_view> names{"obrx", "obramb", "auxobramb", "auxdel", "auxcueban", "auxemp"};
        for (const ConceptType& type : concept_types())
            names.push_back(type.table);
        return names;
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, EveryConceptType, database::all_and_pretended_engines);

TEST_P(EveryConceptType, CanBeCreated)
{
    create({.type = 21, .code = "C"});
    EXPECT_TRUE(company.table("cen").write_column(2, "niv1", 3));
    create({.type = 300, .code = "C"});
    for (const ConceptType& type : concept_types()) {
        int id = create({.type = type.type, .code = "C.430", .description = "Texto", .date = 20240115});
        EXPECT_EQ(company.row_exists(type.table, "ide", id), 1) << type.table;
    }
}

} // namespace dictionary
