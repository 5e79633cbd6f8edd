/*
 * Lays out, scrolls and paints the document of a RichEditor and turns text into documents and
 * back. Input and loading both end in refresh, which fits the layout and bars to the window,
 * scrolls until the caret shows and then calls the callbacks for what changed. Layout coordinates
 * belong to the document; origin is what ties them to the window for painting, the caret and the
 * mouse.
 */
#include "editor/text_window.hpp"

#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/translation/translation.hpp"
#include "richtext/rtf.hpp"

namespace editor {

namespace {

using canvas::Point;
using canvas::Rect;
using canvas::saturated;
using window::Axis;
using window::ScrollBar;
namespace message = window::message;

constexpr int margin = 4;
constexpr int scroll_step = 16;
constexpr int selection_bar_width = 6;
constexpr int least_gutter_width = 32;
constexpr canvas::Colour gutter_colour = 0xE0E0E0;
constexpr canvas::Colour line_number_colour = 0x808080;
const canvas::Font line_number_font{.height = -9};

} // namespace

// The document is set on the editor directly, without the refresh of this class's own
// set_document, so nothing is fitted or told during construction.
TextWindow::TextWindow(Style style)
    : editor({.page_breaks = richtext::PageBreaks::marked, .wraps = false})
    , style_(std::move(style))
{
    cursor = window::Cursor::text;
    editor.set_document(richtext::plain_document("", style_.format));
}

int TextWindow::handle(window::EventMessage& event)
{
    if (event.message == message::paint) {
        paint();
    } else if (event.message == message::size) {
        fit();
    } else if (event.message == message::set_text) {
        return load(event.text());
    } else if (event.message == message::horizontal_scroll || event.message == message::vertical_scroll) {
        const Axis axis = event.message == message::vertical_scroll ? Axis::vertical : Axis::horizontal;
        scroll_to(axis, bar(axis).position_after(event, scroll_step));
    } else if (take_input(event)) {
        refresh();
    } else {
        return Window::handle(event);
    }
    return 0;
}

std::optional<richtext::RichDocument> TextWindow::document_of(std::string_view text) const
{
    if (style_.is_source || !richtext::is_rtf(text))
        return richtext::plain_document(text, style_.format);
    // Created at the first call back from the reader, so a text read without one shows no
    // progress. The reader returns a document even when stopped; the flag is what tells a partial
    // one, which is thrown away.
    std::optional<core::ProgressScope> progress;
    bool is_interrupted = false;
    richtext::RichDocument document = richtext::read_rtf(text, [&](std::size_t done) {
        if (!progress)
            progress.emplace(core::translate("Lee"));
        is_interrupted = core::progress_printf("Total: %d Bytes / %d Bytes", done, text.size()) != 0;
        return !is_interrupted;
    });
    if (!is_interrupted)
        return document;
    core::error_text(core::translate("Proceso interrumpido"));
    return std::nullopt;
}

void TextWindow::set_document(richtext::RichDocument document)
{
    editor.set_document(std::move(document));
    refresh();
}

int TextWindow::load(std::string_view text)
{
    std::optional<richtext::RichDocument> document = document_of(text);
    if (!document)
        return -1;
    // "a\nb" is written back with "\n"; a text with a carriage return anywhere, or with no line
    // end, gets "\r\n". This is kept only after the document was read, so an interrupted load
    // leaves the old choice.
    const bool has_bare_line_feeds = text.find('\n') != text.npos && text.find('\r') == text.npos;
    line_end_ = has_bare_line_feeds ? "\n" : "\r\n";
    set_document(std::move(*document));
    return 0;
}

std::string TextWindow::plain_text_of(const richtext::RichDocument& document) const
{
    return style_.is_source ? plain_text(document, richtext::PageBreakText::form_feed, line_end_)
                            : plain_text(document, richtext::PageBreakText::marker_line);
}

// For source, the paragraph count is the highest number to show, so its width sets the gutter,
// with 32 as the least. The width can change as lines are added, which is why fit asks for it
// again.
int TextWindow::gutter_width() const
{
    if (!style_.is_source)
        return style_.is_one_line ? 0 : selection_bar_width;
    const int widest = canvas::text_width(line_number_font, std::to_string(editor.document().count()));
    return std::max(least_gutter_width, widest + margin);
}

// In rich text of several lines, unscrolled, this is x = 6 + 4 = 10 and y = 1; scrolled down by
// 16, y is -15.
Point TextWindow::origin() const
{
    return {gutter_width() + margin - bar(Axis::horizontal).position, 1 - bar(Axis::vertical).position};
}

richtext::Position TextWindow::position_at(Point point) const
{
    return editor.layout().position_at(point - origin());
}

// Setting a bar may change the size, and so come here again.
void TextWindow::fit()
{
    auto set_range = [&](Axis axis, int length, int page, ScrollBar::Shown shown) {
        ScrollBar range{style_.is_one_line ? ScrollBar::Shown::never : shown, 0, length, page + 1};
        range.position = range.clamped(bar(axis).position);
        // Setting a bar only when it differs is what ends the recursion through the size message.
        if (range != bar(axis))
            set_bar(axis, range);
    };
    // A client 200 wide with a rich text gutter leaves 200 - 6 - 8 = 186. At width 0 wrapping is
    // turned off.
    const int width = std::max(0, client().width() - gutter_width() - 2 * margin);
    richtext::LayoutOptions options = editor.layout().options();
    options.wraps = style_.wraps && width > 0;
    options.width = style_.is_source ? 0 : width; // source is neither wrapped nor aligned
    editor.set_options(options);
    set_range(Axis::horizontal, width > 0 ? editor.layout().width() : 0, width,
              style_.wraps || style_.is_source ? ScrollBar::Shown::when_needed : ScrollBar::Shown::always);
    set_range(Axis::vertical, editor.layout().height(), std::max(0, client().height() - 2),
              ScrollBar::Shown::always);
    place_caret();
    invalidate();
}

void TextWindow::place_caret()
{
    Rect caret = editor.layout().caret_at(editor.caret()).moved(origin());
    caret.right = saturated(caret.left + 1LL);
    // A caret scrolled under the gutter gets an empty rectangle, so it is not drawn over the
    // numbers.
    set_caret(caret.left < gutter_width() ? Rect{} : caret);
}

void TextWindow::scroll_to(Axis axis, int position)
{
    set_bar_position(axis, bar(axis).clamped(position));
    place_caret();
    invalidate();
}

// Must follow a change of the editor, or bars, caret and listeners stay behind.
void TextWindow::refresh()
{
    fit();
    auto show = [&](Axis axis, int from, int to) {
        // Moves as little as needed. With page 101 and position 0, a caret from 150 to 166 gives
        // 166 - 101 + 1 = 66; from position 200 the same caret gives 150. The near edge wins if
        // the caret does not fit.
        scroll_to(axis, std::min(from, std::max(bar(axis).position, to - bar(axis).page + 1)));
    };
    if (const Rect caret = editor.layout().caret_at(editor.caret()); !client().empty()) {
        show(Axis::horizontal, caret.left, caret.right);
        show(Axis::vertical, caret.top, caret.bottom);
    }
    // The new count is stored before the call, so a callback that refreshes again does not tell
    // the same edit twice.
    if (std::exchange(told_edits_, editor.edits()) != editor.edits())
        on_edit();
    if (std::exchange(told_selection_, editor.selection()) != editor.selection())
        on_selection();
}

void TextWindow::paint()
{
    const Rect area = paint_area();
    const Point corner = origin();
    const richtext::RichLayout& layout = editor.layout();
    const richtext::Range lines =
        layout.lines_between(area.top - corner.y - 1, saturated(1LL * area.bottom - corner.y));
    canvas().fill(area, background);
    layout.draw(canvas(), {corner.x, corner.y + layout.top_of(lines.from)}, lines,
                {text_colour, editor.selection()});
    // Painted last, because text scrolled to the left runs under the gutter and has to be covered.
    if (style_.is_source)
        paint_line_numbers(lines);
}

// Numbers count paragraphs from 1 and are right-aligned 2 pixels from the gutter's edge: in a
// gutter of 32, a number 10 wide starts at 20.
void TextWindow::paint_line_numbers(richtext::Range lines)
{
    const int width = gutter_width();
    const int height = canvas::font_metrics(line_number_font).height();
    canvas().fill({0, 0, width, client().bottom}, gutter_colour);
    for (int paragraph = lines.from.paragraph; paragraph < lines.to.paragraph; ++paragraph) {
        const std::string number = std::to_string(paragraph + 1);
        const int middle = editor.layout().caret_at({paragraph, 0}).centre().y + origin().y;
        canvas().text(
            {width - margin / 2 - canvas::text_width(line_number_font, number), middle - height / 2}, number,
            line_number_font, line_number_colour);
    }
}

} // namespace editor
