#include "drawing/interface_style.hpp"
#include "forms/edit/edit.hpp"
#include "forms/form.hpp"
#include "forms/lists/row_drawing.hpp"
#include "forms/utilities.hpp"
#include "window/presenter.hpp"

namespace forms {

namespace {

constexpr int list_id = 10;
constexpr int lines_shown = 15;
constexpr int icon_room = 20;
constexpr int icon_size = 16;

} // namespace

void CvenE::ask_for_suggestions()
{
    SuggestionRequest request{id, box_.text()};
    EventMessage event{.message = message::suggestion_request, .wparam = id, .data = &request};
    if (tell_parent(event) != handled || !box_.has_focus())
        return;
    if (request.text.empty() || request.suggestions.empty())
        return close_suggestion_list();
    offered_ = std::move(request);
    for (std::string& suggestion : offered_.suggestions)
        suggestion += ' ';
    if (!suggestion_list_open())
        open_suggestion_list();
    suggestion_list_->set_texts(offered_.suggestions);
    place_suggestion_list();
    Window& popup = suggestion_list_->top();
    if (!popup.is_shown())
        this_desktop().presenter().slide(popup, {});
    popup.show();
}

// The field keeps the focus and hands the list its keys.
void CvenE::open_suggestion_list()
{
    const std::shared_ptr<Window> popup = Window::create_top(window::popup_frame, box_);
    popup->procedure = [this, &popup = *popup](EventMessage& event) {
        if (event.message == message::turned_away && event.other != WindowRef{box_})
            close_suggestion_list();
        return popup.handle(event);
    };
    const drawing::Cdibfon& font = drawing::interface_font(1);
    suggestion_list_ = popup->add_child<window::ListBox>(list_id);
    suggestion_list_->set_border(true);
    suggestion_list_->set_style(
        {.font = font.value(),
         .row_height = std::max(font.line_height(), offered_.icons.empty() ? 0 : icon_size),
         .takes_focus = false});
    suggestion_list_->paint_row = [this](int row, Rect area) { draw_suggestion(row, area); };
    suggestion_list_->on_double_click = [this] { choose_suggestion(); };
}

void CvenE::place_suggestion_list()
{
    if (!suggestion_list_open())
        return;
    const drawing::Cdibfon& font = drawing::interface_font(1);
    const Rect field = box_.screen_rect();
    int width = field.width();
    for (const std::string& suggestion : offered_.suggestions)
        width = std::max(width, std::min(font.text_width(" " + suggestion), screen_width() - field.left));
    width += (offered_.icons.empty() ? 0 : icon_room) +
             (std::ssize(offered_.suggestions) >= lines_shown ? scroll_bar_thickness : 0);
    const Size size{width, std::min(lines_shown * font.line_height(), screen_height() - field.bottom)};
    suggestion_list_->top().move(Rect::at({field.left, field.bottom}, size));
    suggestion_list_->move(Rect::at({}, size));
}

void CvenE::draw_suggestion(int row, Rect area)
{
    Cdibdc context{*suggestion_list_};
    context.font = drawing::interface_font(1);
    paint_item_background(context, area, suggestion_list_->is_selected(row));
    if (row < std::ssize(offered_.icons) && !offered_.icons[row].empty()) {
        context.draw_icon(offered_.icons[row], area.left, area.top);
        area.left += icon_room;
    }
    const std::string& text = offered_.suggestions[row];
    context.text(area.left + 2, area.centre().y, text.substr(0, text.find('~')), "v1");
}

void CvenE::press_in_suggestions(int pressed)
{
    if (pressed == key::up || pressed == key::down) {
        suggestion_list_->send(message::key_down, pressed);
    } else if (pressed == key::enter) {
        choose_suggestion();
        box_.post(message::key_down, key::enter);
    } else if (pressed == key::escape) {
        close_suggestion_list();
        restore_text();
    }
}

void CvenE::choose_suggestion()
{
    const int row = suggestion_list_->caret_row();
    close_suggestion_list();
    if (row >= 0)
        box_.set_text(offered_.suggestions[row]);
    box_.modified = true;
    box_.post(commit_request);
}

void CvenE::close_suggestion_list()
{
    if (const std::shared_ptr<window::ListBox> list = std::exchange(suggestion_list_, nullptr))
        list->top().destroy();
}

void CvenE::restore_text()
{
    box_.set_text(std::string{saved_text_});
    use_up_escape();
}

} // namespace forms
