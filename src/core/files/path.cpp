#include "core/files/path.hpp"

#include "core/system/library_environment.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text_printf.hpp"
#include "platform/file.hpp"

#include <charconv>

namespace core {

namespace {

constexpr std::string_view separators = "\\/";

bool is_separator(char c)
{
    return c == '\\' || c == '/';
}

char separator_of(std::string_view path)
{
    std::size_t first = path.find_first_of(separators);
    return first == path.npos ? '/' : path[first];
}

std::string_view without_end_separators(std::string_view path)
{
    while (path.size() > 1 && is_separator(path.back()))
        path.remove_suffix(1);
    return path;
}

bool lies_inside(std::string_view path, std::string_view folder) // in any letter case
{
    return path.size() > folder.size() && is_separator(path[folder.size()]) &&
           str_lower(path.substr(0, folder.size())) == str_lower(folder);
}

// One step up: "/a/b/" gives "/a/". The root stays, and a relative folder goes on above itself.
void remove_last_folder(std::string& folder, char separator)
{
    if (folder.size() == 1 && is_separator(folder[0]))
        return;
    if (folder.empty() || folder == "../" || folder.ends_with("/../") || folder.ends_with("\\..\\")) {
        folder += std::string{".."} + separator;
        return;
    }
    std::size_t before = folder.find_last_of(separators, folder.size() - 2);
    folder.resize(before == folder.npos ? 0 : before + 1);
}

std::string followed(std::string folder, std::string_view steps, char separator)
{
    while (!steps.empty()) {
        std::size_t end = steps.find_first_of(separators);
        std::string_view step = steps.substr(0, end);
        steps.remove_prefix(end == steps.npos ? steps.size() : end + 1);
        if (step == "..")
            remove_last_folder(folder, separator);
        else if (!step.empty() && step != ".")
            (folder += step) += separator;
    }
    return folder;
}

struct TrailingNumber {
    std::int64_t value = 0;
    int width = 0;
};

constexpr std::size_t longest_number = 18; // more digits are no number to count with

TrailingNumber read_number(std::string_view digits)
{
    TrailingNumber number{.width = static_cast<int>(digits.size())};
    std::from_chars(digits.data(), digits.data() + digits.size(), number.value);
    return number;
}

std::string changed_name(std::string_view name, std::string_view change)
{
    if (change.empty())
        return std::string{name};
    std::string_view text = change.substr(1);
    if (change[0] == '+')
        return std::string{name} += text;
    if (change[0] == '-') {
        std::size_t kept = character_count(name) - std::min(character_count(text), character_count(name));
        return std::string{name.substr(0, character_position(name, kept))} += text;
    }
    return std::string{change};
}

} // namespace

PathParts path_split(std::string_view path)
{
    PathParts parts;
    if (path.size() > 1 && path[1] == ':') {
        parts.drive = path.substr(0, 2);
        path.remove_prefix(2);
    }
    std::size_t last = path.find_last_of(separators);
    std::size_t name = last == path.npos ? 0 : last + 1;
    std::size_t dot = path.rfind('.');
    if (dot == path.npos || dot < name)
        dot = path.size();
    parts.folder = path.substr(0, name);
    parts.name = path.substr(name, dot - name);
    parts.extension = path.substr(dot);
    return parts;
}

std::string path_combine(std::string_view base, std::string_view specification, std::string_view extension,
                         PathBase kind)
{
    if (specification.empty())
        return std::string{base};
    char separator = separator_of(base.empty() ? specification : base);
    std::string start = kind == PathBase::folder ? path_inside(base, "") : std::string{base};
    PathParts from = path_split(start);
    PathParts to = path_split(specification);

    std::size_t root = std::min(to.folder.find_first_not_of(separators), to.folder.size());
    bool on_server = root > 1;
    std::string result{to.drive.empty() && !on_server ? from.drive : to.drive};
    std::string folder{to.drive.empty() && root == 0 ? from.folder : to.folder.substr(0, root)};
    result += followed(std::move(folder), to.folder.substr(root), separator);
    result += to.name;
    if (extension.empty())
        return result += to.extension;
    return (result += extension[0] == '.' ? "" : ".") += extension;
}

std::string path_inside(std::string_view folder, std::string_view name)
{
    std::string path{folder};
    if (!path.empty() && !is_separator(path.back()))
        path += separator_of(path);
    return path += name;
}

std::string path_folder(std::string_view path)
{
    PathParts parts = path_split(path);
    std::string folder{parts.drive};
    return folder += without_end_separators(parts.folder);
}

std::string path_file_name(std::string_view path, bool with_extension)
{
    PathParts parts = path_split(path);
    std::string name{parts.name};
    return with_extension ? name += parts.extension : name;
}

std::string path_extension(std::string_view path)
{
    std::string_view extension = path_split(path).extension;
    return std::string{extension.substr(extension.empty() ? 0 : 1)};
}

std::string path_relative(std::string_view path, std::string_view base)
{
    if (base.empty())
        base = library_environment().program_folder;
    char separator = separator_of(base);
    std::string steps;
    base = base.size() == 1 ? "" : without_end_separators(base);
    while (!lies_inside(path, base)) {
        std::size_t last = base.find_last_of(separators);
        if (last == base.npos)
            return std::string{path};
        base = base.substr(0, last);
        steps += std::string{".."} + separator;
    }
    return steps += path.substr(base.size() + 1);
}

std::string path_variant(std::string_view path, const PathChanges& changes)
{
    char separator = separator_of(path);
    std::string folder = path_folder(path);
    if (!changes.folder.empty())
        folder = path_combine(folder, changes.folder);
    std::string extension = path_extension(path);
    if (!changes.extension.empty())
        extension = changes.extension.substr(changes.extension[0] == '.');

    std::string_view name = path_split(path).name;
    TrailingNumber number;
    if (!changes.name.starts_with('+')) {
        std::size_t digits = name.find_last_not_of("0123456789") + 1;
        if (name.size() - digits <= longest_number) {
            number = read_number(name.substr(digits));
            name = name.substr(0, digits);
        }
    }
    std::string new_name = changed_name(name, changes.name);

    auto variant = [&](std::int64_t value) {
        std::string result = folder;
        if (!folder.empty() && !is_separator(folder.back()))
            result += separator;
        result += new_name;
        if (value != 0)
            result += text_printf("%0*d", number.width, value);
        return extension.empty() ? result : result + "." + extension;
    };
    if (changes.number == "*") {
        int first = 1;
        while (platform::file_status(variant(first)))
            ++first;
        return variant(first);
    }
    if (changes.number.starts_with('+') || changes.number.starts_with('-'))
        number.value += text_to_int_plain(changes.number);
    else if (!changes.number.empty())
        number = read_number(changes.number);
    return variant(number.value);
}

bool path_is_root(std::string_view path)
{
    PathParts parts = path_split(path);
    if (!parts.drive.empty())
        return path.size() == 2 || (path.size() == 3 && is_separator(path[2]));
    if (path.size() < 2 || !is_separator(path[0]) || !is_separator(path[1]))
        return path.size() == 1 && is_separator(path[0]);
    std::size_t end = path.find_first_of(separators, 2);
    return end == path.npos || end == path.size() - 1;
}

} // namespace core
