#include "service/validators.hpp"

#include "variant/bundle.hpp"

#include <gtest/gtest.h>

namespace service {
namespace {

TEST(ValidatorsTest, JudgeValues)
{
    struct Case {
        const Validator& validator;
        vti::ivariant value;
        bool accepted;
    };
    const vti::ivariant null;
    std::string letters;
    for (int i = 0; i < 25; ++i)
        letters += "ñ";
    for (const auto& [validator, value, accepted] : {
             Case{accepts_sql_free, "Sánchez", true},
             Case{accepts_sql_free, "reunion", false},
             Case{accepts_sql_free, "Pedro's", false},
             Case{accepts_sql_free, null, false},
             Case{accepts_sql_free_1_24, letters, false},
             Case{accepts_text48, letters, true},
             Case{accepts_non_negative, 0, true},
             Case{accepts_positive, "0", false},
             Case{accepts_positive, "4294967297", false}, // would be read as 1
             Case{accepts_positive, std::string(50'000, '1'), false},
             Case{accepts_number, "-99", true},
             Case{accepts_empty_or_number, "4294967297", false}, // would be taken for none
             Case{accepts_boolean, "TRUE", true},
             Case{accepts_boolean, "si", false},
             Case{accepts_date, "20230502", true},
             Case{accepts_date, "2023050", false},
             Case{accepts_date, 0, true},
             Case{accepts_past_date, "29990101", false},
             Case{accepts_weekday_letter, "lunes", true},
             Case{accepts_weekday_letter, "A", false},
             Case{accepts_visa, "4000-0000-0000-0000", true},
             Case{accepts_visa, "5000-0000-0000-0000", false},
             Case{accepts_visa, "4000-00000000-000", false},
             Case{accepts_object, vti::ibundle{}, true},
             Case{accepts_array, "", true},
             Case{accepts_nonempty_array, vti::ivarray{}, false},
             Case{accepts_nonempty_array, "x", true}, // a list of one
             Case{accepts_empty_or_one_char, null, true},
         })
        EXPECT_EQ(validator.accepts(value), accepted)
            << validator.description << ": " << value.to_string().substr(0, 60);
}

} // namespace
} // namespace service
