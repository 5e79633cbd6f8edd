#pragma once

#include <functional>
#include <string_view>

namespace business {

// Optional features of the product, by their codes ("[05]" is logistics). The host may say which
// ones are on; without an answer from it all are off.
bool query_feature(std::string_view code);
void set_feature_query(std::function<bool(std::string_view code)> query);

} // namespace business
