#include "forms/controls/button.hpp"

#include "core/text/text.hpp"
#include "drawing/interface_style.hpp"
#include "forms/container.hpp"
#include "forms/layout/item.hpp"
#include "forms/layout/options.hpp"
#include "forms/utilities.hpp"
#include "window/popup_menu.hpp"

namespace forms {

using namespace core;

namespace {

constexpr int follows_its_container = 2; // of option a
constexpr int centred = 1;
constexpr int flash_timer = 2;
constexpr int flash_milliseconds = 80;

Colour colour_of_option(int number)
{
    if (number >= 18)
        return colour_from_number(number);
    if (number >= 10)
        return drawing::interface_colour(number - 10);
    return number >= 1 && number <= 6 ? drawing::interface_font(number - 1).record.colour : 0;
}

constexpr OptionLetter letters[] = {
    {'l', 1, 2, 0, 5, "interface font"},
    {'b', 1, 1, 0, 6, "frame: 0 none, 1 always, 2 while the pointer is over it, 3 the style r, 4 to 6 flat"},
    {'f', 1, 1, 0, 1, "takes the focus"},
    {'j', 1, 1, 0, 2, "caption at the left 0, centred 1, at the right 2"},
    {'e', 0, 1, 0, 1, "as wide as its caption"},
    {'c', 0, 1, 0, 0xFFFFFF,
     "text colour: 1 to 6 that of an interface font, 10 to 17 an interface colour, else RRGGBB as a decimal "
     "number"},
    {'t', 0, 2, 0, 3, "above 1, keeps room for an image"},
    {'g', 0, 1, 0, 1, "its image is grey until the pointer is over it"},
    {'a', 2, 1, 0, 4, "enabled: 0 and 3 never, 2 as its container is, else always"},
    {'v', 0, 0, 0, 1, "begins checked"},
    {'r', 0, 4, -256, 255, "frame style of b3"},
    {'o', 0, 1, 0, 1, "the form is asked to draw the image"},
    {'D', 0, 1, 0, 1, "has double clicks, and the form may use its arrow keys"},
    {'A', 0, 9999999, 0, 9999999, "opens the lookup of the field that has the focus"},
    {'F', 0, 1, 0, 1, "an arrow at the right, as of a menu"},
    {'x', 0, 1, 0, 1, "can also be pressed while the form refuses an entry, as \"Cancela\""},
};

} // namespace

CvenB::CvenB(Cvencon& parent, int id, std::string_view options, std::string_view caption)
    : Captioned(parent, id, 'B', centred)
{
    kind = take_kind(options, "PCRN", 'P');
    const OptionReader option{letters, options};
    takes_focus_ = option('f');
    follows_caption_ = option('e');
    text_colour = colour_of_option(option('c'));
    reserves_image_ = option('t') > 1;
    is_grey_at_rest_ = option('g');
    checked_ = option('v');
    is_drawn_by_form_ = option('o');
    has_arrow_ = option('F');
    cancels_ = option('x');
    create_window().wants_double_clicks = option('D');
    read_options(option);
    read_caption(caption);
    window().enable(!is_one_of(activity_, 0, 3));
}

OptionLetters CvenB::option_letters() const
{
    return letters;
}

void CvenB::read_options(const OptionReader& option)
{
    Captioned::read_options(option);
    const int frame = option.changed('b', static_cast<int>(frame_));
    frame_ = frame > static_cast<int>(Frame::flat) ? Frame::always : Frame{frame};
    activity_ = option.changed('a', activity_);
    frame_style_ = option.changed('r', frame_style_);
    lookup_field_ = option.changed('A', lookup_field_);
    window().cursor = frame_ == Frame::styled ? Cursor::hand : Cursor::arrow;
}

void CvenB::read_caption(std::string_view caption)
{
    window().store_text(caption_text(take_piece(caption, ':')));
    if (const std::string_view image = take_piece(caption, ':'); !image.empty())
        image_ = caption_text(image);
    if (!caption.empty())
        hint_ = caption_text(caption);
}

// "~" begins a plain text, "#" a standard button.
void CvenB::set_caption(std::string_view text)
{
    if (text.starts_with('~')) {
        window().store_text(std::string{text.substr(1)});
    } else if (text.starts_with('#')) {
        std::string code{text.substr(1)}, caption = code;
        expand_standard_button(code, caption);
        read_caption(caption);
    } else {
        read_caption(text);
    }
    if (follows_caption_)
        follow_text();
}

Cveni* CvenB::find_by_accelerator(char32_t letter)
{
    const bool can_be_pressed = window().is_enabled() && window().is_visible(); // and not on another page
    return can_be_pressed && window::has_marked_letter(window().text(), letter) ? this : nullptr;
}

void CvenB::enable(bool enabled)
{
    if (activity_ == follows_its_container)
        window().enable(enabled);
}

int CvenB::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::paint:
        paint();
        return 0;
    case message::left_down:
    case message::right_down:
    case message::middle_down:
        begin_press(event);
        return 0;
    case message::left_up:
    case message::right_up:
    case message::middle_up:
        end_press(event);
        return 0;
    case message::capture_lost:
        pressed_by_ = 0;
        [[fallthrough]];
    case message::set_focus:
        invalidate();
        return 0;
    case message::kill_focus:
        invalidate();
        [[fallthrough]];
    case message::left_double_click:
    case message::key_up:
    case message::character:
        return tell_parent(event) == handled ? 0 : default_processing(event);
    case message::key_down:
        return handle_key(event);
    case message::mouse_move:
        begin_hover();
        tell_parent(event);
        return 0;
    case message::mouse_leave:
    case message::destroy:
        end_hover();
        return 0;
    default:
        return handle_setting(event);
    }
}

int CvenB::handle_setting(EventMessage& event)
{
    switch (event.message) {
    case message::get_value:
        return checked_;
    case message::get_image:
    case message::get_hint:
        if (auto* answer = event.record<std::string>())
            *answer = event.message == message::get_image ? image_ : hint_;
        return 0;
    case message::set_value:
        set_checked(event.wparam != 0);
        break;
    case message::set_text:
        set_caption(event.text());
        break;
    case message::set_image:
        image_ = event.text();
        break;
    case message::set_hint:
        hint_ = event.text();
        break;
    default:
        return Captioned::handle_message(event);
    }
    invalidate();
    return 0;
}

Role CvenB::role() const
{
    return kind == 'C'   ? Role::check_box
           : kind == 'R' ? Role::radio_button
           : kind == 'N' ? Role::tab
                         : Role::other;
}

std::optional<std::string> CvenB::kept_value() const
{
    return is_one_of(kind, 'C', 'R') ? std::optional{std::to_string(checked_)} : std::nullopt;
}

// A group is a run of neighbours of one kind.
void CvenB::set_checked(bool checked)
{
    checked_ = checked;
    invalidate();
    if (!checked || !is_one_of(kind, 'R', 'N') || !parent)
        return;
    const auto& siblings = parent->children;
    const auto own = std::ranges::find(siblings, this, &std::unique_ptr<Cveni>::get) - siblings.begin();
    for (int step : {-1, 1})
        for (auto i = own + step; i >= 0 && i < std::ssize(siblings); i += step) {
            auto* other = dynamic_cast<CvenB*>(siblings[i].get());
            if (!other || other->kind != kind)
                break;
            if (other->checked_)
                other->set_checked(false);
        }
    if (kind == 'N')
        report(checked_);
}

void CvenB::begin_press(EventMessage& event)
{
    hide_hint();
    if (pressed_by_ != 0 || tell_parent(event) == handled || !window().is_alive())
        return;
    this_desktop().set_capture(&window());
    pressed_by_ = event.message;
    invalidate();
}

void CvenB::end_press(EventMessage& event)
{
    if (event.message != pressed_by_ + 1)
        return;
    this_desktop().set_capture(nullptr);
    if (cancels_)
        commit_focused_edit(); // who was refused is not told again
    else if (!end_other_entry())
        return;
    if (window().client().contains(event.point))
        complete_press(event);
}

// An entry that the form has refused keeps the focus: a press would go on with the value before. The tools of
// an editor go on with its text.
bool CvenB::end_other_entry()
{
    if (takes_focus_)
        return window().take_focus();
    Cveni* control = control_around(this_desktop().focus());
    return lookup_field_ != 0 || (control && control->get_interface<EditorInterface>()) ||
           end_focused_entry();
}

void CvenB::complete_press(EventMessage& release)
{
    if (lookup_field_ != 0) {
        request_lookup();
        return;
    }
    if (tell_parent(release) == handled || release.message != message::left_up)
        return;
    if (kind != 'P')
        set_checked(kind != 'C' || !checked_);
    if (kind != 'N')
        report(checked_);
}

int CvenB::handle_key(EventMessage& event)
{
    const int pressed = event.wparam;
    if (pressed == key::space || (pressed == key::enter && !is_one_of(kind, 'C', 'R'))) {
        if (lookup_field_ != 0 && window().has_focus())
            return 0; // the Enter of its own lookup would come back to it
        if (!window().has_focus() && !cancels_ && !end_focused_entry()) // by its function key or letter
            return 0;
        flash();
        EventMessage release{.message = message::left_up, .point = window().client().centre()};
        complete_press(release);
        if (pressed == key::enter && window().wants_double_clicks)
            tell_parent(event);
        return 0;
    }
    if (takes_focus_ && pressed >= key::left && pressed <= key::down) {
        if (!window().wants_double_clicks || tell_parent(event) != handled)
            focus_sibling(is_one_of(pressed, key::left, key::up) != shift_held());
        return 0;
    }
    return tell_parent(event) == handled ? 0 : default_processing(event);
}

// A press by key is seen for a moment, without holding up what it does.
void CvenB::flash()
{
    is_flashing_ = true;
    invalidate();
    window().set_timer(flash_timer, flash_milliseconds, [this] {
        window().kill_timer(flash_timer);
        is_flashing_ = false;
        invalidate();
    });
}

void CvenB::focus_sibling(bool backwards)
{
    if (!parent)
        return;
    const auto& siblings = parent->children;
    const std::size_t count = siblings.size();
    const std::size_t own =
        std::ranges::find(siblings, this, &std::unique_ptr<Cveni>::get) - siblings.begin();
    for (std::size_t steps = 1; steps < count; ++steps) {
        const Cveni& other = *siblings[(own + (backwards ? count - steps : steps)) % count];
        Window& target = other.window();
        if (other.tab_stop != TabStop::never && other.role() != Role::container && !target.rect().empty() &&
            target.is_visible() && target.is_enabled())
            return focus_in_view(target);
    }
}

ControlType button_type()
{
    return {make_control<CvenB>,
            "a push button (P), a check box (C), a radio button (R) or the tab of a notebook (N); its "
            "caption is 'text':'image':'hint'",
            letters};
}

} // namespace forms
