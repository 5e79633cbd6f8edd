#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace platform {

// A program started with its arguments as they are: no shell reads them, and of the open files
// it inherits only the standard ones. It goes on when this object ends.
class Process {
public:
    Process() = default;
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;
    ~Process();

    // The first argument is the program, sought in the PATH when it names no folder. An input is
    // what it reads as its standard input.
    bool start(std::span<const std::string> arguments, std::string_view folder = {},
               std::string_view input = {});

    bool is_running();
    std::optional<int> wait(); // its exit code; nothing when that cannot be known

private:
    void collect(int options);

    int id_ = 0; // while it runs
    std::optional<int> exit_code_;
};

} // namespace platform
