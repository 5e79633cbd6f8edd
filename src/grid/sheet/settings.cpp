#include "grid/sheet/sheet.hpp"

#include "core/settings/state.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text_printf.hpp"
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
    constexpr int largest = 100;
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
    // No dialog chooses these, and stretched or turned letters would leave the cells blank.
    font.record.width = font.record.escapement = font.record.orientation = 0;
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
    if (forms::choose_colour(window(), colour) == 0)
        invalidate();
}

SheetAppearance Csheet::appearance_texts() const
{
    return {sub_name_, font_to_text(look_.font), color_to_text(look_.text), color_to_text(look_.background)};
}

void Csheet::apply_appearance(const SheetAppearance& appearance)
{
    if (!appearance.sub_name.empty())
        sub_name_ = appearance.sub_name;
    if (!appearance.font.empty())
        set_font(text_to_font(appearance.font));
    Colour text = look_.text, background = look_.background;
    read_colour(appearance.text_colour, text);
    read_colour(appearance.background, background);
    if (text != background) { // as damaged texts are, which read as black
        look_.text = text;
        look_.background = background;
    }
    window().send(message::size);
}

std::string Csheet::column_layout_text(int tab) const
{
    return source_ ? source_->columns(tab).settings_text() : "";
}

void Csheet::apply_column_layout(std::string_view text, int tab)
{
    if (!source_)
        return;
    source_->columns(tab).apply_settings_text(text);
    layout_columns();
}

std::string Csheet::row_set_key(std::string_view infix, int tab) const
{
    return text_printf("%s%s_%d%s", settings_name_, infix, tab < std::ssize(row_sets_) ? row_sets_[tab] : tab,
                       sub_name_.empty() ? "" : "_" + sub_name_);
}

void Csheet::read_settings()
{
    if (settings_name_.empty())
        settings_name_ = get_name();
    auto stored = [&](const char* suffix) { return core::state_get(section, settings_name_ + suffix); };
    look_.horizontal_lines = core::state_get_int(section, settings_name_ + "_HGrid", look_.horizontal_lines);
    look_.vertical_lines = core::state_get_int(section, settings_name_ + "_VGrid", look_.vertical_lines);
    for (int tab = 0; tab < source_->source_count(); ++tab) {
        source_->columns(tab).apply_settings_text(core::state_get(section, row_set_key("", tab)));
        source_->view_state_of(tab).order.set_saved_text(
            core::state_get(section, row_set_key("_Orden", tab)));
    }
    apply_appearance({{}, stored("_Font"), stored("_tColor"), stored("_bColor")});
}

void Csheet::write_settings()
{
    if (settings_name_.empty())
        return;
    core::state_set(section, settings_name_ + "_Font", font_to_text(look_.font));
    core::state_set(section, settings_name_ + "_tColor", color_to_text(look_.text));
    core::state_set(section, settings_name_ + "_bColor", color_to_text(look_.background));
    core::state_set_int(section, settings_name_ + "_HGrid", look_.horizontal_lines);
    core::state_set_int(section, settings_name_ + "_VGrid", look_.vertical_lines);
    if (!source_)
        return;
    source_->save_view_state();
    for (int tab = 0; tab < source_->source_count(); ++tab) {
        SortOrder order = source_->view_state_of(tab).order;
        order.default_text.clear(); // the window's, and no choice of the user
        core::state_set(section, row_set_key("", tab), column_layout_text(tab));
        if (source_->view_state_of(tab).is_saved()) // a tab that was never shown keeps its stored order
            core::state_set(section, row_set_key("_Orden", tab), order.text({}, OrderForm::settings));
    }
}

} // namespace grid
