#include "service/parsed_request.hpp"

#include "service/parameters.hpp"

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

// Else a year would lose the holidays that stand in attributes.
TEST(ParsedRequestTest, WhatXmlSaysInAttributesIsNoEmptyList)
{
    vti::ibundle document;
    ASSERT_TRUE(read_body("<r><none type='array' nil='true'/><days day='20261225'/></r>", document));
    const vti::ibundle& parameters = document.child_bundle("r");
    EXPECT_TRUE(list_in(parameters, "none").empty());
    EXPECT_FALSE(list_in(parameters, "days").empty());
}

} // namespace
} // namespace service
