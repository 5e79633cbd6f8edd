/*
 * Keeps the look of a sheet and turns its font and colours into settings texts and back. A font is
 * written as comma-separated numbers followed by its face, a colour as three decimal parts.
 * Reading fills in missing fields and limits the values, so that a short or damaged text still
 * yields a complete look.
 */
#include "grid/sheet/look.hpp"

#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text_printf.hpp"

#include <algorithm>

namespace grid {

namespace {

using core::text_printf;
using drawing::FontRecord;

// The order here and in font_bytes is the order of the fields in the stored text, so changing it
// would misread fonts stored before.
constexpr int FontRecord::*font_numbers[] = {&FontRecord::height, &FontRecord::width, &FontRecord::escapement,
                                             &FontRecord::orientation, &FontRecord::weight};
constexpr std::uint8_t FontRecord::*font_bytes[] = {
    &FontRecord::italic,        &FontRecord::underline,        &FontRecord::strike_out,
    &FontRecord::character_set, &FontRecord::output_precision, &FontRecord::clipping_precision,
    &FontRecord::quality,       &FontRecord::pitch_and_family};

std::string font_to_text(const drawing::Cdibfon& font)
{
    FontRecord record = font.record;
    // The height comes from value(), the rest from the record.
    record.height = font.value().height;
    std::string text;
    for (auto number : font_numbers)
        text += std::to_string(record.*number) + ",";
    for (auto byte : font_bytes)
        text += std::to_string(record.*byte) + ",";
    return text + record.face;
}

drawing::Cdibfon text_to_font(std::string_view text)
{
    constexpr int largest = 100;
    std::vector<std::string> fields = core::split_to_list(text, ',', core::Trim::both_sides);
    // Five numbers, eight bytes and the face make 14 fields. A shorter text is filled up with
    // empty ones, so the iterator below cannot run past the end.
    fields.resize(std::size(font_numbers) + std::size(font_bytes) + 1);
    drawing::Cdibfon font;
    auto field = fields.begin();
    for (auto number : font_numbers)
        font.record.*number = core::text_to_int(*field++);
    for (auto byte : font_bytes)
        font.record.*byte = static_cast<std::uint8_t>(core::text_to_int(*field++));
    font.record.face = *field;
    // A negative height is allowed too, so the limit applies on both sides.
    font.record.height = std::clamp(font.record.height, -largest, largest);
    // No dialog chooses these, and stretched or turned letters would leave the cells blank.
    font.record.width = font.record.escapement = font.record.orientation = 0;
    font.alta();
    return font;
}

std::string color_to_text(Colour colour)
{
    // The lowest byte is the first part, so 0xFFFFC6 becomes "198 255 255".
    auto part = [&](int shift) { return static_cast<int>(colour >> shift & 0xFF); };
    return text_printf("%d %d %d", part(0), part(8), part(16));
}

// An empty text leaves it as it is.
void read_colour(std::string_view text, Colour& colour)
{
    std::vector<int> parts = core::split_to_ints(text, ' ');
    if (parts.empty())
        return;
    // Missing parts become 0, so "255" reads as 255 0 0. The masks below keep the low byte of each
    // part: 256 becomes 0.
    parts.resize(3);
    colour = canvas::rgb(parts[0] & 0xFF, parts[1] & 0xFF, parts[2] & 0xFF);
}

} // namespace

int SheetLook::row_height() const
{
    constexpr int lowest = 4;
    canvas::FontMetrics metrics = font.read_metrics();
    int height = std::max(metrics.height() + metrics.internal_leading, lowest);
    // An odd height grows by one: 19 becomes 20, while 20 stays.
    return height + height % 2;
}

Colour SheetLook::row_colour(int row) const
{
    constexpr Colour alternate = 0xFFFFC6;
    return alternate_rows && row % 2 != 0 ? alternate : background;
}

SheetAppearance SheetLook::texts() const
{
    return {{}, font_to_text(font), color_to_text(text), color_to_text(background)};
}

void SheetLook::apply(const SheetAppearance& appearance)
{
    if (!appearance.font.empty())
        font = text_to_font(appearance.font);
    // Both colours are read into copies and taken over together or not at all, since equal ones
    // would make the text invisible. The font has been applied by then and stays.
    Colour new_text = text, new_background = background;
    read_colour(appearance.text_colour, new_text);
    read_colour(appearance.background, new_background);
    if (new_text == new_background) // as damaged texts are, which read as black
        return;
    text = new_text;
    background = new_background;
}

} // namespace grid
