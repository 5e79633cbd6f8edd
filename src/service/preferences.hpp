#pragma once

#include "service/api_common.hpp"

#include <set>
#include <string>
#include <string_view>

namespace service {

// What a user chose in an application; empty when nothing.
vti::ibundle read_session_config(ApiCommon& api, std::string_view application, std::string_view user);

// The current company's defaults for an application. One document holds those of all.
vti::ibundle read_preferences(ApiCommon& api, std::string_view application);
void write_preferences(ApiCommon& api, std::string_view application, const vti::ibundle& preferences);

// Adds the options of a list such as "V1 | N1".
void split_to_set(std::set<std::string>& options, std::string_view list);

} // namespace service
