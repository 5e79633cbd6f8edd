/*
 * Pins the exact text translate_sql writes for a source and a dialect, down to blanks and the case
 * of letters. Most tests hand a table of cases to one helper, which translates each source and
 * compares the texts. The last two look at what the text cannot show: the order of bound values,
 * and the gate that picks a dialect from an engine or a provider. No database is opened, so a
 * passing case proves the spelling and not that an engine accepts it.
 */
#include "database/sql/sql_translator.hpp"

#include <gtest/gtest.h>

namespace database {
namespace {

constexpr SqlDialect server = SqlDialect::sql_server;
// The ODBC dialect serves MySQL here: its cases expect LIMIT at the end and names between
// backticks.
constexpr SqlDialect mysql = SqlDialect::odbc;
constexpr SqlDialect oracle = SqlDialect::oracle;

struct Case {
    SqlDialect dialect;
    std::string_view source;
    std::string_view translation;
};

// A failing case does not stop the ones after it. The message shows both texts but not the
// dialect, so look the expected text up in the table.
void expect_translations(std::initializer_list<Case> cases)
{
    for (const Case& it : cases)
        EXPECT_EQ(translate_sql(it.source, it.dialect).text, it.translation);
}

TEST(SqlTranslator, WritesSelectsInTheStyleOfEachDialect)
{
    // A row limit moves to where the dialect takes it. Oracle gets a ROWNUM condition in simple
    // cases but FETCH NEXT once there is an OR, since "a=1 OR b=2 AND ROWNUM<=1" would limit only
    // the second half. Its ORDER BY also gains NULLS FIRST, or NULLS LAST when descending, unless
    // the source already says where nulls go. Oracle aliases are quoted to keep their case, but
    // stay bare in a subquery whose columns the outer query names: c.x would not find "x".
    expect_translations({
        {mysql, "select top 1 dat from cab where cod='por si' order by ide desc",
         "SELECT dat FROM cab WHERE cod='por si' ORDER BY ide desc LIMIT 1"},
        {mysql, "select top 5 cod from con", "SELECT cod FROM con LIMIT 5"},
        {server, "select top 5 cod from con", "SELECT TOP 5 cod FROM con"},
        {oracle, "select top 5 cod from con", "SELECT cod FROM con  WHERE ROWNUM<=5"},
        {oracle, "select top 5 cod from con where tip=1", "SELECT cod FROM con WHERE tip=1  AND ROWNUM <=5"},
        // Counting rows before they are sorted would pick others.
        {oracle, "select top 5 cod from con order by cod",
         "SELECT cod FROM con ORDER BY cod NULLS FIRST FETCH NEXT 5 ROWS ONLY"},
        {oracle, "select top 1 cod from con where a=1 or b=2",
         "SELECT cod FROM con WHERE a=1 OR b=2 FETCH NEXT 1 ROWS ONLY"},
        {server, "select a from t where b=1 order by a offset 10 rows fetch next 5 rows only",
         "SELECT a FROM t WHERE b=1 ORDER BY a OFFSET 10 ROWS FETCH NEXT 5 ROWS ONLY"},
        {mysql, "select a from t where b=1 order by a limit 5 offset 10",
         "SELECT a FROM t WHERE b=1 ORDER BY a LIMIT 5 OFFSET 10"},
        {mysql, "select a from t order by a", "SELECT a FROM t order by a"},
        {mysql, "select\ta\nfrom t\nwhere b=1 group by a having count(*)>1 order by a",
         "SELECT a FROM t WHERE b=1 group by a having count(*)>1 ORDER BY a"},
        {mysql, "select distinct top (3) a from t", "SELECT DISTINCT a FROM t LIMIT 3"},
        {mysql, "select count(distinct a) from t", "SELECT count(distinct a) FROM t"},
        {mysql, "select top, limit from obr where offset>1", "SELECT top, limit FROM obr WHERE offset>1"},
        {oracle, "select a as x, nvl(b, 'c as d') as [y z] from t as u, v as w",
         "SELECT a AS \"x\",nvl(b, 'c as d') AS \"y z\" FROM t u, v w"},
        {oracle, "select c.x as y from (select a as x from t) c",
         "SELECT c.x AS \"y\" FROM (SELECT a AS x FROM t) c"},
        {oracle, "select * from (select a as x from t) c", "SELECT * FROM (SELECT a AS \"x\" FROM t) c"},
        {oracle,
         "select ide as x, b as [y z] from t where c in (select d as x from u order by x) order by X desc",
         "SELECT ide AS \"x\",b AS \"y z\" FROM t WHERE c in (SELECT d AS x FROM u ORDER BY x NULLS FIRST) "
         "ORDER BY \"x\" desc NULLS LAST"},
        {oracle, "select a as x from t union select b as x from u order by t.x nulls first, x",
         "SELECT a AS \"x\" FROM t UNION SELECT b AS \"x\" FROM u ORDER BY t.x nulls first,\"x\" NULLS "
         "FIRST"},
        {oracle, "select iam.[for], [mod] as [mode] from (select [for] from [t x]) iam",
         "SELECT iam.\"FOR\",mod AS \"mode\" FROM (SELECT \"FOR\" FROM \"t x\") iam"},
        {mysql, "select [a], [mod] from dVen as D where D.[b]=1",
         "SELECT `a`, `mod` FROM dven as d WHERE d.`b`=1"},
    });
}

TEST(SqlTranslator, ReadsWholeWordsOutsideQuotes)
{
    // Keywords count only as whole words outside literals, so sand and hor survive and 'a or b'
    // keeps its case. An AND straight after WHERE is dropped. The limit of a subquery goes before
    // its own closing parenthesis, not to the end of the statement.
    expect_translations({
        {mysql, "select a from t where y=1 and x='a or b'", "SELECT a FROM t WHERE y=1 AND x='a or b'"},
        {mysql, "select a from t where a=1 or sand=2 and hor > 5",
         "SELECT a FROM t WHERE a=1 OR sand=2 AND hor > 5"},
        {mysql, "select a from t where and a='it''s [b] and'", "SELECT a FROM t WHERE a='it''s [b] and'"},
        {mysql, "select a from t where b in (select top 1 c from u where d=1 and e=2) and f=3",
         "SELECT a FROM t WHERE b in (SELECT c FROM u WHERE d=1 AND e=2 LIMIT 1) AND f=3"},
        {mysql, "select a from t union select b from u", "SELECT a FROM t UNION SELECT b FROM u"},
    });
}

TEST(SqlTranslator, QuotesTheNamesOfChangedColumns)
{
    // Column names in an insert list or left of an assignment are quoted in the manner of the
    // dialect, while qualified ones such as c.d stay bare. Oracle gets quotes for words like SIZE
    // and FOR, in upper case because quoted names there are case-sensitive. A comma inside a
    // literal or a call starts no new assignment: a=iif(b=1,2,3) remains one.
    expect_translations({
        {mysql, "insert into t (a, [b], c.d) values (1,2,3)", "INSERT INTO t (`a`, `b`, c.d) VALUES (1,2,3)"},
        {mysql, "insert into t(mod) select top 1 a from u", "INSERT INTO t(`mod`) SELECT a FROM u LIMIT 1"},
        {server, "insert into t (a, `b`) values (1,2)", "INSERT INTO t ([a], [b]) VALUES (1,2)"},
        {oracle, "insert into t (a, [b], \"c\") values (1,2,3)",
         "INSERT INTO t (a, b, \"c\") VALUES (1,2,3)"},
        {oracle, "update t set size=1, [for]=b", "UPDATE t SET \"SIZE\" =1, \"FOR\" =b"},
        {mysql, "update t set a=1 where b=2", "UPDATE t SET `a` =1 WHERE b=2"},
        {mysql, "update t set a='x,y', b=2", "UPDATE t SET `a` ='x,y', `b` =2"},
        {mysql, "update t set a=iif(b=1,2,3), T.c=(select max(x) from u) where b=2 and c=3",
         "UPDATE t SET `a` =iif(b=1,2,3), t.c =(SELECT max(x) FROM u) WHERE b=2 AND c=3"},
        {mysql, "update t set a=1 from t where b=2", "UPDATE t SET `a` =1 from t WHERE b=2"},
        {mysql, "delete from t where a=1 or b=2", "DELETE FROM t WHERE a=1 OR b=2"},
    });
}

TEST(SqlTranslator, LeavesAloneWhatMakesNoSense)
{
    // Whatever the translator cannot follow comes back unchanged, even in the case of its
    // keywords, and never half translated. The literal left open shows this: its TOP 5 stays
    // although it stands before the trouble.
    expect_translations({
        {SqlDialect::informix, "select top 5 a from t", "select top 5 a from t"},
        {mysql, "drop table t", "drop table t"},
        {mysql, "select from t", "select from t"},
        {mysql, "select top 5 a from t where b='open", "select top 5 a from t where b='open"},
        {mysql, "select a from t limit 5, 10", "select a from t limit 5, 10"},
        {mysql, "", ""},
    });
}

TEST(SqlTranslator, BoundValuesFollowTheirMarkers)
{
    // The marker of TOP comes first in the source but last in the translation, so its value has to
    // move along: 5, "x", 7 becomes "x", 7, 5. The question mark inside the literal is no marker
    // and takes no value.
    const Statement translated =
        translate_sql(Statement{"select top ? a from t where b=? and c='?' and d=?", 5, "x", 7}, mysql);
    EXPECT_EQ(translated.text, "SELECT a FROM t WHERE b=? AND c='?' AND d=? LIMIT ?");
    EXPECT_EQ(translated.values, (std::vector<Cvar>{"x", 7, 5}));
}

TEST(SqlGate, TranslatesForTheEnginesThatNeedIt)
{
    // For the first three engines the gate returns the source as it is, with its keywords still in
    // lower case, whereas a direct translation for SQL Server would write them in capitals.
    constexpr std::string_view source = "select top 5 cod from con";
    for (EngineType engine : {EngineType::sqlite, EngineType::sql_server, EngineType::access})
        EXPECT_EQ(translate_sql_if_needed(source, dialect_of_engine(engine)).text, source);
    for (EngineType engine : {EngineType::mysql, EngineType::mariadb})
        EXPECT_EQ(translate_sql_if_needed(source, dialect_of_engine(engine)).text,
                  "SELECT cod FROM con LIMIT 5");
    // The ODBC provider is known by its name with the version suffix; the bare name in lower case
    // yields no dialect.
    EXPECT_EQ(dialect_of_provider("MSDASQL.1"), SqlDialect::odbc);
    EXPECT_EQ(dialect_of_provider("msdasql"), SqlDialect::none);
}

} // namespace
} // namespace database
