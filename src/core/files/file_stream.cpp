/*
 * Wraps a platform file with error messages, a name for them and an optional change of code page.
 * The ways to open all end in the private open, which closes what was open before, and the typed
 * reads and writes end in read and write, where the code page is applied. As closing resets the
 * code page, set_code_page has to follow the opening.
 */
#include "core/files/file_stream.hpp"

#include "core/translation/translation.hpp"

#include <algorithm>
#include <array>
#include <cerrno>

namespace core {

using platform::OpenMode;

int Cfil::open(std::string_view path, OpenMode mode, Sharing sharing)
{
    close();
    name_.clear();
    if (path.empty())
        return error_printf("%s (%s)", translate("Al abrir archivo"), path);
    if (!file_.open(path, mode, sharing))
        return error_printf("%s: %d (%s)", translate("Al abrir archivo"), errno, path);
    // Set only on success; after a failed open the name is empty.
    name_ = path;
    return 0;
}

int Cfil::open_read(std::string_view path)
{
    return open(path, OpenMode::read, Sharing::shared);
}

int Cfil::open_update(std::string_view path, Sharing sharing)
{
    return open(path, OpenMode::update, sharing);
}

int Cfil::create(std::string_view path, Sharing sharing)
{
    return open(path, OpenMode::create, sharing);
}

int Cfil::create_new(std::string_view path)
{
    if (platform::file_status(path))
        return error_printf("%s (%s)", translate("Existe el archivo"), path);
    return open(path, OpenMode::create_new, Sharing::exclusive);
}

int Cfil::open_or_create(std::string_view path)
{
    {
        // The mute ends with this block, so a failed update goes unrecorded while an error from
        // create is kept. Update comes first because create would empty an existing file.
        Cerror_mute mute;
        if (open_update(path) == 0)
            return 0;
    }
    return create(path);
}

int Cfil::open_append(std::string_view path)
{
    return open(path, OpenMode::append, Sharing::exclusive);
}

int Cfil::close()
{
    // The name is kept, as the message below and later ones still use it.
    code_page_ = CodePageChange::none;
    if (!file_.close())
        return error_printf("%s (%s)", translate("Al cerrar archivo"), name_);
    return 0;
}

int Cfil::read(std::span<char> buffer)
{
    if (!file_.is_open())
        return error_text(translate("Archivo no encontrado"));
    std::optional<std::size_t> count = file_.read(buffer);
    if (!count)
        return error_printf("fread (%s)", name_);
    if (code_page_ != CodePageChange::none)
        bytes_in_code_page({buffer.data(), *count}, code_page_).copy(buffer.data(), *count);
    return static_cast<int>(*count);
}

int Cfil::read_exact(std::span<char> buffer)
{
    int count = read(buffer);
    if (count < 0)
        return -1;
    // Fewer bytes than asked for are an error here, while read leaves that to its caller.
    if (static_cast<std::size_t>(count) < buffer.size())
        return error_printf("%s (%s)", translate("Fin de archivo incorrecto"), name_);
    return 0;
}

int Cfil::read_count(int& count, int item_size)
{
    std::int32_t value = 0;
    if (read_exact({reinterpret_cast<char*>(&value), sizeof value}) != 0)
        return -1;
    // Dividing what is left avoids an overflow in multiplying: with 100 bytes left and items of 8,
    // at most 12 pass. This keeps read_list from reserving memory for a damaged count. The item
    // size must not be 0.
    if (value < 0 || value > (length() - tell()) / item_size)
        return error_printf("%s (%s)", translate("Fin de archivo incorrecto"), name_);
    count = value;
    return 0;
}

int Cfil::write(std::string_view bytes)
{
    if (!file_.is_open())
        return error_text(translate("Archivo no encontrado"));
    // Each call is converted as a text of its own, so a UTF-8 character must not be split between
    // two writes.
    bool is_written = code_page_ == CodePageChange::none ? file_.write(bytes)
                                                         : file_.write(text_in_code_page(bytes, code_page_));
    return is_written ? 0 : error_sys(text_printf("fwrite (%s %d)", name_, bytes.size()));
}

int Cfil::seek(std::int64_t offset, int origin)
{
    return file_.seek(offset, origin) ? 0 : error_printf("fseek (%s %d %d)", name_, offset, origin);
}

std::int64_t Cfil::tell()
{
    // Moving by 0 from the current position changes nothing and answers where it is.
    std::optional<std::int64_t> position = file_.seek(0, SEEK_CUR);
    return position ? *position : error_printf("ftell (%s)", name_);
}

std::int64_t Cfil::length()
{
    if (!file_.is_open())
        return 0;
    std::optional<std::int64_t> size = file_.size();
    return size ? *size : error_printf("filelength (%s)", name_);
}

std::int64_t Cfil::count_lines()
{
    // Errors stay unrecorded here, and a failing read ends the count with what was found so far.
    Cerror_mute mute;
    std::int64_t position = tell();
    std::int64_t lines = 0;
    std::array<char, 65536> block;
    seek(0);
    for (int count = read(block); count > 0; count = read(block))
        lines += std::count(block.begin(), block.begin() + count, '\n');
    seek(position);
    return lines;
}

} // namespace core
