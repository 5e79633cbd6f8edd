#include "report/layout/modifiers.hpp"

#include "core/error_record.hpp"

#include <gtest/gtest.h>

namespace report {

using Box = BoxModifiers;

TEST(Modifiers, LettersSetTheirValues)
{
    const struct {
        const char* text;
        Setting Box::*field;
        int value;
    } cases[] = {
        {"40", &Box::width, 400},
        {"-2", &Box::width, -2},
        {"40-2", &Box::width, 400},
        {".5", &Box::width, 50},
        {"ln", &Box::bold, 1},
        {"ln0", &Box::bold, 0},
        {"lv12", &Box::font_size, 120},
        {"lv500", &Box::font_size, 1000},
        {"l3", &Box::font, 3},
        {"a5", &Box::horizontal, 2},
        {"a5", &Box::vertical, 1},
        {"ah2 av1", &Box::vertical, 1},
        {"b", &Box::border_bottom, 1},
        {"bh2", &Box::border_top, 2},
        {"mh1.25", &Box::inner_right, 13},
        {"r1:1:2", &Box::unframed_right, 2},
        {"m#FF0000", &Box::inner_fill, 0x0000FF},
        {"l#123", &Box::text_colour, 0x030312},
        {"lr.", &Box::fill_character, '.'},
        {"lr", &Box::fill_character, 0},
        {"lr·ln", &Box::fill_character, 0xB7},
    };
    for (const auto& [text, field, value] : cases) {
        Box box;
        EXPECT_EQ(parse_box_modifiers(box, text, 10), 0) << text;
        EXPECT_EQ((box.*field).value_or(-99), value) << text;
    }
}

TEST(Modifiers, AWrongLetterIsNamedWithWhatFollows)
{
    Box box;
    EXPECT_EQ(parse_box_modifiers(box, "m#ff0000", 10), -1);
    EXPECT_EQ(core::last_error().message, "Modificador incorrecto (ff0000)");
}

TEST(Modifiers, AllButTheHeightIsInherited)
{
    Box row, cell;
    ASSERT_EQ(parse_box_modifiers(row, "v9a8ln", 1) + parse_box_modifiers(cell, "ln0", 1), 0);
    merge_box_modifiers(cell, row);
    EXPECT_FALSE(cell.height.is_set());
    EXPECT_EQ(cell.vertical, 2);
    EXPECT_EQ(cell.bold, 0);
}

TEST(Modifiers, SharesAddUpToWhatIsLeft)
{
    std::vector<Box> columns(4);
    columns[0].width = 20;
    columns[2].width = -3;
    distribute_column_widths(101, columns);
    EXPECT_EQ((std::vector<int>{columns[0].width, columns[1].width, columns[2].width, columns[3].width}),
              (std::vector{20, 16, 49, 16}));
}

} // namespace report
