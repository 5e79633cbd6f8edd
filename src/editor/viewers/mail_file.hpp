#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace editor {

struct Attachment {
    std::string name; // of a file: without folders, never empty
    std::string bytes;
};

// A stored message as people read it.
struct StoredMail {
    std::string subject, sender, to, copies, date;
    std::string body; // as plain text
    std::vector<Attachment> attachments;
};

// Of an ".eml" file. Nothing, with a recorded error, for any other.
std::optional<StoredMail> read_mail(std::string_view path);

std::string text_of_html(std::string_view html); // nothing is fetched and nothing runs

} // namespace editor
