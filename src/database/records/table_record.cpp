#include "database/records/table_record.hpp"

#include <algorithm>

namespace database {

namespace {

// Names of tables and columns are plain ASCII.
constexpr char lower(char letter)
{
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + ('a' - 'A')) : letter;
}

bool comes_before(std::string_view left, std::string_view right)
{
    return std::ranges::lexicographical_compare(left, right, {}, lower, lower);
}

} // namespace

bool same_name(std::string_view left, std::string_view right)
{
    return std::ranges::equal(left, right, {}, lower, lower);
}

const FieldRecord* TableRecord::find_field(std::string_view field_name) const
{
    auto found = std::ranges::find_if(
        fields, [&](const FieldRecord& field) { return same_name(field.name, field_name); });
    return found == fields.end() ? nullptr : &*found;
}

const TableRecord* Schema::find_table(std::string_view name) const
{
    if (by_name.empty()) {
        auto found = std::ranges::find_if(
            tables, [&](const TableRecord& table) { return same_name(table.name, name); });
        return found == tables.end() ? nullptr : &*found;
    }
    auto found = std::ranges::lower_bound(by_name, name, comes_before, &TableRecord::name);
    return found != by_name.end() && same_name((*found)->name, name) ? *found : nullptr;
}

} // namespace database
