#include "script/conversions.hpp"

#include <gtest/gtest.h>

namespace script {

using core::Cvar;

TEST(Conversions, ValuesComeBackAsTheyWent)
{
    Cvar yes, date;
    yes.set_bool(true);
    for (const Cvar& variable : {Cvar{}, yes, Cvar{-7}, Cvar{2.5}, Cvar{"año"}, Cvar{""}})
        EXPECT_EQ(value_of(variable).to_variable(), variable) << variable.to_text();
    date.set_date(20240229);
    EXPECT_EQ(value_of(date).to_variable(), Cvar{20240229});
    EXPECT_TRUE(value_of("", EmptyText::becomes_null).is<std::nullptr_t>());
}

TEST(Conversions, ARowOfAnotherLengthShiftsNoOther)
{
    using Array = Value::Array;
    const core::Cvartab table = table_of(Array{Array{1, 2}, Array{3, 4, 5}, 6, Array{7, 8}});
    ASSERT_EQ(table.rows(), 4);
    EXPECT_EQ(table.cell(2, 0), Cvar{6});
    EXPECT_EQ(table.cell(2, 1), Cvar{});
    EXPECT_EQ(table.cell(3, 1), Cvar{8});
    EXPECT_EQ(table_of(Array{1, 2, 3}).rows(), 3);
    EXPECT_EQ(table_of(5).rows(), 0);
}

} // namespace script
