#pragma once

#include "core/files/code_page.hpp"

#include <cstdint>
#include <string>
#include <string_view>

namespace core {

// Files as a whole; core/files/file_stream.hpp has open ones. Contents are bytes: whoever reads a text
// passes it through `as_utf8`.

// How the bytes of a file are kept: see core/text/scrambled_text.hpp.
enum class Scrambling {
    none,
    scrambled,
    maybe, // when reading: a plain file stays as it is
};

// The whole file. With a header, the file must begin with it, and the bytes after it are read.
int file_read(std::string_view path, std::string& bytes, Scrambling scrambling = Scrambling::none,
              std::string_view header = {});

// Replaces a file as a whole or not at all. Creates its folder, but not the parents of that.
int file_write(std::string_view path, std::string_view bytes, Scrambling scrambling = Scrambling::none,
               std::string_view header = {});

// Afterwards `file_read` answers the old bytes and the new ones: only a new file gets the header, and
// the scrambling goes on where it ended. A file that is kept otherwise is an error.
int file_append(std::string_view path, std::string_view bytes, Scrambling scrambling = Scrambling::none,
                std::string_view header = {});

// A script: with "unwrap", the content of a stamped ".xjs" container.
int script_file_read(std::string_view path, std::string& text, bool unwrap);

// The scripts' room fills this in: it turns the bytes of a container into the script.
using ContainerReader = int (*)(std::string& bytes);
void set_certified_container_reader(ContainerReader reader);

struct CopyOptions {
    CodePageChange code_page = CodePageChange::none;
    bool append = false;
    bool with_progress = false; // the user may interrupt the copy, which then changes nothing
};

// Without options a file of that name is replaced; with progress or another code page it must not
// exist. A change of the code page without a target, or onto the source, changes the source.
int file_copy(std::string_view source, std::string_view target, const CopyOptions& options = {});

int file_copy_time(std::string_view source, std::string_view target);
int file_rename(std::string_view old_name, std::string_view new_name);
int file_delete(std::string_view path);
std::int64_t file_size(std::string_view path);
int file_kind(std::string_view path); // 100 a folder, 45 a file, 0 anything else, -1 an error
std::int64_t file_count_lines(std::string_view path);
int file_time(std::string_view path, int& date, int& time); // of the last change, as yyyymmdd and hhmmss
bool file_is_locked(std::string_view path);                 // exists, and somebody has it for himself

bool file_exists(std::string_view path); // and is no folder
bool folder_exists(std::string_view path);

} // namespace core
