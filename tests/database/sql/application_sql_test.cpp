/*
 * Runs statements in the one dialect that the application uses against real and pretended engines
 * and expects the same answers from each.
 */
#include "database/test_database.hpp"

namespace database {
namespace {

// What the application writes once, for every engine.
class ApplicationSqlTest : public DatabaseTest {};

INSTANTIATE_TEST_SUITE_P(Engines, ApplicationSqlTest, all_and_pretended_engines);

TEST_P(ApplicationSqlTest, MeansTheSameOnEveryEngine)
{
    // 'Ñandú' has five characters but seven bytes, so LEN shows which are counted. The "MID(1)"
    // within the text must not be taken for a call.
    run("insert into con (ide, emp, cod, res, tex) values (1, 7, 'Ñandú', 'it''s MID(1)', 'memo largo')");
    run("update con set con.emp=con.emp+1, con.pre=2.5 where con.ide=1");

    // "fot" was never filled, and concat must treat its null as empty instead of answering null.
    // The '?' in quotes is text and takes no value.
    const std::pair<Statement, std::string_view> cases[] = {
        {"select emp from con", "8"},
        {"select MID (cod,1,LEN(cod)-1) from con", "Ñand"},
        {"select len(cod) from con where mid(cod, 1, 1)='Ñ'", "5"},
        {"select concat(res, '?') as [the text] from con", "it's MID(1)?"},
        {"select concat(cod, fot, '-', emp) from con", "Ñandú-8"},
        {"select C.[cod] from con as C where C.ide in (select max(ide) from CON) and C.res is not null",
         "Ñandú"},
        {"select MEMO_A_TEXTO(tex, 4) from con where ide=1", "memo"},
    };
    for (const auto& [statement, answer] : cases)
        EXPECT_EQ(db.query_text(statement), answer) << statement.text << "\n" << error();
}

} // namespace
} // namespace database
