/*
 * Translates statements from the common dialect into that of one engine and compares the text,
 * without a database. The first test is about functions and the form of updates, the second about
 * Oracle, which takes an empty text for null, so that comparisons and the bound values have to
 * change together.
 */
#include "database/sql/sql_rewriting.hpp"

#include <gtest/gtest.h>

namespace database {
namespace {

using enum EngineType;

TEST(SqlRewriting, GivesEachEngineItsFunctions)
{
    // Besides plain renaming the cases cover calls within calls, which are translated from the
    // inside too, and what must stay: XMID only ends like a function, and MID( in quotes is text.
    // Oracle's CONCAT takes two arguments, so a longer list is nested: b, c, d become
    // CONCAT(CONCAT(b,c),d). In SQLite's updates the table goes from the assigned columns only, so
    // con.res becomes res while con.ide in the condition stays.
    struct {
        EngineType engine;
        std::string_view source;
        std::string_view rewritten;
    } cases[] = {
        {access, "select MID(cod,1,3) from con", "select MID(cod,1,3) from con"},
        {oracle, "select MID(cod,1,3), LEN(res) from con", "select  SUBSTR(cod,1,3),  LENGTH(res) from con"},
        {sql_server, "select mid (cod,1,3), LEN(res) from con",
         "select SUBSTRING (cod,1,3), LEN(res) from con"},
        {mariadb, "select MID (cod,1,len (res)) from con",
         "select SUBSTRING(cod,1,CHAR_LENGTH(res)) from con"},
        {sqlite, "select LEN(MID(cod,1,3)) from con", "select LENGTH(SUBSTRING(cod,1,3)) from con"},
        {sqlite, "select concat(dat, '%') from cab", "select (IFNULL(dat,'')||IFNULL('%','')) from cab"},
        {mariadb, "select concat(a, len(b),c) from t", "select CONCAT_WS('',a,CHAR_LENGTH(b),c) from t"},
        {oracle, "select concat(a, concat(b,c), d) from t", "select CONCAT(a,CONCAT(CONCAT(b,c),d)) from t"},
        {access, "select concat(a,b,c) from t", "select (a&b&c) from t"},
        {sql_server, "select XMID(a), 'MID(' from t", "select XMID(a), 'MID(' from t"},
        {sql_server, "select len(a) from t where b='MID(x)'", "select len(a) from t where b='MID(x)'"},

        {access, "select MEMO_A_TEXTO(tex, 80) from con", "select LEFT(tex, 80) from con"},
        {sql_server, "select MEMO_A_TEXTO(con.tex, 80), 1 from con",
         "select CAST(con.tex AS VARCHAR( 80)), 1 from con"},
        {oracle, "select MEMO_A_TEXTO(tex, 80) from con",
         "select SUBSTR(UTL_RAW.CAST_TO_VARCHAR2(DBMS_LOB.SUBSTR(tex,2000,1)),1, 80) from con"},
        {informix, "MEMO_A_TEXTO(tex, 80)", "MEMO_A_TEXTO(tex, 80)"},
        {mariadb, "select MEMO_A_TEXTO(tex, 80) from con", "select LEFT(tex, 80) from con"},
        {sqlite, "select MEMO_A_TEXTO(MID(tex,3,9),80) from con",
         "select SUBSTR(SUBSTRING(tex,3,9),1,80) from con"},

        {sqlite, "update con set con.res='a,b', con.cod=(select max(x) from u), emp=1 where con.ide=2",
         "update con set res='a,b', cod=(select max(x) from u), emp=1 where con.ide=2"},
        {sqlite, "update con", "update con"},
    };
    for (const auto& it : cases)
        EXPECT_EQ(rewrite_sql_dialect(it.source, it.engine).text, it.rewritten);
}

TEST(SqlRewriting, ComparesWithNullWhereOracleHasNoEmptyText)
{
    // In Oracle a comparison with '' is never true, so = and <> become IS NULL and IS NOT NULL,
    // but only in conditions: assignments, inserted values and >= stay. A coalesce to '' would
    // still be null, so within a condition both sides use a blank instead, while the one in the
    // select list is kept. The two quotes inside 'it''s' are no empty text.
    const std::pair<Statement, std::string_view> cases[] = {
        {"select a from t where b='' and ltrim(c) <> '' order by d",
         "select a from t where b IS NULL and ltrim(c)  IS NOT NULL order by d"},
        {{"select a from t where b=? and c=? and d=''", "", "x"},
         "select a from t where b IS NULL and c=? and d IS NULL"},
        {{"select coalesce(b,'') from t where coalesce(b,'') in ('',?) and coalesce(c,'') not like 'x%'",
          "y"},
         "select coalesce(b,'') from t where coalesce(b,' ') in (' ',?) and coalesce(c,' ') not like 'x%'"},
        {{"update t set a='', t.b=?, c=(select d from u where e='') where f=''", ""},
         "update t set a='', t.b=?, c=(select d from u where e IS NULL) where f IS NULL"},
        {"insert into t (a) values ('')", "insert into t (a) values ('')"},
        {"select a from t where b>='' and c='it''s'", "select a from t where b>='' and c='it''s'"},
    };
    for (const auto& [source, rewritten] : cases)
        EXPECT_EQ(rewrite_sql_dialect(source, oracle).text, rewritten);
    // In the second case the empty value for b vanished with its question mark. It must leave the
    // list too, or "x" would no longer be the value for c.
    EXPECT_EQ(rewrite_sql_dialect(cases[1].first, oracle).values, std::vector<Cvar>{"x"});
}

} // namespace
} // namespace database
