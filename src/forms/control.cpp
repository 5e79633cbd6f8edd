#include "forms/control.hpp"

#include "core/system/library_environment.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "forms/form.hpp"

namespace forms {

using namespace core;

namespace {

int outer_size(int inner, int margin_before, int margin_after, int border)
{
    if (inner == 0)
        return 0;
    const int size = std::abs(inner) + std::max(margin_before, 0) + std::max(margin_after, 0) + 2 * border;
    return inner < 0 ? -size : size;
}

// A second, third or fourth copy of the program is told from the first by its backgrounds.
bool is_title_of_further_copy(std::string_view title)
{
    const std::string& name = library_environment().program_name;
    const int length = static_cast<int>(character_count(name)) + 1;
    return std::ranges::any_of(std::string_view{"234"}, [&](char number) {
        return !name.empty() && str_compare(title, name + number, CompareMode::ignore_case, length) == 0;
    });
}

} // namespace

Cveni::Cveni(Cvencon& parent, int id, char type, char kind)
    : parent(&parent)
    , id(id)
    , type(type)
    , kind(kind)
{
}

Cveni::~Cveni()
{
    if (!window_)
        return;
    window_->procedure = nullptr;
    window_->control.reset();
    window_->destroy();
}

Window& Cveni::window() const
{
    thread_local const std::shared_ptr<Window> none = std::make_shared<Window>();
    return window_ ? *window_ : *none;
}

Window& Cveni::parent_window() const
{
    return parent->window();
}

void Cveni::attach(std::shared_ptr<Window> own)
{
    window_ = std::move(own);
    window_->control = this;
    window_->procedure = [this](EventMessage& event) {
        if (event.message != message::command)
            event.id = id;
        else if (event.id == 0)
            event.id = event.wparam & 0xFFFF;
        return handle_message(event);
    };
}

Cven* Cveni::get_window()
{
    return parent ? parent->get_window() : nullptr;
}

// Containers only arrange: the name stays when a control is moved to another row.
std::string Cveni::get_name() const
{
    const Cveni* owner = parent;
    while (owner && owner->role() == Role::container)
        owner = owner->parent;
    if (!owner)
        return {};
    return owner->get_name() + "." + (id < first_automatic_id ? std::to_string(id) : "");
}

void Cveni::dump(std::string& lines)
{
    constexpr std::string_view axis = "%4d %4d |%4d %4d |%4d %4d |";
    const std::string text = is_secret() ? "" : window().text();
    lines += text_printf("%5d %5d |", parent ? parent->id : 0, id);
    lines += text_printf(axis, x, w, size_w, inner_w, margin_before_w, margin_after_w);
    lines += text_printf(axis, y, h, size_h, inner_h, margin_before_h, margin_after_h);
    lines += text_printf("%d%d %c%c  [%s]%d  {0x%X - %d - oc:%d}\r\n", static_cast<int>(tab_stop), border,
                         type, kind ? kind : ' ', text, static_cast<int>(character_count(text)),
                         window().id(), int{window().is_alive()}, int{hidden});
    if (shift_held() && control_held() && is_one_of(type, 'B', 'E', 'S') && !is_secret())
        window().set_text(text_printf("%s {{%d}}", text, id));
}

void Cveni::set_hidden(bool hide)
{
    if (!parent)
        return;
    hidden = hide;
    Cvencon& container = *parent;
    container.arrange();
    (container.parent ? *container.parent : container).invalidate();
    if (hide)
        pass_focus_on();
}

// What is typed next would go into a field that nobody sees or, without a focus, press the buttons of its
// letters.
void Cveni::pass_focus_on()
{
    if (parent && window().holds(this_desktop().focus()) && !parent->focus_next(id, TabOrder::forwards))
        this_desktop().set_focus(nullptr);
}

bool Cveni::end_entry()
{
    commit_pending();
    return true;
}

int Cveni::background_style()
{
    if (background_style_ < 0)
        background_style_ = parent                                      ? parent->background_style()
                            : is_title_of_further_copy(window().text()) ? 2
                                                                        : 0;
    return background_style_;
}

int Cveni::outer_width() const
{
    return outer_size(inner_w, margin_before_w, margin_after_w, border_width());
}

int Cveni::outer_height() const
{
    return outer_size(inner_h, margin_before_h, margin_after_h, border_width());
}

int Cveni::tell_parent(EventMessage& event)
{
    if (!parent || !window().is_alive())
        return handled;
    window::HandlerRunning running{window()};
    event.window = window();
    event.id = id;
    return parent->handle_event(event);
}

int Cveni::report(int lparam, std::any data)
{
    EventMessage event{.message = message::value, .wparam = id, .lparam = lparam, .data = std::move(data)};
    return tell_parent(event);
}

int Cveni::notify(int code, int lparam, std::any data)
{
    EventMessage event = command_event(code, id, lparam, std::move(data));
    return tell_parent(event);
}

void Cveni::set_inner_size(int width, int height)
{
    if (inner_w == unset)
        inner_w = std::clamp(width, -largest_size, largest_size);
    if (inner_h == unset)
        inner_h = std::clamp(height, -largest_size, largest_size);
}

void Cveni::follow_text()
{
    const int width_before = std::exchange(inner_w, unset);
    const TabStop stop = tab_stop;
    measure();
    tab_stop = stop;
    if (inner_w == width_before || !parent)
        return;
    size_w = std::abs(outer_width());
    parent->window().invalidate();
    parent->arrange();
}

int Cvencon::next_auto_id()
{
    return parent ? parent->next_auto_id() : first_automatic_id;
}

void Cvencon::invalidate()
{
    window().invalidate();
    for (const std::unique_ptr<Cveni>& child : children)
        child->invalidate();
}

int Cvencon::send_event(WindowRef window, int message, int wparam, int lparam, std::any data)
{
    window::HandlerRunning running{this->window()};
    EventMessage event{.window = window,
                       .message = message,
                       .wparam = wparam,
                       .lparam = lparam,
                       .id = wparam,
                       .data = std::move(data)};
    return handle_event(event);
}

Window* Cvencon::first_focus_window()
{
    FocusCandidates candidates;
    Cveni* marked = find_first_focus(candidates);
    Cveni* first = marked ? marked : candidates.preferred ? candidates.preferred : candidates.any;
    return first ? &first->window() : nullptr;
}

void Cvencon::discard(std::unique_ptr<Cveni> control)
{
    if (!control)
        return;
    Cveni& closing = *control;
    window::HandlerRunning running{closing.window()};
    this_desktop().free_later(closing.window(), std::move(control));
    closing.window().destroy();
    closing.parent = nullptr;
}

int Cvencon::handle_message(EventMessage& event)
{
    Cveni* sender = control_of(event.other.get());
    if (!sender || sender == this ||
        !is_one_of(event.message, message::command, message::draw_item, message::measure_item,
                   message::notify))
        return default_processing(event);
    event.id = sender->id;
    return sender->handle_reflected(event);
}

void Cvencom::invalidate()
{
    window().invalidate();
    if (content)
        content->invalidate();
}

void Cvencom::create_content(std::string_view code, std::string_view layout, int unit)
{
    std::unique_ptr<Cveni> made = code.starts_with('T') ? create_control(*this, content_id, code) : nullptr;
    discard(std::move(content));
    content.reset(static_cast<Cvencon*>(made.release()));
    if (!content)
        return;
    content->apply_layout(layout, unit);
    content->measure();
}

void Cvencom::take_content_sizes()
{
    if (!content)
        return;
    size_w = content->size_w;
    size_h = content->size_h;
    inner_w = content->inner_w;
    inner_h = content->inner_h;
}

void Cvencom::fit_content()
{
    if (content)
        content->window().move(window().client());
}

Cveni* control_of(const Window* window)
{
    Cveni* const* control = window ? std::any_cast<Cveni*>(&window->control) : nullptr;
    return control ? *control : nullptr;
}

Cveni* control_around(Window* window)
{
    while (window && !control_of(window))
        window = window->parent();
    return control_of(window);
}

void commit_edit(Window* focus)
{
    if (Cveni* control = control_around(focus)) {
        window::HandlerRunning running{*focus};
        control->commit_pending();
    }
}

void commit_focused_edit()
{
    commit_edit(this_desktop().focus());
}

bool end_focused_entry()
{
    Cveni* control = control_around(this_desktop().focus());
    if (!control)
        return true;
    window::HandlerRunning running{control->window()};
    return control->end_entry();
}

char take_kind(std::string_view& options, std::string_view kinds, char otherwise)
{
    if (options.empty() || kinds.find(options.front()) == kinds.npos)
        return otherwise;
    const char kind = options.front();
    options.remove_prefix(1);
    return kind;
}

} // namespace forms
