#pragma once

#include "core/error_record.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "engines.hpp"

#include <array>
#include <cstdint>
#include <cstdlib>
#include <iostream>
#include <random>
#include <span>
#include <string>
#include <vector>

// Made-up lives of a company: operations of all kinds in any order, each done by the business rules and by a
// small model of what they should come to. The tests play a few, `./test --fuzz` plays them without end.
namespace business::lives {

// What one operation chooses.
class Choices {
public:
    using Numbers = std::array<std::uint8_t, 10>;
    explicit Choices(const Numbers& numbers)
        : numbers_(numbers)
    {
    }

    int below(int count) { return numbers_[next_++ % numbers_.size()] % count; }
    template <typename Things>
    auto& one_of(Things& things)
    {
        return things[below(static_cast<int>(std::size(things)))];
    }
    double quantity() // 12, 12.5, 12.625
    {
        constexpr double parts[] = {0, 0, 0.5, 0.625};
        return 1 + below(40) + one_of(parts);
    }
    double price() { return below(60) + below(100) / 100.0; }

private:
    Numbers numbers_;
    std::size_t next_ = 0;
};

using Story = std::vector<Choices::Numbers>;

// What a short text leaves open, it decides all the same.
inline Story story_of(std::span<const std::uint8_t> text, std::size_t operations)
{
    std::seed_seq seed(text.begin(), text.end());
    std::mt19937 random{seed};
    Story story(operations);
    for (std::size_t index = 0; auto& numbers : story)
        for (std::uint8_t& number : numbers)
            number = index < text.size() ? text[index++] : random() & 0xff;
    return story;
}

// A company as vtws-admin makes it, on SQLite unless LIVES_ON is "mariadb".
inline dictionary::CompanyDatabase& new_company()
{
    static const struct Company {
        Company()
        {
            const char* engine = std::getenv("LIVES_ON");
            const bool is_mariadb = engine && std::string_view{engine} == "mariadb";
            const std::string text = database::new_database(
                is_mariadb ? database::EngineType::mariadb : database::EngineType::sqlite, "lives", folder);
            if (database.connect_database(text, dictionary::CompanyDatabase::Missing::create) != 0 ||
                !database.create_company_database() || !database.open_company_database(text))
                throw std::runtime_error(core::last_error().message);
        }
        TemporaryFolder folder;
        mutable dictionary::CompanyDatabase database;
    } company;
    return company.database;
}

inline void require(bool done)
{
    if (!done)
        throw std::runtime_error(core::last_error().message);
}

inline int add_concept(dictionary::CompanyDatabase& company, int type, std::string_view code, int date = 0,
                       database::ColumnValues own = {})
{
    const core::Read<int> id = company.table("con").create_record(
        {{"emp", 0}, {"tip", type}, {"cod", code}, {"res", code}, {"fec", date}});
    require(id && dictionary::table_of_concept_type(company, type).create_record(std::move(own), *id));
    return *id;
}

inline std::string code_of(dictionary::CompanyDatabase& company, int id)
{
    return company.table("con").column(id, "cod").to_text();
}

inline int date_of(int day)
{
    return 20240100 + day;
}

// Plays a life, of which nothing is left. The answer tells it up to where the company and the model differ,
// and is empty when they never do.
template <typename Life>
std::string play(const Story& story)
{
    dictionary::CompanyDatabase& company = new_company();
    database::TransactionScope undone{company};
    require(undone.begin_transaction() == 0);
    Life life{company};
    std::string told;
    for (const Choices::Numbers& numbers : story) {
        told += life.live(Choices{numbers}) + "\n";
        if (const std::string fault = life.fault(); !fault.empty())
            return told + "=> " + fault + "\n";
    }
    return {};
}

// The same with as few operations as still end in a difference.
template <typename Life>
std::string find_fault(Story story)
{
    std::string found = play<Life>(story);
    std::size_t part = found.empty() ? 0 : story.size();
    while (part > 0) {
        bool is_shorter = false;
        for (std::size_t begin = 0; begin < story.size();) {
            Story rest = story;
            rest.erase(rest.begin() + begin, rest.begin() + std::min(begin + part, rest.size()));
            if (std::string still = play<Life>(rest); still.empty()) {
                begin += part;
            } else {
                story = std::move(rest);
                found = std::move(still);
                is_shorter = true;
            }
        }
        if (!is_shorter || part > 1)
            part /= 2;
    }
    return found;
}

// For a fuzz target.
template <typename Life>
int live_by(std::span<const std::uint8_t> input)
{
    constexpr std::size_t operations = 60;
    if (const std::string found = find_fault<Life>(story_of(input, operations)); !found.empty()) {
        std::cerr << found;
        std::abort();
    }
    return 0;
}

} // namespace business::lives
