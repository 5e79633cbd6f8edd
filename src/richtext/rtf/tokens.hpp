#pragma once

#include <string_view>

namespace richtext {

struct RtfToken {
    enum class Kind {
        end,
        open,
        close,
        word,   // a control word or symbol, without its backslash
        text,   // as it stands
        byte,   // of the code page: \'hh
        binary, // the bytes of \bin
    };

    Kind kind = Kind::end;
    std::string_view text = {};
    int value = 1; // of a byte, or of a word that has one
};

constexpr int hex_digit_value(char digit)
{
    if (digit >= '0' && digit <= '9')
        return digit - '0';
    const char lower = static_cast<char>(digit | 0x20);
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

class RtfTokens {
public:
    explicit RtfTokens(std::string_view rtf)
        : rtf_(rtf)
    {
    }

    RtfToken next();
    std::size_t position() const { return position_; }
    std::string_view rest() const { return rtf_.substr(position_); }

    // Passes over the rest of the open group and answers it with its closing brace; empty when it has none.
    std::string_view skip_group();

private:
    char peek(std::size_t ahead = 0) const
    {
        return position_ + ahead < rtf_.size() ? rtf_[position_ + ahead] : '\0';
    }
    std::string_view take(std::size_t count);
    RtfToken control_word();
    RtfToken control_symbol();

    std::string_view rtf_;
    std::size_t position_ = 0;
};

} // namespace richtext
