#pragma once

#include "grid/sheet/column_set.hpp"

// The windows in which the cells of a sheet are edited. A check box takes `set_value` and `get_value`, the
// others a text.
namespace grid {

// Their commands to the sheet, which passes the first two on as commands and the others as requests.
namespace editor_notification {
constexpr int clicked = 0;
constexpr int row_chosen = 1;
constexpr int list_focused = 3;
constexpr int list_text_changed = 5;
constexpr int check_focused = 6;
constexpr int list_drops = 7;
constexpr int list_closed = 8;
constexpr int text_focused = 0x100;
constexpr int text_changed = 0x300;
} // namespace editor_notification

struct EditorLook {
    canvas::Font font;
    Colour text;
    Colour background;
};

constexpr int check_box_size = 14;

// As a child of the sheet's window, with the id of the column. Null for a column of images.
std::shared_ptr<Window> create_cell_editor(Window& sheet, const SheetColumn& column, const EditorLook& look);

Rect editor_rect(const SheetColumn& column, Rect cell);
void place_caret(Window& editor, std::optional<Point> clicked_on_screen); // without a click, all is selected
bool has_open_list(const Window& editor);

void paint_check_box(Cdibdc& context, Rect box, bool checked, Colour ink);

} // namespace grid
