#include "forms/browser/web_view.hpp"
#include "forms/container.hpp"
#include "forms/controls/animation.hpp"
#include "forms/controls/button.hpp"
#include "forms/controls/progress_bar.hpp"
#include "forms/controls/scroll_bar.hpp"
#include "forms/controls/splitter.hpp"
#include "forms/controls/static.hpp"
#include "forms/controls/tab_strip.hpp"
#include "forms/edit/edit.hpp"
#include "forms/lists/combo.hpp"
#include "forms/lists/list.hpp"
#include "forms/upper_rooms.hpp"
#include "forms/viewer/viewer.hpp"

namespace forms {

namespace {

template <Factory UpperRooms::*slot>
std::unique_ptr<Cveni> from_above(Cvencon& parent, int id, std::string_view options, std::string_view caption)
{
    const Factory factory = upper_rooms().*slot;
    return factory ? factory(parent, id, options, caption) : nullptr;
}

struct TypeCode {
    std::string_view code;
    Factory create;
};

// The first that begins an item's code counts; the rest of that code are its options.
constexpr TypeCode type_codes[] = {
    {"MAILBODY", from_above<&UpperRooms::mail_body>},
    {"VCAM", from_above<&UpperRooms::grid>},
    {"WEBV", make_control<CvenWebV2>},
    {"VRTF", from_above<&UpperRooms::rich_text>},
    {"CUBO", from_above<&UpperRooms::cube>},
    {"MAIL", from_above<&UpperRooms::mail>},
    {"XML", from_above<&UpperRooms::xml_view>},
    {"T", create_container},
    {"S", make_control<CvenS>},
    {"B", make_control<CvenB>},
    {"E", make_control<CvenE>},
    {"R", from_above<&UpperRooms::source_editor>},
    {"L", make_control<CvenL>},
    {"C", make_control<CvenC>},
    {"O", make_control<CvenO>},
    {"G", make_control<CvenG>},
    {"H", from_above<&UpperRooms::header_list>},
    {"D", make_control<CvenD>},
    {"N", make_control<CvenN>},
    {"AV", make_control<CAvi>},
    {"W", make_control<CvenW>},
    {"Z", make_control<CvenHOT>},
    {"Y", make_control<CvenTAB>},
    {"U", from_above<&UpperRooms::chart>},
    {"X", from_above<&UpperRooms::sheet>},
    {"A", from_above<&UpperRooms::tree>},
};

} // namespace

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
    for (const TypeCode& type : type_codes)
        if (code.starts_with(type.code))
            return type.create(parent, id, code.substr(type.code.size()), caption);
    return nullptr;
}

} // namespace forms
