#pragma once

// Included before everything in the fuzz build, for clang 14 lacks it. It also crashes on objects that
// consteval constructors make; what these refuse, g++ finds.
#define consteval constexpr

#if !__has_builtin(__builtin_source_location)

namespace std {

struct source_location {
    static constexpr source_location current(const char* file = __builtin_FILE(),
                                             unsigned line = __builtin_LINE())
    {
        return {file, line};
    }
    constexpr const char* file_name() const { return file; }
    constexpr unsigned line() const { return number; }

    const char* file = "";
    unsigned number = 0;
};

} // namespace std

#endif
