#include "grid/sort_order.hpp"

#include <gtest/gtest.h>

using namespace grid;

TEST(SortOrderTest, ReadsAndWritesOrderTexts)
{
    SortOrder order;
    order.default_text = "ide";
    order.set_initial_text("num");
    order.set_saved_text("cod DESC nada fec");
    order.set_columns("fec,'Fecha de alta' COD num");
    EXPECT_EQ(order.text({}, OrderForm::settings), "COD DESC fec ");
    EXPECT_EQ(order.text("ide"), "COD DESC, fec , ide");
    EXPECT_EQ(order.entries[1].caption, "Fecha de alta");
    EXPECT_EQ(order.entries[2].caption, "num");

    order.set_initial_text("num");
    EXPECT_EQ(order.text(), "COD DESC, fec ") << "the user's goes before the window's";
    order.set_saved_text("imp");
    EXPECT_EQ(order.text(), "num ") << "the saved one is that of other columns";

    order.apply_text("");
    EXPECT_EQ(order.text(), "ide");
    EXPECT_EQ(order.text(std::string(300, 'x')), std::string(300, 'x'));
}

TEST(SortOrderTest, SavesOnlyWhatTheUserHasChosen)
{
    SortOrder order;
    order.set_saved_text("cod  fec DESC");
    order.set_initial_text("num");
    EXPECT_EQ(order.text_to_save(), "cod  fec DESC") << "its columns are not known yet";
    order.set_initial_text("cod fec DESC");
    EXPECT_EQ(order.text_to_save(), "") << "the window may change it";

    order.default_text = "ide";
    order.set_columns("cod fec num");
    order.set_initial_text("num");
    order.apply_text("");
    order.keep_choice();
    EXPECT_EQ(order.text_to_save(), "") << "the default is none of the user's";
}

TEST(SortOrderTest, TellsFieldsOfOneCaptionApart)
{
    SortOrder order;
    order.from_fields(std::vector<std::string>{"Importe", "Fecha", "Importe"}, std::vector{-3, 1});
    EXPECT_EQ(order.field_order(), (std::vector{-3, 1}));
    EXPECT_EQ(order.entries.back().caption, "Fecha");
}
