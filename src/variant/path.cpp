#include "variant/path.hpp"

#include "core/text/encoding.hpp"
#include "platform/file.hpp"
#include "platform/folder.hpp"

namespace vti {

namespace {

constexpr std::string_view separators = "\\/";

bool has_kind(const std::string& path, platform::FileKind kind)
{
    auto status = platform::file_status(path);
    return status && status->kind == kind;
}

} // namespace

std::string Path::file_name() const
{
    return text_.substr(text_.find_last_of(separators) + 1);
}

std::string Path::stem() const
{
    std::string name = file_name();
    return name.substr(0, name.rfind('.'));
}

std::string Path::extension() const
{
    std::string name = file_name();
    std::size_t dot = name.rfind('.');
    return dot != name.npos && is_file() ? name.substr(dot + 1) : "";
}

std::string Path::folder() const
{
    return is_file() ? parent() : text_;
}

std::string Path::parent() const
{
    std::size_t last = text_.find_last_of(separators);
    return last == text_.npos ? "" : text_.substr(0, std::max<std::size_t>(last, 1)); // that of "/a" is "/"
}

void Path::append(std::string_view part)
{
    if (part.empty())
        return;
    if (!text_.empty() && separators.find(text_.back()) == separators.npos) {
        std::size_t first = text_.find_first_of(separators);
        text_ += first == text_.npos ? '/' : text_[first];
    }
    text_ += part;
}

void Path::to_parent()
{
    if (std::string folder = parent(); !folder.empty())
        text_ = std::move(folder);
}

bool Path::exists() const
{
    return platform::file_status(text_).has_value();
}

bool Path::is_file() const
{
    return has_kind(text_, platform::FileKind::file);
}

bool Path::is_directory() const
{
    return has_kind(text_, platform::FileKind::folder);
}

std::int64_t Path::modified_time() const
{
    auto status = platform::file_status(text_);
    return status ? status->modified : 0;
}

int Path::compare_modified(std::int64_t time) const
{
    std::int64_t modified = modified_time();
    return modified == time ? 0 : modified > time ? 1 : 2;
}

std::string Path::modified_text() const
{
    return exists() ? icalendar::from_seconds(modified_time()).format("%d-%m-%Y %H:%M:%S") : "";
}

bool Path::make_dir() const
{
    return platform::create_folder(text_) || is_directory();
}

bool Path::make_dirs() const
{
    if (text_.empty())
        return false;
    if (is_directory())
        return true;
    Path above{parent()};
    return (above.text_.empty() || above.make_dirs()) && make_dir();
}

bool Path::remove() const
{
    return is_directory() ? platform::remove_folder(text_) : is_file() && platform::remove_file(text_);
}

bool Path::write_text(std::string_view text) const
{
    Path{parent()}.make_dirs();
    return platform::replace_file(text_, text);
}

bool Path::append_text(std::string_view text) const
{
    Path{parent()}.make_dirs();
    return platform::append_file(text_, text);
}

std::string Path::read_text() const
{
    return core::as_utf8(read_bytes().bytes);
}

ibinary Path::read_bytes() const
{
    return {platform::read_file(text_).value_or("")};
}

} // namespace vti
