#pragma once

#include "window/stock/stock_window.hpp"

namespace window {

// Line ends of any kind become CR LF.
std::u32string characters_of(std::string_view text);

// Plain text to read and edit. Positions count characters; a line ends with CR LF.
class TextBox : public StockWindow {
public:
    struct Style {
        canvas::Font font = {};
        Colour text_colour = canvas::black;
        Colour background = canvas::white;
        int alignment = 0; // 0 left, 1 centre, 2 right
        bool multiline = false;
        bool scrolls_sideways = false; // else several lines are wrapped
        bool password = false;         // shows dots, and nothing can be copied
        bool read_only = false;
        bool keeps_selection_shown = false; // without the focus too
        std::size_t limit = 0;              // of what is typed or pasted; 0 is none

        bool operator==(const Style&) const = default;
    };
    struct Range {
        std::size_t start = 0;
        std::size_t end = 0;

        bool empty() const { return start == end; }
    };

    bool modified = false; // by the user; setting the text clears it

    TextBox();
    int handle(EventMessage& event) override;
    std::string text() const override;

    const Style& style() const { return style_; }
    void set_style(const Style& style);

    std::size_t length() const { return text_.size(); }
    Range selection() const { return {std::min(anchor_, caret_), std::max(anchor_, caret_)}; }
    std::string selected_text() const;
    void select(std::size_t anchor, std::size_t caret); // both are kept inside the text
    void select_all();                                  // what is in view stays there
    void drop_selection() { select(caret_, caret_); }
    std::size_t position_at(Point point);
    void replace_selection(std::string_view text); // as the user would
    bool can_undo() const { return before_.has_value(); }

private:
    struct Snapshot {
        std::u32string text;
        Range selection;
    };

    // text_box.cpp
    void edit(int message);
    void type(char32_t character);
    void press(int key);
    std::optional<std::size_t> destination(int key);
    std::size_t step(std::size_t position, bool forwards) const;
    std::size_t word_edge(std::size_t position, bool forwards) const;
    void select_with_mouse(const EventMessage& event);

    // text_box_view.cpp
    void lay_out();
    void show_caret();
    void scroll_to(Point offset);
    void paint() override;
    int line_height() const;
    int width_of(Range range) const;
    std::string shown(Range range) const;
    std::size_t line_of(std::size_t position) const;
    std::size_t last_position_in(std::size_t line) const;
    int line_left(Range line);
    Point place_of(std::size_t position);

    Style style_;
    std::u32string text_;
    std::size_t anchor_ = 0;
    std::size_t caret_ = 0;
    std::optional<Snapshot> before_; // one step back, and forth again
    bool is_typing_ = false;         // a run of typed characters is one step
    bool types_decimal_ = false;     // the keypad's key for it is down, whatever that types
    std::vector<Range> lines_{{}};   // without their ends
    int widest_ = 0;
    Point offset_; // pixels to the right, lines down
};

} // namespace window
