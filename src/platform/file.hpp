#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace platform {

// Here and in the whole room: a function that fails answers false or nothing and leaves the
// reason in errno.

enum class OpenMode {
    read,       // an existing file
    update,     // an existing file, to read and write
    create,     // a new or emptied file, to read and write
    create_new, // fails when the file exists
    append,     // an existing or new file; every write goes to its end
};

// An exclusive file cannot be opened by anyone else, here or in other processes of this system,
// and opens only while nobody has it open.
enum class Sharing { shared, exclusive };

// An open file, without a buffer of its own. Not inherited by the programs that are started.
class File {
public:
    File() = default;
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;
    ~File() { close(); }

    bool open(std::string_view path, OpenMode mode, Sharing sharing = Sharing::shared);
    bool close();
    bool is_open() const { return descriptor_ >= 0; }
    bool is_at(std::string_view path) const; // and was not removed or replaced since

    // Fewer bytes than asked for only at the end of the file.
    std::optional<std::size_t> read(std::span<char> buffer);
    bool write(std::string_view bytes); // what is appended arrives whole or not at all
    std::optional<std::int64_t> seek(std::int64_t offset, int origin); // SEEK_SET, SEEK_CUR, SEEK_END
    std::optional<std::int64_t> size() const;
    bool flush(); // waits until the disk has it

private:
    friend class Replacement;
    void take_back(std::size_t appended);

    int descriptor_ = -1;
};

// A new content for a file: written aside and put in its place at once, so that everyone, also
// after a crash, finds the old content or the new one, whole. What is not committed disappears. A file that
// cannot be written is not replaced either; one whose folder takes no other in its place is written itself.
class Replacement {
public:
    Replacement() = default;
    Replacement(const Replacement&) = delete;
    Replacement& operator=(const Replacement&) = delete;
    ~Replacement();

    bool open(std::string_view path);
    bool write(std::string_view bytes) { return file_.write(bytes); }
    bool commit();

private:
    File file_;
    std::string target_;
    std::string aside_;
};

std::optional<std::string> read_file(std::string_view path);
bool replace_file(std::string_view path, std::string_view content);
bool append_file(std::string_view path, std::string_view bytes);

bool rename_file(std::string_view from, std::string_view to); // never onto another file
bool remove_file(std::string_view path);
bool allow_execution(std::string_view path); // to those who may read it

enum class FileKind { file, folder, other };

struct FileStatus {
    FileKind kind = FileKind::other; // of what a link leads to
    bool is_link = false;
    std::int64_t size = 0;
    std::int64_t modified = 0; // seconds since 1970
    std::uint64_t device = 0;
    std::uint64_t number = 0;

    // One file or folder, whatever its names are and whatever links lead to it.
    bool is_same_file(const FileStatus& other) const
    {
        return device == other.device && number == other.number;
    }
};

std::optional<FileStatus> file_status(std::string_view path);
std::optional<FileStatus> file_status_in(int folder, const char* name); // an open folder of the system
bool copy_file_times(std::string_view from, std::string_view to);

} // namespace platform
