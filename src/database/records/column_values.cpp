#include "database/records/column_values.hpp"

#include "database/records/table_record.hpp"

#include <algorithm>

namespace database {

const Cvar& stored_value(const Cvar& value, EngineType engine, Written written)
{
    static const Cvar no_value;
    if (value.type() != Cvar::Type::text || !value.text().empty())
        return value;
    switch (engine) {
    case EngineType::oracle:
    case EngineType::mysql:
    case EngineType::mariadb:
        return no_value;
    case EngineType::sqlite:
        return written == Written::column ? no_value : value;
    default:
        return value;
    }
}

void ColumnValues::set(std::string_view column, Cvar value)
{
    auto found =
        std::ranges::find_if(items_, [&](const ColumnValue& item) { return same_name(item.column, column); });
    if (found == items_.end())
        items_.push_back({std::string{column}, std::move(value)});
    else
        *found = {std::string{column}, std::move(value)};
}

const Cvar* ColumnValues::find(std::string_view column) const
{
    auto found =
        std::ranges::find_if(items_, [&](const ColumnValue& item) { return same_name(item.column, column); });
    return found == items_.end() ? nullptr : &found->value;
}

std::string ColumnValues::column_list() const
{
    std::string names;
    for (const ColumnValue& item : items_) {
        if (!names.empty())
            names += ',';
        names += item.column;
    }
    return names;
}

} // namespace database
