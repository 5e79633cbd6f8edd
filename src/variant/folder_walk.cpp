/*
 * Walks folder trees to list them, delete from them or describe them in a bundle, with a filter
 * that chooses paths and a visitor that hears of progress. Every walk rests on entries_of, which
 * reads one folder completely before its caller changes anything in it. Links are not marked as
 * folders there, so recursion neither leaves the tree nor runs in circles. A folder that cannot be
 * read is reported to the visitor and then counts as empty.
 */
#include "variant/path.hpp"

#include "platform/folder.hpp"

namespace vti {

namespace {

bool accepts(const PathFilter& filter, const Path& path)
{
    return !filter || filter(path);
}

struct Entry {
    Path path;
    bool is_folder; // one to enter: no link
};

std::vector<Entry> entries_of(const Path& folder, const PathVisitor& visitor)
{
    auto found = platform::list_folder(folder.text());
    if (!found && visitor.on_error)
        visitor.on_error(
            {200, 11, "La carpeta no existe, no está accesible o el argumento no es una carpeta"});
    std::vector<Entry> entries;
    for (const auto& [name, status] : found.value_or(std::vector<platform::FolderEntry>{}))
        entries.push_back({Path(folder, name), status.kind == platform::FileKind::folder && !status.is_link});
    return entries;
}

// What a link leads to belongs to somebody else: nothing in there is deleted.
bool is_link(const Path& path)
{
    auto status = platform::file_status(path.text());
    return status && status->is_link;
}

void tell(const PathVisitor& visitor, const Path& path)
{
    if (visitor.on_entry)
        visitor.on_entry(path);
}

void tell_end(const PathVisitor& visitor)
{
    if (visitor.on_end)
        visitor.on_end();
}

void list_tree(const Path& folder, const PathFilter& filter, const PathVisitor& visitor,
               std::vector<Path>& found)
{
    for (const auto& [path, is_folder] : entries_of(folder, visitor)) {
        bool accepted = accepts(filter, path);
        // The visitor hears of a folder before its contents, the result gets it after them: a
        // folder a with a file b is told as a, a/b and listed as a/b, a. A rejected folder is
        // still entered.
        if (accepted)
            tell(visitor, path);
        if (is_folder)
            list_tree(path, filter, visitor, found);
        if (accepted)
            found.push_back(path);
    }
}

void remove_files(const Path& folder, const PathFilter& filter, const PathVisitor& visitor,
                  std::vector<Path>& removed)
{
    // Someone may just have made it for files to come: one that is empty from the start goes only
    // when the filter, asked before anything changes, accepts it.
    bool accepted = accepts(filter, folder);
    // Only deleted files are added to the list, so growth means that something went here or deeper
    // down. With 3 before and 5 after, this folder is tried too, and so are those above it up to
    // the start.
    std::size_t before = removed.size();
    for (const auto& [path, is_folder] : entries_of(folder, visitor)) {
        if (is_folder) {
            tell(visitor, path);
            remove_files(path, filter, visitor, removed);
        } else if (path.is_file() && accepts(filter, path)) {
            tell(visitor, path);
            // The visitor may have heard of a file that then could not be deleted; the result
            // holds only those that went.
            if (path.remove())
                removed.push_back(path);
        }
    }
    if (accepted || removed.size() > before)
        platform::remove_folder(folder.text()); // fails when something is left
}

} // namespace

std::vector<Path> Path::list(const PathFilter& filter, const PathVisitor& visitor) const
{
    std::vector<Path> accepted;
    for (const Entry& entry : entries_of(*this, visitor)) {
        if (!accepts(filter, entry.path))
            continue;
        tell(visitor, entry.path);
        accepted.push_back(entry.path);
    }
    tell_end(visitor);
    return accepted;
}

std::vector<Path> Path::list_recursive(const PathFilter& filter, const PathVisitor& visitor) const
{
    std::vector<Path> accepted;
    list_tree(*this, filter, visitor, accepted);
    tell_end(visitor);
    return accepted;
}

std::vector<Path> Path::remove_tree(const PathFilter& filter, const PathVisitor& visitor) const
{
    std::vector<Path> removed;
    if (!is_link(*this))
        remove_files(*this, filter, visitor, removed);
    tell_end(visitor);
    return removed;
}

void Path::delete_older(std::int64_t limit) const
{
    PathFilter is_old = older_than(limit);
    // A folder that is not old itself is left alone with all it holds, however old that is.
    if (!is_old(*this))
        return;
    if (is_link(*this) || !is_directory()) {
        remove(); // which a link to a folder survives
        return;
    }
    // The folder itself stays here, while delete_older_matching may remove the one it is called
    // on.
    for (const auto& [path, is_folder] : entries_of(*this, {})) {
        if (is_folder)
            path.remove_tree(is_old);
        else if (is_old(path))
            path.remove();
    }
}

void Path::delete_older_matching(std::int64_t limit, const PathFilter& filter) const
{
    PathFilter is_old = older_than(limit, filter);
    if (is_directory())
        remove_tree(is_old);
    else if (is_old(*this))
        remove();
}

PathFilter older_than(std::int64_t limit, PathFilter also)
{
    // The time is compared only for paths that the other filter accepts, and 2 alone counts as
    // older. Limit and filter are held by value, since the result outlives this call.
    return [limit, also = std::move(also)](const Path& path) {
        return accepts(also, path) && path.compare_modified(limit) == 2;
    };
}

PathFilter has_extension(std::set<std::string, KeyOrder> extensions)
{
    return [extensions = std::move(extensions)](const Path& path) {
        return path.is_file() && extensions.contains(path.extension());
    };
}

} // namespace vti

namespace dutil {

// Each folder becomes a bundle of its subfolders by name, with its files and their times under
// "archivos". A folder a with x.txt and an empty b gives a: {b: {archivos: {}}, archivos: {x.txt:
// time}}. Unlike in list_tree, a rejected folder hides its contents.
void list_folder(const vti::Path& folder, vti::ibundle& target, const vti::PathFilter& filter,
                 const vti::PathVisitor& visitor)
{
    if (!folder.is_directory()) {
        if (visitor.on_error)
            visitor.on_error(vti::file_not_found_exception(folder.text()));
        return;
    }
    vti::ibundle content;
    vti::ibundle files;
    for (const auto& [path, is_folder] : vti::entries_of(folder, visitor)) {
        if (!vti::accepts(filter, path))
            continue;
        if (is_folder)
            list_folder(path, content, filter, visitor);
        else if (path.is_file())
            files[path.file_name()] = path.modified_text();
    }
    content["archivos"] = std::move(files);
    target[folder.file_name()] = std::move(content);
}

} // namespace dutil
