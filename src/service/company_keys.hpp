#pragma once

#include "service/api_common.hpp"

#include <string>
#include <string_view>

namespace service {

int company_of_key(ApiCommon& api, const std::string& key); // 0 for none

// Throws when no client could encrypt the key, and when another company has it: the clients of both
// would work in one of them.
void check_new_key(ApiCommon& api, const std::string& key, int company);

// Whether a key was encrypted, in Base64, for the pair in the document of a row 'sw_auth_keys'.
// Clients send the same again and again, so the latest that were right are remembered, together
// with the document: a pair that is replaced takes them along.
bool is_encrypted_key(std::string_view stored_keys, std::string_view encrypted, std::string_view key);
inline constexpr std::size_t most_remembered_keys = 8192;

} // namespace service
