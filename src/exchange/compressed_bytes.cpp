#include "exchange/compressed_bytes.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <cstring>
#include <vector>

// The storm library exports these two, but no header of its own declares them.
extern "C" {
using ReadBytes = unsigned (*)(char* buffer, unsigned* size, void* stream);
using WriteBytes = void (*)(char* buffer, unsigned* size, void* stream);
unsigned implode(ReadBytes read, WriteBytes write, char* work, void* stream, unsigned* type,
                 unsigned* dictionary_size);
unsigned explode(ReadBytes read, WriteBytes write, char* work, void* stream);
}

namespace exchange {

using namespace core;

namespace {

constexpr std::string_view mark{"\x15\xCD\x5B\x07", 4};
constexpr std::size_t work_size = 64 * 1024;

struct Stream {
    std::string_view source;
    std::string result;
};

unsigned read_bytes(char* buffer, unsigned* size, void* stream)
{
    std::string_view& source = static_cast<Stream*>(stream)->source;
    std::size_t count = std::min<std::size_t>(*size, source.size());
    std::memcpy(buffer, source.data(), count);
    source.remove_prefix(count);
    return static_cast<unsigned>(count);
}

void write_bytes(char* buffer, unsigned* size, void* stream)
{
    static_cast<Stream*>(stream)->result.append(buffer, *size);
}

int data_error()
{
    return error_printf("pk: %s", translate("Error en datos"));
}

} // namespace

bool is_compressed(std::string_view bytes)
{
    return bytes.starts_with(mark);
}

int compress_bytes(std::string_view bytes, std::string& result)
{
    if (is_compressed(bytes)) {
        result = std::string{bytes};
        return 0;
    }
    Stream stream{bytes, std::string{mark}};
    std::vector<char> work(work_size);
    unsigned binary = 0;
    unsigned dictionary_size = 1024;
    if (implode(read_bytes, write_bytes, work.data(), &stream, &binary, &dictionary_size) != 0)
        return data_error();
    if (bytes.empty())
        stream.result += '\0'; // the other direction refuses a stream of fewer than five bytes
    result = std::move(stream.result);
    return 0;
}

int decompress_bytes(std::string_view bytes, std::string& result)
{
    if (!is_compressed(bytes)) {
        result = std::string{bytes};
        return 0;
    }
    Stream stream{bytes.substr(mark.size()), {}};
    std::vector<char> work(work_size);
    if (explode(read_bytes, write_bytes, work.data(), &stream) != 0)
        return data_error();
    result = std::move(stream.result);
    return 0;
}

} // namespace exchange
