#pragma once

#include "window/stock/stock_window.hpp"

#include <set>

namespace window {

// Finds the row that begins with the letters typed one soon after another: "1" and "4" lead to "14". Where
// there is none, the last letter leads on to the next row that begins with it.
class RowSearch {
public:
    int find(std::span<const std::string> texts, int current, char32_t letter); // -1 for none

private:
    std::u32string typed_;
    std::int64_t last_time_ = 0; // of a letter
};

int first_row_with(std::span<const std::string> texts, std::u32string_view letters); // -1 for none

// Rows to choose from: texts, or only their number when somebody else paints them. Only what is in view
// costs anything.
class ListBox : public StockWindow {
public:
    struct Style {
        canvas::Font font = {};
        Colour text_colour = canvas::black;
        Colour background = canvas::white;
        int row_height = 16;
        bool multiple = false;
        bool takes_focus = true; // else it serves a field, which keeps it
        ScrollBar::Shown bar = ScrollBar::Shown::when_needed;

        bool operator==(const Style&) const = default;
    };

    std::function<void(int row, Rect area)> paint_row; // over the background
    std::function<void()> on_selection;                // what the user does
    std::function<void()> on_click;
    std::function<void()> on_double_click;

    int handle(EventMessage& event) override;

    const Style& style() const { return style_; }
    void set_style(const Style& style);

    // These forget the selection. Rows without a height of their own have that of the style.
    void set_texts(std::vector<std::string> texts);
    void set_count(int count, std::vector<int> heights = {});
    void insert_row(int row, std::string text);
    void delete_row(int row);
    void set_row_height(int row, int height);
    int count() const { return count_; }
    const std::vector<std::string>& texts() const { return texts_; }

    bool has_refused_press() const { return refused_press_; } // the last one, and its release means nothing
    int caret_row() const { return caret_; }                  // -1 when there is none
    const std::set<int>& selected_rows() const { return selected_; }
    bool is_selected(int row) const { return selected_.contains(row); }
    void clear_selection();
    void select(int row); // and makes it the caret's; in a list of single rows, only it
    void select_range(int first, int last);

    void set_top_row(int row);
    void bring_into_view(int row);
    int row_height(int row) const;
    int row_at(int y) const; // may lie beyond the last
    Rect row_area(int row);  // empty when it is out of view
    void invalidate_row(int row) { invalidate(row_area(row)); }

private:
    void paint() override;
    void press(int key);
    bool takes_press();
    void select_with_mouse(const EventMessage& event);
    void go_to(int row, bool extends, bool toggles);
    int rows_above(int last_row); // that fit into view with it

    Style style_;
    int count_ = 0;
    std::vector<std::string> texts_;
    std::vector<int> heights_;
    std::set<int> selected_;
    int caret_ = -1;
    int anchor_ = 0;
    int top_ = 0;
    bool refused_press_ = false;
    RowSearch search_;
};

} // namespace window
