/*
 * Lists, creates, deletes and copies folders. Patterns are resolved by matching_entries, which
 * serves both file_list and folder_copy. Copying and deleting call themselves for subfolders but
 * do not enter links, which could lead out of the tree or round in it. Files are compared by
 * identity where a copy could meet its own source. A failure stops the work at once, and what was
 * done before it stays done.
 */
#include "core/files/folder.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/progress.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/wildcards.hpp"
#include "core/translation/translation.hpp"
#include "platform/folder.hpp"

#include <algorithm>

namespace core {

using platform::FileKind;
using platform::FolderEntry;

namespace {

bool has_wildcards(std::string_view pattern)
{
    // Only the last part of a path may hold wildcards; in a folder name these characters stand for
    // themselves.
    return path_file_name(pattern).find_first_of("*?[") != std::string::npos;
}

bool is_real_folder(const FolderEntry& entry)
{
    return entry.status.kind == FileKind::folder && !entry.status.is_link;
}

// The entries of a pattern's folder whose names match its last part; without wildcards the one
// that it names.
std::vector<FolderEntry> matching_entries(std::string_view pattern)
{
    std::string folder = path_folder(pattern);
    std::string name = str_lower(path_file_name(pattern));
    // Needs no listing, and the entry keeps its name as the pattern spells it.
    if (!has_wildcards(pattern)) {
        auto status = platform::file_status(pattern);
        return status ? std::vector{FolderEntry{path_file_name(pattern), *status}}
                      : std::vector<FolderEntry>{};
    }
    // A pattern such as "*.txt" has no folder part and means the current folder.
    auto entries = platform::list_folder(folder.empty() ? "." : folder);
    if (!entries)
        return {};
    // By the custom of Windows "*.*" means every name, even one without a point, so nothing is
    // filtered out. Otherwise both sides are in lower case and case does not matter.
    if (name != "*.*")
        std::erase_if(*entries, [&](const FolderEntry& entry) {
            return wildcard_compare(str_lower(entry.name), name) != 0;
        });
    // The move is needed because *entries is no temporary, and returning it alone would copy the
    // list.
    return std::move(*entries);
}

void add_matching(std::string_view pattern, ListForm form, ListKind kind, std::vector<std::string>& list)
{
    std::string folder = path_folder(pattern);
    for (const FolderEntry& entry : matching_entries(pattern)) {
        bool is_folder = entry.status.kind == FileKind::folder;
        // Folders pass only for ListKind::folders, and only files for the other kinds, unless both
        // are wanted.
        if (kind != ListKind::files_and_folders && is_folder != (kind == ListKind::folders))
            continue;
        if (form == ListForm::whole_path)
            list.push_back(path_inside(folder, entry.name));
        else
            list.push_back(form == ListForm::with_extension ? entry.name : path_file_name(entry.name, false));
    }
    if (kind != ListKind::files_in_all_subfolders)
        return;
    // Subfolders are listed anew with "*", as their own names need not match the pattern. For
    // a\*.txt with a subfolder b this goes on with a\b\*.txt.
    for (const FolderEntry& entry : matching_entries(path_inside(folder, "*")))
        if (is_real_folder(entry))
            add_matching(path_inside(path_inside(folder, entry.name), path_file_name(pattern)), form, kind,
                         list);
}

bool has_dot_steps(std::string_view path)
{
    std::string steps{path};
    // With one kind of separator a single search is enough for either spelling.
    std::replace(steps.begin(), steps.end(), '\\', '/');
    return steps.find("/./") != steps.npos || steps.find("/../") != steps.npos;
}

// Names, links and steps such as ".." give one file or folder many paths.
bool is_at(const platform::FileStatus& status, std::string_view path)
{
    auto there = platform::file_status(path);
    return there && there->is_same_file(status);
}

// Whether a folder holds what stands, or is to be created, at a path.
bool holds(const platform::FileStatus& folder, std::string_view path)
{
    std::string step{path};
    // The target may not exist yet, so the climb starts at the nearest folder above it that does.
    while (!step.empty() && !folder_exists(step))
        step = path_folder(step);
    step = path_inside(step, ".");
    for (auto status = platform::file_status(step); status; status = platform::file_status(step)) {
        if (status->is_same_file(folder))
            return true;
        step = path_inside(step, "..");
        // At the root ".." leads back to the same folder, which ends the climb.
        if (is_at(*status, step)) // the root
            return false;
    }
    return false;
}

int copy_entry(const std::string& source, const FolderEntry& entry, std::string_view target)
{
    std::string copy = path_inside(target, entry.name);
    // Already in place, as when a folder is copied onto itself; the file must not be replaced by
    // itself.
    if (is_at(entry.status, copy))
        return 0;
    if (entry.status.kind != FileKind::folder)
        return file_copy(source, copy);
    // The "*" copies the content into a folder of the same name, and an empty folder is created
    // all the same, since a pattern without matches is no error.
    return entry.status.is_link ? 0 : folder_copy(path_inside(source, "*"), copy); // a link may lead round
}

} // namespace

int folder_create(std::string_view path, Parents parents)
{
    // Starts again with the path that path_combine gives, which must have no such steps left, or
    // this would not end. Parents are then created whatever the caller chose.
    if (has_dot_steps(path))
        return folder_create(path_combine("", path), Parents::create);
    // This also ends the climb through the parents, which reaches a root, an empty path or a
    // folder that exists.
    if (path.empty() || path_is_root(path) || folder_exists(path))
        return 0;
    if (file_exists(path))
        return error_printf("%s (%s)", translate("Existe y no es directorio"), path);
    if (parents == Parents::create && folder_create(path_folder(path), parents) != 0)
        return -1;
    if (platform::create_folder(path) || folder_exists(path)) // somebody else may have been faster
        return 0;
    return error_printf("%s (%s)", translate("Al crear directorio"), path);
}

int folder_delete(std::string_view path, FolderContent with)
{
    auto status = platform::file_status(path);
    auto entries = platform::list_folder(path);
    // A link is refused, so that the content of the folder it leads to is not deleted.
    if (!status || status->is_link || !entries)
        return error_printf("%s (%s)", translate("Al abrir directorio"), path);
    for (const FolderEntry& entry : *entries) {
        std::string name = path_inside(path, entry.name);
        // A link to a folder is treated like a file and not entered. What "with" does not cover
        // stays, and remove_folder then meets a folder that is not empty.
        if (is_real_folder(entry) ? with.subfolders && folder_delete(name, with) != 0
                                  : with.files && file_delete(name) != 0)
            return -1;
    }
    if (!platform::remove_folder(path))
        return error_printf("%s (%s)", translate("Al eliminar directorio"), path);
    return 0;
}

int folder_copy(std::string_view source, std::string_view target)
{
    if (file_exists(target))
        return error_printf("%s (%s)", translate("No es directorio"), target);
    std::string folder = path_folder(source);
    // Listed before the target is created, so a new target inside the source folder is not among
    // the entries.
    std::vector<FolderEntry> entries = matching_entries(source);
    // Only a plain name has to exist; a pattern without matches still creates the target and
    // succeeds.
    bool is_missing = entries.empty() && !has_wildcards(source);
    // Copying a folder into itself would find its own copy again and again. All entries are
    // checked before the first is copied.
    auto would_never_end = [&](const FolderEntry& entry) {
        return is_real_folder(entry) && holds(entry.status, target);
    };
    if (is_missing || std::ranges::any_of(entries, would_never_end))
        return error_printf("%s (%s > %s)", translate("Copiando"), source, target);
    if (folder_create(target, Parents::create) != 0)
        return -1;
    for (const FolderEntry& entry : entries) {
        if (progress_printf("%s: %s", translate("Copiando"), entry.name))
            return error_text(translate("Copia cancelada"));
        if (copy_entry(path_inside(folder, entry.name), entry, target) != 0)
            return -1;
    }
    return 0;
}

int shell_copy_files(const std::vector<std::string>& sources, std::string_view target, Transfer transfer)
{
    ProgressScope progress{translate("Copiando...")};
    for (const std::string& source : sources) {
        auto status = platform::file_status(source);
        // Skips what is already at the target. Without this a move would copy nothing and then
        // delete the only copy.
        if (status && is_at(*status, path_inside(target, path_file_name(source))))
            continue;
        if (folder_copy(source, target) != 0)
            return -1;
        // The source goes only after its copy has succeeded, so a failed copy leaves it whole.
        if (transfer == Transfer::move &&
            (folder_exists(source) ? folder_delete(source, {.files = true, .subfolders = true})
                                   : file_delete(source)) != 0)
            return -1;
    }
    return 0;
}

std::vector<std::string> file_list(std::string_view pattern, ListForm form, ListKind kind)
{
    if (pattern.empty())
        return {};
    // A plain name is answered without a look at whether it exists.
    if (!has_wildcards(pattern))
        return {form == ListForm::whole_path ? std::string{pattern}
                                             : path_file_name(pattern, form == ListForm::with_extension)};
    std::vector<std::string> list;
    add_matching(pattern, form, kind, list);
    // Sorted once at the end, so files from different subfolders are ordered together.
    std::ranges::sort(list, [](const auto& a, const auto& b) { return str_compare(a, b) < 0; });
    return list;
}

} // namespace core
