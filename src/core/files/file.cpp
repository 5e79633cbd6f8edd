/*
 * Reads, writes, appends to, copies and inspects files by their path. When stored, content is
 * scrambled first and the header put in front, so reading takes the header off before it
 * unscrambles. Appending goes through an open Cfil, while file_copy fills a Replacement that takes
 * the target's place only on commit. Failures are recorded through the error functions and mostly
 * answered with -1. The one state shared between calls is the container reader, which has to be
 * set before a script container is unwrapped.
 */
#include "core/files/file.hpp"

#include "core/dates/date.hpp"
#include "core/files/file_stream.hpp"
#include "core/files/folder.hpp"
#include "core/files/path.hpp"
#include "core/progress.hpp"
#include "core/system/windows_services.hpp"
#include "core/text/characters.hpp"
#include "core/text/scrambled_text.hpp"
#include "core/translation/translation.hpp"
#include "platform/clock.hpp"
#include "platform/file.hpp"

#include <cerrno>
#include <vector>

namespace core {

using platform::FileKind;

namespace {

// Until set_certified_container_reader puts another one here, unwrapping a container ends in this
// error.
ContainerReader container_reader = [](std::string&) {
    return error_text(translate("Error en la certificación"));
};

int unscramble(std::string& bytes, Scrambling scrambling, std::string_view path)
{
    // With maybe, a failure to unscramble is no error: the mute keeps it out of the error record
    // and the result is ignored.
    if (scrambling == Scrambling::maybe) {
        Cerror_mute mute;
        text_unscramble(bytes);
    } else if (scrambling == Scrambling::scrambled && text_unscramble(bytes) != 0) {
        return error_printf("%s (%s)", last_error().message, path);
    }
    return 0;
}

int remove_header(std::string& bytes, std::string_view header, std::string_view path)
{
    // An empty header fits every file and removes nothing. A file shorter than the header fails
    // here too, and the message shows as much of it as there is.
    if (!bytes.starts_with(header))
        return error_printf("%s (%s : %s != %s)", translate("En versión"), path,
                            bytes.substr(0, header.size()), header);
    bytes.erase(0, header.size());
    return 0;
}

std::string as_stored(std::string_view bytes, Scrambling scrambling, std::string_view header)
{
    // The header goes in after the scrambling and so stays readable, which lets remove_header
    // check it without unscrambling anything. Content marked maybe is stored plain.
    std::string content{bytes};
    if (scrambling == Scrambling::scrambled)
        text_scramble(content);
    return content.insert(0, header);
}

// How a byte is scrambled depends on the file's key and on how many come before it.
int append_scrambled(Cfil& file, const std::string& stored, std::string_view bytes)
{
    // Scrambles old and new content together under the old key, then writes only the tail. If 110
    // stored bytes unscramble to 100, the first 10 are taken as the key; with 5 bytes appended the
    // result has 115, and those from 110 on are written. The bytes already in the file are not
    // touched.
    std::string whole = stored;
    if (unscramble(whole, Scrambling::scrambled, file.name()) != 0)
        return -1;
    std::string key = stored.substr(0, stored.size() - whole.size());
    text_scramble(whole.append(bytes), key);
    return file.write(whole.substr(stored.size()));
}

int append_to(Cfil& file, std::string_view bytes, Scrambling scrambling, std::string_view header)
{
    // An empty file counts as a new one and gets the header; a negative length is an error that
    // has already been recorded.
    std::int64_t length = file.length();
    if (length <= 0)
        return length < 0 ? -1 : file.write(as_stored(bytes, scrambling, header));
    bool is_scrambled = scrambling == Scrambling::scrambled;
    // Scrambled content is needed whole, to find its key and its length. For a plain file the
    // header is enough, and a file shorter than that is read as far as it goes and then refused by
    // remove_header.
    std::string stored(is_scrambled ? length : std::min<std::int64_t>(length, header.size()), '\0');
    // Reading moves the position and nothing moves it back, so the writes below count on a file
    // opened for appending.
    if (file.seek(0) != 0 || file.read_exact(stored) != 0 || remove_header(stored, header, file.name()) != 0)
        return -1;
    return is_scrambled ? append_scrambled(file, stored, bytes) : file.write(bytes);
}

int create_folder_of(std::string_view path)
{
    // A bare file name has no folder part and needs none created.
    std::string folder = path_folder(path);
    return folder.empty() || folder_exists(folder) ? 0 : folder_create(folder);
}

// Copies what is left of a file, telling the user how far it is.
int copy_rest(Cfil& source, platform::Replacement& target, bool with_progress)
{
    std::vector<char> block(81920);
    std::int64_t size = source.length();
    std::int64_t done = 0;
    while (true) {
        int count = source.read(block);
        if (count < 0)
            return -1;
        if (!target.write({block.data(), static_cast<std::size_t>(count)}))
            return error_sys(translate("Copiando"));
        // A block that is not full marks the end. A file of exactly 81920 bytes therefore takes a
        // second read, which answers 0.
        if (static_cast<std::size_t>(count) < block.size())
            return 0;
        // Dividing by the larger of size and done keeps the figure at 100 or less when the file
        // grows during the copy, and never divides by zero, since done is positive here. After one
        // block of an 819200 byte file it shows 10%.
        done += count;
        if (with_progress &&
            progress_printf("%s (%d%%)", translate("Copiando archivo"), done * 100 / std::max(size, done)))
            return error_text(translate("Copia cancelada"));
    }
}

bool copy_existing(std::string_view path, platform::Replacement& target)
{
    // Nothing to keep is no failure: appending to a missing target simply starts a new file.
    if (!platform::file_status(path))
        return true;
    Cfil old;
    return old.open_read(path) == 0 && copy_rest(old, target, false) == 0;
}

int open_failed(std::string_view path)
{
    // Takes errno as it stands, so call this straight after the platform call that failed.
    return error_printf("%s: %d (%s)", translate("Al abrir archivo"), errno, path);
}

int copy_failed(std::string_view source, std::string_view target)
{
    return error_sys(text_printf("%s (%s > %s)", translate("Copiando"), source, target));
}

} // namespace

int file_read(std::string_view path, std::string& bytes, Scrambling scrambling, std::string_view header)
{
    // Emptied first, so that a file that cannot be opened or has the wrong header leaves no old
    // content with the caller.
    bytes.clear();
    // Only reading resolves a shortcut; file_write and file_append pass the path on as given.
    std::optional<std::string> content = platform::read_file(resolve_shortcut(path));
    if (!content)
        return open_failed(path);
    if (remove_header(*content, header, path) != 0)
        return -1;
    bytes = std::move(*content);
    return unscramble(bytes, scrambling, path);
}

int file_write(std::string_view path, std::string_view bytes, Scrambling scrambling, std::string_view header)
{
    if (create_folder_of(path) != 0)
        return -1;
    const bool is_plain = scrambling == Scrambling::none && header.empty(); // and needs no copy
    // The string from as_stored lives until the end of this whole expression, and replace_file
    // gets a view of it. Keeping that view in a variable first would leave it dangling.
    return platform::replace_file(path, is_plain ? bytes : as_stored(bytes, scrambling, header))
               ? 0
               : open_failed(path);
}

int file_append(std::string_view path, std::string_view bytes, Scrambling scrambling, std::string_view header)
{
    Cfil file;
    if (create_folder_of(path) != 0 || file.open_append(path) != 0 ||
        append_to(file, bytes, scrambling, header) != 0)
        return -1;
    // Closed by hand, because a failure to close would be lost in the destructor.
    return file.close();
}

int script_file_read(std::string_view path, std::string& text, bool unwrap)
{
    if (file_read(path, text) != 0)
        return -1;
    // The extension is compared without its point and in lower case, so ".XJS" counts as well.
    bool container = unwrap && str_lower(path_extension(path)) == "xjs";
    return container ? container_reader(text) : 0;
}

void set_certified_container_reader(ContainerReader reader)
{
    container_reader = reader;
}

int file_copy(std::string_view source, std::string_view target, const CopyOptions& options)
{
    bool converts = options.code_page != CodePageChange::none;
    // The names are compared as text, without regard to case; two different spellings of one path
    // do not count as the same file.
    bool in_place = converts && (target.empty() || str_lower(target) == str_lower(source));
    if (in_place)
        target = source;
    bool must_be_new = (converts || options.with_progress) && !options.append && !in_place;
    if (must_be_new && platform::file_status(target))
        return error_printf("%s (%s)", translate("Existe el archivo"), target);

    // The source is opened before the replacement, so a missing source fails before anything is
    // begun at the target.
    Cfil from;
    if (from.open_read(source) != 0)
        return -1;
    platform::Replacement to;
    // To append, the replacement starts with a copy of the old target, and the new bytes follow
    // it.
    if (!to.open(target) || (options.append && !copy_existing(target, to)))
        return copy_failed(source, target);
    if (converts) { // all at once: in a UTF-8 file a character may straddle two blocks
        std::optional<std::string> text = platform::read_file(source);
        if (!text || !to.write(text_in_code_page(*text, options.code_page)))
            return copy_failed(source, target);
    } else if (copy_rest(from, to, options.with_progress) != 0) {
        return -1;
    }
    // Up to here each failure or cancellation returns without a commit.
    if (!to.commit())
        return copy_failed(source, target);
    // A fresh copy takes over the times of its source, a converted one too. After appending or
    // changing in place the file keeps the time of that change.
    return options.append || in_place ? 0 : file_copy_time(source, target);
}

int file_copy_time(std::string_view source, std::string_view target)
{
    return platform::copy_file_times(source, target) ? 0 : open_failed(target);
}

int file_rename(std::string_view old_name, std::string_view new_name)
{
    // Empty names are refused here and do not reach the platform.
    if (!old_name.empty() && !new_name.empty() && platform::rename_file(old_name, new_name))
        return 0;
    return error_printf("%s [%d] (%s > %s)", translate("Al renombrar archivo"), errno, old_name, new_name);
}

int file_delete(std::string_view path)
{
    if (!path.empty() && platform::remove_file(path))
        return 0;
    return error_printf("%s [%d] (%s)", translate("Al eliminar archivo"), errno, path);
}

std::int64_t file_size(std::string_view path)
{
    // No path answers 0 without an error, unlike a path that cannot be found.
    if (path.empty())
        return 0;
    auto status = platform::file_status(path);
    return status ? status->size : open_failed(path);
}

int file_kind(std::string_view path)
{
    if (path.empty())
        return -1;
    auto status = platform::file_status(path);
    if (!status)
        return open_failed(path);
    return status->kind == FileKind::folder ? 100 : status->kind == FileKind::file ? 45 : 0;
}

std::int64_t file_count_lines(std::string_view path)
{
    Cfil file;
    // Counts line feeds, so a last line without one is left out: "a\nb" has 1.
    return file.open_read(path) == 0 ? file.count_lines() : -1;
}

int file_time(std::string_view path, int& date, int& time)
{
    // Both stay 0 when the file cannot be found. A change at 14:07:09 gives the time 140709.
    date = time = 0;
    auto status = platform::file_status(path);
    if (!status)
        return open_failed(path);
    platform::LocalTime local = platform::local_time(status->modified);
    date = date_make(local.day, local.month, local.year);
    time = time_make(local.hour, local.minute, local.second);
    return 0;
}

bool file_is_locked(std::string_view path)
{
    platform::File file;
    // Found out by trying: whatever keeps an existing file from being opened for update counts as
    // a lock.
    return file_exists(path) && !file.open(path, platform::OpenMode::update);
}

bool file_exists(std::string_view path)
{
    auto status = platform::file_status(path);
    // Anything but a folder passes, including the kinds for which file_kind answers 0.
    return status && status->kind != FileKind::folder;
}

bool folder_exists(std::string_view path)
{
    auto status = platform::file_status(path);
    return status && status->kind == FileKind::folder;
}

} // namespace core
