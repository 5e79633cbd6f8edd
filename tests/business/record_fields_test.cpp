// A misspelt column would read as 0 without a word. The tables of fields are private to their files, so
// they are read from the sources: a new one is covered as soon as it is written.

#include "dictionary/company_schema.hpp"
#include "platform/file.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

namespace business {
namespace {

constexpr auto npos = std::string_view::npos;

std::string sources_of_the_room()
{
    std::string sources;
    for (auto& entry : std::filesystem::recursive_directory_iterator{"src/business"})
        if (entry.path().extension() == ".cpp")
            sources += platform::read_file(entry.path().string()).value();
    return sources;
}

// All texts between an opening and its closing.
std::vector<std::string_view> between(std::string_view text, std::string_view opening,
                                      std::string_view closing)
{
    std::vector<std::string_view> found;
    for (std::size_t at = text.find(opening); at != npos; at = text.find(opening)) {
        text.remove_prefix(at + opening.size());
        found.push_back(text.substr(0, text.find(closing)));
    }
    return found;
}

bool is_in_dictionary(std::string_view column)
{
    return std::ranges::any_of(dictionary::company_schema.tables, [&](const database::TableRecord& table) {
        return table.find_field(column) != nullptr;
    });
}

bool is_alias(std::string_view sources, std::string_view column)
{
    return std::ranges::any_of(std::string_view{", \""}, [&](char end) {
        return sources.find(" as " + std::string{column} + end) != npos;
    });
}

TEST(RecordFields, NameColumnsOfTheDictionaryOrOfQueries)
{
    const std::string sources = sources_of_the_room();
    const auto tables = between(sources, "constexpr RecordField<", ";\n");
    ASSERT_FALSE(tables.empty());
    for (std::string_view table : tables) {
        const std::string_view record = table.substr(0, table.find('>'));
        const auto columns = between(table, "{\"", "\"");
        EXPECT_FALSE(columns.empty()) << record;
        for (std::string_view column : columns)
            EXPECT_TRUE(is_in_dictionary(column) || is_alias(sources, column)) << record << '.' << column;
    }
}

} // namespace
} // namespace business
