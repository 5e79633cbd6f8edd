#include "core/list.hpp"

#include <gtest/gtest.h>

namespace core {

using Numbers = std::vector<int>;

TEST(List, EveryIndexHitsAnItem)
{
    Clis<int> list{4, 5, 6};
    EXPECT_EQ(list.item(-1), 6);
    EXPECT_EQ(list.item(-4), 6);
    EXPECT_EQ(list.item(3), 4);
    EXPECT_EQ(list.item(7), 5);
    EXPECT_EQ(Clis<int>{}.item(5), 0);
}

TEST(List, PutsAppendsAndReplaces)
{
    Clis<int> list{1, 2, 3};
    list.put(Numbers{8, 9}, 2);
    EXPECT_EQ(list, (Numbers{1, 2, 8, 9}));
    list.put(Numbers{7});
    list.numero(-1);
    EXPECT_EQ(list, (Numbers{1, 2, 8, 9, 7, 0}));
    list.put(Numbers{5}, -2);
    EXPECT_EQ(list, (Numbers{5}));

    Clis<char> text{"abcd"};
    for (int i = 0; i < 6; ++i)
        text.put(std::string_view{text}.substr(1)); // a view of the list that grows
    EXPECT_EQ(text.size(), 4u + 3 + 6 + 12 + 24 + 48 + 96);
    EXPECT_TRUE(text.starts_with("abcdbcdbcdbcd"));
}

TEST(List, RefusesPositionsOutsideAndStaysUnchanged)
{
    Clis<int> list{1, 2, 3};
    EXPECT_EQ(list.remove(2, 2), -1);
    EXPECT_EQ(last_error().message, "Fuera de límites (-4)");
    EXPECT_EQ(list.insert(5, Numbers{1}), -1);
    EXPECT_EQ(last_error().message, "Fuera de límites (-3)");
    EXPECT_EQ(list.replace(1, 2, Numbers{7, 8, 9}), 0);
    EXPECT_EQ(list, (Numbers{1, 7, 8, 9}));
}

TEST(List, SearchesAndInsertsInOrder)
{
    Clis<int> list{1, 3, 5, 9};
    int place = -1;
    EXPECT_EQ(list.search(7, &place), 0);
    EXPECT_EQ(place, 3);
    EXPECT_EQ(list.search(5), 3);
    EXPECT_EQ(list.insert_sorted(5), 1);
    EXPECT_EQ(list.insert_sorted(7, &place), 0);
    EXPECT_EQ(list, (Numbers{1, 3, 5, 7, 9}));

    Clis<std::string> texts{"casa*", "nueva"};
    EXPECT_EQ(texts.insert_sorted("casa"), 0); // a pattern is an ordinary text here
    EXPECT_EQ(texts.search_pattern("n*"), 3);
    EXPECT_EQ(texts.search_pattern("d*"), 0);
}

TEST(List, ReplacesTexts)
{
    Clis<char> text{"a 'a' A a"};
    text.replace_all("a", "aa", Occurrences::first);
    EXPECT_EQ(text, "aa 'a' A a");
    text.replace_all("a", "aa", Occurrences::all, Skip::groups);
    EXPECT_EQ(text, "aaaa 'a' A aa");
}

TEST(List, BuildsTexts)
{
    Clis<char> text;
    text.add_line("100%d"); // data, not a format
    text.add_line("%d\t", 5);
    EXPECT_EQ(text, "100%d\r\n5\t\r\n");
    text.normalize_lines();
    EXPECT_EQ(text, "100%d\n5\n");
}

} // namespace core
