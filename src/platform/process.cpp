/*
 * Starts a program as a child process and follows it by its id until its end has been collected.
 * start fills id_, and is_running and wait both go through collect, which sets id_ back to 0 once
 * nothing is left to wait for. A Process destroyed before that hands its id to a list shared by
 * the whole host and guarded by a mutex, which the next start sweeps. output_of joins these steps
 * with a pipe for callers that want the text a program writes.
 */
#include "platform/process.hpp"

#include "platform/path.hpp"
#include "platform/release.hpp"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <memory>
#include <mutex>
#include <vector>

namespace platform {

namespace {

// Programs that nobody waits for. Their ends are collected when the next one starts, or the
// system would keep a record of each.
std::mutex abandoned_lock;
std::vector<pid_t> abandoned;

void collect_abandoned()
{
    std::lock_guard guard{abandoned_lock};
    // With WNOHANG, 0 means the program still runs and its id stays. An id whose end was collected
    // leaves the list, and so does one that waitpid answers with -1.
    std::erase_if(abandoned, [](pid_t id) { return waitpid(id, nullptr, WNOHANG) != 0; });
}

class SpawnSettings {
public:
    SpawnSettings(const std::string& folder, std::FILE* input, int output)
    {
        posix_spawn_file_actions_init(&actions);
        if (input)
            posix_spawn_file_actions_adddup2(&actions, fileno(input), STDIN_FILENO);
        if (output >= 0)
            posix_spawn_file_actions_adddup2(&actions, output, STDOUT_FILENO);
        if (!folder.empty())
            posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
        // Actions run in the order they were added, so this comes after both dup2 calls: put
        // first, it would close the descriptors they copy from.
        posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);

        // A host may block or ignore signals for itself; a program expects them as usual.
        sigset_t none;
        sigset_t defaults;
        sigemptyset(&none);
        sigemptyset(&defaults);
        // With its default action, SIGPIPE ends a program that writes to a pipe nobody reads,
        // which output_of counts on before it waits.
        sigaddset(&defaults, SIGPIPE);
        posix_spawnattr_init(&attributes);
        posix_spawnattr_setsigmask(&attributes, &none);
        posix_spawnattr_setsigdefault(&attributes, &defaults);
        posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    }
    ~SpawnSettings()
    {
        posix_spawn_file_actions_destroy(&actions);
        posix_spawnattr_destroy(&attributes);
    }
    SpawnSettings(const SpawnSettings&) = delete;
    SpawnSettings& operator=(const SpawnSettings&) = delete;

    posix_spawn_file_actions_t actions;
    posix_spawnattr_t attributes;
};

using InputFile = std::unique_ptr<std::FILE, Release<std::fclose>>;

// A file without a name, not a pipe: nobody has to wait while the program reads it.
InputFile input_file(std::string_view input)
{
    // The program shares the file's position, so it must go back to the start before the launch;
    // the fseek also writes out what the buffer still holds.
    InputFile file{std::tmpfile()};
    if (!file || std::fwrite(input.data(), 1, input.size(), file.get()) != input.size() ||
        std::fseek(file.get(), 0, SEEK_SET) != 0)
        return nullptr;
    return file;
}

} // namespace

Process::~Process()
{
    if (!is_running())
        return;
    std::lock_guard guard{abandoned_lock};
    abandoned.push_back(id_);
}

bool Process::start(std::span<const std::string> arguments, std::string_view folder, std::string_view input,
                    int output)
{
    collect_abandoned();
    if (arguments.empty() || id_ != 0) {
        errno = EINVAL;
        return false;
    }
    // Only the path to open is resolved; the program still receives its first argument as the
    // caller wrote it.
    std::string program = arguments.front();
    if (program.find_first_of("/\\") != std::string::npos)
        program = system_path(program);
    std::vector<char*> list;
    for (const std::string& argument : arguments)
        list.push_back(const_cast<char*>(argument.c_str()));
    list.push_back(nullptr);

    InputFile standard_input = input.empty() ? nullptr : input_file(input);
    if (!input.empty() && !standard_input)
        return false;
    SpawnSettings settings{system_path(folder), standard_input.get(), output};
    pid_t id = 0;
    // posix_spawnp returns its error instead of setting errno, so it is stored there for the
    // caller.
    errno = posix_spawnp(&id, program.c_str(), &settings.actions, &settings.attributes, list.data(), environ);
    if (errno != 0)
        return false;
    id_ = id;
    return true;
}

bool Process::is_running()
{
    collect(WNOHANG);
    return id_ != 0;
}

std::optional<int> Process::wait()
{
    collect(0);
    return exit_code_;
}

// A program that a signal ended answers as it would to a shell: 128 and the signal's number.
void Process::collect(int options)
{
    int status = 0;
    pid_t ended = 0;
    while (id_ != 0 && (ended = waitpid(id_, &status, options)) < 0 && errno == EINTR) {
    }
    // Signal 9 gives 137, for example. When waitpid fails there is no status to read: exit_code_
    // stays as it was and id_ is still cleared.
    if (ended > 0)
        exit_code_ = WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
    if (ended != 0)
        id_ = 0;
}

std::optional<std::string> output_of(std::span<const std::string> arguments, std::string_view input,
                                     std::size_t most)
{
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        return std::nullopt;
    Process process;
    bool started = process.start(arguments, {}, input, ends[1]);
    // The read below meets the end of the output only when no writer is left, this process
    // included. After a failed start it therefore ends at once.
    close(ends[1]);
    std::string output;
    char buffer[1 << 16];
    // One read may pass the limit by almost a whole buffer; the last line then answers nothing
    // instead of a cut text.
    for (ssize_t count; output.size() <= most && (count = read(ends[0], buffer, sizeof buffer)) != 0;) {
        if (count > 0)
            output.append(buffer, count);
        else if (errno != EINTR)
            break;
    }
    close(ends[0]); // ends a program that is still writing
    return started && process.wait() == 0 && output.size() <= most ? std::optional{output} : std::nullopt;
}

} // namespace platform
