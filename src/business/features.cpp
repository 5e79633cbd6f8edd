#include "business/features.hpp"

namespace business {

namespace {

std::function<bool(std::string_view)> feature_query;

} // namespace

bool query_feature(std::string_view code)
{
    return feature_query && feature_query(code);
}

void set_feature_query(std::function<bool(std::string_view)> query)
{
    feature_query = std::move(query);
}

} // namespace business
