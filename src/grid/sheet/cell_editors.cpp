#include "grid/sheet/cell_editors.hpp"

#include "core/text/wildcards.hpp"
#include "database/ado_cursors.hpp"
#include "grid/rules/text_kind.hpp"
#include "window/stock/drop_down.hpp"

namespace grid {

namespace {

using window::DropDown;
using window::TextBox;

// Lets a field work, and tells the editor's parent of what that changed.
template <typename Work>
int watching_text(Window& editor, int changed_code, Work work)
{
    std::string before = editor.text();
    int result = work();
    if (editor.text() != before)
        editor.notify_parent(changed_code);
    return result;
}

class TextEditor : public TextBox {
public:
    int handle(EventMessage& event) override
    {
        if (event.message == message::set_focus)
            notify_parent(editor_notification::text_focused);
        return watching_text(*this, editor_notification::text_changed,
                             [&] { return TextBox::handle(event); });
    }
};

class CheckEditor : public Window {
public:
    explicit CheckEditor(const EditorLook& look)
        : look_(look)
    {
    }

    int handle(EventMessage& event) override
    {
        if (event.message == message::get_value)
            return checked_;
        if (event.message == message::set_value)
            checked_ = event.wparam != 0;
        else if (event.message == message::paint)
            paint();
        else if (event.message == message::set_focus)
            notify_parent(editor_notification::check_focused);
        else if (event.message == message::left_down || event.message == message::left_double_click ||
                 event.is_key_down(key::space))
            toggle();
        else
            return Window::handle(event);
        return 0;
    }

private:
    void toggle()
    {
        checked_ = !checked_;
        invalidate();
        set_focus();
        notify_parent(editor_notification::clicked);
    }

    void paint()
    {
        Cdibdc context{*this};
        context.fill(client(), system_colour::highlight);
        context.fill(client().grown(-1, -1), look_.background);
        paint_check_box(context, client(), checked_, system_colour::highlight);
    }

    EditorLook look_;
    bool checked_ = false;
};

// The texts of a field that match a search, without regard to letter case and accents.
std::vector<std::string> matching_texts(database::Ccursor& cursor, std::string_view field,
                                        std::string_view search)
{
    std::vector<std::string> texts;
    std::string pattern = folded(search);
    try {
        database::AdoFieldRef bound{cursor, field};
        for (int row = 0; row < cursor.Count() && cursor.Goto(row) >= 0; ++row) {
            std::string text = bound.value().to_text();
            if (pattern.empty() || core::pattern_compare(folded(text), pattern) == 0)
                texts.push_back(std::move(text));
        }
    } catch (const std::exception&) { // a cursor that is closed or lacks the field offers nothing
    }
    return texts;
}

void fill_from_cursor(DropDown& box, const SheetColumn& column)
{
    std::string typed = box.text();
    box.set_texts(matching_texts(*column.cursor, column.list_field, typed));
    auto begins_so = [&](const std::string& text) { return folded(text).starts_with(folded(typed)); };
    auto found = typed.empty() ? box.texts().end() : std::ranges::find_if(box.texts(), begins_so);
    if (found != box.texts().end())
        box.select(found - box.texts().begin());
    else
        box.set_text(typed);
}

std::shared_ptr<Window> create_drop_down(Window& sheet, const SheetColumn& column, const EditorLook& look)
{
    std::shared_ptr<DropDown> made = sheet.add_child<DropDown>(column.control_id);
    DropDown& box = *made;
    box.set_kind(DropDown::Kind::editable);
    box.set_style({look.font, look.text, look.background, canvas::font_metrics(look.font).height() + 2});
    box.on_selection = [&box] { box.notify_parent(editor_notification::row_chosen); };
    box.on_close_up = [&box] { box.notify_parent(editor_notification::list_closed); };
    box.on_drop = [&box, column] {
        if (column.kind == SheetColumn::Kind::cursor_drop_down && column.cursor)
            fill_from_cursor(box, column);
        box.notify_parent(editor_notification::list_drops);
    };
    Window& field = *box.children().front();
    field.procedure = [whole = std::weak_ptr{made}, usual = field.procedure](EventMessage& event) {
        std::shared_ptr<DropDown> held = whole.lock();
        if (!held)
            return 0;
        if (event.message == message::set_focus)
            held->notify_parent(editor_notification::list_focused);
        if (event.message != message::character && event.message != message::paste)
            return usual(event);
        return watching_text(*held, editor_notification::list_text_changed, [&] { return usual(event); });
    };
    return made;
}

} // namespace

std::shared_ptr<Window> create_cell_editor(Window& sheet, const SheetColumn& column, const EditorLook& look)
{
    if (column.kind == SheetColumn::Kind::image || !sheet.is_alive())
        return nullptr;
    if (column.kind == SheetColumn::Kind::check)
        return sheet.add_child<CheckEditor>(column.control_id, look);
    if (column.drops_down())
        return create_drop_down(sheet, column, look);
    std::shared_ptr<TextEditor> box = sheet.add_child<TextEditor>(column.control_id);
    box->set_style({.font = look.font, .text_colour = look.text, .background = look.background});
    return box;
}

Rect editor_rect(const SheetColumn& column, Rect cell)
{
    if (column.kind == SheetColumn::Kind::check)
        return Rect::at({cell.left + 2, cell.top + (cell.height() - check_box_size + 1) / 2},
                        {check_box_size, check_box_size});
    return column.drops_down() ? cell.grown(1, 1)
                               : Rect{cell.left + 2, cell.top + 1, cell.right, cell.bottom};
}

void place_caret(Window& editor, std::optional<Point> clicked_on_screen)
{
    auto* box = dynamic_cast<TextBox*>(editor.children().empty() ? &editor : editor.children().front().get());
    if (!box)
        return;
    if (!clicked_on_screen)
        return box->select_all();
    std::size_t position = box->position_at({box->from_screen(*clicked_on_screen).x, 0});
    box->select(position, position);
}

bool has_open_list(const Window& editor)
{
    auto* box = dynamic_cast<const DropDown*>(&editor);
    return box && box->is_dropped();
}

void paint_check_box(Cdibdc& context, Rect box, bool checked, Colour ink)
{
    context.pen.alta(canvas::PenStyle::solid, 1, system_colour::grey_text);
    context.rectangle(box.left + 1, box.top + 1, box.right - 2, box.bottom - 2, drawing::FrameMode::sides);
    for (int column = 0; checked && column < 7; ++column)
        context.fill(Rect::at(box.corner() + Point{3 + column, 8 - std::abs(column - 2)}, {1, 3}), ink);
}

} // namespace grid
