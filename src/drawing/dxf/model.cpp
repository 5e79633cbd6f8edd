#include "drawing/dxf/model.hpp"

#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/digits.hpp"
#include "core/text/encoding.hpp"
#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "core/translation/translation.hpp"
#include "drawing/angles.hpp"
#include "drawing/dxf/dxf.hpp"

#include <charconv>
#include <cmath>

namespace drawing {

namespace {

constexpr std::size_t deepest_nesting = 64;

constexpr std::pair<std::string_view, std::string_view> control_codes[] = {
    {"%%o", ""}, {"%%u", ""}, {"%%p", "±"}, {"%%c", "ø"}, {"%%d", "°"}, {"%%%", "%"}, {"%%", ""},
};

// What a line of the file cannot hold.
constexpr std::pair<std::string_view, std::string_view> caret_codes[] = {
    {"^I", "  "}, {"^J", "\r\n"}, {"^M", ""}, {"^ ", "^"}};

// Takes what stands before the first of some characters, and that character.
std::string_view take_until(std::string_view& text, std::string_view ends)
{
    std::string_view taken = text.substr(0, text.find_first_of(ends));
    text.remove_prefix(std::min(taken.size() + 1, text.size()));
    return taken;
}

// "\U+0394" is the character of that number, "%%178" that of a number in Windows-1252.
bool take_character(std::string_view& text, std::string& plain)
{
    for (auto [code, meaning] : caret_codes)
        if (text.starts_with(code)) {
            plain += meaning;
            text.remove_prefix(code.size());
            return true;
        }
    constexpr std::size_t short_size = 5;
    std::uint8_t byte = 0;
    if (text.starts_with("%%") && text.size() >= short_size &&
        std::from_chars(&text[2], &text[short_size], byte).ptr == &text[short_size] && byte >= ' ')
    {
        plain += core::as_utf8(std::string(1, static_cast<char>(byte)));
        text.remove_prefix(short_size);
        return true;
    }
    constexpr std::size_t size = 7;
    constexpr char32_t empty_set = 0x2205;
    std::uint16_t number = 0;
    if (!text.starts_with("\\U+") || text.size() < size ||
        std::from_chars(&text[3], &text[size], number, 16).ptr != &text[size])
        return false;
    core::append_character(plain, number == empty_set ? U'ø' : number);
    text.remove_prefix(size);
    return true;
}

// One number over another. A single raised or lowered one goes with what stands before it, as in "m2".
void append_stacked(std::string& plain, std::string_view stacked)
{
    const std::string_view above = core::trim_view(take_until(stacked, "^#/\\"));
    const std::string_view below = core::trim_view(stacked);
    const bool is_fraction = !above.empty() && !below.empty();
    if (is_fraction && !plain.empty() && core::is_digit(plain.back()))
        plain += ' ';
    plain.append(above).append(is_fraction ? "/" : "").append(below);
}

std::string without_control_codes(std::string text)
{
    if (text.find("%%") != text.npos)
        for (auto [code, meaning] : control_codes)
            text = core::str_replace(text, code, meaning);
    return text;
}

} // namespace

int DxfModel::find_linetype(std::string_view name) const
{
    const std::string word = core::str_upper(name);
    if (word == "BYLAYER" || word == "PORCAPA")
        return dxf_by_layer;
    return word == "BYBLOCK" || word == "PORBLOQUE" ? dxf_by_block : linetypes.find(name);
}

const Cdxfvar* DxfModel::find_header_variable(std::string_view name) const
{
    auto found = std::ranges::find(variables, name, &Cdxfvar::name);
    return found == variables.end() ? nullptr : &*found;
}

std::string plain_dxf_text(std::string_view text)
{
    std::string plain;
    while (!text.empty())
        if (!take_character(text, plain)) {
            plain += text[0];
            text.remove_prefix(1);
        }
    return without_control_codes(std::move(plain));
}

std::string plain_dxf_paragraph(std::string_view text)
{
    auto is_in = [](char letter, std::string_view letters) { return letters.find(letter) != letters.npos; };
    std::string plain;
    while (!text.empty()) {
        if (take_character(text, plain))
            continue;
        const char code = text[0] == '\\' && text.size() > 1 ? text[1] : '\0';
        if (!is_in(code, "OoLlKkCcFfHTQWApPS~\\{}")) {
            if (!is_in(text[0], "{}"))
                plain += text[0];
            text.remove_prefix(1);
            continue;
        }
        text.remove_prefix(2);
        if (code == 'P') {
            plain += "\r\n";
        } else if (code == 'S') {
            append_stacked(plain, take_until(text, ";"));
        } else if (code == '~') {
            plain += "\u00A0";
        } else if (is_in(code, "\\{}")) {
            plain += code;
        } else if (!is_in(code, "OoLlKk")) {
            take_until(text, ";");
        }
    }
    return without_control_codes(std::move(plain));
}

std::optional<Arc> bulge_to_arc(double bulge, Vertex first, Vertex second)
{
    const Vertex chord{second.x - first.x, second.y - first.y};
    if (std::hypot(chord.x, chord.y) < 1e-5 || std::abs(bulge) < 1e-5)
        return std::nullopt;
    const double aside = (1 - bulge * bulge) / (4 * bulge); // of the centre, in chords
    const Vertex centre{(first.x + second.x) / 2 - chord.y * aside,
                        (first.y + second.y) / 2 + chord.x * aside};
    auto angle = [&](Vertex point) {
        return std::fmod(std::atan2(point.y - centre.y, point.x - centre.x) / radians_of_a_degree + 360, 360);
    };
    if (bulge < 0)
        std::swap(first, second);
    return Arc{centre, std::hypot(first.x - centre.x, first.y - centre.y), angle(first), angle(second)};
}

int BlockWalk::enter(const DxfInsert& insert, const Matrix& outer,
                     const std::function<int(const Cdxfblock&, const Matrix&)>& visit)
{
    if (insert.block == 0 || std::ranges::find(open_blocks_, insert.block) != open_blocks_.end())
        return 0;
    const Cdxfblock& block = model_.blocks[insert.block];
    const Vertex base = insert.is_dimension ? Vertex{} : block.base;
    const Vertex along = Arc{{}, 1}.point_at(insert.rotation);
    int result = 0;
    open_blocks_.push_back(insert.block);
    for (int i = 0; i < insert.rows * insert.columns && result == 0; ++i) {
        if (open_blocks_.size() > deepest_nesting || block.entities.size() >= entities_left_) {
            result =
                core::error_printf("%s (%s)", core::translate("Demasiados bloques anidados"), block.name);
            break;
        }
        entities_left_ -= block.entities.size() + 1;
        const double x = i % insert.columns * insert.distance.x, y = i / insert.columns * insert.distance.y;
        const Vertex at{insert.at.x + x * along.x - y * along.y, insert.at.y + x * along.y + y * along.x};
        result = visit(block, matrix_view(outer, {-base.x, -base.y}, insert.scale,
                                          insert.rotation * radians_of_a_degree, at));
    }
    open_blocks_.pop_back();
    return result;
}

} // namespace drawing
