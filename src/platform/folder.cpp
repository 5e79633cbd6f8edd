#include "platform/folder.hpp"

#include "platform/path.hpp"

#include <dirent.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <memory>

namespace platform {

std::optional<std::vector<FolderEntry>> list_folder(std::string_view path)
{
    std::unique_ptr<DIR, int (*)(DIR*)> stream{opendir(system_path(path).c_str()), closedir};
    if (!stream)
        return std::nullopt;
    std::vector<FolderEntry> entries;
    while (const dirent* entry = readdir(stream.get())) {
        std::string name = entry->d_name;
        bool nameable = name.find('\\') == std::string::npos; // else its path would lead elsewhere
        if (name == "." || name == ".." || !nameable)
            continue;
        if (auto status = file_status_in(dirfd(stream.get()), entry->d_name)) // else it has just gone
            entries.push_back({std::move(name), *status});
    }
    std::ranges::sort(entries, {}, &FolderEntry::name);
    return entries;
}

bool create_folder(std::string_view path)
{
    return mkdir(system_path(path).c_str(), 0777) == 0;
}

bool create_private_folder(std::string_view path)
{
    std::string folder = system_path(path);
    if (mkdir(folder.c_str(), 0700) == 0)
        return true;
    struct stat status;
    if (errno != EEXIST || lstat(folder.c_str(), &status) != 0)
        return false;
    if (S_ISDIR(status.st_mode) && status.st_uid == geteuid() && (status.st_mode & 077) == 0)
        return true;
    errno = EPERM;
    return false;
}

bool remove_folder(std::string_view path)
{
    return rmdir(system_path(path).c_str()) == 0;
}

bool remove_tree(std::string_view path)
{
    std::error_code error;
    std::filesystem::remove_all(system_path(path), error);
    errno = error.value();
    return !error;
}

} // namespace platform
