#include "business/accounts/analytic_rules.hpp"

#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "core/text/wildcards.hpp"

#include <optional>

namespace business {

using namespace core;

std::string analytic_rule_lookup(std::span<const std::string> rules, std::string_view code,
                                 std::string_view cost_centre)
{
    if (code.empty())
        return {};
    struct Match {
        std::size_t length;
        std::string_view result;
        bool hands_on_rest;
    };
    std::optional<Match> best;
    const std::string wanted = str_lower(code);
    bool is_for_centre = true;
    for (std::string_view rule : rules) {
        if (rule.starts_with('~'))
            is_for_centre = pattern_compare(cost_centre, rule.substr(1)) == 0;
        std::size_t equals = rule.find('=');
        if (rule.starts_with('~') || rule.starts_with('#') || !is_for_centre || equals == rule.npos)
            continue;
        std::string key = str_lower(rule.substr(0, equals));
        bool hands_on_rest = key.ends_with('*');
        if (hands_on_rest)
            key.pop_back();
        if (wanted.starts_with(key) && (!best || key.size() > best->length))
            best = {key.size(), trim_view(rule.substr(equals + 1)), hands_on_rest};
    }
    if (!best)
        return std::string{code};
    return best->hands_on_rest ? str_replace(best->result, "*", code.substr(best->length))
                               : std::string{best->result};
}

} // namespace business
