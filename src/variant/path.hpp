#pragma once

#include "variant/bundle.hpp"
#include "variant/coded_exception.hpp"

#include <cstdint>
#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace vti {

class Path;

using PathFilter = std::function<bool(const Path&)>; // an empty one accepts everything

// Who follows a walk through a folder; what is not given is not told.
struct PathVisitor {
    std::function<void(const Path&)> on_entry;
    std::function<void()> on_end;
    std::function<void(const coded_exception&)> on_error; // a folder that cannot be read
};

// The path of a file or folder, with "\" or "/" between its parts; what is joined to it takes the
// separator that is there. Nothing is remembered: every question asks the file system anew.
class Path {
public:
    Path() = default;
    explicit Path(std::string text)
        : text_(std::move(text))
    {
    }
    Path(const Path& folder, std::string_view name)
        : text_(folder.text_)
    {
        append(name);
    }

    const std::string& text() const { return text_; }
    std::string file_name() const; // the last part, also of a folder
    std::string stem() const;      // without its extension
    std::string extension() const; // of a file, without the dot
    std::string folder() const;    // that holds a file; anything else is its own folder
    std::string parent() const;

    void append(std::string_view part);
    void to_parent(); // stays where there is none

    bool exists() const;
    bool is_file() const;
    bool is_directory() const;
    std::int64_t modified_time() const;            // seconds since 1970, 0 when there is nothing
    int compare_modified(std::int64_t time) const; // 0 the same, 1 modified later, 2 earlier
    std::string modified_text() const;             // 31-12-2023 23:59:59

    bool make_dir() const;
    bool make_dirs() const; // with its parents
    bool remove() const;    // a file or an empty folder

    // Missing folders are created. A written file is the old or the new one, whole; what is
    // appended arrives in one piece.
    bool write_text(std::string_view text) const;
    bool append_text(std::string_view text) const;
    std::string read_text() const; // as UTF-8; empty when it cannot be read
    ibinary read_bytes() const;

    // The accepted entries of a folder, in the order of their names.
    std::vector<Path> list(const PathFilter& filter = {}, const PathVisitor& visitor = {}) const;
    // The same through all subfolders; a folder comes after its content, but is told before it.
    std::vector<Path> list_recursive(const PathFilter& filter = {}, const PathVisitor& visitor = {}) const;

    // Removes the accepted files of the whole tree, and the folders that this empties. Answers
    // the files. Links are never followed.
    std::vector<Path> remove_tree(const PathFilter& filter = {}, const PathVisitor& visitor = {}) const;

    // A folder that was itself modified since the limit is in use and stays as it is.
    void delete_older(std::int64_t limit) const;
    void delete_older_matching(std::int64_t limit, const PathFilter& filter) const;

private:
    std::string text_;
};

PathFilter older_than(std::int64_t limit, PathFilter also = {});
PathFilter has_extension(std::set<std::string, KeyOrder> extensions);

} // namespace vti

namespace dutil {

// Adds a folder under its name: a bundle for each subfolder, and "archivos" with the time of the
// last change of each file.
void list_folder(const vti::Path& folder, vti::ibundle& target, const vti::PathFilter& filter = {},
                 const vti::PathVisitor& visitor = {});

} // namespace dutil
