/*
 * Joins a form's control to the text window that does the editing. Messages reach handle_message
 * first, which deals with some, asks the parent about others and leaves the rest to default
 * processing. News comes back through two callbacks, one after an edit and one after a move of the
 * selection. An edit is announced once when it begins, and the text is reported later, when the
 * focus is lost, a key belongs to the form or the control is made read-only. The editor's modified
 * flag decides whether there is anything to report.
 */
#include "editor/source_editor.hpp"

#include "core/settings/state.hpp"
#include "core/text/numbers.hpp"
#include "core/translation/translation.hpp"
#include "drawing/interface_style.hpp"
#include "editor/fonts.hpp"
#include "forms/dialogs.hpp"
#include "forms/form.hpp"
#include "forms/layout/options.hpp"
#include "forms/lists/row_drawing.hpp"
#include "richtext/rtf.hpp"
#include "window/file_drop.hpp"

namespace editor {

using namespace forms;

namespace {

constexpr std::size_t megabyte = 1024 * 1024;
constexpr Colour read_only_source_colour = 0xEAEAEA;

// With Ctrl.
struct Shortcut {
    int key;
    int command;
    // Copies command unless the row gives a third value, so Ctrl+B finds with or without Shift,
    // while Ctrl+1 and Ctrl+Shift+1 run opposite commands.
    int with_shift = command;
};
constexpr Shortcut shortcuts[] = {
    {'1', command::first_line_in, command::first_line_out},
    {'2', command::paragraph_in, command::paragraph_out},
    {'7', command::align_centre},
    {'8', command::align_left},
    {'9', command::align_right},
    {'B', command::find},
    {'F', command::choose_font},
    {'G', command::save},
    {'K', command::italic},
    {'L', command::load},
    {'N', command::bold},
    {'O', command::trace},
    {'R', command::replace},
    {'S', command::underline},
    {'T', command::bullets},
};

// The bounds of 'a' must go on matching the enumerators of Access, since the constructor casts the
// number straight to that type.
constexpr OptionLetter letters[] = {
    {'b', 3, 3, -256, 255, "frame around it: 0 none, 1 to 6 a style"},
    {'l', 1, 2, 0, 5, "interface font"},
    {'h', 0, 1, 0, 1, "M: lines are not wrapped"},
    {'t', 0, 1, 0, 1, "M: Tab types a tab; Ctrl+Tab leaves the editor"},
    {'a', 2, 1, 0, 2, "can be edited: 0 never, 1 always, 2 as its container is enabled"},
    {'c', 0, 0, 0, 99999, "id of the control that shows line and column"},
    {'s', 0, 0, 0, 4, "source code: 1 SQL, 2 and 3 scripts, 4 without keywords"},
    {'i', 0, 0, 0, 1, "its menu opens included scripts"},
    {'m', 1, 1, 0, 1, "may use the clipboard"},
};

} // namespace

CvenR::CvenR(Cvencon& parent, int id, std::string_view options, std::string_view caption)
    : Cveni(parent, id, 'R')
{
    kind = take_kind(options, "MS", 'M');
    const OptionReader option{letters, options};
    border = option('b');
    font_ = option('l');
    syntax_ = option('s');
    status_id_ = option('c');
    access_ = static_cast<Access>(option('a'));
    // With kind S, lines_ keeps its initial FieldLines::one and option t has no effect.
    if (kind == 'M')
        lines_ = option('t') ? FieldLines::several_with_tabs : FieldLines::several;
    offers_includes_ = option('i') != 0;
    allows_clipboard_ = option('m') != 0;

    const bool is_source = syntax_ != 0;
    // The style is fixed here for the life of the window: a later change of syntax cannot turn
    // source into rich text. Source is not wrapped whatever option h says.
    text_ = &create_window<TextWindow>(
        TextWindow::Style{.is_source = is_source,
                          .wraps = !is_source && kind == 'M' && option('h') == 0,
                          .is_one_line = kind == 'S',
                          .format = is_source ? richtext::CharacterFormat{.face = "Courier"}
                                              : format_of(drawing::interface_font(font_).record)});
    text_->read_only = access_ == Access::read_only;
    // A setting of 0 or less counts as 1 megabyte; the default 2 gives 2 * 1048576 = 2097152
    // bytes. Typing and pasting are held to it, but load does not check it.
    text_->limit = std::max(1, core::users_store().get_int("venR_maxbufferMB", 2)) * megabyte;
    text_->editor.set_syntax(richtext::source_syntax(syntax_));
    // Loaded before the callbacks are set, so the initial text is not announced to the form as an
    // edit.
    text_->load(caption_text(caption));
    text_->on_edit = [this] { tell_first_change(); };
    text_->on_selection = [this] {
        show_position();
        refresh_toolbar();
    };
}

CvenR::~CvenR()
{
    // Both callbacks hold this, and the text window is not destroyed here. Empty ones keep a later
    // refresh from calling into a control that is gone.
    text_->on_edit = text_->on_selection = [] {};
    if (find_dialog_)
        find_dialog_->destroy();
}

// Source comes out as plain text even when RTF is asked for; notify_modified relies on this and
// asks for RTF in both cases.
std::string CvenR::get_text(Format format)
{
    return format == Format::rtf && !text_->style().is_source ? write_rtf(text_->editor.document())
                                                              : text_->text();
}

// Answers 0, or -1 when the user interrupts the reading of a long RTF; the old text, selection and
// flags are then untouched, because the new text is read before anything is replaced.
int CvenR::set_text(std::string_view text, Replace replace)
{
    if (replace == Replace::all) {
        if (text_->load(text) != 0)
            return -1;
        change_is_told_ = false;
    } else {
        std::optional<richtext::RichDocument> fragment = text_->document_of(text);
        if (!fragment)
            return -1;
        // The form knows what it put there; what the user had typed is still to be reported.
        const bool was_modified = text_->editor.modified;
        text_->editor.replace_selection(std::move(*fragment));
        // Must come before refresh, which calls on_edit and so tell_first_change. With the flag
        // still set by the replacement, the form would be told of a change that it made itself.
        text_->editor.modified = was_modified;
        text_->refresh();
    }
    show_position();
    refresh_toolbar();
    return 0;
}

std::string CvenR::get_selected_text()
{
    return text_->plain_text_of(text_->editor.selected());
}

// Answers the syntax that was set before. The number is looked up among the source or the rich
// syntaxes according to the style given at construction.
int CvenR::set_language(int syntax)
{
    text_->editor.set_syntax(text_->style().is_source ? richtext::source_syntax(syntax)
                                                      : richtext::rich_syntax(syntax));
    invalidate();
    return std::exchange(syntax_, syntax);
}

// A pending edit is reported before the text is closed to the user, not left for the next loss of
// focus.
void CvenR::set_editable(bool editable)
{
    if (!editable)
        notify_modified();
    text_->read_only = !editable;
    invalidate();
}

// Has no effect when option a fixed the access at 0 or 1.
void CvenR::enable(bool enabled)
{
    if (access_ == Access::as_enabled)
        set_editable(enabled);
}

void CvenR::measure()
{
    // Grows a size away from zero, whichever its sign: with room 5, 40 becomes 45, -40 becomes
    // -45, and 0 stays 0.
    auto widened = [](int size, int room) { return size > 0 ? size + room : size < 0 ? size - room : 0; };
    const drawing::Cdibfon& font = drawing::interface_font(font_);
    const bool has_lines = kind == 'M';
    if (inner_w == unset)
        inner_w = -2 * font.average_width();
    if (inner_h == unset)
        inner_h = font.line_height() * (has_lines ? -2 : 1);
    // The flag lets the room for the bars be added once, however often the control is measured.
    // The defaults above must already be filled in, or unset itself would be widened. Wrapped text
    // gets no extra height, as it needs no horizontal bar.
    if (has_lines && !std::exchange(has_room_for_bars_, true)) {
        inner_w = widened(inner_w, scroll_bar_thickness + 4);
        inner_h = widened(inner_h, text_->style().wraps ? 0 : scroll_bar_thickness + 1);
    }
    tab_stop = TabStop::always;
}

// Answers 0 when nothing was modified, otherwise what the report answers. The flag is cleared
// before reporting, so form code that leads back here finds nothing more to report. The next edit
// is then announced as a first change again.
int CvenR::notify_modified()
{
    if (!std::exchange(text_->editor.modified, false))
        return 0;
    change_is_told_ = false;
    return report(0, get_text(Format::rtf));
}

void CvenR::tell_first_change()
{
    // The order of the tests matters: an unmodified text must not use up the one announcement.
    if (text_->editor.modified && !std::exchange(change_is_told_, true))
        notify(forms::notification::first_change);
}

// Shows the start of the selection, not the caret. The column is counted from the start of the
// laid-out line, from 0: in a line that begins at character 40 of its paragraph, character 45
// gives Col 5.
void CvenR::show_position()
{
    Cven* form = status_id_ != 0 ? get_window() : nullptr;
    if (!form)
        return;
    const richtext::RichLayout& layout = text_->editor.layout();
    const richtext::Position start = text_->editor.selection().from;
    form->set_child_text(
        status_id_,
        core::text_printf("Ln %s, Col %s", core::int_to_text_grouped(layout.line_number(start)),
                          core::int_to_text_grouped(start.character - layout.line_at(start).from.character)));
}

// Runs before each paint, so a change of access or colour needs no more than an invalidate. The
// background is settled first because the text colour may be derived from it.
void CvenR::apply_colours()
{
    if (text_->style().is_source)
        text_->background = text_->read_only ? read_only_source_colour : canvas::white;
    else if (text_->read_only)
        text_->background = drawing::interface_colour(drawing::read_only_field_colour);
    else
        text_->background =
            back_colour != 0 ? back_colour : drawing::interface_colour(drawing::editable_field_colour);
    text_->text_colour = text_colour != 0 ? text_colour : colour_to_read_on(text_->background);
}

int CvenR::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::paint:
        apply_colours();
        break;
    case message::set_text:
        return set_text(event.text());
    case message::set_focus:
        tell_parent(event);
        break;
    case message::kill_focus:
        // When the parent handles the message itself, the edit is not reported here and stays
        // pending.
        if (tell_parent(event) != handled)
            notify_modified();
        break;
    case message::key_down:
        if (takes_key(event))
            return 0;
        break;
    case message::character:
        if (drops_character(event))
            return 0;
        break;
    case message::left_double_click:
        if (tell_parent(event) == handled)
            return 0;
        break;
    case message::right_down:
        if (allows_clipboard_)
            show_context_menu(event.point);
        return 0;
    // The text window sends its editing keys as messages too, so this refusal covers the keyboard
    // as well as the menu.
    case message::cut:
    case message::copy:
    case message::clear:
        if (allows_clipboard_)
            break;
        show_warning(window(), core::translate("Aviso"), core::translate("Operación no permitida"));
        return 0;
    case message::drop_file:
        take_dropped_file(event);
        return 0;
    case message::command:
        run_command(event.wparam & 0xFFFF, event.lparam, event.text());
        return 0;
    }
    return default_processing(event);
}

// Answers whether the key is used up. A pending edit is reported before the parent sees the key,
// so the form acts on the current text; if the parent does not handle it, the key goes on to the
// editor.
bool CvenR::takes_key(EventMessage& event)
{
    decimal_key_is_down_ = event.wparam == key::decimal;
    if (is_key_for_the_form(event.wparam, lines_)) {
        notify_modified();
        return tell_parent(event) == handled;
    }
    // Ctrl with Alt is how some keyboards type "@".
    auto shortcut = std::ranges::find(shortcuts, event.wparam, &Shortcut::key);
    if (!control_held() || alt_held() || shortcut == std::end(shortcuts))
        return false;
    run_command(shift_held() ? shortcut->with_shift : shortcut->command);
    return true;
}

// Answers whether the character is to be dropped. The character after the keypad's decimal key is
// replaced in the event itself: with a comma as separator, "." is typed as ",". A tab is dropped
// when that key belongs to the form, since the text window would otherwise type it.
bool CvenR::drops_character(EventMessage& event)
{
    if (std::exchange(decimal_key_is_down_, false) && core::state_get_int("estado", "nodecimal") == 0)
        event.wparam = core::number_separators.decimal;
    return event.wparam == '\t' && is_key_for_the_form(key::tab, lines_);
}

ControlType source_editor_type()
{
    return {make_control<CvenR>, "an editor of source code or rich text, with several lines (M) or one (S)",
            letters};
}

} // namespace editor
