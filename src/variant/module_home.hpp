#pragma once

#include "variant/path.hpp"

#include <memory>
#include <string>
#include <string_view>

namespace vti {

// The root folder of the request that a thread serves: its settings, logs and temporary files lie
// there. Every request names its own.
class ModuleHome {
public:
    static ModuleHome& instance(); // of this thread

    void set_root(std::string folder) { root_ = std::move(folder); }
    std::string root() const; // the folder of the module's file until one is set
    Path path(std::string_view below) const { return Path(Path(root()), below); }

    // A shared library, loaded once for all threads and null when it cannot be. It is unloaded when
    // it is freed here and its last user has let it go.
    static std::shared_ptr<void> load_library(const Path& path);
    static void free_library(const Path& path);

private:
    std::string root_;
};

} // namespace vti
