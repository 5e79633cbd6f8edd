#include "exchange/mail/mail.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "exchange/mail/mail_message.hpp"
#include "exchange/one_line.hpp"
#include "platform/path.hpp"
#include "platform/process.hpp"

#include <sysexits.h>

#include <algorithm>

namespace exchange {

using namespace core;

namespace {

int mail_error(std::string_view reason)
{
    return error_printf("%s (%s)", translate("Error de mensajería"), reason);
}

// How the two programs say that they failed.
int result_of(int exit_code)
{
    struct ExitCode {
        int code;
        std::string_view name;
    };
    constexpr ExitCode known[] = {
        {2, "ATTACHMENT_NOT_FOUND"},
        {3, "NOT_SUPPORTED"},
        {4, "FAILURE"},
        {EX_DATAERR, "INVALID_RECIPS"},
        {EX_NOUSER, "UNKNOWN_RECIPIENT"},
        {EX_NOHOST, "UNKNOWN_RECIPIENT"},
        {EX_TEMPFAIL, "NETWORK_FAILURE"},
        {EX_NOPERM, "ACCESS_DENIED"},
    };
    if (exit_code == 0)
        return 0;
    auto found = std::find_if(std::begin(known), std::end(known),
                              [&](auto& entry) { return entry.code == exit_code; });
    return mail_error(found == std::end(known) ? std::to_string(exit_code) : found->name);
}

std::vector<std::string> attached_paths(std::string_view text)
{
    std::vector<std::string> paths;
    if (text.find('|') == text.npos && !text.empty())
        paths.push_back(str_trim(text));
    for (std::size_t end; (end = text.find('|')) != text.npos; text.remove_prefix(end + 1))
        paths.push_back(str_trim(text.substr(0, end)));
    return paths;
}

int show_in_mail_program(const std::vector<std::string>& recipients, const std::string& subject,
                         const std::vector<std::string>& paths)
{
    if (no_window_mode())
        return mail_error("NOT_SUPPORTED");
    std::vector<std::string> command{"xdg-email", "--utf8"};
    for (const std::string& recipient : recipients)
        command.insert(command.end(), {"--to", recipient});
    if (!subject.empty())
        command.insert(command.end(), {"--subject", subject});
    for (const std::string& path : paths)
        command.insert(command.end(), {"--attach", platform::whole_path(path)});

    platform::Process program;
    if (!program.start(command))
        return error_sys(text_printf("%s %s", translate("No se encuentra"), command.front()));
    return result_of(program.wait().value_or(EX_OSERR));
}

int hand_to_sendmail(const std::vector<std::string>& recipients, const std::string& subject,
                     const std::vector<std::string>& paths)
{
    std::vector<MailAttachment> attachments;
    for (const std::string& path : paths) {
        MailAttachment& attachment = attachments.emplace_back(MailAttachment{path_file_name(path), {}});
        if (file_read(path, attachment.bytes) != 0)
            return mail_error("ATTACHMENT_OPEN_FAILURE");
    }
    std::string message = mail_message(recipients, subject, attachments);

    // Recipients are read from the message, and a line with a single dot does not end it.
    for (const char* name : {"sendmail", "/usr/sbin/sendmail"}) { // not in everybody's PATH
        platform::Process program;
        if (program.start(std::vector<std::string>{name, "-t", "-i"}, {}, message))
            return result_of(program.wait().value_or(EX_OSERR));
    }
    // Most desktops have none.
    return no_window_mode() ? error_sys(text_printf("%s sendmail", translate("No se encuentra")))
                            : show_in_mail_program(recipients, subject, paths);
}

} // namespace

int send_mail(std::string_view recipients, std::string_view subject, std::string_view attachments,
              MailDialog dialog)
{
    std::vector<std::string> named = split_to_list(recipients, ';', Trim::both_sides);
    std::erase(named, "");
    if (!std::all_of(named.begin(), named.end(), is_one_line))
        return mail_error("INVALID_RECIPS");
    std::vector<std::string> paths = attached_paths(attachments);
    if (!std::ranges::all_of(paths, [](const std::string& path) { return file_exists(path); }))
        return mail_error("ATTACHMENT_NOT_FOUND");
    bool shows_it = named.empty() || dialog == MailDialog::always;
    return (shows_it ? show_in_mail_program : hand_to_sendmail)(named, str_flatten_lines(subject), paths);
}

} // namespace exchange
