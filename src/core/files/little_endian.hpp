#pragma once

#include <concepts>
#include <cstddef>
#include <string>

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

} // namespace core
