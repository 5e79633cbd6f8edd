#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace exchange {

struct MailAttachment {
    std::string name;
    std::string bytes;
};

// A message without a text of its own, as mail servers take it (MIME). Recipients are addresses,
// "Ana <ana@example.com>" or local names.
std::string mail_message(const std::vector<std::string>& recipients, std::string_view subject,
                         const std::vector<MailAttachment>& attachments);

} // namespace exchange
