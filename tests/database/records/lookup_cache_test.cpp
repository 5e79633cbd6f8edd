/*
 * Checks that a lookup cache goes on giving the answer it got first, and when it has to drop it.
 * The tests change rows behind the cache with plain SQL and then ask again. A new connection and a
 * return to a savepoint both make it read afresh.
 */
#include "database/records/lookup_cache.hpp"

#include "database/savepoint.hpp"
#include "database/test_database.hpp"

namespace database {

using LookupCacheTest = DatabaseTest;
INSTANTIATE_TEST_SUITE_P(Engines, LookupCacheTest, all_and_pretended_engines);

TEST_P(LookupCacheTest, AsksOnceForEachConnection)
{
    run("insert into con (ide,cod,mod) values (1,'A',7)");
    LookupCache cache{db};
    Cvar value;
    EXPECT_FALSE(cache.lookup("con", "nada", 1, value));
    EXPECT_EQ(cache.get("con", "mod", 1).to_int(), 7);
    EXPECT_EQ(cache.get("con", "cod", 1).text(), "A");
    EXPECT_TRUE(cache.lookup("con", "cod", 2, value)); // no such row
    EXPECT_TRUE(value.is_empty());
    // The keys differ in their last character alone, so a cache that cut them short would answer
    // "A" twice.
    std::string key = "a key of more than thirty-one characters ";
    EXPECT_EQ(cache.get_sql(key + "1", {"select cod from con where ide=?", 1}).text(), "A");
    EXPECT_EQ(cache.get_sql(key + "2", {"select cod from con where ide=?", 2}).text(), "");

    run("update con set cod='B'");
    run("insert into con (ide,cod) values (2,'B')");
    EXPECT_EQ(cache.get("con", "cod", 1).text(), "A");
    // That a row was absent is remembered too.
    EXPECT_EQ(cache.get("con", "cod", 2).text(), "");
    ASSERT_EQ(db.connect_database(connection_text), 0);
    EXPECT_EQ(cache.get("con", "cod", 1).text(), "B");
    EXPECT_EQ(cache.get("con", "cod", 2).text(), "B");
}

TEST_P(LookupCacheTest, ForgetsWhatASavepointUndid)
{
    run("insert into con (ide,cod) values (1,'A')");
    LookupCache cache{db};
    Savepoint before{db};
    ASSERT_EQ(before.set(), 0) << error();
    run("update con set cod='B'");
    // This puts "B" into the cache, which going back must throw out.
    EXPECT_EQ(cache.get("con", "cod", 1).text(), "B");
    EXPECT_EQ(before.go_back(), 0) << error();
    EXPECT_EQ(cache.get("con", "cod", 1).text(), "A");
}

} // namespace database
