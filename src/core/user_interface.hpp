#pragma once

#include "core/text/text_printf.hpp"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace core {

enum class MessageKind { error, warning, information, question };

struct Message {
    MessageKind kind;
    std::string title;
    std::string text;
    std::vector<std::string> buttons; // "Sí" and "No" for a question without any
};

// An entry of a list to choose from.
struct Choice {
    std::string text;
    std::string icon = {};
};

// An error of a database, with what a developer needs to know of it.
struct FaultReport {
    std::string place; // in the program; may be empty
    std::string description;
    std::string code;
    std::string meaning;
    std::string source;
};

// What this floor asks of a window framework, which fills it in before anything else runs. The
// defaults show nothing and give the answers of the no-window mode: the first button, no date,
// no text, no choice, no interruption.
struct UserInterface {
    std::function<int(const Message&)> show_message = [](const Message&) { return 0; }; // the button chosen
    std::function<int()> choose_date = [] { return 0; };                                // as yyyymmdd
    // Both answer nothing when the user cancels.
    std::function<std::optional<std::string>(std::string_view title, std::string_view text,
                                             std::string_view proposal)>
        ask_text = [](std::string_view, std::string_view, std::string_view) { return std::nullopt; };
    std::function<std::optional<std::size_t>(std::string_view title, const std::vector<Choice>&)>
        choose_from_list = [](std::string_view, const std::vector<Choice>&) { return std::nullopt; };
    std::function<void(const FaultReport&)> show_fault = [](const FaultReport&) {};
    // Before help opens: a user who holds Ctrl and Shift may change the topic.
    std::function<void(std::string_view help_file, std::string& topic)> review_help_topic =
        [](std::string_view, std::string&) {};

    // The progress window: whether one opened; and for each line, with the part done when the
    // total is not 0, whether the user interrupts the work.
    std::function<bool(std::string_view title, std::string_view text, bool interruptible)> open_progress =
        [](std::string_view, std::string_view, bool) { return false; };
    std::function<bool(std::string_view text, int done, int total)> show_progress = [](std::string_view, int,
                                                                                       int) { return false; };
    std::function<int()> close_progress = [] { return 0; }; // the interruption state of the work
    // Keeps the windows painted during work that holds locks. Keys and clicks wait for its end, since what
    // they start would run inside its transaction.
    std::function<void()> refresh_windows = [] {};

    // While a database works: windows are painted and their timers tick, the wait cursor shows as long as
    // its guard lives, and Escape is asked for (and taken).
    std::function<void()> keep_windows_alive = [] {};
    std::function<std::shared_ptr<void>()> show_wait_cursor = [] { return nullptr; };
    std::function<bool()> escape_pressed = [] { return false; };

    std::function<bool()> control_and_shift_held = [] { return false; }; // which opens doors for experts

    std::function<void()> register_window_classes = [] {};
    std::function<void()> read_style = [] {}; // the colours and fonts among the preferences
};

void set_user_interface(UserInterface interface);

// In the no-window mode the defaults answer, whatever was filled in. A service turns it on.
void set_no_window_mode(bool on);
bool no_window_mode();
const UserInterface& user_interface();

// Whether the user may open and save files and addresses outside the program.
void permit_file_dialogs(bool permitted);
bool file_dialogs_permitted();

int show_error(std::string_view text); // answers -1
void show_warning(std::string_view title, std::string_view text);
int show_information(std::string_view title, std::string_view text, std::vector<std::string> buttons = {});
int ask_question(std::string_view title, std::string_view text, std::vector<std::string> buttons = {});

} // namespace core
