#pragma once

#include "window/stock/list_box.hpp"
#include "window/stock/text_box.hpp"

namespace window {

// A field with a list of texts under it.
class DropDown : public Window {
public:
    enum class Kind { choice, editable, editable_and_open };
    enum class Place { field, list };

    static constexpr int button_width = 18;
    static constexpr int most_rows = 16;

    int dropped_width = 0; // at least that of the field
    std::function<void(canvas::Canvas&, int row, Rect area, Place place, bool selected)>
        paint_row;                      // over the background
    std::function<void()> on_selection; // by the user
    std::function<void()> on_drop;      // before the list opens, which it may fill
    std::function<void()> on_close_up;

    void set_kind(Kind kind); // once, before it is used
    void set_style(const ListBox::Style& style);
    int handle(EventMessage& event) override;
    std::string text() const override;

    void set_texts(std::vector<std::string> texts);
    const std::vector<std::string>& texts() const { return texts_; }
    int selection() const { return has_typed_text() ? -1 : selection_; }
    int select(int row); // answers it, or -1 for one that is not there

    bool is_dropped() const { return list_ && kind_ != Kind::editable_and_open; }
    void drop();
    void close_up();

private:
    bool has_typed_text() const { return field_ && field_->modified; } // which is that of no row
    Rect field_area();
    void place_parts();
    void take_list(std::shared_ptr<ListBox> list);
    void choose(int row);
    bool press(EventMessage& event);
    void paint();

    Kind kind_ = Kind::choice;
    ListBox::Style style_;
    std::vector<std::string> texts_;
    int selection_ = -1;
    int selection_before_ = -1; // the list was opened: Escape brings it back
    RowSearch search_;
    std::shared_ptr<TextBox> field_;
    std::shared_ptr<ListBox> list_;
};

} // namespace window
