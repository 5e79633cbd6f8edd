/*
 * Turns keys, mouse and clipboard messages into calls on the RichEditor. take_input says whether a
 * message was its own, and the caller then refreshes; following the mouse refreshes by itself,
 * since it runs until the button is released. Keys with an editing meaning are sent out again as
 * messages and come back through take_input. What typing and pasting add passes has_room_for
 * first, and changes are refused while the window is read-only.
 */
#include "canvas/clipboard.hpp"
#include "canvas/images/image_file.hpp"
#include "core/text/text.hpp"
#include "editor/pictures.hpp"
#include "editor/text_window.hpp"
#include "richtext/rtf.hpp"
#include "window/presenter.hpp"
#include "window/stock/stock_window.hpp"

namespace editor {

namespace {

using richtext::Position;
using Step = richtext::RichEditor::Step;
using window::control_held;
using window::shift_held;
namespace key = window::key;
namespace message = window::message;

Step step_wanted()
{
    return control_held() ? Step::word : Step::character;
}

} // namespace

// Answers whether it was something that the user does to the text.
bool TextWindow::take_input(window::EventMessage& event)
{
    const bool can_erase = !read_only && !editor.selection().empty();
    switch (event.message) {
    case message::key_down:
        press_key(event.wparam);
        return true;
    case message::character:
        type(static_cast<char32_t>(event.wparam));
        break;
    case message::left_down:
        follow_mouse(event);
        break;
    case message::left_double_click: {
        const auto [from, to] = editor.word_at(position_at(event.point));
        editor.select(from, to);
        break;
    }
    case message::copy:
        copy();
        break;
    // In a read-only text a cut still copies, but can_erase keeps the text in place.
    case message::cut:
        copy();
        [[fallthrough]];
    case message::clear:
        if (can_erase)
            editor.erase_after();
        break;
    case message::paste:
        paste();
        break;
    case message::undo:
        if (!read_only)
            editor.undo();
        break;
    default:
        return false;
    }
    // Whatever is not a key press ends the run of up and down keys. Key presses return earlier,
    // because press_key looks after the wanted place itself.
    wanted_x_.reset();
    return true;
}

// Up, down and page keys keep aiming at the x where the run began: from x 300 through a short line
// that ends at 80, the next line is again entered near 300. Other keys forget it. An editing
// meaning is looked up first, so such a key does not reach the branches below.
void TextWindow::press_key(int pressed)
{
    const int x = wanted_x_.value_or(editor.layout().caret_at(editor.caret()).left);
    wanted_x_.reset();
    if (int meaning = window::editing_message_of(pressed))
        send(meaning); // by way of the control, which may forbid it
    else if (pressed == 'A' && control_held() && !window::alt_held())
        editor.select({}, editor.document().end());
    else if (pressed == 'Y' && control_held() && !window::alt_held() && !read_only)
        editor.redo();
    else if (pressed == key::del && !read_only)
        editor.erase_after(step_wanted());
    else if (pressed == key::backspace && !read_only)
        editor.erase_before(step_wanted());
    else if (std::optional<Position> target = target_of(pressed, x))
        editor.select(shift_held() ? editor.anchor() : *target, *target);
    if (core::is_one_of(pressed, key::up, key::down, key::page_up, key::page_down))
        wanted_x_ = x;
}

// Answers where the key takes the caret, or nothing for a key that does not move it. Without
// Shift, left and right go to the edge of a selection instead of stepping: with 5 to 9 selected,
// left gives 5 and right gives 9.
std::optional<Position> TextWindow::target_of(int pressed, int x)
{
    const richtext::RichLayout& layout = editor.layout();
    const Position caret = editor.caret();
    const bool leaves_selection = !shift_held() && !editor.selection().empty();
    switch (pressed) {
    case key::left:
        return leaves_selection ? editor.selection().from : editor.before(caret, step_wanted());
    case key::right:
        return leaves_selection ? editor.selection().to : editor.after(caret, step_wanted());
    case key::up:
        return layout.line_above(caret, x);
    case key::down:
        return layout.line_below(caret, x);
    case key::home:
        return control_held() ? Position{} : layout.line_at(caret).from;
    case key::end:
        return control_held() ? editor.document().end() : layout.line_at(caret).to;
    case key::page_up:
    case key::page_down: {
        const window::ScrollBar& view = bar(window::Axis::vertical);
        // In 64 bits, and saturated on use, so a page added near the end of the range cannot
        // overflow. The caret moves by the whole page even when the scroll is cut short at either
        // end of the document.
        const std::int64_t distance = pressed == key::page_up ? -view.page : view.page;
        scroll_to(window::Axis::vertical, canvas::saturated(view.position + distance));
        return layout.position_at({x, canvas::saturated(layout.caret_at(caret).centre().y + distance)});
    }
    default:
        return std::nullopt;
    }
}

// Counts what the selection gives up. With limit 100, size 98 and 5 freed, 6 bytes fit (99) and 8
// do not (101). A replacement no larger than what it frees passes even when the loaded text is
// already over the limit. Beeps on refusal.
bool TextWindow::has_room_for(std::size_t bytes)
{
    const std::size_t freed = editor.selection().empty() ? 0 : size_of(editor.selected().paragraphs) - 1;
    if (bytes <= freed || editor.size() - freed + bytes <= limit)
        return true;
    window::this_desktop().presenter().beep();
    return false;
}

void TextWindow::type(char32_t character)
{
    const bool ends_line = character == '\r' || character == '\n';
    const bool is_text =
        ends_line ? !style_.is_one_line : character == '\t' || (character >= ' ' && character != 0x7F);
    // Room is asked for last, because a refusal beeps and a key that types nothing should stay
    // silent.
    if (read_only || !is_text || !has_room_for(1))
        return;
    // Shift+Enter breaks the line inside the paragraph in rich text. In source, and without Shift,
    // both line-end characters become '\r', a new paragraph.
    if (ends_line)
        character = shift_held() && !style_.is_source ? richtext::line_break : '\r';
    editor.type(character);
}

// In the gutter the mouse takes whole lines. In rich text it takes whole words once it has left the first.
void TextWindow::follow_mouse(const window::EventMessage& pressed)
{
    set_focus();
    const bool takes_lines = pressed.point.x < gutter_width();
    // A whole line reaches one position past its end, so the break after it is selected too.
    auto unit_at = [&](Position position) {
        const richtext::Range line = editor.layout().line_at(position);
        return takes_lines ? richtext::Range{line.from, editor.after(line.to)} : editor.word_at(position);
    };
    const Position start = position_at(pressed.point);
    editor.select(pressed.wparam & window::mouse::shift ? editor.anchor() : start, start);
    if (takes_lines)
        select_units(unit_at(editor.anchor()), unit_at(start));
    refresh();

    // Both are kept from before the tracking, because select_units may move the editor's anchor to
    // the other end of the first unit. Coming back inside the first word selects by characters
    // again.
    const Position anchor = editor.anchor();
    const richtext::Range first = unit_at(takes_lines ? start : anchor);
    window::this_desktop().track_mouse(*this, [&](window::EventMessage& event) {
        if (event.message == message::mouse_move) {
            const Position caret = position_at(event.point);
            if (takes_lines || (!style_.is_source && (caret < first.from || caret > first.to)))
                select_units(first, unit_at(caret));
            else
                editor.select(anchor, caret);
            refresh();
        }
        return event.message != message::left_up;
    });
}

// Keeps both units whole in either direction. From 10 to 14, dragging on to 20 to 25 selects from
// 10 to 25; dragging back to 3 to 6 puts the anchor at 14 and the caret at 3.
void TextWindow::select_units(richtext::Range first, richtext::Range last)
{
    if (last.from < first.from)
        editor.select(first.to, last.from);
    else
        editor.select(first.from, last.to);
}

// An empty selection leaves the clipboard as it was.
void TextWindow::copy()
{
    if (editor.selection().empty())
        return;
    const richtext::RichDocument selected = editor.selected();
    canvas::clipboard().put({.text = plain_text_of(selected), .rtf = write_rtf(selected)});
}

bool TextWindow::can_paste() const
{
    const canvas::ClipboardContent content = canvas::clipboard().content();
    const bool is_rich = !content.rtf.empty() || !content.emf.empty() || !content.bitmap.empty();
    return !read_only && (!content.text.empty() || (is_rich && !style_.is_source));
}

void TextWindow::paste()
{
    if (!can_paste())
        return;
    const canvas::ClipboardContent content = canvas::clipboard().content();
    std::optional<richtext::RichDocument> fragment;
    // Source and single lines take plain text even when richer forms are offered. Otherwise RTF
    // comes before text, and a picture is used only when there is neither, with EMF before the
    // bitmap.
    if (style_.is_source || style_.is_one_line || (content.rtf.empty() && !content.text.empty())) {
        // A single line stops at the first line end: "one\r\ntwo" pastes "one". With no line end
        // the search gives npos, which keeps the whole text.
        const std::string text =
            content.text.substr(0, style_.is_one_line ? content.text.find_first_of("\r\n") : SIZE_MAX);
        if (has_room_for(text.size()))
            editor.insert_text(text);
    } else if (!content.rtf.empty()) {
        fragment = richtext::read_rtf(content.rtf);
    } else {
        fragment = picture_document(
            !content.emf.empty() ? content.emf : canvas::encode_image(content.bitmap, "png").value_or(""), {},
            editor.character_format());
    }
    // Empty after the plain text branch, which has already inserted its text.
    if (fragment && has_room_for(size_of(fragment->paragraphs)))
        editor.replace_selection(std::move(*fragment));
}

} // namespace editor
