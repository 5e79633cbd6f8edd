#pragma once

#include <string>
#include <string_view>

namespace core {

// Paths as texts. Both "\" and "/" separate folders; a result is written with the separators of
// its base. Nothing here asks the file system, unless said so.

// The parts of "C:\a\b.txt" are "C:", "\a\", "b" and ".txt".
struct PathParts {
    std::string_view drive;
    std::string_view folder;
    std::string_view name;
    std::string_view extension;
};
PathParts path_split(std::string_view path);

// Whether the last part of a base is a folder, even without a separator behind it.
enum class PathBase { folder, file };

// The file that a specification names, seen from the base: a relative folder goes on from there
// ("..\x.txt" one folder up), one from the root or on a drive replaces it. An extension replaces
// that of the specification.
std::string path_combine(std::string_view base, std::string_view specification,
                         std::string_view extension = {}, PathBase kind = PathBase::folder);

// A name just as it stands, in a folder.
std::string path_inside(std::string_view folder, std::string_view name);

std::string path_folder(std::string_view path); // without a separator at its end
std::string path_file_name(std::string_view path, bool with_extension = true);
std::string path_extension(std::string_view path); // without its dot

// The way from a base (the program folder when empty) to the path: "..\c\x.txt". On another
// drive it is the path itself.
std::string path_relative(std::string_view path, std::string_view base = {});

// A path derived from another, whose name may end in a number:
//   folder     replaces its folder;
//   name       "+x" appends x to the whole name, number included, "-x" writes x over its end,
//              anything else replaces it;
//   number     "+1" and "-1" count on, "*" takes the first from 1 whose file does not exist,
//              anything else is the number; the digits keep their width;
//   extension  replaces its extension.
struct PathChanges {
    std::string_view folder = {};
    std::string_view name = {};
    std::string_view number = {};
    std::string_view extension = {};
};
std::string path_variant(std::string_view path, const PathChanges& changes);

bool path_is_root(std::string_view path); // "C:", "C:\", "\", "\\server" and "\\server\"

} // namespace core
