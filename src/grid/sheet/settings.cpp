#include "grid/sheet/sheet.hpp"

#include "core/settings/state.hpp"
#include "core/text/text_printf.hpp"
#include "forms/dialogs.hpp"

namespace grid {

namespace {

using core::text_printf;

constexpr std::string_view section = "venX";

} // namespace

void Csheet::set_look(const SheetLook& look)
{
    look_ = look;
    view_.row_height = look_.row_height();
    window().send(message::size);
}

void Csheet::choose_font()
{
    SheetLook look = look_;
    look.font.record.colour = look.text;
    if (forms::choose_font(window(), look.font.record) != 0)
        return;
    look.font.alta();
    look.text = look.font.record.colour;
    set_look(look);
}

void Csheet::choose_colour(Colour& colour)
{
    if (forms::choose_colour(window(), colour) == 0)
        invalidate();
}

SheetAppearance Csheet::appearance_texts() const
{
    SheetAppearance texts = look_.texts();
    texts.sub_name = sub_name_;
    return texts;
}

void Csheet::apply_appearance(const SheetAppearance& appearance)
{
    if (!appearance.sub_name.empty())
        sub_name_ = appearance.sub_name;
    SheetLook look = look_;
    look.apply(appearance);
    set_look(look);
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
    SheetAppearance look = look_.texts();
    core::state_set(section, settings_name_ + "_Font", look.font);
    core::state_set(section, settings_name_ + "_tColor", look.text_colour);
    core::state_set(section, settings_name_ + "_bColor", look.background);
    core::state_set_int(section, settings_name_ + "_HGrid", look_.horizontal_lines);
    core::state_set_int(section, settings_name_ + "_VGrid", look_.vertical_lines);
    if (!source_)
        return;
    source_->save_view_state();
    for (int tab = 0; tab < source_->source_count(); ++tab) {
        core::state_set(section, row_set_key("", tab), column_layout_text(tab));
        if (source_->view_state_of(tab).is_saved()) // a tab that was never shown keeps its stored order
            core::state_set(section, row_set_key("_Orden", tab),
                            source_->view_state_of(tab).order.text_to_save());
    }
}

} // namespace grid
