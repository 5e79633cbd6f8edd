#include "ado/sqlite_file.hpp"

#include <sys/stat.h>
#include <unistd.h>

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
    for (const std::weak_ptr<SqliteFile>& other : files)
        if (std::shared_ptr<SqliteFile> file = other.lock(); file->number_ == number)
            opened = file;
        else
            file->leave();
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

void SqliteFile::leave()
{
    if (has_log_apart_.exchange(true))
        return;
    if (const Number found = number_of(path_ + "-wal"); found && found != log_)
        return; // it came with the new file
    ::unlink((path_ + "-wal").c_str());
    ::unlink((path_ + "-shm").c_str());
}

} // namespace ado
