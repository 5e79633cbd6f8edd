#include "forms/edit/edit.hpp"

#include "core/system/library_environment.hpp"
#include "core/text/characters.hpp"
#include "core/translation/translation.hpp"
#include "drawing/interface_style.hpp"
#include "forms/form.hpp"
#include "forms/layout/options.hpp"
#include "forms/lists/row_drawing.hpp"
#include "forms/utilities.hpp"

namespace forms {

using core::library_environment;

namespace {

constexpr int first_window_border = 251; // such borders are the window's own, not its container's
constexpr int lookup_room = 16;
constexpr std::string_view lookup_icons[] = {"!M6ICONOS16", "¡¡00041616LIBROS", "|IDB_ORDERED"};
constexpr Colour required_colour = canvas::rgb(218, 255, 128);

constexpr OptionLetter letters[] = {
    {'b', 3, 3, -256, 255, "frame around it: 0 none, 1 to 6 a style"},
    {'l', 1, 2, 0, 5, "interface font"},
    {'j', 0, 1, 0, 2, "text at the left 0, centred 1, at the right 2"},
    {'h', 0, 1, 0, 1, "M: lines are not wrapped, and scroll sideways"},
    {'t', 0, 1, 0, 1, "M: Tab types a tab; Ctrl+Tab leaves the field"},
    {'k', 0, 1, 0, 1, "a password"},
    {'v', 0, 1, 0, 1, "reports its text after each key"},
    {'a', 2, 1, 0, 2, "can be edited: 0 never, 1 always, 2 as its container is enabled"},
    {'c', 0, 0, 0, 9999, "most characters; 0 without a limit"},
    {'x', 0, 1, 0, 2, "2: holds rich text, which only the enlarged editor changes"},
    {'s', 1, 1, 0, 1, "selects its text when it gets the focus"},
    {'m', 0, 0, 0, 3, "typed letters: 1 in upper case, 2 in lower case, 3 digits only"},
    {'p', 0, 0, 0, 1, "moves on when c characters are reported"},
    {'A', 0, 0, 0, 3, "icon of a lookup button beside it, while it has the focus"},
    {'M', 0, 0, 0, 1, "holds HTML, and its menu offers markup"},
    {'E', 1, 0, 0, 1, "its menu offers the enlarged editor"},
    {'V', 0, 0, 0, 1, "edits the current row of the grid around it"},
    {'L', 0, 0, 0, 1, "asks the form for suggestions while the user types"},
    {'J', 0, 0, 0, 1, "has a lookup, which F12 or an asterisk opens"},
};

} // namespace

CvenE::CvenE(Cvencon& parent, int id, std::string_view options, std::string_view caption)
    : Cveni(parent, id, 'E', take_kind(options, "SM", 'S'))
    , box_(create_window<window::TextBox>())
{
    const OptionReader option{letters, options};
    options_ = {.limit = option('c'),
                .rich_text = option('x') == 2,
                .selects_all = option('s'),
                .filter = option('m'),
                .moves_on = option('p'),
                .lookup_icon = option('A'),
                .html = option('M'),
                .expands = option('E'),
                .edits_row = option('V'),
                .suggests = option('L'),
                .looks_up = option('J')};
    border = option('b');
    read_look(options);
    if (options_.rich_text)
        options_.access = never_editable;
    read_only_ = options_.access == never_editable;
    box_.set_border(border >= first_window_border);
    apply_style();
    if (!caption.empty())
        window_set_text(box_, caption_text(caption));
}

CvenE::~CvenE()
{
    close_suggestion_list();
}

// The options that may change later.
void CvenE::read_look(std::string_view text)
{
    const OptionReader option{letters, text};
    border = option.changed('b', border);
    for (auto [letter, value] : {std::pair{'l', &options_.font},
                                 {'j', &options_.alignment},
                                 {'a', &options_.access},
                                 {'h', &options_.scrolls_sideways},
                                 {'t', &options_.types_tabs},
                                 {'k', &options_.password},
                                 {'v', &options_.commits_each_key}})
        *value = option.changed(letter, *value);
}

void CvenE::apply_style()
{
    const bool is_editable = !read_only_ && box_.is_enabled();
    const Colour usual = drawing::interface_colour(is_editable ? drawing::editable_field_colour
                                                               : drawing::read_only_field_colour);
    box_.set_style(
        {.font = drawing::interface_font(options_.font).value(),
         .text_colour = text_colour != 0 || is_editable ? text_colour : colour_to_read_on(usual),
         .background = back_colour != 0 ? back_colour : usual,
         .alignment = options_.alignment,
         .multiline = kind == 'M',
         .scrolls_sideways = options_.scrolls_sideways != 0,
         .password = options_.password != 0,
         .read_only = read_only_,
         .keeps_selection_shown = !(library_environment().edit_selects_all && options_.selects_all),
         .limit = static_cast<std::size_t>(options_.limit)});
    if (lookup_button_)
        lookup_button_->window().enable(!read_only_);
}

void CvenE::enable(bool enabled)
{
    if (options_.access != editable_when_enabled || read_only_ != enabled)
        return;
    read_only_ = !enabled;
    apply_style();
    commit(Cause::order);
}

void CvenE::measure()
{
    const drawing::Cdibfon& font = drawing::interface_font(options_.font);
    const int more_width = (kind == 'M' ? scroll_bar_thickness : 0) + 4;
    const int more_height = (options_.scrolls_sideways ? scroll_bar_thickness : 0) + 1;
    set_inner_size(-(more_width + 2 * font.average_width()),
                   kind == 'S' ? font.character_height() + more_height
                               : -(2 * font.character_height() + more_height));
    if (!std::exchange(is_measured_, true)) {
        size_w += size_w > 1 ? more_width : 0;
        size_h += size_h > 1 ? more_height : 0;
    }
    tab_stop = TabStop::always;
}

void CvenE::set_value(core::Cvar value)
{
    value_ = std::move(value);
    window_set_text(box_, value_.format(read_only_ ? core::Cvar::Form::shown : core::Cvar::Form::edited));
}

int CvenE::commit(Cause cause)
{
    if (!parent)
        return handled;
    if (!std::exchange(box_.modified, false))
        return pass_on;
    const window::HandlerRunning running{box_};
    const std::string text = box_.text();
    if (options_.looks_up && text == "*")
        return look_up(saved_text_);
    const std::string text_before = std::exchange(saved_text_, text);
    const int calls = calls_;
    is_refused_ = false;
    const int answer = report(0, text);
    // The form has called the user back to what he typed.
    if (box_.has_focus() && (cause == Cause::leaving || (answer == handled && calls_ != calls)) &&
        saved_text_ == text && box_.text() == text)
    {
        is_refused_ = true;
        saved_text_ = text_before;
        return answer;
    }
    // A key that the form has not used up moves on by itself.
    const bool stays = cause == Cause::order || (cause == Cause::key && answer == handled);
    if (parent && stays && options_.moves_on && options_.limit > 0 &&
        std::cmp_equal(core::character_count(text), options_.limit))
        parent->focus_next(id,
                           cause == Cause::key && shift_held() ? TabOrder::backwards : TabOrder::forwards);
    return answer;
}

bool CvenE::end_entry()
{
    box_.modified = box_.modified || is_refused_;
    const int calls = calls_;
    return commit(Cause::key) != handled || calls_ == calls; // a grid shows the value before again
}

int CvenE::look_up(std::string text)
{
    const window::HandlerRunning running{box_};
    const bool was_modified = box_.modified;
    set_value({});
    pump_paint_messages();
    EventMessage request{.message = message::lookup_request, .wparam = id};
    const int answer = tell_parent(request);
    if (box_.length() == 0 && !text.empty()) {
        window_set_text(box_, text);
        box_.modified = was_modified;
    }
    return answer;
}

bool CvenE::selects_on_entry() const
{
    return library_environment().edit_selects_all && options_.selects_all && kind == 'S' &&
           box_.is_enabled() && !read_only_;
}

int CvenE::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::key_down:
        return press(event);
    case message::key_up:
        return release(event);
    case message::character:
    case message::cut:
    case message::paste:
    case message::clear:
    case message::undo:
        return type_character(event);
    case message::set_focus:
        return gain_focus(event);
    case message::kill_focus:
        return lose_focus(event);
    case message::enable:
    case commit_request:
        commit(Cause::order);
        break;
    case message::set_text:
        if (awaits_return_ && event.text() == box_.text()) // the form shows what was entered
            return 0;
        default_processing(event);
        saved_text_ = box_.text();
        awaits_return_ = is_refused_ = false;
        if (selects_on_entry() && box_.has_focus())
            box_.select_all();
        return 0;
    case message::move:
    case message::size:
        place_suggestion_list();
        place_lookup_button();
        break;
    case message::paint:
        apply_style(); // the colours are plain members
        default_processing(event);
        paint_cue();
        return 0;
    case message::right_up:
        if (tell_parent(event) != handled)
            show_menu(event.point);
        return 0;
    case message::middle_up:
        if (box_.take_focus())
            request_lookup();
        return 0;
    case message::command:
        return run_command(event);
    case message::set_hint:
        cue_ = event.text();
        invalidate();
        return 0;
    case message::set_options:
        read_look(event.text());
        invalidate();
        return 0;
    case suggestions_wanted:
        ask_for_suggestions();
        return 0;
    }
    return default_processing(event);
}

int CvenE::gain_focus(EventMessage& event)
{
    warn_of_caps_lock();
    add_lookup_button();
    tell_grid(RowEditorHost::Link::linked);
    if (!std::exchange(awaits_return_, false) && selects_on_entry())
        box_.select_all();
    tell_parent(event);
    return default_processing(event);
}

int CvenE::lose_focus(EventMessage& event)
{
    remove_lookup_button();
    close_suggestion_list();
    if (options_.password)
        hide_hint();
    default_processing(event);
    const Window* active = this_desktop().active();
    awaits_return_ = !active || has_dialog_;
    if (has_dialog_) // what the form says to the text would lie behind it
        return 0;
    // Who was refused may look the right text up in another form.
    box_.modified = box_.modified || (is_refused_ && active == &box_.top());
    const int answer = commit(Cause::leaving);
    tell_grid(RowEditorHost::Link::unlinked);
    if (answer != handled) {
        if (!awaits_return_)
            box_.drop_selection();
        tell_parent(event);
    }
    return 0;
}

// The fields of a grid lie in two containers inside it.
void CvenE::tell_grid(RowEditorHost::Link link)
{
    Cvencon* grid = options_.edits_row && parent && parent->parent ? parent->parent->parent : nullptr;
    if (auto* host = grid ? grid->get_interface<RowEditorHost>() : nullptr; host && grid->window().is_alive())
        host->set_row_editor(id, link);
}

void CvenE::warn_of_caps_lock()
{
    if (!options_.password || !parent)
        return;
    hide_hint();
    if (this_desktop().modifiers().caps_lock)
        show_hint(parent->window(), core::translate("MAYÚSCULAS ACTIVADAS"), 0, 0);
}

// A cue that begins with "*" marks a field that must be filled in.
void CvenE::paint_cue()
{
    if (cue_.empty() || read_only_ || box_.length() > 0)
        return;
    Cdibdc context{box_};
    if (cue_.starts_with('*'))
        context.fill(box_.client(), required_colour);
    context.font = drawing::interface_font(options_.font);
    context.font.modify("c");
    context.text_colour = system_colour::button_shadow;
    context.text(2, 0, cue_.substr(cue_.starts_with('*')));
}

void CvenE::add_lookup_button()
{
    if (options_.lookup_icon == 0 || !library_environment().edit_shows_asterisk || !parent || lookup_button_)
        return;
    lookup_button_ = create_control(*parent, parent->next_auto_id(), core::text_printf("Bf0b3A%d", id),
                                    ":" + quote_caption(lookup_icons[options_.lookup_icon - 1]) + ":" +
                                        quote_caption(core::translate("pulse para seleccionar")));
    w -= lookup_room;
    margin_after_w += lookup_room;
    box_.move(Rect::at(box_.rect().corner(), {w, h}));
    apply_style();
    parent->window().invalidate();
}

void CvenE::place_lookup_button()
{
    if (lookup_button_)
        lookup_button_->window().move(Rect::at({box_.rect().right + 2, box_.rect().top - 1}, {14, h + 5}));
}

void CvenE::remove_lookup_button()
{
    if (!lookup_button_)
        return;
    Cvencon::discard(std::move(lookup_button_));
    w += lookup_room;
    margin_after_w -= lookup_room;
    box_.move(Rect::at(box_.rect().corner(), {w, h}));
    if (parent)
        parent->window().invalidate();
}

ControlType field_type()
{
    return {make_control<CvenE>, "a field of one line (S) or several (M)", letters};
}

} // namespace forms
