#pragma once

#include <optional>
#include <string_view>

namespace core {

// Texts as the binary files keep them: a list of 32-bit offsets, and the texts with a zero byte
// behind each. The files come from outside, so every offset is checked.
class TextPool {
public:
    TextPool(std::string_view offsets, std::string_view pool)
        : offsets_(offsets)
        , pool_(pool)
    {
    }

    int count() const { return static_cast<int>(offsets_.size() / 4); }

    // Everything from the start of a text to the end of the pool; nothing for a wrong offset.
    std::optional<std::string_view> from(int index) const;

private:
    std::string_view offsets_;
    std::string_view pool_;
};

// A number of 32 bits, the lowest byte first; -1 behind the end.
int number_at(std::string_view bytes, std::size_t position);

// The text up to its zero byte; what follows stays in the rest.
std::string_view take_text(std::string_view& rest);

} // namespace core
