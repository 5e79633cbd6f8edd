#pragma once

#include "platform/file.hpp"

#include <vector>

namespace platform {

struct FolderEntry {
    std::string name;
    FileStatus status;
};

// The entries of one folder in the order of their names, without "." and "..". A walk must not
// enter a folder whose status is that of a link.
std::optional<std::vector<FolderEntry>> list_folder(std::string_view path);

bool create_folder(std::string_view path); // its parent must exist; fails when the name exists

// A folder that only this account can enter, new or already so; for places where others could
// have put something under its name.
bool create_private_folder(std::string_view path);

bool remove_folder(std::string_view path); // an empty one
bool remove_tree(std::string_view path);   // with all its content; links go, what they lead to stays

} // namespace platform
