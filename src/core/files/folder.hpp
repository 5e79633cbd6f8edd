#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace core {

enum class Parents { must_exist, create };

// 0 also when the folder is there already. Steps such as "\..\" are followed, creating every
// folder on the way.
int folder_create(std::string_view path, Parents parents = Parents::must_exist);

// Removes a folder, first with its files, its subfolders or both when asked. What links lead to
// is never touched.
struct FolderContent {
    bool files = false;
    bool subfolders = false;
};
int folder_delete(std::string_view path, FolderContent with = {});

// Copies a file, a folder with its content or everything that a pattern names into a folder,
// replacing files of the same name. The user may interrupt it.
int folder_copy(std::string_view source, std::string_view target);

// Copies or moves several ones.
enum class Transfer { copy, move };
int shell_copy_files(const std::vector<std::string>& sources, std::string_view target, Transfer transfer);

enum class ListForm { name_only, with_extension, whole_path };
enum class ListKind { files, folders, files_and_folders, files_in_all_subfolders };

// The sorted entries that match the last part of a pattern ("*.txt", in any letter case). A text
// without wildcards lists itself, unseen; a folder that cannot be read has none.
std::vector<std::string> file_list(std::string_view pattern, ListForm form = ListForm::name_only,
                                   ListKind kind = ListKind::files);

} // namespace core
