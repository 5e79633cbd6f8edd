/*
 * Holds one process-wide set of colours and fonts and answers them by number. The set is built
 * from the defaults at its first use, and `read_interface_style` replaces it with one built from
 * the state store. Both go through the same constructor, which differs only in the function that
 * looks up a key.
 */
#include "drawing/interface_style.hpp"

#include "core/settings/state.hpp"
#include "drawing/pen.hpp"

#include <array>

namespace drawing {

namespace {

constexpr std::array default_colours{"128:0:128",    "255:0:0",     "0:128:0",     "0:0:128",
                                     "COLOR_INFOBK", "255:255:255", "128:128:128", "COLOR_INFOBK"};
constexpr std::array default_fonts{
    "-9,0,0,0,400,0,0,0,0,3,2,1,34,Verdana,0:0:128,70", "-11,0,0,0,400,0,0,0,0,3,2,1,34,Verdana,0:0:0,80",
    "-13,0,0,0,700,0,0,0,0,3,2,1,34,Verdana,0:0:0,100", "-15,0,0,0,700,0,0,0,0,1,2,1,34,Verdana,0:0:0,110",
    "-13,0,0,0,400,0,0,0,0,1,2,1,49,Courier,0:0:0,100", "-11,0,0,0,400,0,0,0,0,3,2,1,34,Verdana,0:0:0,80"};

struct InterfaceStyle {
    std::array<Colour, default_colours.size()> colours;
    std::array<Cdibfon, default_fonts.size()> fonts;

    explicit InterfaceStyle(std::string (*chosen)(const std::string& key))
    {
        // The key is the name and the number joined, such as "color4" or "letra0". An empty answer
        // selects the default of that number, so a partly filled store is enough.
        auto setting = [&](const char* name, std::size_t number, const char* otherwise) {
            std::string value = chosen(name + std::to_string(number));
            return value.empty() ? otherwise : value;
        };
        for (std::size_t i = 0; i < colours.size(); ++i)
            colours[i] = parse_color(setting("color", i, default_colours[i]));
        for (std::size_t i = 0; i < fonts.size(); ++i)
            fonts[i] = Cdibfon{setting("letra", i, default_fonts[i])};
    }
};

InterfaceStyle& style()
{
    // This lookup finds nothing, which makes every entry a default.
    static InterfaceStyle current{[](const std::string&) { return std::string{}; }};
    return current;
}

} // namespace

Colour interface_colour(int number)
{
    // A number of -3 gives colour 0, and 12 gives colour 7.
    return style().colours[std::clamp<int>(number, 0, default_colours.size() - 1)];
}

const Cdibfon& interface_font(int number)
{
    return style().fonts[std::clamp<int>(number, 0, default_fonts.size() - 1)];
}

void read_interface_style()
{
    // The set is assigned in place, so a reference obtained earlier from `interface_font` then
    // shows the new font.
    style() = InterfaceStyle{[](const std::string& key) { return core::state_get("estado", key); }};
}

} // namespace drawing
