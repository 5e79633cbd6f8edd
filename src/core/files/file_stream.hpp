#pragma once

#include "core/error_record.hpp"
#include "core/files/code_page.hpp"
#include "platform/file.hpp"

#include <cstdint>
#include <cstdio>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

namespace core {

using platform::Sharing;

// An open file; closed with the object. Its operations answer 0, or -1 with the error recorded.
// Contents are bytes: whoever reads a text from a file passes them through `as_utf8`.
class Cfil {
public:
    int open_read(std::string_view path);
    int open_update(std::string_view path, Sharing sharing = Sharing::exclusive);
    int create(std::string_view path, Sharing sharing = Sharing::exclusive); // or empties it
    int create_new(std::string_view path);                                   // an error when it exists
    int open_or_create(std::string_view path);
    int open_append(std::string_view path);
    int close();
    bool is_open() const { return file_.is_open(); }
    const std::string& name() const { return name_; }

    // Changes all that is read and written from now on, until the file is closed.
    void set_code_page(CodePageChange change) { code_page_ = change; }

    int read(std::span<char> buffer); // answers how many bytes; fewer at the end of the file
    int read_exact(std::span<char> buffer);

    // A count of 32 bits and that many bytes or items of a plain type. Such counts are checked
    // against what the file still holds.
    int read_count(int& count, int item_size);
    template <typename List>
    int read_list(List& list);

    int write(std::string_view bytes);
    template <typename List>
    int write_counted_list(const List& list);

    template <typename... Arguments>
    int printf(PrintfFormat<Arguments...> format, const Arguments&... arguments)
    {
        return write(text_printf(format, arguments...));
    }

    // Both end in CR LF. Without arguments the line is text, not a format.
    int print_line(std::string_view text = {}) { return write(std::string{text} + "\r\n"); }
    template <typename... Arguments>
    requires(sizeof...(Arguments) > 0) int print_line(PrintfFormat<Arguments...> format,
                                                      const Arguments&... arguments)
    {
        return print_line(text_printf(format, arguments...));
    }

    int seek(std::int64_t offset, int origin = SEEK_SET);
    std::int64_t tell();
    std::int64_t length();      // 0 when nothing is open
    std::int64_t count_lines(); // line feeds from the start; the position stays

private:
    int open(std::string_view path, platform::OpenMode mode, Sharing sharing);

    std::string name_;
    platform::File file_;
    CodePageChange code_page_ = CodePageChange::none;
};

template <typename List>
int Cfil::read_list(List& list)
{
    using Item = typename List::value_type;
    static_assert(std::is_trivially_copyable_v<Item>);
    int count = 0;
    list.clear();
    if (read_count(count, sizeof(Item)) != 0)
        return -1;
    list.resize(count);
    return read_exact({reinterpret_cast<char*>(list.data()), count * sizeof(Item)});
}

template <typename List>
int Cfil::write_counted_list(const List& list)
{
    using Item = typename List::value_type;
    static_assert(std::is_trivially_copyable_v<Item>);
    auto count = static_cast<std::int32_t>(list.size());
    std::string bytes(reinterpret_cast<const char*>(&count), sizeof count);
    return write(bytes.append(reinterpret_cast<const char*>(list.data()), count * sizeof(Item)));
}

} // namespace core
