#include "core/text/text_printf.hpp"
#include "core/text/tokens.hpp"
#include "forms/layout/options.hpp"
#include "forms/upper_rooms.hpp"

namespace forms {

namespace {

template <ControlType UpperRooms::*slot>
ControlType from_above()
{
    return upper_rooms().*slot;
}

struct TypeCode {
    std::string_view code;
    ControlType (*type)();
};

// The first that begins an item's code counts; the rest of that code are its options.
constexpr TypeCode type_codes[] = {
    {"MAILBODY", from_above<&UpperRooms::mail_body>},
    {"VCAM", from_above<&UpperRooms::grid>},
    {"WEBV", web_page_type},
    {"VRTF", from_above<&UpperRooms::rich_text>},
    {"CUBO", from_above<&UpperRooms::cube>},
    {"MAIL", from_above<&UpperRooms::mail>},
    {"XML", from_above<&UpperRooms::xml_view>},
    {"T", container_type},
    {"S", label_type},
    {"B", button_type},
    {"E", field_type},
    {"R", from_above<&UpperRooms::source_editor>},
    {"L", list_type},
    {"C", combo_type},
    {"O", scroll_bar_type},
    {"G", viewer_type},
    {"H", from_above<&UpperRooms::header_list>},
    {"D", splitter_type},
    {"N", placeholder_type},
    {"AV", animation_type},
    {"W", progress_type},
    {"Z", focus_strip_type},
    {"Y", tab_strip_type},
    {"U", from_above<&UpperRooms::chart>},
    {"X", from_above<&UpperRooms::sheet>},
    {"A", from_above<&UpperRooms::tree>},
};

static_assert(core::has_no_twins(type_codes,
                                 [](const TypeCode& earlier, const TypeCode& type) {
                                     return type.code.starts_with(earlier.code);
                                 }),
              "a type code must stand before any that it begins with");

const TypeCode* type_of(std::string_view code)
{
    const TypeCode* type =
        std::ranges::find_if(type_codes, [&](const TypeCode& each) { return code.starts_with(each.code); });
    return type == std::end(type_codes) ? nullptr : type;
}

std::string explain(const OptionLetter& option)
{
    const std::string letter = std::string{option.letter} + (option.place > 0 ? "n:" : "");
    const std::string limits = std::to_string(option.least) + ".." + std::to_string(option.most);
    return core::text_printf("  %-4s%8d %8d  %-14s %s\n", letter, option.bare, option.absent, limits,
                             option.meaning);
}

} // namespace

int OptionReader::read(char letter, int place, std::optional<int> absent) const
{
    for (const OptionLetter& each : letters_)
        if (each.letter == letter && each.place == place)
            return core::modifier_value(code_, letter, absent.value_or(each.absent), each.bare, each.least,
                                        each.most, place);
    throw std::logic_error{std::string{"an option that no table explains: "} + letter};
}

std::string explain_options(std::string_view code)
{
    std::string lines;
    const TypeCode* wanted = type_of(code);
    for (const TypeCode& type : type_codes)
        if (code.empty() || &type == wanted)
            lines += core::text_printf("%-9s%s\n", type.code, type.type().meaning);
    const OptionLetters letters = code == "form"      ? form_letters
                                  : code == "message" ? message_letters
                                  : code == "column"  ? upper_rooms().column_letters
                                  : wanted            ? wanted->type().letters
                                                      : OptionLetters{};
    if (code.empty())
        lines += "form     a form itself: modeless (O) or modal (P)\n"
                 "message  a message, as `show message` opens it\n"
                 "column   the third part of a grid's column: caption,width,letters\n";
    else if (!letters.empty())
        lines += "  letter alone   absent  numbers        meaning\n";
    for (const OptionLetter& option : letters)
        lines += explain(option);
    return lines;
}

UpperRooms& upper_rooms()
{
    static UpperRooms rooms;
    return rooms;
}

std::unique_ptr<Cveni> create_control(Cvencon& parent, int id, std::string_view code,
                                      std::string_view caption)
{
    if (id == 0 || !parent.window().is_alive())
        return nullptr;
    const TypeCode* type = type_of(code);
    const Factory create = type ? type->type().create : nullptr;
    return create ? create(parent, id, code.substr(type->code.size()), caption) : nullptr;
}

} // namespace forms
