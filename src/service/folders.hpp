#pragma once

#include <string>
#include <string_view>

namespace service {

// Points this thread's log at logs/NAME under the root folder, which must exist.
void set_up_logging(const std::string& root, int level, std::string_view name);

// Deletes what is older than a day in the temporary folders of the root and of its parent, and old
// logs of other programs.
void delete_old_files(const std::string& root);

} // namespace service
