#include "script/components/console.hpp"

#include "core/system/help.hpp"
#include "core/text/text_printf.hpp"
#include "core/user_interface.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"
#include "script/host.hpp"

namespace script {

namespace {

enum Id { result_field = 100, command_field = 200, run = 1000, previous, next, close_button = 1006, help };

class Cpanscrdbg : public forms::Cven {
public:
    explicit Cpanscrdbg(Corbex& host)
        : host_(host)
    {
    }

    int handle_event(window::EventMessage& event) override
    {
        if (event.message != window::message::value)
            return forms::pass_on;
        switch (event.id) {
        case run:
            run_command(get_child_text(command_field));
            break;
        case previous:
            recall(position_ + 1);
            break;
        case next:
            recall(position_ - 1);
            break;
        case close_button:
            forms::answer_with(1);
            break;
        case help:
            core::show_help("LEAME");
            break;
        }
        return forms::pass_on;
    }

private:
    void run_command(const std::string& command)
    {
        if (command.empty())
            return;
        history_.push_back(command);
        position_ = 0;
        if (host_.run_script_text(command) == 0)
            set_child_text(result_field, host_.result.to_variable().format());
        else
            forms::show_last_error(window());
        if (host_.end_state == EndState::aborted || host_.end_state == EndState::left)
            forms::answer_with(1); // there is no run left to ask
        else if (host_.end_state != EndState::suspended)
            host_.end_state = EndState::none; // a mistyped command is no error of the run that waits
    }

    // 1 is the latest command; 0 comes round to the oldest.
    void recall(int position)
    {
        const int count = static_cast<int>(history_.size());
        if (position < 0 || position > count)
            return;
        position_ = position;
        set_child_text(command_field, history_[(count - position) % count]);
    }

    Corbex& host_;
    std::vector<std::string> history_;
    int position_ = 0;
};

} // namespace

void show_script_console(Corbex& host)
{
    const std::string layout = core::text_printf("1  100:EM,,,:m::8z\n"
                                                 "1  110:S,%s,,,:n\n"
                                                 "1  200:E,,,:n\n"
                                                 "1,Tl0,,,:m   1000:PAC PANT PSIG 1006:PC PA",
                                                 forms::label("Comando o variable"));
    Cpanscrdbg console{host};
    if (core::no_window_mode() || console.create({}, "P", "panscrdbg", layout) != 0)
        return;
    console.set_title(core::translate("Depurador JavaScript"));
    console.enable_child(result_field, false);
    console.run_modal();
}

} // namespace script
