#include "forms/dialogs/user_interface.hpp"

#include "core/error_record.hpp"
#include "core/system/library_environment.hpp"
#include "drawing/interface_style.hpp"
#include "forms/controls/static.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "forms/dialogs/progress.hpp"
#include "window/presenter.hpp"

namespace forms {

using core::text_printf;
using core::translate;

namespace {

class ComErrorDialog : public Cven {
public:
    void run(const core::FaultReport& fault)
    {
        if (create(owner_window(), "Pb2", "err", layout(fault), 8) != 0)
            return;
        this_desktop().presenter().beep();
        send_to_child(icon, message::set_icon, 0, 0, std::string{stock_icon::error});
        set_child_text(description, fault.description);
        set_title(core::program_title(translate("ERROR")));
        for (int heading : {code, meaning, source})
            set_child_text_color(heading, 0x800000);
        run_modal();
    }

    int handle_event(EventMessage& event) override
    {
        return event.message == message::value && event.id == first_button ? answer_with(0) : pass_on;
    }

private:
    enum Id { icon = 100, description = 201, code = 210, meaning = 220, source = 230 };

    static std::string layout(const core::FaultReport& fault)
    {
        auto detail = [](int id, std::string_view heading, std::string_view text) {
            return text_printf("1,TH,,:m:m %d:Sl0j2,'%s',-1 Sl0,%s,-4\n", id, heading, quote_caption(text));
        };
        std::string lines = "1 100:SI\n";
        if (!fault.place.empty())
            lines += text_printf("1 Sl2j,%s,:m:m,:2m:m\n", quote_caption("ERROR (" + fault.place + ")"));
        return lines + "1 201:EMa0,,,:m::4z\n1 SH,,,:m:m\n" + detail(code, "Code", fault.code) +
               detail(meaning, "Code meaning", fault.meaning) + detail(source, "Source", fault.source) +
               "1 SH,,,:m\n1,Tl0,,,:m 1000:PC";
    }
};

int show_message(const core::Message& message)
{
    switch (message.kind) {
    case core::MessageKind::warning:
        return show_warning({}, message.title, message.text, message.buttons);
    case core::MessageKind::information:
        return show_information({}, message.title, message.text, message.buttons);
    case core::MessageKind::question:
        return ask_question({}, message.title, message.text, message.buttons);
    default:
        return show_error({}, message.text);
    }
}

std::optional<std::string> ask_for_text(std::string_view title, std::string_view text,
                                        std::string_view proposal)
{
    std::string entry{proposal};
    return ask_text({}, title, text, entry) == 0 ? std::optional{entry} : std::nullopt;
}

std::optional<std::size_t> choose_one(std::string_view title, const std::vector<core::Choice>& choices)
{
    std::vector<std::string> texts, icons;
    for (const core::Choice& choice : choices) {
        texts.push_back(choice.text);
        icons.push_back(choice.icon);
    }
    const int chosen = choose_from_list(title, texts, icons);
    return chosen >= 0 && chosen < std::ssize(choices) ? std::optional<std::size_t>{chosen} : std::nullopt;
}

bool control_and_shift_held()
{
    return this_desktop().is_key_down(key::control) && this_desktop().is_key_down(key::shift);
}

void review_help_topic(std::string_view help_file, std::string& topic)
{
    if (!control_and_shift_held())
        return;
    std::string entry = topic;
    if (ask_text({}, translate("Enlace con ayuda"), text_printf("Archivo de ayuda : %s", help_file), entry) ==
        0)
        topic = entry;
}

} // namespace

core::UserInterface dialog_interface()
{
    return {.show_message = show_message,
            .choose_date = choose_date,
            .ask_text = ask_for_text,
            .choose_from_list = choose_one,
            .show_fault = [](const core::FaultReport& fault) { ComErrorDialog{}.run(fault); },
            .review_help_topic = review_help_topic,
            .open_progress = open_progress,
            .show_progress = [](std::string_view text, int, int) { return progress_set_text(text); },
            .close_progress = close_progress,
            .refresh_windows = pump_paint_messages,
            .keep_windows_alive = pump_paint_and_timer_messages,
            .show_wait_cursor = [] { return std::make_shared<window::Cwait_cursor>(); },
            .escape_pressed = [] { return this_desktop().escape_pressed(); },
            .control_and_shift_held = control_and_shift_held,
            .read_style = drawing::read_interface_style};
}

} // namespace forms
