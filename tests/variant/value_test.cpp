/*
 * Checks how a variant prints, converts and copies, and how errors and described objects present
 * themselves. Each value in the main table is turned into text, a number and a yes or no; outcome
 * makes a text of the result or of the exception, so that both fit one column.
 */
#include "variant/bundle.hpp"
#include "variant/coded_exception.hpp"
#include "variant/objects.hpp"

#include <gtest/gtest.h>

#include <stdexcept>

namespace vti {

namespace {

// The result of a conversion, or the failure that it raises.
template <typename Convert>
std::string outcome(Convert convert)
try {
    // The first handler that fits is taken, so an exception derived from another one here has to
    // be caught before it.
    return std::to_string(convert());
} catch (const empty_value&) {
    return "empty";
} catch (const std::bad_cast&) {
    return "bad cast";
} catch (const std::invalid_argument&) {
    return "invalid";
} catch (const std::out_of_range&) {
    return "range";
}

} // namespace

TEST(Variant, PrintsAndConverts)
{
    // Numbers are read from the start of a text, after blanks, up to what doesn't fit: "  42abc"
    // gives 42 and "+7.9" gives 7. Beyond 32 bits the conversion fails instead of wrapping round.
    // A character gives its code, so '5' is 53, and "si" is a yes in lower case alone.
    struct {
        ivariant value;
        const char *text, *number, *boolean;
    } cases[] = {
        {{}, "", "empty", "empty"},
        {"  42abc", "  42abc", "42", "bad cast"},
        {"+7.9", "+7.9", "7", "bad cast"},
        {"abc", "abc", "invalid", "bad cast"},
        {"2147483648", "2147483648", "range", "bad cast"},
        {4294967297, "4294967297", "range", "bad cast"},
        {"si", "si", "invalid", "1"},
        {"Si", "Si", "invalid", "bad cast"},
        {2.5, "2.500000", "2", "bad cast"},
        {-0.125f, "-0.125000", "0", "bad cast"},
        {1e10, "10000000000.000000", "range", "bad cast"},
        {true, "1", "1", "1"},
        {'5', "5", "53", "bad cast"},
        {idate(2023, 4, 2), "02-05-2023", "20230502", "bad cast"},
        {itime(9, 5, 3), "09:05:03", "90503", "bad cast"},
        {imemo{"12"}, "12", "12", "bad cast"},
        {ibundle{{"a", 1}}, R"({"a":1})", "bad cast", "bad cast"},
    };
    for (const auto& [value, text, number, boolean] : cases) {
        EXPECT_EQ(value.to_string(), text);
        EXPECT_EQ(outcome([&] { return value.to_long(); }), number) << text;
        // The braces make an int of the bool, which outcome then prints as 1 or 0.
        EXPECT_EQ(outcome([&] { return int{value.to_bool()}; }), boolean) << text;
    }
}

TEST(Variant, KnowsNumericTexts)
{
    // Stricter than the conversion above: the whole text has to be a number, with a digit before
    // any point and no blanks or exponent.
    for (const char* text : {"12", "+3", "12.", "-4.50"})
        EXPECT_TRUE(ivariant(text).is_numeric_text()) << text;
    for (const char* text : {"", "+", ".5", "1e3", " 7", "7 "})
        EXPECT_FALSE(ivariant(text).is_numeric_text()) << text;
    // The length must not matter; a million digits would exhaust a check that recursed for each
    // one.
    EXPECT_TRUE(ivariant(std::string(1'000'000, '9')).is_numeric_text());
}

TEST(Variant, CopiesAreDeep)
{
    ivariant value = ibundle{{"a", ivarray::of(1)}};
    ivariant copy = value;
    // Changes an array inside the copied bundle; with shared contents the original would show the
    // 2 as well.
    copy.get<ibundle>().child_array("a").add(2);
    EXPECT_EQ(value.to_string(), R"({"a":[1]})");
    EXPECT_EQ(copy.to_string(), R"({"a":[1,2]})");
}

TEST(CodedException, ShowsItsCode)
{
    coded_exception error(200, 10, "m");
    // The two numbers form one code: 200 times 1000 plus 10 is 200010.
    EXPECT_STREQ(error.what(), "\r\n              CODIGO: 200010  MESSAGE: m\r\n");
    EXPECT_EQ(to_bundle(file_not_found_exception("c:\\x")).to_json_text(),
              R"({"codido":200014, "mensaje":"No se encuentra el archivo o el directorio: c:\x"})");
}

TEST(Objects, KnowTheirKindsAndKeepTheFirstAttribute)
{
    annotation declaration("parameter");
    declaration.add({"x", 1});
    // A second attribute of the same name does not replace the first. Unlike the members of a
    // bundle, names differ by case here.
    declaration.add({"x", 2});
    EXPECT_EQ(declaration.find("x")->value.to_long(), 1);
    EXPECT_EQ(declaration.find("X"), nullptr);
    // Seen through its base, the object still knows that it is an attribute.
    const iobject& object = *declaration.find("x");
    EXPECT_TRUE(object.is_a<attribute>() && object.is_a<iobject>());
    EXPECT_FALSE(object.is_a<annotation>());
}

} // namespace vti
