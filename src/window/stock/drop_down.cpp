#include "window/stock/drop_down.hpp"

#include "core/text/text.hpp"
#include "window/desktop.hpp"
#include "window/presenter.hpp"

namespace window {

namespace colours = canvas::system_colour;

namespace {

constexpr int inset = 3;
constexpr Colour outline_colour = 0xC0C0C0;

} // namespace

void DropDown::set_kind(Kind kind)
{
    kind_ = kind;
    if (kind == Kind::choice)
        return;
    field_ = add_child<TextBox>(0);
    // Its keys and its focus are those of the whole.
    field_->procedure = [whole = WindowRef{*this}, field = field_.get()](EventMessage& event) {
        if (whole && (event.message == message::key_down || event.message == message::kill_focus))
            whole->send(event);
        return event.message == message::key_down ? 0 : field->handle(event);
    };
    if (kind != Kind::editable_and_open)
        return;
    take_list(add_child<ListBox>(0));
    // What is being typed elsewhere ends before a row is chosen, and may keep the focus.
    list_->procedure = [field = field_.get(), list = list_.get()](EventMessage& event) {
        const bool is_press = core::is_one_of(event.message, message::left_down, message::left_double_click);
        return is_press && !field->take_focus() ? 0 : list->handle(event);
    };
}

void DropDown::set_style(const ListBox::Style& style)
{
    if (std::exchange(style_, style) == style)
        return;
    if (field_)
        field_->set_style({style.font, style.text_colour, style.background});
    if (list_)
        take_list(list_);
    invalidate();
}

std::string DropDown::text() const
{
    return field_ ? field_->text() : selection_ >= 0 ? texts_[selection_] : "";
}

void DropDown::set_texts(std::vector<std::string> texts)
{
    close_up();
    texts_ = std::move(texts);
    if (list_)
        list_->set_texts(texts_);
    select(-1);
}

int DropDown::select(int row)
{
    search_ = {}; // the next letter may be for another record
    selection_ = row >= 0 && row < std::ssize(texts_) ? row : -1;
    if (field_) {
        field_->set_text(selection_ >= 0 ? texts_[row] : "");
        field_->select_all();
    }
    if (list_) {
        list_->select(selection_);
        list_->bring_into_view(selection_);
    }
    invalidate();
    return selection_;
}

void DropDown::choose(int row)
{
    if (row == selection() || row < 0 || row >= std::ssize(texts_))
        return;
    HandlerRunning running{*this}; // the list is a top-level window of its own, and the form may close
    select(row);
    if (on_selection)
        on_selection();
}

void DropDown::take_list(std::shared_ptr<ListBox> list)
{
    list_ = std::move(list);
    ListBox::Style style = style_;
    style.takes_focus = false;
    list_->set_style(style);
    list_->set_border(true);
    list_->set_texts(texts_);
    list_->select(selection_);
    // The list may outlive this window by a handler.
    auto if_alive = [this, self = WindowRef{*this}](auto action) {
        return [=, this](auto... arguments) {
            if (self)
                action(*this, arguments...);
        };
    };
    list_->on_click = if_alive([](DropDown& self) {
        const int row = self.list_ ? self.list_->caret_row() : -1;
        self.close_up();
        self.choose(row);
    });
    if (paint_row)
        list_->paint_row = if_alive([](DropDown& self, int row, Rect area) {
            if (const std::shared_ptr<ListBox> list = self.list_)
                self.paint_row(list->canvas(), row, area, Place::list, list->is_selected(row));
        });
}

void DropDown::drop()
{
    HandlerRunning running{*this};
    if (!list_ && on_drop)
        on_drop();
    if (list_ || texts_.empty() || !is_alive())
        return;
    take_list(create_top<ListBox>(popup_frame, *this));
    list_->procedure = [this, self = WindowRef{*this}, list = list_.get()](EventMessage& event) {
        if (event.message == message::turned_away && self && !holds(event.other.get()))
            close_up();
        if (event.message == message::mouse_move && list->row_at(event.point.y) < list->count())
            list->select(list->row_at(event.point.y));
        return list->handle(event);
    };
    selection_before_ = selection();
    const Rect field = screen_rect();
    const Rect screen = this_desktop().presenter().screen();
    const int below = screen.bottom - field.bottom, above = field.top - screen.top;
    const int wanted = std::min(static_cast<int>(texts_.size()), most_rows) * style_.row_height + 2;
    const bool drops = wanted <= below || below >= above;
    const int height = std::min(wanted, drops ? below : above);
    const int width = std::min(std::max(field.width(), dropped_width), screen.width());
    const int left = std::max(std::min(field.left, screen.right - width), screen.left);
    list_->move(Rect::at({left, drops ? field.bottom : field.top - height}, {width, height}));
    list_->bring_into_view(selection_);
    list_->show();
    invalidate();
}

void DropDown::close_up()
{
    if (!is_dropped())
        return;
    std::exchange(list_, nullptr)->destroy();
    invalidate();
    if (on_close_up)
        on_close_up();
}

Rect DropDown::field_area()
{
    if (kind_ == Kind::editable_and_open)
        return {inset, inset, client().right - inset, inset + style_.row_height};
    return {inset, inset, client().right - button_width - 1, client().bottom - inset};
}

void DropDown::place_parts()
{
    const int height = font_metrics(style_.font).height();
    if (const Rect area = field_area(); field_)
        field_->move(Rect::at({area.left, area.centre().y - height / 2}, {area.width(), height}));
    if (kind_ == Kind::editable_and_open)
        list_->move({0, field_area().bottom + inset, client().right, client().bottom});
}

int DropDown::handle(EventMessage& event)
{
    switch (event.message) {
    case message::paint:
        paint();
        return 0;
    case message::size:
        place_parts();
        return 0;
    case message::set_text:
        if (field_)
            field_->set_text(event.text());
        return 0;
    case message::set_focus:
        if (field_)
            field_->set_focus();
        invalidate();
        return 0;
    case message::kill_focus:
    case message::enable:
    case message::destroy:
        if (!holds(event.other.get()))
            close_up();
        invalidate();
        return 0;
    case message::left_down:
    case message::left_double_click:
        if (take_focus())
            is_dropped() ? close_up() : drop();
        return 0;
    case message::wheel:
        if (!holds(this_desktop().focus()))
            return Window::handle(event);
        choose(selection() + (event.lparam > 0 ? -1 : 1));
        return 0;
    case message::character: {
        RowSearch word = search_;
        choose(word.find(texts_, selection_, event.wparam));
        search_ = word; // which the choice has ended, and the next letter continues
        return 0;
    }
    case message::key_down:
        return press(event) || !field_ ? 0 : field_->handle(event);
    default:
        return Window::handle(event);
    }
}

bool DropDown::press(EventMessage& event)
{
    const int pressed = event.wparam, last = static_cast<int>(texts_.size()) - 1;
    const int current = has_typed_text() ? -1 : is_dropped() ? list_->caret_row() : selection_;
    if (pressed == key::function(4) || (alt_held() && core::is_one_of(pressed, key::up, key::down))) {
        is_dropped() ? close_up() : drop();
    } else if (is_dropped() && core::is_one_of(pressed, key::enter, key::escape, key::tab)) {
        close_up();
        choose(pressed != key::escape ? current : has_typed_text() ? -1 : selection_before_);
    } else if (core::is_one_of(pressed, key::up, key::down, key::page_up, key::page_down)) {
        const int typed = has_typed_text() ? first_row_with(texts_, characters_of(field_->text())) : -1;
        const int distance = pressed == key::up || pressed == key::down ? 1 : most_rows - 1;
        const bool goes_up = pressed == key::up || pressed == key::page_up;
        choose(typed >= 0 ? typed : std::min(last, std::max(0, current + (goes_up ? -distance : distance))));
    } else if (!field_ && core::is_one_of(pressed, key::home, key::end)) {
        choose(pressed == key::home ? 0 : last);
    } else {
        return false;
    }
    return true;
}

void DropDown::paint()
{
    canvas::Canvas& out = canvas();
    out.shape({.box = client()}, {.colour = outline_colour}, {style_.background});
    if (kind_ != Kind::editable_and_open) {
        const Rect button{client().right - button_width, 2, client().right - 2, client().bottom - 2};
        out.shape({.box = button}, {.colour = outline_colour},
                  {is_dropped() ? colours::button_light : colours::button_face});
        const Point tip = button.centre() + Point{0, 2};
        const Point arrow[] = {tip, tip + Point{-3, -3}, tip + Point{3, -3}};
        const Colour ink = is_enabled() ? colours::window_text : colours::button_shadow;
        out.shape({.kind = canvas::Shape::Kind::polygon, .points = arrow}, {.colour = ink}, {ink});
    }
    if (field_)
        return;
    const Rect area = field_area();
    const bool is_marked = has_focus() && !is_dropped();
    canvas::SavedState saved{out};
    out.clip(area);
    if (is_marked)
        out.fill(area, colours::highlight);
    if (paint_row && selection_ >= 0)
        paint_row(out, selection_, area, Place::field, is_marked);
    else
        out.text({area.left + 2, area.centre().y - font_metrics(style_.font).height() / 2}, text(),
                 style_.font, is_marked ? colours::highlight_text : style_.text_colour);
}

} // namespace window
