#pragma once

#include <cstdint>
#include <exception>
#include <string>

namespace ado {

// The codes that messages print, the same for every engine.
enum class ErrorCode : std::uint32_t {
    no_current_record = 0x800A0BCD,  // 3021
    not_updatable = 0x800A0CB3,      // 3251
    no_such_field = 0x800A0CC1,      // 3265
    object_closed = 0x800A0E78,      // 3704
    object_open = 0x800A0E79,        // 3705
    provider_not_found = 0x800A0E7A, // 3706
    bad_statement = 0x80040E14,
    constraint = 0x80040E2F,
    no_table = 0x80040E37,
    row_vanished = 0x80040E38,
    other = 0x80004005,
};

// A call to a database that failed. The room throws it; the database layer above records it.
class Error : public std::exception {
public:
    Error(ErrorCode code, std::string source, std::string description, int number = 0)
        : code(code)
        , source(std::move(source))
        , description(std::move(description))
        , number(number)
    {
    }
    const char* what() const noexcept override { return description.c_str(); }

    ErrorCode code;
    std::string source; // the driver
    std::string description;
    int number; // the engine's own, where it has one for each error
};

} // namespace ado
