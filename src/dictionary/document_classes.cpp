#include "dictionary/document_classes.hpp"

#include "core/files/file.hpp"
#include "core/files/path.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/characters.hpp"
#include "core/text/encoding.hpp"
#include "core/text/numbers.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"

#include <algorithm>
#include <map>
#include <mutex>

namespace dictionary {

using namespace core;

namespace {

std::string read_definitions(std::string_view country)
{
    std::string folder = path_inside(library_environment().program_folder, "definiciones");
    std::string file = path_inside(path_inside(folder, country), "doccla.txt");
    bool names_country = std::ranges::all_of(country, [](char c) { return c >= 'A' && c <= 'Z'; });
    if (!names_country || !file_exists(file))
        file = path_inside(folder, "doccla.txt");
    std::string bytes;
    if (file_exists(file))
        file_read(file, bytes);
    return as_utf8(std::move(bytes));
}

bool is_same(std::string_view left, std::string_view right)
{
    return str_compare(left, right, CompareMode::ignore_case) == 0;
}

} // namespace

DocumentClassDefinitions::DocumentClassDefinitions(std::string_view country, std::string_view text)
{
    for (const std::string& line : split_to_list(text, '\n'))
        line.starts_with('#') ? read_default(line, country) : read_class(line, country);
}

void DocumentClassDefinitions::read_default(std::string_view line, std::string_view country)
{
    constexpr std::string_view mark = "DEFECTO=";
    std::size_t value = str_find(line, mark, CompareMode::ignore_case);
    if (value == line.npos || !is_same(trim_view(line.substr(1)).substr(0, 2), country))
        return;
    std::size_t type = line.rfind('(');
    Entry entry{type == line.npos ? 0 : text_to_int_plain(line.substr(type + 1)),
                text_to_int_plain(line.substr(value + mark.size())),
                {}};
    if (entry.type != 0 && entry.document_class != 0)
        defaults_.push_back(entry);
}

void DocumentClassDefinitions::read_class(std::string_view line, std::string_view country)
{
    std::vector<std::string> fields = split_to_list(line, '\t', Trim::both_sides);
    fields.resize(5);
    if (is_same(fields[0], country))
        classes_.push_back({text_to_int_plain(fields[1]), text_to_int_plain(fields[2]), fields[3]});
}

std::string DocumentClassDefinitions::code_for_class(int type, int document_class) const
{
    auto found = std::ranges::find_if(classes_, [&](const Entry& entry) {
        return entry.type == type && entry.document_class == document_class;
    });
    return found == classes_.end() || document_class == 0 ? std::string{} : found->code;
}

int DocumentClassDefinitions::default_class(int type) const
{
    auto found = std::ranges::find(defaults_, type, &Entry::type);
    return found == defaults_.end() ? 0 : found->document_class;
}

const DocumentClassDefinitions& document_classes(std::string_view country)
{
    static std::mutex reading;
    static std::map<std::string, DocumentClassDefinitions> known;
    std::string name = str_upper(country);
    std::lock_guard lock{reading};
    auto [entry, is_new] = known.try_emplace(name);
    if (is_new)
        entry->second = DocumentClassDefinitions{name, read_definitions(name)};
    return entry->second;
}

} // namespace dictionary
