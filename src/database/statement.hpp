#pragma once

#include "core/variable.hpp"

#include <string>
#include <string_view>
#include <vector>

namespace database {

using core::Cvar;

// An SQL text with the values of its "?" markers, in their order. Whatever comes from outside
// goes into a value, never into the text.
struct Statement {
    std::string text;
    std::vector<Cvar> values;

    template <typename... Values>
    Statement(std::string_view sql, Values&&... bound)
        : text(sql)
    {
        values.reserve(sizeof...(bound));
        (values.emplace_back(std::forward<Values>(bound)), ...);
    }
    Statement(const char* sql)
        : text(sql)
    {
    }
    Statement(std::string sql)
        : text(std::move(sql))
    {
    }

    template <typename... Values>
    Statement& add(std::string_view sql, Values&&... bound)
    {
        text += sql;
        (values.emplace_back(std::forward<Values>(bound)), ...);
        return *this;
    }

    Statement& add(const Statement& other)
    {
        text += other.text;
        values.insert(values.end(), other.values.begin(), other.values.end());
        return *this;
    }
};

} // namespace database
