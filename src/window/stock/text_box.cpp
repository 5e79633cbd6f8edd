#include "window/stock/text_box.hpp"

#include "canvas/clipboard.hpp"
#include "core/settings/state.hpp"
#include "core/text/characters.hpp"
#include "core/text/ends.hpp"
#include "core/text/number_separators.hpp"
#include "core/text/text.hpp"
#include "window/desktop.hpp"

namespace window {

namespace {

constexpr char32_t delete_character = 0x7F;

} // namespace

std::u32string characters_of(std::string_view text)
{
    std::u32string characters;
    for (std::size_t position = 0; position < text.size();) {
        const char32_t character = core::next_character(text, position);
        if (character == '\n' && !characters.ends_with('\r'))
            characters += '\r';
        characters += character;
    }
    return characters;
}

TextBox::TextBox()
{
    cursor = Cursor::text;
}

std::string TextBox::text() const
{
    return core::utf8_of(text_);
}

std::string TextBox::selected_text() const
{
    return core::utf8_of(
        std::u32string_view{text_}.substr(selection().start, selection().end - selection().start));
}

void TextBox::set_style(const Style& style)
{
    if (style_ == style)
        return;
    style_ = style;
    lay_out();
}

void TextBox::select(std::size_t anchor, std::size_t caret)
{
    anchor_ = std::min(anchor, length());
    caret_ = std::min(caret, length());
    is_typing_ = false;
    show_caret();
}

void TextBox::select_all()
{
    anchor_ = 0;
    caret_ = length();
    is_typing_ = false;
    scroll_to(offset_);
}

void TextBox::replace_selection(std::string_view text)
{
    const auto [start, end] = selection();
    std::u32string inserted = characters_of(text);
    if (const std::size_t kept = length() - (end - start); style_.limit != 0) {
        const std::size_t room = style_.limit - std::min(kept, style_.limit);
        if (room < inserted.size()) // never between CR and LF
            inserted.resize(inserted[room] == '\n' && room > 0 ? room - 1 : room);
    }
    if (style_.read_only || (inserted.empty() && start == end))
        return;
    if (!is_typing_)
        before_ = {text_, selection()};
    text_.replace(start, end - start, inserted);
    anchor_ = caret_ = start + inserted.size();
    modified = true;
    is_typing_ = false;
    lay_out();
}

int TextBox::handle(EventMessage& event)
{
    switch (event.message) {
    case message::set_text:
        text_ = characters_of(event.text());
        anchor_ = caret_ = 0;
        before_.reset();
        modified = is_typing_ = false;
        [[fallthrough]];
    case message::size:
        offset_ = {};
        lay_out();
        return 0;
    case message::character:
        type(std::exchange(types_decimal_, false) ? core::number_separators.decimal : event.wparam);
        return 0;
    case message::key_down:
        types_decimal_ = event.wparam == key::decimal && core::state_get_int("estado", "nodecimal") == 0;
        press(event.wparam);
        return 0;
    case message::left_down:
    case message::left_double_click:
        select_with_mouse(event);
        return 0;
    case message::horizontal_scroll:
        scroll_to({bar(Axis::horizontal).position_after(event, line_height()), offset_.y});
        return 0;
    case message::vertical_scroll:
        scroll_to({offset_.x, bar(Axis::vertical).position_after(event)});
        return 0;
    default:
        if (event.message < message::cut || event.message > message::undo)
            return StockWindow::handle(event);
        edit(event.message);
        return 0;
    }
}

void TextBox::edit(int message)
{
    is_typing_ = false;
    if (message == message::cut || message == message::copy) {
        if (style_.password || selection().empty())
            return;
        canvas::clipboard().put({.text = selected_text()});
    }
    if (message == message::cut || message == message::clear) {
        replace_selection({});
    } else if (message == message::paste) {
        const std::string pasted = canvas::clipboard().content().text;
        if (const std::string text = style_.multiline ? pasted : core::without_line_end(pasted);
            !text.empty())
            replace_selection(text);
    } else if (message == message::undo && before_ && !style_.read_only) {
        const Range selected = std::exchange(before_->selection, selection());
        std::swap(text_, before_->text);
        anchor_ = selected.start;
        caret_ = selected.end;
        modified = true;
        lay_out();
    }
}

void TextBox::type(char32_t character)
{
    if (character == key::backspace && selection().empty() && !style_.read_only)
        anchor_ = step(caret_, false);
    std::string typed;
    if ((character >= ' ' && character != delete_character) || (style_.multiline && character == '\t'))
        core::append_character(typed, character);
    else if (style_.multiline && character == '\r')
        typed = "\r\n";
    else if (character != key::backspace)
        return;
    replace_selection(typed);
    is_typing_ = can_undo();
}

void TextBox::press(int pressed)
{
    if (const int meaning = editing_message_of(pressed)) {
        send(meaning);
    } else if (pressed == 'A' && control_held() && !alt_held()) {
        select_all();
    } else if (pressed == key::del && !style_.read_only) {
        if (selection().empty())
            anchor_ = step(caret_, true);
        send(message::clear);
    } else if (const std::optional<std::size_t> position = destination(pressed)) {
        select(shift_held() ? anchor_ : *position, *position);
    }
}

std::optional<std::size_t> TextBox::destination(int pressed)
{
    const bool forwards = core::is_one_of(pressed, key::right, key::down, key::page_down, key::end);
    if (pressed == key::home || pressed == key::end) {
        const std::size_t line = line_of(caret_);
        if (control_held())
            return forwards ? length() : 0;
        return forwards ? last_position_in(line) : lines_[line].start;
    }
    if (pressed == key::left || pressed == key::right) {
        if (!selection().empty() && !shift_held())
            return forwards ? selection().end : selection().start;
        return control_held() ? word_edge(caret_, forwards) : step(caret_, forwards);
    }
    if (!style_.multiline || !core::is_one_of(pressed, key::up, key::down, key::page_up, key::page_down))
        return std::nullopt;
    const int distance = pressed == key::up || pressed == key::down ? line_height() : client().height();
    return position_at(place_of(caret_) + Point{0, forwards ? distance : -distance});
}

// A letter with its accents, and CR LF, are passed whole.
std::size_t TextBox::step(std::size_t position, bool forwards) const
{
    constexpr std::size_t reach = 32;
    const std::size_t start = position - std::min(position, reach);
    const std::vector<bool> stops =
        canvas::caret_stops(core::utf8_of(std::u32string_view{text_}.substr(start, 2 * reach)));
    std::size_t at = position - start;
    while (forwards ? at + 1 < stops.size() : at > 0)
        if (stops[forwards ? ++at : --at])
            break;
    return start + at;
}

// The beginning of the next word, or of this or the one before. A password is one word.
std::size_t TextBox::word_edge(std::size_t position, bool forwards) const
{
    auto begins_word = [&](std::size_t at) {
        return !style_.password && text_[at - 1] <= ' ' && text_[at] > ' ';
    };
    if (position == (forwards ? length() : 0))
        return position;
    do
        position += forwards ? 1 : -1;
    while (position > 0 && position < length() && !begins_word(position));
    return position;
}

void TextBox::select_with_mouse(const EventMessage& event)
{
    if (!take_focus())
        return;
    const std::size_t position = position_at(event.point);
    if (event.message == message::left_double_click) {
        const std::size_t start = word_edge(std::min(position + 1, length()), false);
        return select(start, word_edge(start, true));
    }
    select(shift_held() ? anchor_ : position, position);
    this_desktop().track_mouse(*this, [&](EventMessage& next) {
        if (next.message == message::mouse_move)
            select(anchor_, position_at(next.point));
        return next.message != message::left_up;
    });
}

} // namespace window
