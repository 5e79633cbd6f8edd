#pragma once

#include "richtext/editor.hpp"
#include "window/desktop.hpp"

namespace editor {

// The one window in which rich text and source code are edited: keys, mouse, clipboard and scrolling around
// a RichEditor. Whoever changes that editor calls `refresh`.
class TextWindow : public window::Window {
public:
    struct Style {
        bool is_source = false; // plain text in and out, with line numbers
        bool wraps = true;
        bool is_one_line = false;
        richtext::CharacterFormat format = {}; // of plain texts
    };

    richtext::RichEditor editor;
    bool read_only = false;
    std::size_t limit = SIZE_MAX; // of what typing and pasting may bring the text to
    canvas::Colour text_colour = canvas::system_colour::window_text;
    canvas::Colour background = canvas::system_colour::window;
    std::function<void()> on_edit = [] {};
    std::function<void()> on_selection = [] {};

    explicit TextWindow(Style style);

    const Style& style() const { return style_; }
    int handle(window::EventMessage& event) override;
    void refresh(); // shows the caret, and tells what has changed

    // Plain text or RTF. Nothing, with a recorded error, when the user interrupts a long one.
    std::optional<richtext::RichDocument> document_of(std::string_view text) const;
    void set_document(richtext::RichDocument document);
    int load(std::string_view text); // answers 0, or -1 and leaves the text that it had
    std::string text() const override { return plain_text_of(editor.document()); }
    std::string plain_text_of(const richtext::RichDocument& document) const;

    richtext::Position position_at(canvas::Point point) const;
    bool can_paste() const;

private:
    // text_window.cpp
    canvas::Point origin() const; // of the document
    int gutter_width() const;
    void fit();
    void place_caret();
    void scroll_to(window::Axis axis, int position);
    void paint();
    void paint_line_numbers(richtext::Range lines);

    // text_window_input.cpp
    bool take_input(window::EventMessage& event);
    void press_key(int key);
    std::optional<richtext::Position> target_of(int key, int x);
    void type(char32_t character);
    void follow_mouse(const window::EventMessage& pressed);
    void select_units(richtext::Range first, richtext::Range last);
    void copy();
    void paste();
    bool has_room_for(std::size_t bytes);

    const Style style_;
    std::string line_end_ = "\r\n"; // as the source had them
    std::optional<int> wanted_x_;   // while the caret goes up and down
    int told_edits_ = 0;
    richtext::Range told_selection_;
};

} // namespace editor
