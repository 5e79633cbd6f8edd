#pragma once

#include <sys/types.h>

#include <atomic>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

namespace ado {

// What the connections of this process to one SQLite file share. To the library, the log beside a path
// belongs to whatever file is there. Where a backup was moved into the place of a file in use, the old one
// keeps its log, but without a name.
class SqliteFile {
public:
    using Number = std::optional<std::pair<dev_t, ino_t>>; // nothing for one that is missing
    // Connections to the same path are opened and closed one after another.
    using Turn = std::unique_lock<std::mutex>;
    static Turn turn_at(const std::string& path);

    // In turn, before anything is read. Nothing while the old file must be closed first: this one was moved
    // back and its log is still apart, or another process uses the old log with it.
    static std::shared_ptr<SqliteFile> open(const std::string& path);
    SqliteFile(const std::string& path, Number number);
    ~SqliteFile();

    bool find_log(); // in turn, when something was read
    // In turn, when it has moved. True when another process has opened the new file with its log meanwhile.
    bool leave();
    bool has_log_apart() const { return has_log_apart_; }

private:
    static Number number_of(const std::string& path);

    const std::string path_;
    const Number number_;
    Number log_;
    std::atomic<bool> has_log_apart_ = false;
    bool is_log_taken_ = false;
};

} // namespace ado
