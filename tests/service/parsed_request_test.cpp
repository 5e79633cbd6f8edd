#include "service/parsed_request.hpp"

#include <gtest/gtest.h>

namespace service {
namespace {

TEST(ParsedRequestTest, AnEmptyElementOfXmlIsAnEmptyTextOfJson)
{
    vti::ibundle xml, json;
    ASSERT_TRUE(read_body("<request><rol/><login><email></email></login></request>", xml));
    ASSERT_TRUE(read_body(R"({"request":{"rol":"","login":{"email":""}}})", json));
    EXPECT_EQ(xml.to_json_text(), json.to_json_text());
}

} // namespace
} // namespace service
