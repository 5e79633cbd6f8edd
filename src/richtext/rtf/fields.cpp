#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/encoding.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "richtext/rtf/code_pages.hpp"
#include "richtext/rtf/reader.hpp"

#include <charconv>

namespace richtext {

namespace {

using Kind = RtfToken::Kind;

// Whether anything but formats is left in the open group.
bool holds_text(RtfTokens tokens)
{
    for (int depth = 1; depth > 0;) {
        const RtfToken token = tokens.next();
        if (core::is_one_of(token.kind, Kind::text, Kind::byte, Kind::binary) || token.text == "u")
            return true;
        if (token.kind == Kind::end)
            return false;
        depth += (token.kind == Kind::open) - (token.kind == Kind::close);
    }
    return false;
}

// Decimal, or hexadecimal behind "0x".
int number_of_sign(std::string_view word)
{
    if (!core::same_in_any_case(word.substr(0, 2), "0x"))
        return core::text_to_int_plain(word);
    int number = 0;
    std::from_chars(word.data() + 2, word.data() + word.size(), number, 16);
    return number;
}

// Characters of other code pages are given by their substitutes.
std::string text_of_entry(std::string_view rtf, int code_page)
{
    std::string text;
    RtfTokens tokens{rtf};
    for (RtfToken token = tokens.next(); token.kind != Kind::end; token = tokens.next()) {
        if (token.kind == Kind::text)
            text += core::as_utf8(std::string{token.text});
        else if (token.kind == Kind::byte)
            text += code_page_to_utf8(std::string(1, static_cast<char>(token.value)), code_page);
    }
    return text;
}

// What a form holds: whether a box is ticked, or which entry of a list is chosen.
struct FormField {
    int value = 0;
    std::vector<std::string_view> entries = {};
};

FormField read_form_field(std::string_view definition)
{
    constexpr int not_filled_in = 25;
    FormField field;
    bool is_filled_in = false;
    RtfTokens tokens{definition};
    for (RtfToken token = tokens.next(); token.kind != Kind::end; token = tokens.next()) {
        if (token.text == "ffl")
            field.entries.push_back(tokens.skip_group());
        else if (token.text == "ffres" && token.value != not_filled_in)
            is_filled_in = true, field.value = token.value;
        else if (token.text == "ffdefres" && !is_filled_in)
            field.value = token.value;
    }
    return field;
}

} // namespace

// What a field shows may stand in its instruction alone: SYMBOL 179 \f "Symbol" \s 12, or what was filled in.
void RtfReader::read_instruction()
{
    std::string instruction;
    FormField form;
    RtfTokens tokens{tokens_.skip_group()};
    for (RtfToken token = tokens.next(); token.kind != Kind::end; token = tokens.next()) {
        if (token.kind == Kind::text)
            instruction += token.text;
        else if (token.text == "formfield")
            form = read_form_field(tokens.skip_group());
    }
    close_group();
    if (group.destination != Destination::body || holds_text(tokens_))
        return;

    std::string_view rest = instruction;
    const auto next_word = [&] { return core::str_token_quoted_trim(rest, 0).value_or(""); };
    const std::string kind = core::str_upper(next_word());
    std::string face = character_format().face;
    if (kind == "FORMCHECKBOX") {
        sign_ = {form.value != 0 ? "☒" : "☐", {.face = face}};
    } else if (kind == "FORMDROPDOWN" && form.value >= 0 && form.value < std::ssize(form.entries)) {
        sign_ = {text_of_entry(form.entries[form.value], code_page), {.face = face}};
    } else if (kind == "SYMBOL") {
        const int number = number_of_sign(next_word());
        if (number < ' ')
            return;
        for (std::string_view word = next_word(); !word.empty(); word = next_word())
            if (word == "\\f")
                face = core::str_left(core::str_unwrap(next_word()), longest_face);
        const int signs = code_page_of_signs(face);
        sign_ = {sign_at(number, signs != 0 ? signs : western_code_page), {.face = face}};
    }
}

// In the format of the field's empty result.
void RtfReader::end_sign()
{
    const Run sign = std::exchange(sign_, {});
    CharacterFormat format = character_format();
    format.face = sign.format.face;
    add_to_body(sign.text, format);
}

} // namespace richtext
