#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace exchange {

// A file or folder as a server lists it.
struct FtpEntry {
    std::string name;
    bool is_folder = false;
    bool is_link = false; // a listing does not say to what
    std::int64_t size = 0;
    int date = 0; // of its last change on the server's clock: yyyymmdd, 0 when it cannot be read
    int time = 0; // hhmmss
};

// Reads the time in a line of a listing: "Jan 12 10:23" of the last months, "Jan 12 2019" of
// before, or "01-12-19 10:23PM".
void read_listed_time(std::string_view text, int today, FtpEntry& entry);

// A line of a listing in either of the two usual forms; nothing for any other, such as a total.
std::optional<FtpEntry> read_listed_entry(std::string_view line, int today);

} // namespace exchange
