#include "grid/sheet/sheet.hpp"

#include "core/settings/state.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/translation/translation.hpp"
#include "forms/dialogs.hpp"

#include <algorithm>

namespace grid {

namespace {

using core::text_printf;
using drawing::FontRecord;

constexpr std::string_view section = "venX";

constexpr int FontRecord::*font_numbers[] = {&FontRecord::height, &FontRecord::width, &FontRecord::escapement,
                                             &FontRecord::orientation, &FontRecord::weight};
constexpr std::uint8_t FontRecord::*font_bytes[] = {
    &FontRecord::italic,        &FontRecord::underline,        &FontRecord::strike_out,
    &FontRecord::character_set, &FontRecord::output_precision, &FontRecord::clipping_precision,
    &FontRecord::quality,       &FontRecord::pitch_and_family};

std::string font_to_text(const drawing::Cdibfon& font)
{
    FontRecord record = font.record;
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
    constexpr int largest = 500;
    std::vector<std::string> fields = core::split_to_list(text, ',', core::Trim::both_sides);
    fields.resize(std::size(font_numbers) + std::size(font_bytes) + 1);
    drawing::Cdibfon font;
    auto field = fields.begin();
    for (auto number : font_numbers)
        font.record.*number = core::text_to_int(*field++);
    for (auto byte : font_bytes)
        font.record.*byte = static_cast<std::uint8_t>(core::text_to_int(*field++));
    font.record.face = *field;
    font.record.height = std::clamp(font.record.height, -largest, largest);
    font.record.width = std::clamp(font.record.width, 0, largest);
    font.alta();
    return font;
}

std::string color_to_text(Colour colour)
{
    auto part = [&](int shift) { return static_cast<int>(colour >> shift & 0xFF); };
    return text_printf("%d %d %d", part(0), part(8), part(16));
}

// An empty text leaves it as it is.
void read_colour(std::string_view text, Colour& colour)
{
    std::vector<int> parts = core::split_to_ints(text, ' ');
    if (parts.empty())
        return;
    parts.resize(3);
    colour = canvas::rgb(parts[0] & 0xFF, parts[1] & 0xFF, parts[2] & 0xFF);
}

} // namespace

void Csheet::choose_font()
{
    drawing::Cdibfon font = look_.font;
    font.record.colour = look_.text;
    if (forms::choose_font(window(), font.record) != 0)
        return;
    font.alta();
    set_font(font);
    look_.text = font.record.colour;
    recount();
    layout_columns();
}

void Csheet::choose_colour(Colour& colour)
{
    std::string entry = color_to_text(colour);
    if (forms::ask_text(window(), core::translate("Color"),
                        core::translate("Rojo, verde y azul (de 0 a 255)"), entry) == 0)
        read_colour(entry, colour);
    invalidate();
}

std::string Csheet::row_set_key(std::string_view infix) const
{
    return text_printf("%s%s_%d", settings_name_, infix, row_set_);
}

void Csheet::read_settings()
{
    if (settings_name_.empty())
        settings_name_ = get_name();
    if (std::string font = core::state_get(section, settings_name_ + "_Font"); !font.empty())
        set_font(text_to_font(font));
    read_colour(core::state_get(section, settings_name_ + "_tColor"), look_.text);
    read_colour(core::state_get(section, settings_name_ + "_bColor"), look_.background);
    look_.horizontal_lines = core::state_get_int(section, settings_name_ + "_HGrid", look_.horizontal_lines);
    look_.vertical_lines = core::state_get_int(section, settings_name_ + "_VGrid", look_.vertical_lines);
    columns_.apply_settings_text(core::state_get(section, row_set_key("")));
    order_.set_saved_text(core::state_get(section, row_set_key("_Orden")));
}

void Csheet::write_settings() const
{
    if (settings_name_.empty())
        return;
    core::state_set(section, settings_name_ + "_Font", font_to_text(look_.font));
    core::state_set(section, settings_name_ + "_tColor", color_to_text(look_.text));
    core::state_set(section, settings_name_ + "_bColor", color_to_text(look_.background));
    core::state_set_int(section, settings_name_ + "_HGrid", look_.horizontal_lines);
    core::state_set_int(section, settings_name_ + "_VGrid", look_.vertical_lines);
    core::state_set(section, row_set_key(""), columns_.settings_text());
    core::state_set(section, row_set_key("_Orden"), order_.text({}, OrderForm::settings));
}

} // namespace grid
