#include "forms/controls/button.hpp"

#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "drawing/interface_style.hpp"
#include "forms/layout/item.hpp"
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

} // namespace

CvenB::CvenB(Cvencon& parent, int id, std::string_view options, std::string_view caption)
    : Captioned(parent, id, 'B', centred)
{
    kind = take_kind(options, "PCRN", 'P');
    takes_focus_ = modifier_value(options, 'f', 1, 1, 0, 1);
    follows_caption_ = modifier_value(options, 'e', 0, 1, 0, 1);
    text_colour = colour_of_option(modifier_value(options, 'c', 0, 1, 0, 0xFFFFFF));
    reserves_image_ = modifier_value(options, 't', 0, 2, 0, 3) > 1;
    is_grey_at_rest_ = modifier_value(options, 'g', 0, 1, 0, 1);
    checked_ = modifier_value(options, 'v', 0, 0, 0, 1);
    is_drawn_by_form_ = modifier_value(options, 'o', 0, 1, 0, 1);
    has_arrow_ = modifier_value(options, 'F', 0, 1, 0, 1);
    create_window().wants_double_clicks = modifier_value(options, 'D', 0, 1, 0, 1);
    read_options(options);
    read_caption(caption);
    window().enable(!is_one_of(activity_, 0, 3));
}

void CvenB::read_options(std::string_view options)
{
    Captioned::read_options(options);
    const int frame = modifier_value(options, 'b', static_cast<int>(frame_), 1, 0, 6);
    frame_ = frame > static_cast<int>(Frame::flat) ? Frame::always : Frame{frame};
    activity_ = modifier_value(options, 'a', activity_, 1, 0, 4);
    frame_style_ = modifier_value(options, 'r', frame_style_, 4, -256, 255);
    lookup_field_ = modifier_value(options, 'A', lookup_field_, 9999999, 0, 9999999);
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
    return window::has_marked_letter(window().text(), letter) ? this : nullptr;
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
    if (takes_focus_)
        window().set_focus();
    if (window().client().contains(event.point))
        complete_press(event);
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
        flash();
        EventMessage release{.message = message::left_up, .point = window().client().centre()};
        complete_press(release);
        if (pressed == key::enter && window().wants_double_clicks)
            tell_parent(event);
        return 0;
    }
    if (takes_focus_ && pressed >= key::left && pressed <= key::down) {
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
            return target.set_focus();
    }
}

} // namespace forms
