#pragma once

#include "core/variable.hpp"

#include <string>
#include <string_view>

namespace ado {

// What a row is looked for by: "ide=4711" or "cod>='A'".
struct Criteria {
    explicit Criteria(std::string_view text);
    bool is_met_by(const core::Cvar& value) const;

    std::string field;
    std::string comparison;
    core::Cvar value;
};

} // namespace ado
