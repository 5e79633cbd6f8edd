#include "core/text/characters.hpp"
#include "core/text/text.hpp"

namespace core {

namespace {

constexpr std::size_t longest_text = 48;
constexpr std::size_t enough = 43;

bool is_letter(char32_t character)
{
    return lower_character(character) != upper_character(character);
}

char32_t without_line_ends(char32_t character)
{
    return character == '\t' || character == '\r' || character == '\n' ? ' ' : character;
}

// Behind one of these, or before it, a blank says nothing.
bool is_stop(char32_t character)
{
    return is_one_of(without_line_ends(character), U' ', U'.', U',', U';', U':');
}

} // namespace

std::string str_abbreviate(std::string_view text)
{
    std::u32string input;
    for (std::size_t position = 0; position < text.size();)
        input += next_character(text, position);
    if (input.size() <= longest_text)
        return std::string{text};

    std::u32string built;
    std::size_t next = 0;
    while (built.size() + (input.size() - next) >= longest_text && built.size() <= enough) {
        std::size_t end = next;
        while (end < input.size() && is_letter(input[end]))
            ++end;
        if (end - next >= 5) {
            built += input.substr(next, 3) + U'.';
            next = end;
        } else if (end > next) {
            built += input.substr(next, end - next);
            next = end;
        } else {
            char32_t character = without_line_ends(input[next++]);
            bool needless =
                (!built.empty() && is_stop(built.back())) || (next < input.size() && is_stop(input[next]));
            if (character != ' ' || !needless)
                built += character;
        }
    }
    if (built.size() + (input.size() - next) < longest_text) {
        built += input.substr(next);
    } else {
        built.erase(built.find_last_not_of(U'.') + 1);
        built += U"...";
    }
    std::string result;
    for (char32_t character : built)
        append_character(result, character);
    return result;
}

} // namespace core
