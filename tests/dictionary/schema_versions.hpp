#pragma once

#include "database/records/table_record.hpp"
#include "dictionary/company_schema.hpp"

#include <algorithm>
#include <deque>
#include <sstream>
#include <vector>

namespace dictionary {

// With a new version of the schema, the last one becomes the one before, and `last_changes` begins anew.
struct SchemaVersion {
    std::string_view version;
    std::uint32_t shape;
};
inline constexpr SchemaVersion version_before{"20230314", 2583792656};
inline constexpr SchemaVersion last_version{"20230502", 2583792656};

// What the last version brought: {"cli", "nueva"} is a column or an index, {"cli"} a whole table. Of a column
// that was there in another form, or is gone, also that form: {"cli", "nif", FieldType::text, 24}.
struct SchemaChange {
    std::string_view table, name = {};
    database::FieldType former_type = database::FieldType::none;
    std::uint16_t former_length = 0;
};
inline const std::vector<SchemaChange> last_changes = {};

// The tables of the version before.
inline const std::deque<database::TableRecord>& former_tables()
{
    static std::deque<std::vector<database::FieldRecord>> fields;
    static std::deque<std::vector<database::IndexRecord>> indexes;
    static const std::deque<database::TableRecord> tables = [] {
        std::deque<database::TableRecord> made{company_schema.tables.begin(), company_schema.tables.end()};
        for (const SchemaChange& change : last_changes) {
            auto table = std::ranges::find(made, change.table, &database::TableRecord::name);
            if (table == made.end())
                continue;
            if (change.name.empty()) {
                made.erase(table);
                continue;
            }
            auto& columns = fields.emplace_back(table->fields.begin(), table->fields.end());
            auto column = std::ranges::find(columns, change.name, &database::FieldRecord::name);
            if (change.former_type == database::FieldType::none)
                std::erase_if(columns, [&](auto& each) { return each.name == change.name; });
            else if (column == columns.end())
                columns.push_back({change.name, change.former_type, change.former_length});
            else
                column->type = change.former_type, column->length = change.former_length;
            auto& others = indexes.emplace_back(table->indexes.begin(), table->indexes.end());
            std::erase_if(others, [&](auto& each) { return each.name == change.name; });
            table->fields = columns;
            table->indexes = others;
        }
        return made;
    }();
    return tables;
}

// Of all that a database is made with, in whatever order.
template <typename Tables>
std::uint32_t shape_of(const Tables& tables)
{
    std::uint32_t shape = 0;
    auto add = [&](const auto&... parts) {
        std::ostringstream text;
        ((text << parts << ','), ...);
        std::uint32_t sum = 2166136261;
        for (unsigned char letter : text.str())
            sum = (sum ^ letter) * 16777619;
        shape += sum;
    };
    for (const database::TableRecord& table : tables) {
        add(table.name, int(table.kind), table.key1, table.key2, table.unique_key);
        for (const database::FieldRecord& field : table.fields)
            add(table.name, field.name, int(field.type), field.length, field.required,
                field.reference ? field.reference->name : "");
        for (const database::IndexRecord& index : table.indexes)
            add(table.name, index.name, index.columns, index.unique);
    }
    return shape;
}

} // namespace dictionary
