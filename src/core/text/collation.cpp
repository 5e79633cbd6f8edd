#include "core/text/collation.hpp"

#include "core/text/characters.hpp"
#include "core/text/encoding.hpp"
#include "core/text/letters.hpp"

#include <array>

namespace core {

namespace {

// The sort order of the bytes of Windows-1252: signs and digits up to "@", the letters, each
// capital just before its small letter, then everything else.
constexpr std::array<int, 256> make_weights()
{
    std::array<int, 256> weights{};
    int next = 'A';
    for (int byte = 0; byte < next; ++byte)
        weights[byte] = byte;
    for (std::size_t i = 0; i < upper_letters.size(); ++i) {
        weights[upper_letters[i]] = next++;
        weights[lower_letters[i]] = next++;
    }
    for (std::size_t byte = 'A'; byte < weights.size(); ++byte) {
        if (weights[byte] == 0)
            weights[byte] = next++;
    }
    return weights;
}

constexpr std::array<int, 256> weights = make_weights();

} // namespace

int character_weight(char32_t character, CompareMode mode)
{
    if (mode == CompareMode::ignore_case)
        character = lower_character(character);
    else if (mode == CompareMode::ignore_accents)
        character = base_character(character);
    else if (mode == CompareMode::bytes)
        return character < 0x80 ? static_cast<int>(character) : static_cast<int>(character) - 0x110000;
    int byte = ansi_byte(character);
    return byte < 0 ? static_cast<int>(character) + 0x100 : weights[byte];
}

int str_compare(std::string_view a, std::string_view b, CompareMode mode, int n)
{
    std::size_t in_a = 0;
    std::size_t in_b = 0;
    for (; n != 0 && in_a < a.size() && in_b < b.size(); --n) {
        char32_t left = next_character(a, in_a);
        char32_t right = next_character(b, in_b);
        if (left == right)
            continue;
        int difference = character_weight(left, mode) - character_weight(right, mode);
        if (difference != 0)
            return difference < 0 ? -1 : 1;
    }
    if (n == 0)
        return 0;
    return (in_a < a.size()) - (in_b < b.size());
}

} // namespace core
