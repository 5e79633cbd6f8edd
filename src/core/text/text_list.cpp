#include "core/text/text_list.hpp"

#include "core/text/collation.hpp"
#include "core/text/encoding.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text_pool.hpp"

namespace core {

namespace {

constexpr std::string_view catalogue_mark = "CATDIS161294";

bool sorts_before(std::string_view a, std::string_view b)
{
    return str_compare(a, b) < 0;
}

} // namespace

int Clistext::set(int index, std::string_view text)
{
    if (index < 0 || index >= count())
        return error_printf("%s (%d<%d)", translate("Dato fuera de límites"), index, count());
    (*this)[index] = text;
    return 0;
}

void Clistext::add_split(std::string_view text)
{
    for (std::string& part : split_at(text, '|'))
        push_back(std::move(part));
}

int Clistext::read_lines(std::string_view path, Scrambling scrambling)
{
    clear();
    std::string bytes;
    if (file_read(path, bytes, scrambling) != 0)
        return -1;
    for (std::string& line : split_lines(as_utf8(std::move(bytes))))
        push_back(std::move(line));
    return 0;
}

int Clistext::write_lines(std::string_view path) const
{
    return file_write(path, lines());
}

std::string Clistext::lines() const
{
    std::string text;
    for (const std::string& line : *this)
        (text += line) += "\r\n";
    return text;
}

int Clistext::load_catalogue(std::string_view path)
{
    constexpr std::size_t header_size = 64, offsets_start = 72;
    clear();
    std::string bytes;
    if (file_read(path, bytes) != 0)
        return -1;
    std::string_view header = std::string_view{bytes}.substr(0, header_size);
    std::string_view mark = take_text(header);
    if (mark != catalogue_mark)
        return error_printf("%s (%s <> %s)", translate("Dato fuera de límites"), catalogue_mark,
                            as_utf8(std::string{mark}));

    int count = number_at(bytes, header_size);
    int pool_size = number_at(bytes, header_size + 4);
    std::size_t offsets_size = static_cast<std::size_t>(std::max(count, 0)) * 4;
    if (count < 0 || pool_size < 0 || bytes.size() - offsets_start < offsets_size + pool_size)
        return error_printf("%s (%s)", translate("Fin de archivo incorrecto"), path);
    std::string_view rest = std::string_view{bytes}.substr(offsets_start);
    TextPool pool{rest.substr(0, offsets_size), rest.substr(offsets_size, pool_size)};
    for (int i = 0; i < count; ++i) {
        std::optional<std::string_view> start = pool.from(i);
        if (!start) {
            clear();
            return error_printf("%s (%s)", translate("Dato fuera de límites"), path);
        }
        push_back(as_utf8(std::string{take_text(*start)}));
    }
    return 0;
}

void Clistext::sort()
{
    std::sort(begin(), end(), sorts_before);
}

int Clistext::find(std::string_view text, int* place, int n) const
{
    return search(text, place, [n](std::string_view a, std::string_view b) {
        return str_compare(a, b, CompareMode::exact, n) < 0;
    });
}

int Clistext::add_sorted(std::string_view text)
{
    return insert_sorted(std::string{text}, nullptr, sorts_before);
}

} // namespace core
