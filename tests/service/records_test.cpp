#include "service/calendar.hpp"
#include "service/concept_record.hpp"
#include "service/paging.hpp"
#include "service/preferences.hpp"

#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/new_company.hpp"

namespace service {
namespace {

using vti::ibundle;
using vti::idate;
using vti::ivarray;

struct RecordsTest : dictionary::NewCompanyTest {
    ApiCommon api{database};
};

TEST_F(RecordsTest, AConceptComesFromABundleAndGoesIntoOne)
{
    ConRecord record{.tip = dictionary::type_code::customer};
    record.from_bundle({{"codigo", "C1"}, {"res", "two\nlines"}, {"tex", "note"}}, {{"cod", "codigo"}});
    int id = save_concept(api, record);
    api.execute({"update con set fec = 20240229, fecbaj = 20250101 where ide = ?", id});

    ConRecord read = read_concept(api, id);
    for (std::string member : {R"("cod":"C1")", R"("res":"two lines")", R"("tex":"note")",
                               R"("fecalt":"20240229")", R"("fecbaj":"20250101")"})
        EXPECT_PRED_FORMAT2(testing::IsSubstring, member, read.to_json_text());
    EXPECT_GE(read.tiemod.yyyymmdd(), record.tiemod.yyyymmdd());
    read.cod = "C2";
    api.save_record("con", id, read.to_column_values());
    EXPECT_EQ(read_concept(api, id).to_json_text(), read.to_json_text());
}

TEST_F(RecordsTest, ANewDocumentTakesItsDefaultsWhenAsked)
{
    int warehouse = save_concept(api, {.tip = dictionary::concept_type_of_table("alm")->type, .cod = "A"});
    ASSERT_TRUE(database.parameters().set_parameter("fac_almven", "A"));
    ConRecord invoice{.tip = dictionary::type_code::sales_invoice, .serie = "F"};
    auto warehouse_of_new = [&] {
        return api.query_long({"select almide from dvf where ide = ?", save_concept(api, invoice)});
    };
    EXPECT_EQ(warehouse_of_new(), 0);
    invoice.takes_document_defaults = true;
    EXPECT_EQ(warehouse_of_new(), warehouse);
}

TEST_F(RecordsTest, CalendarDaysAreThoseOfTheRangeWithTheLetters)
{
    for (int month : {3, 4, 5, 6})
        api.save_record("calmes", 0,
                        {{"calcabide", 1},
                         {"ano", 2024},
                         {"mes", month},
                         {"dias", month == 4 ? "NN***" : "NLLLLLLLLFLLLLALLLLLLLLLLLLLLLC"}});
    const idate from = idate::from_yyyymmdd(20240315), to = idate::from_yyyymmdd(20240510);
    std::string days;
    auto collect = [&](const CalendarDay& day) { days += day.letter + day.date.format("%m%d "); };
    EXPECT_EQ(read_calendar(api, 1, from, to, collect, "NAF").size(), 3u);
    EXPECT_EQ(days, "A0315 N0501 F0510 ");
    try {
        read_calendar(api, 1, to, from);
        ADD_FAILURE();
    } catch (const coded_exception& error) {
        EXPECT_EQ(error.message(), "Propiedad incorrecta: hasta: 20240315 menor que desde: 20240510");
    }
}

TEST_F(RecordsTest, AnyQueryIsReadPageByPage)
{
    for (std::string code : {"a", "b", "c", "d"})
        api.save_record("cab", 0, {{"emp", 7}, {"cod", code}});
    ibundle meta;
    Statement page = query_page(api, {"select cod from cab where emp = ?", 7}, "ORDER BY cod DESC",
                                {{"limit", 2}, {"offset", 1}}, meta);
    EXPECT_EQ(api.query_values(page).join(), "c,b");
    EXPECT_EQ(meta.get_long("count"), 4);
    EXPECT_TRUE(api.query_values("select null from cab").empty());
}

TEST_F(RecordsTest, EachApplicationHasItsOwnPreferences)
{
    write_preferences(api, "one", {{"colour", "red"}});
    write_preferences(api, "two", {{"colour", "blue"}});
    EXPECT_EQ(read_preferences(api, "one").get_string("colour"), "red");
    EXPECT_TRUE(read_preferences(api, "three").empty());
    std::set<std::string> options;
    split_to_set(options, "a | b|a ");
    EXPECT_EQ(options, (std::set<std::string>{"a", "b"}));
}

TEST(OrderTest, TakesPlainNamesOnce)
{
    ivarray entries;
    for (auto [name, letter] : {std::pair{"cod", "D"},
                                {"cod", "A"},
                                {"max(x)", "A"},
                                {"a b", "A"},
                                {"a.b.c", "A"},
                                {"tex", "AD"},
                                {"con.res", "x"}})
        entries.add(ibundle{{"nombre", name}, {"tipo", letter}});
    EXPECT_EQ(build_order_by(entries), "cod DESC,con.res");
    EXPECT_EQ(order_by_sql("ORDER BY cod DESC, con.\"res\""),
              R"( ORDER BY"cod" DESC NULLS LAST,"res" ASC NULLS FIRST)");
}

} // namespace
} // namespace service
