#include "platform/path.hpp"

#include <dirent.h>
#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <memory>

namespace platform {

namespace {

bool exists(const std::string& path)
{
    struct stat status;
    return lstat(path.c_str(), &status) == 0;
}

// Without the letter case of ASCII and, in their two bytes, of À to Þ.
std::string folded(std::string_view name)
{
    std::string result{name};
    for (std::size_t i = 0; i < name.size(); ++i) {
        unsigned char byte = name[i];
        bool accented = i > 0 && name[i - 1] == '\xC3' && byte >= 0x80 && byte <= 0x9E && byte != 0x97;
        if ((byte >= 'A' && byte <= 'Z') || accented)
            result[i] |= 0x20;
    }
    return result;
}

// The first name in byte order, so that the answer does not depend on the file system; empty without one.
std::string name_in_any_case(const std::string& folder, std::string_view name)
{
    std::unique_ptr<DIR, int (*)(DIR*)> entries{opendir(folder.c_str()), closedir};
    std::string wanted = folded(name);
    std::string found;
    while (const dirent* entry = entries ? readdir(entries.get()) : nullptr)
        if (folded(entry->d_name) == wanted && (found.empty() || entry->d_name < found))
            found = entry->d_name;
    return found;
}

} // namespace

std::string system_path(std::string_view path)
{
    if (path.find('\0') != std::string_view::npos)
        return {};
    std::string result{path};
    std::replace(result.begin(), result.end(), '\\', '/');
    if (result.empty() || exists(result))
        return result;

    std::size_t start = 0;
    while (start < result.size()) {
        std::size_t end = std::min(result.find('/', start), result.size());
        if (end > start && !exists(result.substr(0, end))) {
            std::string folder = start == 0 ? "." : result.substr(0, start);
            std::string name = name_in_any_case(folder, std::string_view{result}.substr(start, end - start));
            if (name.empty())
                return result;
            result.replace(start, end - start, name);
            end = start + name.size();
        }
        start = end + 1;
    }
    return result;
}

std::string whole_path(std::string_view path)
{
    std::string result = system_path(path);
    std::error_code error;
    return result.empty() ? result : std::filesystem::absolute(result, error).string();
}

} // namespace platform
