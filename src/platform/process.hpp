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
    // what it reads as its standard input; with an open file for its output it writes there.
    bool start(std::span<const std::string> arguments, std::string_view folder = {},
               std::string_view input = {}, int output = -1);

    bool is_running();
    std::optional<int> wait(); // its exit code; nothing when that cannot be known

private:
    void collect(int options);

    int id_ = 0; // while it runs
    std::optional<int> exit_code_;
};

// Runs a program to its end and answers its standard output: nothing when it fails or writes more than that.
std::optional<std::string> output_of(std::span<const std::string> arguments, std::string_view input,
                                     std::size_t most);

} // namespace platform
