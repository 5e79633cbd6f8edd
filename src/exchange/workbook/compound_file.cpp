#include "exchange/workbook/compound_file.hpp"

#include "core/files/little_endian.hpp"
#include "core/text/encoding.hpp"

#include <algorithm>
#include <cstdint>

namespace exchange {

namespace {

// A compound file is a little disk: sectors, chained by an allocation table whose own sectors
// the header lists. What the header has no room for is listed in further sectors.
constexpr std::uint32_t sector_size = 512;
constexpr std::uint32_t entries_per_sector = sector_size / 4;
constexpr std::uint32_t listed_in_header = 109;
constexpr std::uint32_t listed_per_sector = entries_per_sector - 1; // the last one leads on

// Shorter streams lie in small sectors of their own, inside the stream of the root entry.
constexpr std::uint32_t shortest_plain_stream = 4096;
constexpr std::uint32_t small_sector_size = 64;

// In place of a sector's number.
constexpr std::uint32_t list_sector = 0xFFFFFFFC;
constexpr std::uint32_t table_sector = 0xFFFFFFFD;
constexpr std::uint32_t end_of_chain = 0xFFFFFFFE;
constexpr std::uint32_t nothing = 0xFFFFFFFF;

std::uint32_t parts(std::size_t whole, std::uint32_t part)
{
    return static_cast<std::uint32_t>((whole + part - 1) / part);
}

void append_numbers(std::string& bytes, std::uint32_t count, std::uint32_t value)
{
    for (std::uint32_t i = 0; i < count; ++i)
        core::append_little_endian(bytes, value);
}

// What the allocation table says of sectors that follow each other.
void append_chain(std::string& bytes, std::uint32_t first, std::uint32_t count)
{
    for (std::uint32_t next = first + 1; next < first + count; ++next)
        core::append_little_endian(bytes, next);
    append_numbers(bytes, std::min(count, 1u), end_of_chain);
}

void fill_sector(std::string& bytes, std::uint32_t value)
{
    while (bytes.size() % sector_size != 0)
        core::append_little_endian(bytes, value);
}

enum class EntryKind : std::uint8_t { unused = 0, stream = 2, root = 5 };

void append_entry(std::string& bytes, EntryKind kind, std::string_view name, std::uint32_t child,
                  std::uint32_t first_sector, std::uint64_t size)
{
    std::size_t start = bytes.size();
    for (char16_t unit : core::utf8_to_wide(name))
        core::append_little_endian(bytes, static_cast<std::uint16_t>(unit));
    std::size_t name_size = bytes.size() - start;
    bytes.resize(start + 64);
    core::append_little_endian(bytes, static_cast<std::uint16_t>(name.empty() ? 0 : name_size + 2));
    core::append_little_endian(bytes, static_cast<std::uint8_t>(kind));
    core::append_little_endian(bytes,
                               static_cast<std::uint8_t>(kind != EntryKind::unused)); // black in its tree
    append_numbers(bytes, 2, nothing);                                                // no neighbours
    core::append_little_endian(bytes, child);
    bytes.append(36, '\0'); // class, state and times
    core::append_little_endian(bytes, first_sector);
    core::append_little_endian(bytes, size);
}

} // namespace

std::string compound_file(std::string_view stream_name, std::string_view content)
{
    bool small = content.size() < shortest_plain_stream;
    std::uint32_t small_sectors = small ? parts(content.size(), small_sector_size) : 0;

    // In this order: the content, the table of the small sectors, the directory, the allocation
    // table and the rest of its list.
    std::uint32_t content_sectors = parts(content.size(), sector_size);
    std::uint32_t directory = content_sectors + small;
    std::uint32_t table = directory + 1;
    std::uint32_t table_sectors = 0;
    std::uint32_t list_sectors = 0;
    while (table_sectors * entries_per_sector < table + table_sectors + list_sectors) {
        ++table_sectors;
        list_sectors = parts(std::max(table_sectors, listed_in_header) - listed_in_header, listed_per_sector);
    }
    std::uint32_t list = table + table_sectors;

    std::string file;
    file.reserve((1 + std::size_t{list} + list_sectors) * sector_size);
    file = "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1";
    file.append(16, '\0');
    for (std::uint16_t number : {0x3E, 3, 0xFFFE, 9, 6}) // version, byte order, sizes as powers of two
        core::append_little_endian(file, number);
    file.append(10, '\0');
    for (std::uint32_t number :
         {table_sectors, directory, 0u, shortest_plain_stream, small ? content_sectors : end_of_chain,
          std::uint32_t{small}, list_sectors != 0 ? list : end_of_chain, list_sectors})
        core::append_little_endian(file, number);
    for (std::uint32_t i = 0; i < listed_in_header; ++i)
        core::append_little_endian(file, i < table_sectors ? table + i : nothing);

    file += content;
    file.resize((1 + std::size_t{content_sectors}) * sector_size);
    if (small) {
        append_chain(file, 0, small_sectors);
        fill_sector(file, nothing);
    }

    append_entry(file, EntryKind::root, "Root Entry", 1, small ? 0 : end_of_chain,
                 std::uint64_t{small_sectors} * small_sector_size);
    append_entry(file, EntryKind::stream, stream_name, nothing, 0, content.size());
    for (int i = 0; i < 2; ++i)
        append_entry(file, EntryKind::unused, "", nothing, 0, 0);

    append_chain(file, 0, content_sectors);
    append_numbers(file, small + 1, end_of_chain);
    append_numbers(file, table_sectors, table_sector);
    append_numbers(file, list_sectors, list_sector);
    fill_sector(file, nothing);

    for (std::uint32_t i = 0; i < list_sectors; ++i) {
        for (std::uint32_t j = 0; j < listed_per_sector; ++j) {
            std::uint32_t listed = listed_in_header + i * listed_per_sector + j;
            core::append_little_endian(file, listed < table_sectors ? table + listed : nothing);
        }
        core::append_little_endian(file, i + 1 < list_sectors ? list + i + 1 : end_of_chain);
    }
    return file;
}

} // namespace exchange
