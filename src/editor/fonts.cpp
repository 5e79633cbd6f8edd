/*
 * Translates between the font records of settings and dialogs and the character formats of a text,
 * and lists the faces to choose from. Records count sizes in tenths of a point and formats in
 * twips, two to the tenth, so both directions share the constants below.
 */
#include "editor/fonts.hpp"

#include "core/text/numbers.hpp"

namespace editor {

namespace {

constexpr int normal_weight = 400;
constexpr int bold_weight = 700;
constexpr int twips_per_tenth = richtext::twips_per_point / 10;
constexpr int tenths_per_inch = richtext::twips_per_inch / twips_per_tenth;
constexpr int tenths_per_half_point = 5; // the finest step that RTF holds

} // namespace

richtext::CharacterFormat format_of(const drawing::FontRecord& font)
{
    // A short font record has no size, only a height in pixels.
    const int size = font.size != 0 ? font.size
                                    : core::double_to_int(std::abs(1.0 * font.height) * tenths_per_inch /
                                                          canvas::screen_device.dots_per_inch);
    // A record without a size but with a height of -16 pixels, at 96 dots per inch, gives 16 * 720
    // / 96 = 120 tenths, or 12 points. The remainder is cut to half points: 118 becomes 115, which
    // is 230 twips. The lower limit keeps a record with neither size nor height from ending at
    // zero.
    const int tenths = std::clamp(size, tenths_per_half_point, richtext::largest_font_size / twips_per_tenth);
    return {.face = font.face,
            .size = (tenths - tenths % tenths_per_half_point) * twips_per_tenth,
            .colour = font.colour == canvas::black ? std::nullopt : std::optional{font.colour},
            .bold = font.weight >= bold_weight,
            .italic = font.italic != 0,
            .underline = font.underline != 0,
            .strike_out = font.strike_out != 0};
}

drawing::FontRecord record_of(const richtext::CharacterFormat& format)
{
    // A negative height measures the characters without the internal leading, as Windows fonts do:
    // 240 twips at 96 dots per inch give -16.
    return {.height = -static_cast<int>(format.size * canvas::screen_device.dots_per_inch /
                                        richtext::twips_per_inch),
            .weight = format.bold ? bold_weight : normal_weight,
            .italic = format.italic,
            .underline = format.underline,
            .strike_out = format.strike_out,
            .face = format.face,
            .colour = format.colour.value_or(canvas::black),
            .size = format.size / twips_per_tenth};
}

std::vector<std::string> offered_faces()
{
    std::vector<std::string> faces = canvas::installed_faces();
    faces.insert(faces.end(), {"Arial", "Calibri", "Courier", "Courier New", "Times New Roman", "Verdana"});
    std::ranges::sort(faces);
    // unique drops only neighbouring duplicates, so the sort has to come first.
    faces.erase(std::unique(faces.begin(), faces.end()), faces.end());
    return faces;
}

} // namespace editor
