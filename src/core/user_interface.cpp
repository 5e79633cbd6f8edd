#include "core/user_interface.hpp"

#include <atomic>

namespace core {

namespace {

UserInterface installed;
std::atomic<bool> without_windows = false;
std::atomic<bool> dialogs_permitted = true;

int show_message(MessageKind kind, std::string_view title, std::string_view text,
                 std::vector<std::string> buttons = {})
{
    return user_interface().show_message({kind, std::string{title}, std::string{text}, std::move(buttons)});
}

} // namespace

void set_user_interface(UserInterface interface)
{
    installed = std::move(interface);
}

void set_no_window_mode(bool on)
{
    without_windows = on;
}

bool no_window_mode()
{
    return without_windows;
}

const UserInterface& user_interface()
{
    static const UserInterface none;
    return without_windows ? none : installed;
}

void permit_file_dialogs(bool permitted)
{
    dialogs_permitted = permitted;
}

bool file_dialogs_permitted()
{
    return dialogs_permitted;
}

int show_error(std::string_view text)
{
    show_message(MessageKind::error, "", text);
    return -1;
}

void show_warning(std::string_view title, std::string_view text)
{
    show_message(MessageKind::warning, title, text);
}

int show_information(std::string_view title, std::string_view text, std::vector<std::string> buttons)
{
    return show_message(MessageKind::information, title, text, std::move(buttons));
}

int ask_question(std::string_view title, std::string_view text, std::vector<std::string> buttons)
{
    return show_message(MessageKind::question, title, text, std::move(buttons));
}

} // namespace core
