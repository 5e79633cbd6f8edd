#include "dictionary/concepts/concept_by_code.hpp"

#include "core/text/encoding.hpp"
#include "dictionary/concepts/concept_deletion.hpp"
#include "dictionary/several_users.hpp"
#include "dictionary/test_company.hpp"

namespace dictionary {

class ConceptByCode : public CompanyTest {
protected:
    ConceptByCode()
        : CompanyTest({"emp", "pca", "pcg", "auxcueban"})
    {
    }
};
INSTANTIATE_TEST_SUITE_P(Engines, ConceptByCode, database::engines_with_small_letters);

TEST_P(ConceptByCode, IsFoundUpdatedOrMade)
{
    using Existing = ConceptDescription::Existing;
    int id = *find_or_create_concept(company, {.type = 43, .code = "E1", .description = "Ana", .new_id = 70});
    EXPECT_EQ(id, 70) << error();
    EXPECT_EQ(company.row_exists("emp", "ide", id), 1);

    EXPECT_EQ(*find_or_create_concept(company, {.type = 43, .code = "E1", .description = "Eva"}), id);
    EXPECT_EQ(rows("select res,est from con where ide=70"), "Ana 0");
    EXPECT_TRUE(
        find_or_create_concept(company, {.type = 43, .code = "E1", .state = 2, .existing = Existing::update}))
        << error();
    EXPECT_EQ(rows("select res,est from con where ide=70"), "Ana 2");
    EXPECT_FALSE(find_or_create_concept(company, {.type = 43, .known_id = 71, .existing = Existing::update}));
    EXPECT_EQ(*find_or_create_concept(company, {.type = 43, .code = "E2", .known_id = 0}), 71) << error();

    EXPECT_TRUE(company.table("con").write_column(id, "fecbaj", 20240101));
    EXPECT_FALSE(find_or_create_concept(company, {.type = 43, .code = "E1"}));
    EXPECT_EQ(error(), "El concepto esta dado de baja. No se puede utilizar.\n(E1 · Ana)");
}

TEST_P(ConceptByCode, HasItsTextsCutToTheirColumns)
{
    auto letters = [](int count) { return core::ansi_to_utf8(std::string(count, '\xF1')); };
    ConceptDescription wanted{.type = 43, .code = letters(30), .description = letters(300)};
    wanted.document = letters(300);
    int id = *find_or_create_concept(company, wanted);
    ASSERT_NE(id, 0) << error();
    wanted.work = letters(300);
    wanted.existing = ConceptDescription::Existing::update;
    EXPECT_EQ(*find_or_create_concept(company, wanted), id) << error();
    for (auto [column, length] : {std::pair{"cod", 24}, {"res", 128}, {"doc", 24}, {"obr", 16}})
        EXPECT_EQ(company.table("con").column(id, column).to_text(), letters(length)) << column;
}

TEST_P(ConceptByCode, IsFoundAsItWasWrittenBeforeCapitalsWereDemanded)
{
    if (database::is_pretended(GetParam()))
        GTEST_SKIP() << "SQL Server compares in any letter case, and SQLite in its place does not";
    int old = *create_concept(company, {.type = 43, .code = "abc"});
    set_parameter("emp_codmaycon", "1", ParameterCache::whole_database);
    EXPECT_EQ(*find_concept_by_code(company, "abc", 43), old);
    EXPECT_EQ(*find_or_create_concept(company, {.type = 43, .code = "abc"}), old);
    EXPECT_FALSE(create_concept(company, {.type = 43, .code = "abc"}));
}

TEST_P(ConceptByCode, IsOneForAllWhoAskAtOnce)
{
    at_once(connection_text, 2, 200, [&](CompanyDatabase& own, int, int i) {
        EXPECT_TRUE(find_or_create_concept(own, {.type = 43, .code = std::to_string(i)}));
    });
    EXPECT_EQ(rows("select count(*),count(distinct cod) from con where tip=43"), "200 200");
}

TEST_P(ConceptByCode, FailsWhereNothingCanBeStored)
{
    int id = *find_or_create_concept(company, {.type = 43, .code = "E1"});
    EXPECT_EQ(set_concept_withdrawn(company, id, Withdrawal::withdraw), Verdict::allowed) << error();
    company.set_editable(false);
    EXPECT_NE(set_concept_withdrawn(company, id, Withdrawal::recover), Verdict::allowed);
    EXPECT_EQ(rows("select est from log where ope=9"), "2") << "the log says that it was done";
    company.close();
    EXPECT_NE(set_concept_withdrawn(company, id, Withdrawal::recover), Verdict::allowed);
    EXPECT_FALSE(create_concept(company, {.type = 43, .code = "A"}));
    EXPECT_FALSE(find_or_create_concept(company, {.type = 43, .code = "A"}));
}

TEST_P(ConceptByCode, GetsItsPlaceWhenChecked)
{
    set_parameter("cuep_nivel1", "1");
    set_parameter("cuep_nivel2", "3");
    auto create = [&](int type, std::string_view code) {
        return find_or_create_concept(
            company, {.type = type, .code = std::string{code}, .checks = ConceptRequest::Checks::all});
    };
    int group = *create(74, "2");
    int account = *create(75, "211");
    EXPECT_EQ(rows({"select padide,niv from pca where ide=?", account}), core::text_printf("%d 2", group));
    EXPECT_FALSE(create(75, "21"));
    EXPECT_EQ(error(), "21: La cuenta no se puede crear; no tiene el número de dígitos correctos (3)\n");
}

} // namespace dictionary
