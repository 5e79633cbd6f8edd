#include "platform/file.hpp"

#include "platform/environment.hpp"
#include "platform/path.hpp"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <memory>
#include <utility>

namespace platform {

namespace {

int open_flags(OpenMode mode)
{
    switch (mode) {
    case OpenMode::read:
        return O_RDONLY;
    case OpenMode::update:
        return O_RDWR;
    case OpenMode::create:
        return O_RDWR | O_CREAT; // emptied once it is ours
    case OpenMode::create_new:
        return O_RDWR | O_CREAT | O_EXCL;
    case OpenMode::append:
        return O_RDWR | O_CREAT | O_APPEND;
    }
    return O_RDONLY;
}

// File systems without locks give everyone the file.
bool lock(int descriptor, int operation)
{
    return flock(descriptor, operation | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

// The file itself when the path is a link, so that a replacement keeps the link.
std::string link_target(const std::string& path)
{
    std::unique_ptr<char, void (*)(void*)> real{realpath(path.c_str(), nullptr), std::free};
    return real ? real.get() : path;
}

std::string folder_of(const std::string& path)
{
    std::size_t slash = path.rfind('/');
    return slash == std::string::npos ? "./" : path.substr(0, slash + 1);
}

// A new file of a free name.
std::string open_aside(File& file, const std::string& folder)
{
    for (int attempt = 0; attempt < 1000; ++attempt) {
        std::string path = folder + "/." + std::to_string(getpid()) + "-" + std::to_string(attempt) + ".new";
        if (file.open(path, OpenMode::create_new))
            return path;
        if (errno != EEXIST)
            break;
    }
    return {};
}

// Whether a folder takes no other file, or not in place of this one: it is protected, or the file is mounted
// there alone.
bool keeps_its_files(int error)
{
    return error == EACCES || error == EPERM || error == EBUSY || error == EROFS;
}

// What makes the file longer comes first: where the disk has no room for it, the old content is still whole.
bool overwrite(const std::string& path, std::string_view content)
{
    File file;
    const std::optional<std::int64_t> size =
        file.open(path, OpenMode::update) ? file.size() : std::optional<std::int64_t>{};
    if (!size)
        return false;
    const std::size_t common = std::min(content.size(), static_cast<std::size_t>(*size));
    if (!file.seek(static_cast<std::int64_t>(common), SEEK_SET) || !file.write(content.substr(common)) ||
        !file.flush())
    {
        const int reason = errno;
        [[maybe_unused]] int undone = truncate(path.c_str(), *size);
        errno = reason;
        return false;
    }
    return file.seek(0, SEEK_SET) && file.write(content.substr(0, common)) &&
           truncate(path.c_str(), static_cast<off_t>(content.size())) == 0 && file.flush();
}

} // namespace

File::File(File&& other) noexcept
    : descriptor_(std::exchange(other.descriptor_, -1))
{
}

File& File::operator=(File&& other) noexcept
{
    std::swap(descriptor_, other.descriptor_);
    return *this;
}

bool File::open(std::string_view path, OpenMode mode, Sharing sharing)
{
    close();
    descriptor_ = ::open(system_path(path).c_str(), open_flags(mode) | O_CLOEXEC | O_NOCTTY, 0666);
    if (descriptor_ < 0)
        return false;
    if (lock(descriptor_, sharing == Sharing::exclusive ? LOCK_EX : LOCK_SH) &&
        (mode != OpenMode::create || ftruncate(descriptor_, 0) == 0))
        return true;
    int reason = errno;
    close();
    errno = reason;
    return false;
}

bool File::close()
{
    int descriptor = std::exchange(descriptor_, -1);
    return descriptor < 0 || ::close(descriptor) == 0;
}

bool File::is_at(std::string_view path) const
{
    struct stat own, there;
    return fstat(descriptor_, &own) == 0 && stat(system_path(path).c_str(), &there) == 0 &&
           own.st_dev == there.st_dev && own.st_ino == there.st_ino;
}

std::optional<std::size_t> File::read(std::span<char> buffer)
{
    std::size_t count = 0;
    while (count < buffer.size()) {
        ssize_t part = ::read(descriptor_, buffer.data() + count, buffer.size() - count);
        if (part == 0)
            break;
        if (part > 0)
            count += part;
        else if (errno != EINTR)
            return std::nullopt;
    }
    return count;
}

bool File::write(std::string_view bytes)
{
    std::size_t written = 0;
    while (written < bytes.size()) {
        ssize_t part = ::write(descriptor_, bytes.data() + written, bytes.size() - written);
        if (part >= 0) {
            written += part;
        } else if (errno != EINTR) {
            int reason = errno;
            take_back(written);
            errno = reason;
            return false;
        }
    }
    return true;
}

// Unless somebody else has written behind it.
void File::take_back(std::size_t appended)
{
    if ((fcntl(descriptor_, F_GETFL) & O_APPEND) == 0 || appended == 0)
        return;
    off_t end = lseek(descriptor_, 0, SEEK_CUR);
    if (end == size()) [[maybe_unused]]
        int kept = ftruncate(descriptor_, end - static_cast<off_t>(appended));
}

std::optional<std::int64_t> File::seek(std::int64_t offset, int origin)
{
    off_t position = lseek(descriptor_, offset, origin);
    return position < 0 ? std::nullopt : std::optional<std::int64_t>{position};
}

std::optional<std::int64_t> File::size() const
{
    struct stat status;
    return fstat(descriptor_, &status) < 0 ? std::nullopt : std::optional<std::int64_t>{status.st_size};
}

bool File::flush()
{
    return fsync(descriptor_) == 0;
}

Replacement::~Replacement()
{
    if (!aside_.empty())
        unlink(aside_.c_str());
}

bool Replacement::open(std::string_view path)
{
    target_ = link_target(system_path(path));
    struct stat old;
    bool replaces = stat(target_.c_str(), &old) == 0;
    if (replaces && !S_ISREG(old.st_mode)) {
        errno = S_ISDIR(old.st_mode) ? EISDIR : EINVAL;
        return false;
    }
    // The folder's rights would let a protected file be replaced.
    if (replaces && euidaccess(target_.c_str(), W_OK) != 0)
        return false;
    // Whoever holds the file for itself would go on writing into what is no longer there.
    File holder;
    if (replaces && !holder.open(target_, OpenMode::read) && errno == EWOULDBLOCK)
        return false;

    aside_ = open_aside(file_, folder_of(target_));
    if (aside_.empty() && replaces && keeps_its_files(errno))
        aside_ = open_aside(file_, system_temporary_folder());
    if (aside_.empty())
        return false;
    if (replaces) {
        fchmod(file_.descriptor_, old.st_mode & 07777);
        // Colleagues who share it through their group can still write it; its owner stays for root only.
        [[maybe_unused]] const bool kept = fchown(file_.descriptor_, old.st_uid, old.st_gid) == 0 ||
                                           fchown(file_.descriptor_, -1, old.st_gid) == 0;
    }
    return true;
}

bool Replacement::commit()
{
    if (!file_.flush() || !file_.close())
        return false;
    if (rename(aside_.c_str(), target_.c_str()) != 0) {
        if (!keeps_its_files(errno) && errno != EXDEV)
            return false;
        const std::optional<std::string> content = read_file(aside_);
        return content && overwrite(target_, *content);
    }
    aside_.clear();
    int folder = ::open(folder_of(target_).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder >= 0) {
        fsync(folder); // the new name
        ::close(folder);
    }
    return true;
}

std::optional<std::string> read_file(std::string_view path)
{
    File file;
    if (!file.open(path, OpenMode::read))
        return std::nullopt;
    std::string content;
    std::size_t end = 0;
    std::size_t step = file.size().value_or(0) + 1; // one more, to see the end at once
    while (true) {
        content.resize(end + step);
        std::optional<std::size_t> count = file.read({content.data() + end, step});
        if (!count)
            return std::nullopt;
        end += *count;
        content.resize(end);
        if (*count < step)
            return content;
        step = std::max<std::size_t>(step, 4096);
    }
}

bool replace_file(std::string_view path, std::string_view content)
{
    Replacement replacement;
    return replacement.open(path) && replacement.write(content) && replacement.commit();
}

bool append_file(std::string_view path, std::string_view bytes)
{
    File file;
    return file.open(path, OpenMode::append) && file.write(bytes);
}

bool rename_file(std::string_view from, std::string_view to)
{
    std::string old_name = system_path(from);
    std::string new_name = system_path(to);
    if (new_name == old_name) // only the letter case changes
        new_name = folder_of(old_name) + std::string{to.substr(to.find_last_of("\\/") + 1)};
    if (renameat2(AT_FDCWD, old_name.c_str(), AT_FDCWD, new_name.c_str(), RENAME_NOREPLACE) == 0)
        return true;
    if (errno != EINVAL || file_status(new_name)) // a file system that cannot promise it
        return false;
    return rename(old_name.c_str(), new_name.c_str()) == 0;
}

bool remove_file(std::string_view path)
{
    return unlink(system_path(path).c_str()) == 0;
}

bool allow_execution(std::string_view path)
{
    const std::string file = system_path(path);
    struct stat status;
    return stat(file.c_str(), &status) == 0 &&
           chmod(file.c_str(), status.st_mode | (status.st_mode & 0444) >> 2) == 0;
}

std::optional<FileStatus> file_status(std::string_view path)
{
    return file_status_in(AT_FDCWD, system_path(path).c_str());
}

std::optional<FileStatus> file_status_in(int folder, const char* name)
{
    struct stat status;
    if (fstatat(folder, name, &status, AT_SYMLINK_NOFOLLOW) != 0)
        return std::nullopt;
    FileStatus result;
    result.is_link = S_ISLNK(status.st_mode);
    if (result.is_link)
        fstatat(folder, name, &status, 0); // a link that leads nowhere is described itself
    if (S_ISREG(status.st_mode))
        result.kind = FileKind::file;
    else if (S_ISDIR(status.st_mode))
        result.kind = FileKind::folder;
    result.size = status.st_size;
    result.modified = status.st_mtime;
    result.device = status.st_dev;
    result.number = status.st_ino;
    return result;
}

bool copy_file_times(std::string_view from, std::string_view to)
{
    struct stat status;
    if (stat(system_path(from).c_str(), &status) != 0)
        return false;
    timespec times[2] = {status.st_atim, status.st_mtim};
    return utimensat(AT_FDCWD, system_path(to).c_str(), times, 0) == 0;
}

} // namespace platform
