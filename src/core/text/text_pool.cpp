#include "core/text/text_pool.hpp"

#include <algorithm>
#include <cstdint>

namespace core {

int number_at(std::string_view bytes, std::size_t position)
{
    if (position > bytes.size() || bytes.size() - position < 4)
        return -1;
    std::uint32_t number = 0;
    for (int i = 3; i >= 0; --i)
        number = number << 8 | static_cast<unsigned char>(bytes[position + i]);
    return static_cast<std::int32_t>(number);
}

std::string_view take_text(std::string_view& rest)
{
    std::size_t end = std::min(rest.find('\0'), rest.size());
    std::string_view text = rest.substr(0, end);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    return text;
}

std::optional<std::string_view> TextPool::from(int index) const
{
    int start = number_at(offsets_, static_cast<std::size_t>(index) * 4);
    if (start < 0 || static_cast<std::size_t>(start) >= pool_.size())
        return std::nullopt;
    return pool_.substr(start);
}

} // namespace core
