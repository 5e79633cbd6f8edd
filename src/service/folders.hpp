#pragma once

#include <string>
#include <string_view>

namespace service {

// Points this thread's log at logs/NAME under the root folder and clears away old logs.
void set_up_logging(const std::string& root, int level, std::string_view name);

// Deletes what is older than a day in the temporary folders of the root and of its parent.
void clean_temporary_folders(const std::string& root);

} // namespace service
