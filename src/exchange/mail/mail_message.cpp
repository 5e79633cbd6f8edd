#include "exchange/mail/mail_message.hpp"

#include "core/text/base64.hpp"
#include "core/text/text_printf.hpp"
#include "core/text/tokens.hpp"

#include <algorithm>

namespace exchange {

using namespace core;

namespace {

constexpr std::string_view boundary = "=_next_part"; // no line of base64 looks like it

bool is_letter_or_digit(char c)
{
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

// Headers are ASCII: other texts go in words of at most 75 characters that name their encoding.
std::string encoded_words(std::string_view text)
{
    std::string words;
    while (!text.empty()) {
        std::size_t end = std::min<std::size_t>(text.size(), 45);
        while (end > 1 && end < text.size() && (text[end] & 0xC0) == 0x80) // inside a character
            --end;
        words += (words.empty() ? "=?UTF-8?B?" : "\n =?UTF-8?B?") + base64_encode(text.substr(0, end)) + "?=";
        text.remove_prefix(end);
    }
    return words;
}

std::string subject_text(std::string_view subject)
{
    bool is_plain =
        std::all_of(subject.begin(), subject.end(), [](char c) { return c >= ' ' && c < '\x7f'; });
    bool is_short = subject.size() < 70;
    return is_plain && is_short && subject.find("=?") == subject.npos ? std::string{subject}
                                                                      : encoded_words(subject);
}

std::string recipient_text(std::string_view recipient)
{
    std::size_t address = recipient.rfind('<');
    if (address == recipient.npos)
        return std::string{recipient};
    return encoded_words(str_unwrap(recipient.substr(0, address))) + " " +
           std::string{recipient.substr(address)};
}

std::string file_name_text(std::string_view name)
{
    std::string text = "UTF-8''";
    for (char c : name)
        text += is_letter_or_digit(c) || c == '.' || c == '-'
                    ? std::string{c}
                    : text_printf("%%%02X", static_cast<unsigned char>(c));
    return text;
}

} // namespace

std::string mail_message(const std::vector<std::string>& recipients, std::string_view subject,
                         const std::vector<MailAttachment>& attachments)
{
    std::string message = "To: ";
    for (const std::string& recipient : recipients)
        message += (&recipient == &recipients.front() ? "" : ",\n ") + recipient_text(recipient);
    message +=
        text_printf("\nSubject: %s\nMIME-Version: 1.0\nContent-Type: multipart/mixed; boundary=\"%s\"\n\n"
                    "--%s\nContent-Type: text/plain; charset=utf-8\n\n",
                    subject_text(subject), boundary, boundary);
    for (const MailAttachment& attachment : attachments) {
        message +=
            text_printf("\n--%s\nContent-Type: application/octet-stream\nContent-Transfer-Encoding: base64\n"
                        "Content-Disposition: attachment; filename*=%s\n\n",
                        boundary, file_name_text(attachment.name));
        constexpr std::size_t bytes_per_line = 57;
        for (std::size_t i = 0; i < attachment.bytes.size(); i += bytes_per_line)
            message += base64_encode(std::string_view{attachment.bytes}.substr(i, bytes_per_line)) + "\n";
    }
    return message + text_printf("\n--%s--\n", boundary);
}

} // namespace exchange
