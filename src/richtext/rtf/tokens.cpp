#include "richtext/rtf/tokens.hpp"

#include "core/text/digits.hpp"

#include <algorithm>
#include <cstdint>

namespace richtext {

using core::is_digit;

namespace {

using Kind = RtfToken::Kind;

constexpr bool is_letter(char byte)
{
    return (byte | 0x20) >= 'a' && (byte | 0x20) <= 'z';
}

constexpr bool means_nothing(char byte)
{
    return static_cast<unsigned char>(byte) < ' ' && byte != '\t';
}

constexpr bool is_special(char byte)
{
    return byte == '\\' || byte == '{' || byte == '}';
}

} // namespace

std::string_view RtfTokens::take(std::size_t count)
{
    std::string_view taken = rtf_.substr(position_, count);
    position_ += taken.size();
    return taken;
}

RtfToken RtfTokens::next()
{
    while (position_ < rtf_.size() && means_nothing(rtf_[position_]))
        ++position_;
    if (position_ == rtf_.size())
        return {};
    if (const char first = rtf_[position_]; is_special(first)) {
        ++position_;
        if (first == '\\')
            return is_letter(peek()) ? control_word() : control_symbol();
        return {first == '{' ? Kind::open : Kind::close};
    }
    std::size_t length = 1;
    while (!is_special(peek(length)) && !means_nothing(peek(length)))
        ++length;
    return {Kind::text, take(length)};
}

RtfToken RtfTokens::control_word()
{
    std::size_t length = 1;
    while (is_letter(peek(length)))
        ++length;
    RtfToken word{Kind::word, take(length)};

    const bool is_negative = peek() == '-' && is_digit(peek(1));
    position_ += is_negative;
    if (is_digit(peek())) {
        std::int64_t number = 0;
        while (is_digit(peek()))
            number = std::min<std::int64_t>(number * 10 + (rtf_[position_++] - '0'), INT32_MAX);
        word.value = static_cast<int>(is_negative ? -number : number);
    }
    position_ += peek() == ' ';
    if (word.text == "bin")
        return {Kind::binary, take(std::max(word.value, 0))};
    return word;
}

RtfToken RtfTokens::control_symbol()
{
    std::string_view symbol = take(1);
    if (symbol.empty())
        return {};
    if (is_special(symbol.front()))
        return {Kind::text, symbol};
    if (symbol == "\r" || symbol == "\n")
        return {Kind::word, "par"};
    if (symbol != "'")
        return {Kind::word, symbol};
    if (rtf_.size() - position_ < 2) {
        position_ = rtf_.size();
        return {};
    }
    const int high = hex_digit_value(peek()), low = hex_digit_value(peek(1));
    if (high < 0 || low < 0)
        return {Kind::word, symbol};
    return {Kind::byte, take(2), high * 16 + low};
}

std::string_view RtfTokens::skip_group()
{
    const std::size_t start = position_;
    for (std::size_t depth = 1; depth > 0;) {
        const Kind kind = next().kind;
        if (kind == Kind::end)
            return {};
        depth = depth + (kind == Kind::open) - (kind == Kind::close);
    }
    return rtf_.substr(start, position_ - start);
}

} // namespace richtext
