#pragma once

#include <algorithm>
#include <span>
#include <vector>

namespace core {

// For static_assert, too: nobody would ever find the second of two entries that are the same to him.
template <typename Table, typename Same>
constexpr bool has_no_twins(const Table& table, Same is_same)
{
    for (auto entry = std::begin(table); entry != std::end(table); ++entry)
        if (std::any_of(std::begin(table), entry,
                        [&](const auto& earlier) { return is_same(earlier, *entry); }))
            return false;
    return true;
}

// A constant table whose entries are looked for by what `has_same_key(Entry, Entry)` compares. One with twins
// does not build.
template <typename Entry>
class KeyedTable : public std::span<const Entry> {
public:
    constexpr KeyedTable() = default;
    template <std::size_t count>
    consteval KeyedTable(const Entry (&table)[count])
        : std::span<const Entry>(table)
    {
        if (!has_no_twins(table, [](const Entry& a, const Entry& b) { return has_same_key(a, b); }))
            throw "two entries of a table have the same key";
    }
    KeyedTable(const std::vector<Entry>& made_of_others)
        : std::span<const Entry>(made_of_others)
    {
    }
};

} // namespace core
