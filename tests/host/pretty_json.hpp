/*
 * Lays a variant out as JSON by its length. Each level is first written whole by JsonFormat; a
 * bundle or array too long for one line is opened up, and its members go through the same function
 * with two more spaces of indent.
 */
#pragma once

#include "variant/json_format.hpp"

#include <string>

namespace host {

// JSON for people: short values on one line, else a line for each member.
inline std::string pretty_json(const vti::ivariant& value, const std::string& indent = "")
{
    constexpr std::size_t line = 110;
    std::string whole = vti::JsonFormat{}.write_value(value);
    const auto* bundle = value.get_if<vti::ibundle>();
    const auto* array = value.get_if<vti::ivarray>();
    // With an indent of 4, a bundle of 106 characters stays on one line and one of 107 is split.
    if ((!bundle && !array) || indent.size() + whole.size() <= line)
        return whole;
    std::string members;
    auto add = [&](const std::string& name, const vti::ivariant& member) {
        members += (members.empty() ? "\n  " : ",\n  ") + indent + name + pretty_json(member, indent + "  ");
    };
    if (bundle)
        for (const auto& [name, member] : *bundle)
            add(vti::JsonFormat{}.write_value(name) + ": ", member);
    else
        for (const vti::avariant& member : *array)
            add("", member);
    return (bundle ? "{" : "[") + members + "\n" + indent + (bundle ? "}" : "]");
}

} // namespace host
