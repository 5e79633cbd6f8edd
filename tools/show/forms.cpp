/*
 * Opens forms, plays a script against them and prints what they hold as JSON lines. with_windows
 * is the frame for the commands that open windows: it prepares a presenter, starts the
 * application, calls the given function, lets the desktop run and ends the application. form hands
 * it a function that builds a ShownForm from a layout file. The hooks of the headless presenter
 * lead to list_windows, load_file and save_topmost, and their errors come back through one shared
 * message.
 */
#include "application/application.hpp"
#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/settings/state.hpp"
#include "core/text/encoding.hpp"
#include "core/text/numbers.hpp"
#include "desktop/display.hpp"
#include "drawing/picture_file.hpp"
#include "editor/source_editor.hpp"
#include "forms/container.hpp"
#include "forms/form.hpp"
#include "forms/utilities.hpp"
#include "options.hpp"
#include "tables.hpp"
#include "window/headless_presenter.hpp"

namespace show {

using namespace core;
using namespace forms;

namespace {

std::string_view json_bool(bool value)
{
    return value ? "true" : "false";
}

void list_control(Cveni& control)
{
    Window& window = control.window();
    // The type is one character, repeated zero times if it is 0, which keeps a null character out
    // of the text. A secret control is listed with empty text. The parent is read untested, so
    // even the content of a form needs one.
    print_line(text_printf(
        R"({"id":%d,"parent":%d,"type":%s,"rect":[%d,%d,%d,%d],"text":%s,"shown":%s,"enabled":%s,"focus":%s,"value":%d})",
        control.id, control.parent->id, json_text(std::string(control.type != 0, control.type)), control.x,
        control.y, control.w, control.h, json_text(control.is_secret() ? "" : window.text()),
        json_bool(window.is_visible() && !control.hidden), json_bool(window.is_enabled()),
        json_bool(control.role() == Role::container ? window.has_focus()
                                                    : window.holds(this_desktop().focus())),
        window.send(message::get_value)));
    // Children follow their container, so the lines give the tree from the top down.
    if (auto* container = dynamic_cast<CvenT*>(&control))
        for (const std::unique_ptr<Cveni>& child : container->children)
            list_control(*child);
}

struct ShownForm : Cven {
    Tables tables;

    int handle_event(EventMessage& event) override
    {
        // The sender matters only for events with text, where it keeps the content of a secret
        // control out of the output.
        const Cveni* sender = event.has_text() ? find_by_id(event.id) : nullptr;
        const std::string_view text = sender && sender->is_secret() ? "" : event.text();
        // Printed before the tables answer, so this line comes ahead of any output the answer
        // causes.
        if (event.message == message::value || event.message == message::lookup_request)
            print_line(text_printf(R"({"event":%d,"id":%d,"value":%s})", event.message, event.id,
                                   event.has_text() ? json_text(text) : std::to_string(event.lparam)));
        return tables.answer(event) ? handled : pass_on;
    }
};

void list_windows()
{
    for (Cven* form : open_forms()) {
        print_line(text_printf(R"({"window":%s,"title":%s})", json_text(form->get_name()),
                               json_text(form->window().text())));
        list_control(*form->content);
        // Other kinds of form can be open too, such as a dashboard, and they have no tables to
        // print.
        if (auto* shown = dynamic_cast<ShownForm*>(form))
            shown->tables.print(*shown);
    }
    list_cube_cells();
}

int save_topmost(const Options& options)
{
    const std::optional<std::string> path = options.find("out");
    Window* top = this_desktop().topmost();
    // Having no --out or no window is not a failure; nothing is written then.
    if (!path || !top)
        return 0;
    // Has to come before the picture is read, or changes still waiting to be painted could be
    // missing from it.
    top->update();
    return drawing::save_picture(*path, top->picture().size(),
                                 [&](Cdibdc& context) { return context.draw_bitmap(top->picture(), {}); });
}

void print_state()
{
    // A key a with the value b gives {"state":{"a":"b"}}; without keys the inner object is empty.
    std::string pairs;
    for (const std::string& key : state_store().keys(""))
        pairs += (pairs.empty() ? "" : ",") + json_text(key) + ":" + json_text(state_store().get(key));
    print_line(R"({"state":{)" + pairs + "}}");
}

int read_text(std::string_view path, std::string& text)
{
    if (file_read(path, text) != 0)
        return -1;
    text = as_utf8(std::move(text));
    return 0;
}

// Into an editor or a viewer of the topmost form.
int load_file(int id, std::string_view path)
{
    Cveni* control = open_forms().empty() ? nullptr : open_forms().back()->find_by_id(id);
    if (!control)
        return error_printf("load %d: no such control", id);
    // An editor gets the text at once and its result is returned. Any other control is posted the
    // path, as a string of its own because the view may be gone when the message arrives; an empty
    // path becomes an empty std::any. The 0 then says only that the message was posted.
    auto* target = control->get_interface<EditorInterface>();
    if (!target) {
        control->window().post(message::application, 0, 0, path.empty() ? std::any{} : std::string{path});
        return 0;
    }
    std::string text;
    return editor::read_editor_file(path, text) != 0 ? -1 : target->set_text(text);
}

int fill_tables(const Options& options, ShownForm& form)
{
    const std::vector<std::string> words = options.all("table"); // an id and a file for each
    // "--table 7 a.txt --table 9 b.txt" arrives as 7, a.txt, 9, b.txt, so each round takes two
    // words. The first failure ends the filling.
    for (std::size_t i = 0; i + 1 < words.size(); i += 2) {
        std::string text;
        if (read_text(words[i + 1], text) != 0 ||
            form.tables.fill(form, text_to_int_plain(words[i]), text) != 0)
            return -1;
    }
    return 0;
}

} // namespace

int with_windows(const Options& options, const std::function<int()>& run)
{
    window::HeadlessPresenter headless;
    std::unique_ptr<window::Presenter> display;
    // Display and script are settled before the application starts, so these early returns have
    // nothing to end.
    if (options.find("display") && !(display = desktop::open_display()))
        return -1;
    std::string steps;
    if (const std::optional<std::string> path = options.find("script"); path && read_text(*path, steps) != 0)
        return -1;
    // The hooks hold this by reference, so it must outlive the run. It takes a copy of the
    // message, as last_error may have changed by the time of the report.
    std::optional<std::string> failure;
    headless.add_steps(steps);
    headless.on_list = list_windows;
    headless.on_load = [&](int id, std::string_view path) {
        if (load_file(id, path) != 0)
            failure = last_error().message;
        return !failure;
    };
    headless.on_end = [&] {
        list_windows();
        if (save_topmost(options) != 0)
            failure = last_error().message;
    };

    // With a display, the headless presenter and its hooks are not handed to the application.
    application::start_application(display ? *display : headless);
    // The desktop runs only after a success. With a display it stops once no form is open;
    // otherwise the condition stays false and the end must come from the presenter. The
    // application is ended on both paths.
    if (run() != 0)
        failure = last_error().message;
    else
        this_desktop().run_until([&] { return display && open_forms().empty(); });
    application::end_application();
    // A failed step is reported only if nothing else has failed.
    if (std::string step = headless.take_failure(); !step.empty() && !failure)
        failure = step;
    if (failure)
        return error_text(*failure);
    print_state();
    return 0;
}

int form(const Options& options)
{
    std::string layout;
    if (read_text(options.words[0], layout) != 0)
        return -1;
    // Making a bitmap is the test of the size: one that yields an empty bitmap is refused before
    // any window exists.
    if (canvas::Bitmap{options.size}.empty())
        return error_text("--size WxH");
    return with_windows(options, [&] {
        auto made = std::make_unique<ShownForm>();
        if (made->create({}, options.find("options").value_or("Om0"), "show", layout,
                         text_to_int_plain(options.find("unit").value_or("0"))) != 0)
            return -1;
        // keep_open takes over the form, so from here on it is used through a reference.
        ShownForm& shown = *keep_open(std::move(made));
        shown.show(false);
        Window& window = shown.window();
        // The frame is changed in a copy and set again before the move, so that a fixed size does
        // not stand against --size.
        window::Frame frame = window.frame();
        frame.fixed_size = {};
        window.set_frame(frame);
        window.set_border(false);
        window.move(Rect::at(window.rect().corner(), options.size));
        window_fit_to_screen(window, nullptr);
        shown.show();
        return fill_tables(options, shown);
    });
}

} // namespace show
