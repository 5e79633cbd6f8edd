#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "script/files/parameters.hpp"

#include <algorithm>
#include <map>

namespace script {

namespace {

constexpr std::string_view keyword = "var";
constexpr std::string_view mark = "////";

// In small letters, of a line that begins with the keyword and holds the mark.
std::string declared_name(std::string_view line)
{
    const std::size_t end = std::min(line.find('='), line.find(mark));
    return core::str_lower(core::trim_view(line.substr(keyword.size(), end - keyword.size())));
}

struct Parameter {
    std::string name;
    std::string value;
};

std::vector<Parameter> read_parameters(std::string_view text)
{
    std::vector<Parameter> parameters;
    std::map<std::string, std::size_t> places;
    for (const std::string& line : core::split_to_list(text, '\n', core::Trim::both_sides)) {
        const std::size_t end = line.find(mark), equals = line.find('=');
        if (!line.starts_with("var ") || end == line.npos)
            continue;
        const auto [place, is_new] = places.emplace(declared_name(line), parameters.size());
        if (is_new)
            parameters.push_back({place->first, ""});
        parameters[place->second].value =
            equals < end ? core::str_trim(line.substr(equals + 1, end - equals - 1)) : "";
    }
    return parameters;
}

// Each with its line feed.
std::vector<std::string> lines_of(std::string_view text)
{
    std::vector<std::string> lines;
    for (; !text.empty(); text.remove_prefix(lines.back().size()))
        lines.emplace_back(text.substr(0, std::min(text.find('\n'), text.size() - 1) + 1));
    return lines;
}

int set_value(std::string& line, const std::string& value)
{
    const std::size_t equals = line.find('=');
    const std::size_t end = line.find(mark, equals == line.npos ? 0 : equals);
    if (end == line.npos)
        return core::error_text(core::translate("No se encontró ////"));
    const std::size_t behind = line.find_last_not_of(" \t", end - 1) + 1;
    if (equals != line.npos)
        line.replace(equals + 1, behind - equals - 1, value);
    else
        line.insert(behind, '=' + value);
    return 0;
}

} // namespace

int set_script_variables(std::string& script, std::string_view parameters)
{
    std::vector<std::string> lines = lines_of(script);
    std::map<std::string, std::string*> marked;
    for (std::size_t i = 1; i < lines.size(); ++i)
        if (lines[i].find(mark) != std::string::npos &&
            core::str_lower(lines[i].substr(0, keyword.size())) == keyword)
            marked[declared_name(lines[i])] = &lines[i];
    int result = 0;
    for (const auto& [name, value] : read_parameters(parameters)) {
        const bool has_value = !core::is_one_of(value, "", ";");
        if (auto line = marked.find(name); result == 0 && has_value && line != marked.end())
            result = set_value(*line->second, value);
    }
    script.clear();
    for (const std::string& line : lines)
        script += line;
    return result;
}

} // namespace script
