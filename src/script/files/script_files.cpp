#include "script/files/script_files.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/system/library_environment.hpp"
#include "core/temporarily.hpp"
#include "core/text/characters.hpp"
#include "core/text/encoding.hpp"
#include "core/text/text_search.hpp"
#include "core/text/tokens.hpp"
#include "core/translation/translation.hpp"
#include "richtext/rtf.hpp"
#include "script/files/container.hpp"
#include "script/files/parameters.hpp"
#include "script/host.hpp"

#include <mutex>

namespace script {

namespace {

using namespace core;

constexpr std::string_view extension = "xjs";
constexpr int most_nested_includes = 17;

struct FolderWord {
    std::string_view call;
    std::string (*path)(std::string_view name);
};

constexpr FolderWord folder_words[] = {
    {"publico(",
     [](std::string_view name) { return path_combine(library_environment().program_folder, name); }},
    {"director(",
     [](std::string_view name) { return path_combine(library_environment().data_folder, name); }},
    {"temporal(", [](std::string_view name) { return temp_path(name); }},
    {"informes(", [](std::string_view name) { return reports_path(name); }},
};

// As a literal of the source has them. The first two may name a server.
std::string with_single_backslashes(std::string name)
{
    for (std::size_t pair = 1; (pair = name.find("\\\\", pair)) != name.npos; ++pair)
        name.erase(pair, 1);
    return name;
}

std::string in_program_folder(std::string_view path)
{
    return path_combine(library_environment().program_folder, path, extension);
}

std::string or_among_reports(std::string path, std::string_view name)
{
    return file_exists(path) ? path : reports_path(name, extension);
}

std::string include_path(const Corbex& host, std::string_view name)
{
    std::string path{name};
    if (!host.include_files.empty())
        path = path_combine(path_folder(host.include_files.front()), name, extension);
    return or_among_reports(str_lower(path_extension(path)) == "js" ? path : in_program_folder(path), name);
}

int read_text(std::string_view path, std::string& text)
{
    static std::once_flag plugged;
    std::call_once(plugged, set_certified_container_reader, read_certified_container);
    if (script_file_read(path, text, true) < 0)
        return -1;
    text.erase(text.find_last_not_of('\0') + 1); // a text may be stored with its terminator
    text = richtext::rtf_to_text(as_utf8(std::move(text)));
    return 0;
}

void drop_first(std::vector<std::string>& list)
{
    if (!list.empty())
        list.erase(list.begin());
}

} // namespace

std::string resolve_script_path(std::string_view base_folder, std::string_view name)
{
    for (const FolderWord& word : folder_words) {
        if (str_find(name, word.call, CompareMode::ignore_case) == name.npos)
            continue;
        const std::string_view argument = name.substr(name.find('('));
        const std::size_t close = strcie(argument, Nesting::same_kind);
        return close == name.npos
                   ? ""
                   : word.path(with_single_backslashes(str_unwrap(argument.substr(1, close - 1))));
    }
    const std::string plain = with_single_backslashes(std::string{name});
    return or_among_reports(in_program_folder(path_combine(base_folder, plain)), plain);
}

int read_script(std::string_view path, std::string& text)
{
    if (read_text(path, text) != 0)
        return -1;
    const std::string file = find_parameter_file(ParameterFile::to_read, path);
    if (!file_exists(file))
        return 0;
    std::string parameters;
    if (read_text(file, parameters) != 0)
        return -1;
    set_script_variables(text, parameters); // it runs with those that could be set
    return 0;
}

Outcome include(Corbex& host, std::string_view name, Value& value)
{
    host.titles.insert(host.titles.begin(), host.title());
    if (host.include_depth >= most_nested_includes) {
        error_printf("%s (%s)", translate("Función incluir con referencias circulares"), name);
        return host.stop(EndState::member_failed);
    }
    const std::string path = include_path(host, name);
    std::string text;
    if (read_script(path, text) != 0)
        return host.stop(EndState::member_failed);
    Temporarily deeper{host.include_depth, host.include_depth + 1};
    const int result = host.evaluate(text, value, path);
    drop_first(host.include_files);
    drop_first(host.titles);
    return result == 0 ? Outcome::done : Outcome::failed;
}

} // namespace script
