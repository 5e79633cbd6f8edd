#include "forms/form.hpp"

#include "core/error_record.hpp"
#include "core/settings/state.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"
#include "core/user_interface.hpp"
#include "forms/container.hpp"
#include "forms/layout/options.hpp"
#include "forms/menu_bar.hpp"

namespace forms {

using namespace core;

namespace {

enum BorderKind { no_border, thin, sizing, tool, sizing_tool };

constexpr std::string_view contents_key = "contenido";

window::Frame frame_for(char kind, int caption, int border)
{
    const bool is_tool = caption != 2 && border >= tool;
    return {.caption = caption != 0,
            .close_box = caption > 0,
            .minimise_box = caption == 2,
            .resizable = border == sizing || (is_tool && border == sizing_tool),
            .tool = is_tool,
            .modal = kind == 'P'};
}

constexpr OptionLetter letters[] = {
    {'t', 2, 1, -1, 2,
     "caption: 0 none, -1 without a close box, 1 with it, 2 with minimising too; a P has 1"},
    {'b', 2, 1, 0, 4, "border: 0 none, 1 fixed, 2 sizing, 3 and 4 the same as a tool window"},
    {'c', 0, 1, 0, 1, "remembers the texts and checks of its fields"},
    {'s', 0, 1, 0, 2, "remembers its place"},
    {'m', 4, 4, 0, 255, "margin inside, in pixels"},
    {'v', 0, 1, 0, 1, "scrolls when it is too low"},
    {'J', 0, 1, 0, 1, "for the form itself"},
};

} // namespace

const OptionLetters form_letters{letters};

Cven::Cven()
{
    type = '.';
    kind = 'O';
}

Cven::~Cven()
{
    close();
}

int Cven::create(WindowRef owner, std::string_view options, std::string_view name, std::string_view layout,
                 int unit)
{
    close();
    kind = take_kind(options, "OP", 'O');
    name_ = name;
    const OptionReader option{letters, options};
    const int caption = option.changed('t', kind == 'O' ? 2 : 1);
    border_kind_ = option('b');
    keeps_contents_ = option('c');
    placement_option_ = option('s');
    option_j = option('J');
    if (no_window_mode()) {
        error_printf("MODO no ventana : %s", name);
        return 1;
    }

    attach(Window::create_top(frame_for(kind, caption, border_kind_), owner));
    window::HandlerRunning running{window()};
    window().set_border(caption == 0 && border_kind_ != no_border);
    create_content(text_printf("TVm%dv%d", option('m'), option('v')), layout, unit);
    take_content_sizes();
    if (keeps_contents_)
        restore_contents();
    collect_open_pages();
    return 0;
}

void Cven::close()
{
    if (!is_open())
        return;
    window::HandlerRunning running{window()};
    const bool was_listed = std::exchange(listed_, false);
    if (std::exchange(keeps_contents_, false))
        save_contents();
    if (was_listed && keeps_placement())
        save_placement();
    if (was_listed && kind == 'P') {
        enable_application_windows(true, &window());
        this_desktop().set_cursor(Cursor::arrow);
    }
    window().destroy();
}

int Cven::run_modal()
{
    SavedAnswer saved;
    if (!is_open())
        return this_desktop().answer;
    show();
    const int answer = wait_with_messages(window());
    close();
    return answer;
}

void Cven::set_menu(Cmenu* menu)
{
    if (menu_bar_)
        menu_bar_->destroy();
    if (menu && is_open())
        menu_bar_ = *add_menu_bar(window(), *menu);
    lay_out();
}

void Cven::set_caption_note()
{
    caption_note_ = process_caption_note();
}

std::string& process_caption_note()
{
    thread_local std::string note;
    return note;
}

void Cven::save_contents()
{
    std::vector<Cveni*> controls;
    if (content)
        static_cast<CvenT&>(*content).collect_controls(controls, CvenT::fields | CvenT::choices);
    std::string contents;
    for (const Cveni* control : controls) {
        std::string value = str_trim(control->kept_value().value_or(""));
        std::ranges::replace(value, '|', ':');
        if (!value.empty())
            contents +=
                text_printf("%d:%s:%s|", control->id, control->role() == Role::field ? "E" : "B", value);
    }
    state_set(name_, contents_key, contents);
}

void Cven::restore_contents()
{
    for (const std::string& field : split_to_list(state_get(name_, contents_key), '|')) {
        std::string_view rest = field;
        const int child = text_to_int_plain(str_token(rest, ':').value_or(""));
        const std::string_view letter = str_token(rest, ':').value_or("");
        if (child < 1 || !is_one_of(letter, "E", "B"))
            return;
        if (letter == "B")
            set_child_check(child, text_to_int_plain(rest));
        else if (Cveni* control = find_by_id(child); control && !control->is_secret())
            set_child_text(child, rest);
    }
}

void Cven::collect_open_pages()
{
    open_pages.clear();
    if (content)
        static_cast<CvenT&>(*content).collect_open_pages(open_pages);
}

Cveni* Cven::find_by_id(int wanted)
{
    return content ? content->find_by_id(wanted) : nullptr;
}

Cveni* Cven::find_by_hwnd(const Window* wanted)
{
    return content ? content->find_by_hwnd(wanted) : nullptr;
}

Cveni* Cven::find_by_accelerator(char32_t letter)
{
    return content ? content->find_by_accelerator(letter) : nullptr;
}

Cveni* Cven::find_first_focus(FocusCandidates& candidates)
{
    return content ? content->find_first_focus(candidates) : nullptr;
}

bool Cven::focus_next(int, TabOrder order)
{
    return content && content->focus_next(0, order);
}

void Cven::enable(bool enabled)
{
    if (content)
        content->enable(enabled);
}

void Cven::measure()
{
    if (content)
        content->measure();
    take_content_sizes();
}

int Cven::handle_message(EventMessage& event)
{
    if (!content)
        return default_processing(event);
    if (event.message == message::application)
        return on_app_message(event);
    if (event.message == message::menu_letter)
        return menu_bar_ ? menu_bar_->send(event.message, event.wparam) : 0;
    if (event.is_command(0))
        return send_event(event.other, message::value, event.id);
    if (event.message == message::value)
        event.id = event.wparam;
    if (event.message == message::destroy) {
        close();
        return 0;
    }
    if (event.message == message::close || is_close_box(event)) {
        // Before the form asks whether to save it. A cell waits while the user is in another program.
        Window* focus = this_desktop().focus();
        commit_edit(window().holds(focus) ? focus : saved_focus_.get());
        if (!is_open())
            return 0;
    }
    event.result = window::not_handled;
    if (handle_event(event) != handled)
        return handle_by_default(event);
    return event.result == window::not_handled ? default_processing(event) : event.result;
}

int Cven::handle_by_default(EventMessage& event)
{
    switch (event.message) {
    case message::move:
    case message::size:
        lay_out();
        return 0;
    case message::activate:
        take_activation(event.wparam != 0);
        return 0;
    case message::key_down:
        return content->handle_event(event) == handled ? 0 : default_processing(event);
    case message::system_command:
        if (!is_close_box(event))
            return default_processing(event);
        [[fallthrough]];
    case message::close:
        close();
        return 0;
    default:
        return Cvencom::handle_message(event);
    }
}

void Cven::lay_out()
{
    const Rect place = window().rect();
    Rect area = window().client();
    x = place.left;
    y = place.top;
    w = area.width();
    h = area.height();
    if (!window().frame().maximised)
        normal_place_ = place;
    if (menu_bar_) {
        area.top = std::min(menu_bar_height(), h);
        menu_bar_->move({0, 0, w, area.top});
    }
    if (content)
        content->window().move(area);
}

void Cven::take_activation(bool active)
{
    Window* focus = this_desktop().focus();
    const bool is_inside = focus != &window() && window().holds(focus);
    if (!active) {
        saved_focus_ = is_inside ? focus : saved_focus_;
        return;
    }
    const WindowRef saved = std::exchange(saved_focus_, {});
    Window* next = saved && saved->is_visible() && saved->is_enabled() ? saved.get() : first_focus_window();
    if (next && !is_inside)
        next->set_focus();
}

} // namespace forms
