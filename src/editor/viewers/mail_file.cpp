#include "editor/viewers/mail_file.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/text/characters.hpp"
#include "core/text/collation.hpp"
#include "core/text/encoding.hpp"
#include "core/text/text.hpp"
#include "core/text/text_search.hpp"
#include "core/translation/translation.hpp"

#include <gmime/gmime.h>

#include <algorithm>
#include <memory>
#include <mutex>

namespace editor {

namespace {

constexpr int longest_name = 60; // characters of up to four bytes, in a file name of 255
constexpr std::ptrdiff_t most_address_groups = 1000;

template <typename Object>
using Owned = std::unique_ptr<Object, decltype([](Object* object) { g_object_unref(object); })>;

// What calls itself ISO 8859-1 is Windows-1252, which has "€" and quotes in place of control characters.
std::string text_of(const char* text)
{
    const std::string given = text ? core::as_utf8(text) : "";
    std::string meant;
    for (std::size_t place = 0; place < given.size();) {
        const char32_t character = core::next_character(given, place);
        const bool is_control = character >= 0x80 && character < 0xA0;
        core::append_character(meant,
                               is_control ? core::ansi_character(static_cast<char>(character)) : character);
    }
    return meant;
}

std::string taken(char* text)
{
    std::string copy = text_of(text);
    g_free(text);
    return copy;
}

// GMime joins neighbouring Base64 words before it decodes them, and stops at the first that is padded. An
// empty word of the other encoding keeps them apart.
void keep_words_apart(GMimeObject* object)
{
    constexpr int most_headers = 500; // a change has all of its name read again
    constexpr std::string_view padded_end = "=?=", with_empty_word = "=?= =?utf-8?Q?\?=";
    GMimeHeaderList* headers = g_mime_object_get_header_list(object);
    const int count = g_mime_header_list_get_count(headers);
    for (int index = 0; index < count && count <= most_headers; ++index) {
        GMimeHeader* header = g_mime_header_list_get_header_at(headers, index);
        const char* value = g_mime_header_get_raw_value(header);
        if (value && core::str_find(value, "?B?", core::CompareMode::ignore_case) != std::string_view::npos)
            g_mime_header_set_raw_value(header,
                                        core::str_replace(value, padded_end, with_empty_word).c_str());
    }
}

std::string people(InternetAddressList* list)
{
    std::string text;
    for (int index = 0; list && index < internet_address_list_length(list); ++index)
        text +=
            (index > 0 ? "; " : "") +
            taken(internet_address_to_string(internet_address_list_get_address(list, index), nullptr, false));
    return text;
}

std::string date_of(GMimeMessage* message)
{
    GDateTime* date = g_mime_message_get_date(message);
    if (!date)
        return {};
    GDateTime* here = g_date_time_to_local(date);
    std::string text = taken(g_date_time_format(here ? here : date, "%d/%m/%Y %H:%M"));
    g_clear_pointer(&here, g_date_time_unref);
    return text;
}

std::string file_name_of(std::string_view name, std::string_view otherwise)
{
    std::string last = core::str_trim(core::str_flatten_lines(name.substr(name.find_last_of("/\\") + 1)));
    return last.empty() || last == "." || last == ".." ? std::string{otherwise}
                                                       : core::str_right(last, longest_name);
}

// The content of a part without its transfer encoding, or an attached message whole.
std::string bytes_of(GMimeObject* part)
{
    const Owned<GMimeStream> stream{g_mime_stream_mem_new()};
    if (GMIME_IS_MESSAGE_PART(part)) {
        if (GMimeMessage* message = g_mime_message_part_get_message(GMIME_MESSAGE_PART(part)))
            g_mime_object_write_to_stream(GMIME_OBJECT(message), nullptr, stream.get());
    } else if (GMimeDataWrapper* content = g_mime_part_get_content(GMIME_PART(part))) {
        g_mime_data_wrapper_write_to_stream(content, stream.get());
    }
    const GByteArray* bytes = g_mime_stream_mem_get_byte_array(GMIME_STREAM_MEM(stream.get()));
    return {bytes->data, bytes->data + bytes->len};
}

std::string read_parts(GMimeMultipart* parts, std::vector<Attachment>& attachments);

bool is_of_type(GMimeObject* part, const char* type, const char* subtype)
{
    return g_mime_content_type_is_type(g_mime_object_get_content_type(part), type, subtype);
}

// Some senders name an encoding that their text does not have, and GMime would drop its accents.
std::string written_text(GMimeObject* part)
{
    const std::string bytes = bytes_of(part);
    const char* charset = g_mime_object_get_content_type_parameter(part, "charset");
    const bool may_be_another = charset && core::is_one_of(core::str_lower(charset), "us-ascii", "ascii",
                                                           "ansi_x3.4-1968", "x-unknown", "utf-8", "utf8");
    // "Í…" of Windows-1252 is UTF-8 too, but of no Western letter.
    const bool is_utf8 = core::is_utf8(bytes) && !core::is_utf8(core::utf8_to_ansi(bytes));
    return may_be_another || is_utf8 ? text_of(bytes.c_str())
                                     : taken(g_mime_text_part_get_text(GMIME_TEXT_PART(part)));
}

// Answers the text that a part shows. Whatever else it holds is an attachment.
std::string read_part(GMimeObject* part, std::vector<Attachment>& attachments)
{
    keep_words_apart(part);
    if (GMIME_IS_MULTIPART(part))
        return read_parts(GMIME_MULTIPART(part), attachments);
    const char* name = GMIME_IS_PART(part) ? g_mime_part_get_filename(GMIME_PART(part)) : nullptr;
    if (GMIME_IS_TEXT_PART(part) && !name && !g_mime_part_is_attachment(GMIME_PART(part))) {
        if (is_of_type(part, "text", "plain"))
            return written_text(part);
        if (is_of_type(part, "text", "html"))
            return text_of(text_of_html(written_text(part)).c_str()); // "&#128;" is a euro
    }
    if (GMIME_IS_MESSAGE_PART(part))
        attachments.push_back({"mensaje.eml", bytes_of(part)});
    else if (GMIME_IS_PART(part))
        attachments.push_back({file_name_of(text_of(name), "adjunto"), bytes_of(part)});
    return {};
}

// Of alternatives, which say the same, the plain text is shown unless it is empty.
std::string read_parts(GMimeMultipart* parts, std::vector<Attachment>& attachments)
{
    const bool are_alternatives = is_of_type(GMIME_OBJECT(parts), "multipart", "alternative");
    std::string shown;
    for (int index = 0; index < g_mime_multipart_get_count(parts); ++index) {
        GMimeObject* part = g_mime_multipart_get_part(parts, index);
        const std::string text = read_part(part, attachments);
        if (core::trim_view(text).empty())
            continue;
        if (shown.empty() || (are_alternatives && is_of_type(part, "text", "plain")))
            shown = text;
        else if (!are_alternatives)
            shown += "\n" + text;
    }
    return shown;
}

// GMime follows address groups ("a:b:c:...") into one another until the stack ends. Every line is looked at,
// as attached messages have headers too.
bool has_too_many_groups(std::string_view bytes)
{
    bool is_address = false;
    std::ptrdiff_t groups = 0;
    while (!bytes.empty()) {
        const std::string_view line = bytes.substr(0, bytes.find('\n'));
        bytes.remove_prefix(std::min(line.size() + 1, bytes.size()));
        if (!line.starts_with(' ') && !line.starts_with('\t')) {
            const std::size_t colon = line.find(':');
            const std::string name =
                colon == line.npos ? "" : core::str_lower(core::trim_view(line.substr(0, colon)));
            is_address = core::is_one_of(name, "from", "sender", "reply-to", "to", "cc", "bcc");
            groups = 0;
        }
        if (is_address && (groups += std::ranges::count(line, ':')) > most_address_groups)
            return true;
    }
    return false;
}

Owned<GMimeMessage> parse(const std::string& bytes)
{
    if (has_too_many_groups(bytes))
        return nullptr;
    static std::once_flag started;
    std::call_once(started, g_mime_init);
    const Owned<GMimeStream> stream{g_mime_stream_mem_new_with_buffer(bytes.data(), bytes.size())};
    const Owned<GMimeParser> parser{g_mime_parser_new_with_stream(stream.get())};
    return Owned<GMimeMessage>{g_mime_parser_construct_message(parser.get(), nullptr)};
}

} // namespace

std::optional<StoredMail> read_mail(std::string_view path)
{
    std::string bytes;
    if (core::file_read(path, bytes) != 0)
        return std::nullopt;
    const auto owned = core::same_in_any_case(core::path_extension(path), "eml") ? parse(bytes) : nullptr;
    GMimeMessage* message = owned.get();
    if (!message) {
        core::error_printf("%s: %s", core::translate("No es un mensaje de correo en formato EML"), path);
        return std::nullopt;
    }
    keep_words_apart(GMIME_OBJECT(message));
    GMimeObject* content = g_mime_message_get_mime_part(message);
    std::vector<Attachment> attachments;
    std::string body = content ? read_part(content, attachments) : "";
    return StoredMail{text_of(g_mime_message_get_subject(message)),
                      people(g_mime_message_get_from(message)),
                      people(g_mime_message_get_to(message)),
                      people(g_mime_message_get_cc(message)),
                      date_of(message),
                      std::move(body),
                      std::move(attachments)};
}

} // namespace editor
