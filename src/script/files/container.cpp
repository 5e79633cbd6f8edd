#include "script/files/container.hpp"

#include "core/error_record.hpp"
#include "core/files/little_endian.hpp"
#include "core/translation/translation.hpp"
#include "exchange/compressed_bytes.hpp"

#include <algorithm>
#include <optional>

namespace script {

namespace {

constexpr std::size_t magic_size = 2;

struct Parts {
    std::string_view header;
    std::string_view body;
};

std::optional<Parts> split_at_marker(std::string_view content)
{
    constexpr std::string_view marker = "\xDB\xFB";
    const std::size_t end = content.find(marker);
    if (end == content.npos)
        return std::nullopt;
    return Parts{content.substr(0, end), content.substr(end + marker.size())};
}

std::optional<Parts> split_by_length(std::string_view content)
{
    core::LittleEndianReader reader{content};
    const std::string_view header = reader.take(reader.read<std::uint32_t>());
    return reader.overran() ? std::nullopt : std::optional{Parts{header, reader.rest()}};
}

struct Version {
    std::string_view magic;
    std::string_view stamp;
    std::optional<Parts> (*split)(std::string_view content);
};

constexpr Version versions[] = {
    {"\xEA\xFA", "20011031", split_at_marker},
    {"\xDA\xFA", "20140421", split_by_length},
};

} // namespace

int read_certified_container(std::string& bytes)
{
    const Version* version = std::ranges::find(versions, bytes.substr(0, magic_size), &Version::magic);
    if (version == std::end(versions))
        return bytes.empty() ? 0 : 1;
    const std::optional<Parts> parts = version->split(std::string_view{bytes}.substr(magic_size));
    if (!parts)
        return core::error_text(
            core::translate("Error en la certificación.\nFormato incorrecto de cabecera (f2)"));
    std::string header;
    if (exchange::decompress_bytes(parts->header, header) != 0)
        return -1;
    if (header.substr(0, header.find('\0')) != version->stamp)
        return core::error_text(
            core::translate("Error en la certificación.\nFormato desconocido de cabecera (c)"));
    return exchange::decompress_bytes(std::string{parts->body}, bytes) == 0 ? 0 : -1;
}

} // namespace script
