/*
 * Carries documents between bundles, texts and files, while the derived formats supply the grammar
 * through parse and write_to. Reading settles the encoding first, so that parse gets UTF-8.
 */
#include "variant/format.hpp"

#include "core/error_record.hpp"
#include "core/text/encoding.hpp"
#include "platform/file.hpp"
#include "variant/path.hpp"

namespace vti {

int Format::read(std::string_view text, ibundle& document) const
{
    if (core::is_utf8(text) && !text.starts_with("\xEF\xBB\xBF"))
        return parse(text, document);
    return parse(core::as_utf8(std::string{text}), document);
}

std::string Format::write(const ibundle& document) const
{
    std::string text;
    write_to(document, text);
    return text;
}

int Format::read_file(const Path& path, ibundle& document) const
{
    std::optional<std::string> text = platform::read_file(path.text());
    return text ? read(*text, document) : 1;
}

int Format::write_file(const ibundle& document, const Path& path) const
{
    return path.write_text(write(document) + "\n") ? 0 : core::error_sys(path.text());
}

// The result is a view into names or of the key itself, so it must not outlive either of them or a
// change of that entry.
std::string_view Format::name_of(std::string_view key) const
{
    auto name = names.find(key);
    return name == names.end() ? key : name->second;
}

} // namespace vti
