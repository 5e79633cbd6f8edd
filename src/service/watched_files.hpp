#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace service {

// Tells, without reading them, whether files and folders are as they were when they were added.
class WatchedFiles {
public:
    // Before it is read. False when it does not exist: then only its folder can be watched.
    bool add(const std::string& path);
    bool are_unchanged() const;

private:
    using Stamp = std::array<std::int64_t, 5>;
    static Stamp stamp_of(const std::string& path);

    std::vector<std::pair<std::string, Stamp>> files_;
    bool can_tell_ = true;
};

} // namespace service
