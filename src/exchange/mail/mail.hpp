#pragma once

#include <string_view>

namespace exchange {

enum class MailDialog { when_nobody_is_named, always };

// Sends files by mail: to recipients separated by ";", with attachments that are paths, each
// followed by "|" (a single one needs none). The mail program of the desktop shows the message
// before it goes when asked to, when it goes to nobody yet, or when the system has no "sendmail";
// otherwise that takes it. Answers 0, or -1 with the error recorded.
[[nodiscard]] int send_mail(std::string_view recipients, std::string_view subject,
                            std::string_view attachments = {},
                            MailDialog dialog = MailDialog::when_nobody_is_named);

} // namespace exchange
