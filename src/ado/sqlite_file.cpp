#include "ado/sqlite_file.hpp"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <map>
#include <vector>

namespace ado {

namespace {

struct Place {
    std::mutex changing;
    std::vector<std::weak_ptr<SqliteFile>> files; // that were opened there
};

std::map<std::string, Place> places;

Place& place_at(const std::string& path)
{
    static std::mutex mutex;
    std::lock_guard lock{mutex};
    return places[path];
}

// Whoever has a file with a log open keeps these bytes locked. Not for one that is open here: the system
// drops all locks of a process on a file as soon as it closes that once.
bool is_used_with_log(const std::string& path)
{
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return false;
    char format = 0; // 2 has a log; a backup that is being written has none
    struct flock readers = {F_WRLCK, SEEK_SET, 0x40000002, 510, 0};
    const bool is_used = ::pread(file, &format, 1, 18) == 1 && format == 2 &&
                         ::fcntl(file, F_OFD_GETLK, &readers) == 0 && readers.l_type != F_UNLCK;
    ::close(file);
    return is_used;
}

} // namespace

SqliteFile::Turn SqliteFile::turn_at(const std::string& path)
{
    return Turn{place_at(path).changing};
}

std::shared_ptr<SqliteFile> SqliteFile::open(const std::string& path)
{
    std::vector<std::weak_ptr<SqliteFile>>& files = place_at(path).files;
    std::erase_if(files, [](const auto& file) { return file.expired(); });
    const Number number = number_of(path);
    std::shared_ptr<SqliteFile> opened;
    bool is_log_taken = false;
    for (const std::weak_ptr<SqliteFile>& other : files)
        if (std::shared_ptr<SqliteFile> file = other.lock(); file->number_ == number)
            opened = file;
        else
            is_log_taken |= file->leave();
    if (is_log_taken)
        return nullptr; // until it is closed here
    if (!opened)
        files.push_back(opened = std::make_shared<SqliteFile>(path, number));
    else if (opened->log_ && number_of(path + "-wal") != opened->log_)
        opened->has_log_apart_ = true; // another process had left it
    return opened->has_log_apart_ ? nullptr : opened;
}

SqliteFile::SqliteFile(const std::string& path, Number number)
    : path_(path)
    , number_(number)
{
}

// The library leaves the log of a file that has moved.
SqliteFile::~SqliteFile()
{
    if (number_of(path_) != number_)
        leave();
}

SqliteFile::Number SqliteFile::number_of(const std::string& path)
{
    struct stat file;
    if (::stat(path.c_str(), &file) != 0)
        return std::nullopt;
    return std::pair{file.st_dev, file.st_ino};
}

bool SqliteFile::find_log()
{
    log_ = number_of(path_ + "-wal");
    return log_.has_value();
}

bool SqliteFile::leave()
{
    if (has_log_apart_.exchange(true))
        return is_log_taken_;
    if (const Number found = number_of(path_ + "-wal"); found && found != log_)
        return false; // it came with the new file
    const bool is_open_here = std::ranges::any_of(
        place_at(path_).files, [now = number_of(path_)](const std::weak_ptr<SqliteFile>& other) {
            const std::shared_ptr<SqliteFile> file = other.lock();
            return file && file->number_ == now;
        });
    is_log_taken_ = !is_open_here && is_used_with_log(path_);
    if (!is_log_taken_) {
        ::unlink((path_ + "-wal").c_str());
        ::unlink((path_ + "-shm").c_str());
    }
    return is_log_taken_;
}

} // namespace ado
