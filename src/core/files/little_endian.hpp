#pragma once

#include <concepts>
#include <cstddef>
#include <string>
#include <string_view>

namespace core {

// Most binary files write a number with its lowest byte first.

template <std::unsigned_integral Number>
void set_little_endian(std::string& bytes, std::size_t position, Number value)
{
    for (std::size_t i = 0; i < sizeof value; ++i)
        bytes[position + i] = static_cast<char>(value >> (8 * i));
}

template <std::unsigned_integral Number>
void append_little_endian(std::string& bytes, Number value)
{
    bytes.resize(bytes.size() + sizeof value);
    set_little_endian(bytes, bytes.size() - sizeof value, value);
}

// Reads numbers one after the other. Behind the end they are 0, and `overran` says so.
class LittleEndianReader {
public:
    explicit LittleEndianReader(std::string_view bytes, std::size_t position = 0)
        : rest_(bytes)
    {
        take(position);
    }

    template <std::integral Number>
    Number read()
    {
        std::make_unsigned_t<Number> value = 0;
        std::string_view bytes = take(sizeof value);
        for (std::size_t i = 0; i < bytes.size(); ++i)
            value |= static_cast<decltype(value)>(static_cast<unsigned char>(bytes[i])) << (8 * i);
        return static_cast<Number>(value);
    }

    // That many bytes, or none.
    std::string_view take(std::size_t count)
    {
        overran_ = overran_ || count > rest_.size();
        std::string_view bytes = rest_.substr(0, overran_ ? 0 : count);
        rest_.remove_prefix(overran_ ? rest_.size() : count);
        return bytes;
    }

    std::string_view rest() const { return rest_; }
    bool overran() const { return overran_; }

private:
    std::string_view rest_;
    bool overran_ = false;
};

template <std::integral Number>
Number little_endian_at(std::string_view bytes, std::size_t position)
{
    return LittleEndianReader{bytes, position}.read<Number>();
}

} // namespace core
