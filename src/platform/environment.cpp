#include "platform/environment.hpp"

#include <dlfcn.h>
#include <link.h>
#include <pwd.h>
#include <unistd.h>

#include <array>
#include <filesystem>

namespace platform {

std::string user_name()
{
    std::array<char, 4096> buffer;
    passwd account;
    passwd* found = nullptr;
    getpwuid_r(geteuid(), &account, buffer.data(), buffer.size(), &found);
    return found ? found->pw_name : "";
}

std::string host_name()
{
    std::array<char, 256> buffer{};
    gethostname(buffer.data(), buffer.size() - 1);
    return buffer.data();
}

std::string module_file()
{
    std::error_code error;
    Dl_info info;
    link_map* loaded = nullptr;
    if (dladdr1(reinterpret_cast<void*>(&module_file), &info, reinterpret_cast<void**>(&loaded),
                RTLD_DL_LINKMAP) &&
        loaded && *loaded->l_name)
        return std::filesystem::absolute(loaded->l_name, error).lexically_normal().string();
    return std::filesystem::read_symlink("/proc/self/exe", error).string(); // the program has no name there
}

std::string system_temporary_folder()
{
    std::error_code error;
    std::string folder = std::filesystem::temp_directory_path(error).string();
    return folder.empty() ? "/tmp" : folder; // the one that is named may be missing
}

} // namespace platform
