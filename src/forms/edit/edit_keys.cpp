#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "forms/edit/edit.hpp"
#include "forms/form.hpp"

namespace forms {

using core::is_one_of;

bool is_key_for_the_form(int pressed, FieldLines lines)
{
    if (pressed == key::escape || (pressed >= key::function(1) && pressed <= key::function(12)))
        return true;
    if (is_one_of(pressed, key::home, key::end, key::insert, key::del))
        return control_held();
    if (pressed == key::tab)
        return lines != FieldLines::several_with_tabs || control_held();
    return lines == FieldLines::one &&
           is_one_of(pressed, key::enter, key::up, key::down, key::page_up, key::page_down);
}

FieldLines CvenE::lines() const
{
    using enum FieldLines;
    return kind == 'S' ? one : options_.types_tabs ? several_with_tabs : several;
}

int CvenE::press(EventMessage& event)
{
    const int pressed = event.wparam;
    if (suggestion_list_open() && is_one_of(pressed, key::escape, key::enter, key::up, key::down, key::tab)) {
        press_in_suggestions(pressed);
        return 0;
    }
    if (pressed == key::caps_lock && parent) {
        warn_of_caps_lock();
        EventMessage told{parent->window(), message::key_down, pressed, event.lparam, pressed};
        return parent->handle_event(told);
    }
    if (pressed == key::function(9) && control_held()) {
        edit_enlarged();
        return 0;
    }
    if (kind == 'S' && shift_held() && is_one_of(pressed, key::up, key::down))
        return 0;
    if (pressed == key::escape && options_.edits_row && box_.text() != saved_text_) {
        restore_text(); // the record keeps its value
        return 0;
    }
    if (is_key_for_the_form(pressed, lines()) &&
        (commit(Cause::key) == handled || tell_parent(event) == handled))
        return 0;
    return default_processing(event);
}

int CvenE::release(EventMessage& event)
{
    if (kind == 'S' && shift_held() && is_one_of(event.wparam, key::up, key::down)) {
        const std::size_t place = event.wparam == key::up ? 0 : box_.length();
        box_.select(place, place);
        return 0;
    }
    return options_.commits_each_key && commit(Cause::order) == handled ? 0 : default_processing(event);
}

int CvenE::type_character(EventMessage& event)
{
    const char32_t typed = event.wparam;
    if ((typed == '\t' && is_key_for_the_form(key::tab, lines())) ||
        (options_.filter == digits && typed >= ' ' && (typed < '0' || typed > '9')))
        return 0;
    if (options_.filter == upper_case || options_.filter == lower_case)
        event.wparam =
            options_.filter == upper_case ? core::upper_character(typed) : core::lower_character(typed);
    if (options_.suggests && typed == key::escape)
        restore_text();
    else if (options_.suggests && !(kind == 'S' && is_one_of(typed, U'\r', U'\n')))
        box_.post(suggestions_wanted);
    return default_processing(event);
}

} // namespace forms
