#include "report/layout/modifiers.hpp"

#include "canvas/types.hpp"
#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <array>
#include <optional>
#include <vector>

namespace report {

namespace {

using Box = BoxModifiers;
using Field = Setting Box::*;

constexpr int longest_length = 10'000'000;

enum class Argument { length, integer, colour, points, character, position, whole_frame };

struct Operand {
    Argument kind;
    int least = 0;
    int most = 0;
    int missing = 0;
};

constexpr Operand length{Argument::length};
constexpr Operand colour{Argument::colour};
constexpr Operand flag{Argument::integer, 0, 1, 1};
constexpr Operand alignment{Argument::integer, 0, 2, 0};
constexpr Operand mode{Argument::integer, 0, 2, 1};
constexpr Operand style{Argument::integer, 0, 3, 1};
constexpr Operand pixels{Argument::integer, 0, 100, 1};
constexpr Operand corners{Argument::integer, 0, 15, 1};
constexpr Operand column_count{Argument::integer, 0, 100, 0};

struct Modifier {
    std::string_view letters;
    Operand operand;
    std::array<Field, 4> fields;
};

// The first that fits is taken, so a letter alone follows its pairs.
constexpr Modifier language[] = {
    {"x", length, {&Box::x}},
    {"y", length, {&Box::y}},
    {"v", length, {&Box::height}},
    {"c", {Argument::integer, 0, 9999, 0}, {&Box::span}},
    {"B", flag, {&Box::unused}},
    {"d", flag, {&Box::unused}},

    {"ah", alignment, {&Box::horizontal}},
    {"av", alignment, {&Box::vertical}},
    {"a", {Argument::position, 0, 8, 0}, {&Box::horizontal}},

    {"ln", flag, {&Box::bold}},
    {"lc", flag, {&Box::italic}},
    {"ls", flag, {&Box::underline}},
    {"lt", flag, {&Box::strike_out}},
    {"lf", flag, {&Box::fixed_pitch}},
    {"lo", flag, {&Box::opaque}},
    {"lh", length, {&Box::character_width}},
    {"lv", {Argument::points, 1, 100}, {&Box::font_size}},
    {"l#", colour, {&Box::text_colour}},
    {"la", {Argument::integer, -360, 360, 1}, {&Box::angle}},
    {"lr", {Argument::character}, {&Box::fill_character}},
    {"lj", mode, {&Box::justification}},
    {"lg", mode, {&Box::wrapping}},
    {"l", {Argument::integer, 0, 4, 0}, {&Box::font}},

    {"bp", pixels, {&Box::border_width}},
    {"bg", length, {&Box::border_width}},
    {"b#", colour, {&Box::border_colour}},
    {"bi", style, {&Box::border_left}},
    {"bd", style, {&Box::border_right}},
    {"bs", style, {&Box::border_top}},
    {"bn", style, {&Box::border_bottom}},
    {"bh", style, {&Box::border_top, &Box::border_bottom}},
    {"bv", style, {&Box::border_left, &Box::border_right}},
    {"br", length, {&Box::radius}},
    {"bI", corners, {&Box::corners_left}},
    {"bD", corners, {&Box::corners_right}},
    {"bS", corners, {&Box::corners_top}},
    {"bN", corners, {&Box::corners_bottom}},
    {"b", style, {&Box::border_left, &Box::border_right, &Box::border_top, &Box::border_bottom}},

    {"rp", pixels, {&Box::frame_width}},
    {"rg", length, {&Box::frame_width}},
    {"r#", colour, {&Box::frame_colour}},
    {"ri", style, {&Box::frame_left}},
    {"rd", style, {&Box::frame_right}},
    {"rs", style, {&Box::frame_top}},
    {"rn", style, {&Box::frame_bottom}},
    {"rh", style, {&Box::frame_top, &Box::frame_bottom}},
    {"rv", style, {&Box::frame_left, &Box::frame_right}},
    {"rr", length, {&Box::radius}},
    {"r",
     {Argument::whole_frame, 0, 3, 1},
     {&Box::frame_left, &Box::frame_right, &Box::frame_top, &Box::frame_bottom}},

    {"m#", colour, {&Box::inner_fill}},
    {"mi", length, {&Box::inner_left}},
    {"md", length, {&Box::inner_right}},
    {"ms", length, {&Box::inner_top}},
    {"mn", length, {&Box::inner_bottom}},
    {"mh", length, {&Box::inner_left, &Box::inner_right}},
    {"mv", length, {&Box::inner_top, &Box::inner_bottom}},
    {"m", length, {&Box::inner_left, &Box::inner_right, &Box::inner_top, &Box::inner_bottom}},

    {"e#", colour, {&Box::outer_fill}},
    {"ei", length, {&Box::outer_left}},
    {"ed", length, {&Box::outer_right}},
    {"es", length, {&Box::outer_top}},
    {"en", length, {&Box::outer_bottom}},
    {"eh", length, {&Box::outer_left, &Box::outer_right}},
    {"ev", length, {&Box::outer_top, &Box::outer_bottom}},
    {"e", length, {&Box::outer_left, &Box::outer_right, &Box::outer_top, &Box::outer_bottom}},
};

// Every field, once, but the height.
const std::vector<Field>& inherited_fields()
{
    static const std::vector<Field> fields = [] {
        std::vector<Field> all{&Box::width, &Box::unframed_left, &Box::unframed_right};
        for (const Modifier& modifier : language)
            for (Field field : modifier.fields)
                if (field && field != &Box::height && std::ranges::find(all, field) == all.end())
                    all.push_back(field);
        return all;
    }();
    return fields;
}

class Reader {
public:
    Reader(BoxModifiers& box, std::string_view text, double scale)
        : box_(box)
        , rest_(text)
        , scale_(scale)
    {
    }

    int read()
    {
        skip(".");
        if (!rest_.empty() && rest_[0] >= '0' && rest_[0] <= '9')
            box_.width = value_of(length);
        if (rest_.starts_with('-'))
            box_.width = to_pixels(real().value_or(0), 1);
        while (!rest_.empty())
            if (!skip(" ") && !read_modifier())
                return core::error_printf("%s (%s)", core::translate("Modificador incorrecto"), rest_);
        return 0;
    }

private:
    bool read_modifier()
    {
        for (const Modifier& modifier : language) {
            if (rest_[0] != modifier.letters[0] || !skip(modifier.letters))
                continue;
            const int value = value_of(modifier.operand);
            for (Field field : modifier.fields)
                if (field)
                    box_.*field = value;
            return true;
        }
        return false;
    }

    int value_of(Operand operand)
    {
        switch (operand.kind) {
        case Argument::length:
            return to_pixels(real().value_or(0), scale_);
        case Argument::colour:
            return read_colour();
        case Argument::points: {
            const std::optional<double> points = real();
            return points ? to_pixels(std::clamp<double>(*points, operand.least, operand.most), 10) : 0;
        }
        case Argument::character:
            return character();
        case Argument::position: { // one of three by three
            const int position = integer(operand);
            box_.vertical = position / 3;
            return position % 3;
        }
        case Argument::whole_frame: {
            const int frame_style = integer(operand);
            for (Field end : {&Box::unframed_left, &Box::unframed_right})
                if (skip(":"))
                    box_.*end = integer(column_count);
            return frame_style;
        }
        case Argument::integer:
            break;
        }
        return integer(operand);
    }

    bool skip(std::string_view letters)
    {
        const bool found = rest_.starts_with(letters);
        rest_.remove_prefix(found ? letters.size() : 0);
        return found;
    }

    std::string_view take(std::string_view characters, std::size_t most = std::string_view::npos)
    {
        const std::string_view taken = rest_.substr(0, std::min(most, rest_.find_first_not_of(characters)));
        rest_.remove_prefix(taken.size());
        return taken;
    }

    int integer(Operand operand)
    {
        const std::string_view digits = take("0123456789.-");
        return digits.empty() ? operand.missing
                              : std::clamp(core::text_to_int_plain(digits), operand.least, operand.most);
    }

    // An "e" behind a number belongs to it: "m1e2" is 100 mm, and two margins are written "m1 e2" or "e2m1".
    std::optional<double> real()
    {
        const std::string_view digits = take("0123456789.-eE");
        return digits.empty() ? std::nullopt : std::optional{core::text_to_double_plain(digits)};
    }

    int character()
    {
        std::size_t size = 0;
        const char32_t read = rest_.empty() ? 0 : core::next_character(rest_, size);
        rest_.remove_prefix(size);
        return static_cast<int>(read);
    }

    // Parts that are missing repeat the one before.
    int read_colour()
    {
        constexpr std::string_view digits = "0123456789ABCDEF";
        int parts[3];
        int last = 0;
        for (int& part : parts) {
            const std::string_view pair = take(digits, 2);
            last = pair.empty() ? last : 0;
            for (char digit : pair)
                last = last * 16 + static_cast<int>(digits.find(digit));
            part = last;
        }
        return static_cast<int>(canvas::rgb(parts[0], parts[1], parts[2]));
    }

    BoxModifiers& box_;
    std::string_view rest_;
    double scale_;
};

} // namespace

int to_pixels(double millimetres, double scale)
{
    return std::clamp(core::double_to_int(millimetres * scale), -longest_length, longest_length);
}

int parse_box_modifiers(BoxModifiers& box, std::string_view text, double scale)
{
    return Reader{box, text, scale}.read();
}

void merge_box_modifiers(BoxModifiers& target, const BoxModifiers& source)
{
    for (Field field : inherited_fields())
        if (!(target.*field).is_set())
            target.*field = source.*field;
}

void distribute_column_widths(int total, std::span<BoxModifiers> columns)
{
    double rest = total;
    double shares = 0;
    for (BoxModifiers& column : columns) {
        column.width = column.width.value_or(-1);
        (column.width < 0 ? shares : rest) -= column.width;
    }
    double shares_so_far = 0;
    int edge = 0;
    for (BoxModifiers& column : columns) {
        if (column.width >= 0)
            continue;
        shares_so_far -= column.width;
        const int next_edge = to_pixels(rest * shares_so_far / shares, 1);
        column.width = next_edge - edge;
        edge = next_edge;
    }
}

} // namespace report
