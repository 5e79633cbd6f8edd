/*
 * Packs the pages of a report into one run of bytes and finds them again behind other content.
 * Writing compresses page after page; reading tries the places where the mark occurs and
 * decompresses only once the chain of lengths has fitted exactly.
 */
#include "print/bundle.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/little_endian.hpp"
#include "core/translation/translation.hpp"
#include "exchange/compressed_bytes.hpp"

namespace print {

namespace {

// The mark, the number of pages, and each page behind its length.
constexpr std::string_view mark = "\x1F\x2F\x3F\x4F";

// A program may hold the mark by chance, but not with entries behind it that end where the file does.
bool take_entries(std::string_view bytes, std::vector<std::string>& pages)
{
    core::LittleEndianReader fields{bytes};
    const std::uint32_t count = fields.read<std::uint32_t>();
    std::size_t taken = sizeof count;
    // Clearing here drops the entries that an earlier false mark left behind.
    for (pages.clear(); taken < bytes.size() && pages.size() < count;) {
        const std::string_view entry = fields.take(fields.read<std::uint32_t>());
        if (fields.overran() || !exchange::is_compressed(entry))
            return false;
        pages.emplace_back(entry);
        taken += sizeof count + entry.size();
    }
    // Two entries of 10 and 20 bytes need 4 + 14 + 24 = 42 bytes after the mark; one byte more or
    // less and the mark is refused.
    return taken == bytes.size() && pages.size() == count && count > 0;
}

} // namespace

int append_bundle(const PageStore& pages, std::string& bytes)
{
    bytes += mark;
    core::append_little_endian(bytes, static_cast<std::uint32_t>(pages.count()));
    for (int number = 1; number <= pages.count(); ++number) {
        std::string page;
        if (core::file_read(pages.path_of(number), page) != 0 || exchange::compress_bytes(page, page) != 0)
            return -1;
        core::append_little_endian(bytes, static_cast<std::uint32_t>(page.size()));
        bytes += page;
    }
    return 0;
}

int read_bundle(std::string_view bytes, std::vector<std::string>& pages)
{
    for (std::size_t start = bytes.find(mark); start != bytes.npos; start = bytes.find(mark, start + 1)) {
        if (!take_entries(bytes.substr(start + mark.size()), pages))
            continue;
        // By now the structure has matched, so a page that fails to decompress ends the search
        // instead of moving it to a later mark.
        for (std::string& page : pages)
            if (exchange::decompress_bytes(page, page) != 0)
                return -1;
        return 0;
    }
    return core::error_text(core::translate("El archivo no contiene páginas o está dañado"));
}

} // namespace print
