#include "core/error_record.hpp"

#include <gtest/gtest.h>

#include <thread>

namespace core {

TEST(TextPrintf, NeverThrowsAndCountsCharacters)
{
    EXPECT_EQ(text_printf("%d.%04d.%06d", 3, 1, 20), "3.0001.000020");
    EXPECT_EQ(text_printf("%.3s|%5s", "añob", "x"), "año|    x");
    EXPECT_EQ(text_printf("100% of %s", "it"), "100% of it");
    EXPECT_EQ(text_vprintf("%d", {{"no number"}}), "%d");
    EXPECT_EQ(text_vprintf("%s %s", {{"one"}}), "%s %s");
}

// One that stands in the program prints all its arguments, or does not build.
TEST(TextPrintf, KnowsWhichArgumentsAFormatPrints)
{
    const PrintfArgument arguments[] = {3, "three"};
    const struct {
        std::string_view format;
        int printed;
    } cases[] = {{"%03d: %-5.2s", 2}, {"%*s", 2}, {"100%-%d %%s %s", 2}, {"%d filas en %", 1},
                 {"%s", -1},          {"%f", -1}, {"%d %d", -1},         {"%d %.*s", -1},
                 {"%d %s %d", -1},    {"none", 0}};
    for (const auto& it : cases)
        EXPECT_EQ(printed_arguments(it.format, arguments), it.printed) << it.format;
}

TEST(ErrorRecord, MutedErrorsLeaveTheRecordAlone)
{
    EXPECT_EQ(error_printf("first %d", 1), -1);
    int line = last_error().line;
    {
        Cerror_mute mute;
        EXPECT_EQ(error_text("second"), -1);
    }
    EXPECT_EQ(last_error().message, "first 1");
    EXPECT_EQ(last_error().line, line);
    EXPECT_TRUE(last_error().file.ends_with("error_record_test.cpp")) << last_error().file;
}

TEST(ErrorRecord, TraceLinesEndInCrLf)
{
    std::string trace;
    set_trace_output([&trace](std::string_view text) { trace += text; });
    trace_printf("one\r\ntwo %d\nthree\r", 2);
    set_trace_output(nullptr);
    trace_printf("nobody listens");
    EXPECT_EQ(trace, "one\r\ntwo 2\r\nthree");
}

TEST(ErrorRecordThreads, EachThreadReadsItsOwnError)
{
    error_text("mine");
    std::thread([] { error_text("other"); }).join();
    EXPECT_EQ(last_error().message, "mine");
}

} // namespace core
