#pragma once

#include <span>
#include <string>
#include <string_view>

namespace business {

// The analytic account that a company's rules name for an account. A rule counts for all accounts that
// begin with its key, the longest key first; "*" hands on the rest of the code:
//
//     # sales
//     700=C01.700
//     43*=430*          43001 is 430001
//     ~OB*              what follows counts for cost centres like this
//     6=OBR.600
//
// The code itself when no rule speaks of it.
std::string analytic_rule_lookup(std::span<const std::string> rules, std::string_view code,
                                 std::string_view cost_centre);

} // namespace business
