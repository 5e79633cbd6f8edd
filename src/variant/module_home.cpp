#include "variant/module_home.hpp"

#include "platform/environment.hpp"
#include "platform/path.hpp"

#include <dlfcn.h>

#include <map>
#include <mutex>

namespace vti {

namespace {

std::mutex libraries_lock;
std::map<std::string, std::shared_ptr<void>> libraries;

} // namespace

ModuleHome& ModuleHome::instance()
{
    thread_local ModuleHome home;
    return home;
}

std::string ModuleHome::root() const
{
    return root_.empty() ? Path(platform::module_file()).parent() : root_;
}

std::shared_ptr<void> ModuleHome::load_library(const Path& path)
{
    std::lock_guard guard{libraries_lock};
    auto known = libraries.find(path.text());
    if (known != libraries.end())
        return known->second;
    std::string file = platform::system_path(path.text());
    void* handle = file.empty() ? nullptr : dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!handle)
        return nullptr;
    return libraries[path.text()] = std::shared_ptr<void>(handle, dlclose);
}

void ModuleHome::free_library(const Path& path)
{
    std::lock_guard guard{libraries_lock};
    libraries.erase(path.text());
}

} // namespace vti
