#pragma once

#include "ado/error.hpp"
#include "core/variable.hpp"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ado {

// What an engine has against a statement. All but a failure come of the shape of the tables or of
// their rows, and leave the database as it was.
enum class Cause {
    none,
    missing,    // that table, column or index is not there
    present,    // it is there already
    misfit,     // a row does not fit: its key is taken or held, a text is too long, a value cannot be read
    in_the_way, // a column cannot change: its default, an index, a key, a view or a trigger must go first
    failure,    // a lock, a full disk, a refusal: anything else
};

Cause cause_of(const Error& error, std::string_view statement);

// The engine has undone one of two transactions that waited for each other.
bool is_deadlock(const Error& error);

// For work that must not go on after a failure, however deep in it the call was made and whatever
// became of its answer: from then on the watched connection does nothing but roll back.
struct ErrorWatch {
    Cause last = Cause::none;
    std::optional<Error> failure;
    std::string failed_statement;
    std::vector<core::Cvar> failed_values; // of its markers; secrets may be among them
};

} // namespace ado
