#pragma once

#include "business/document_types.hpp"
#include "core/error_record.hpp"
#include "database/cursor.hpp"
#include "database/database.hpp"

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

namespace business {

using core::Cvar;
using core::Status;

// A set of concept types below 64: the documents whose table has a column.
class Types {
public:
    constexpr Types(std::initializer_list<int> types)
    {
        for (int type : types)
            bits_ |= std::uint64_t{1} << type;
    }
    constexpr bool has(int type) const { return type >= 0 && type < 64 && (bits_ >> type & 1) != 0; }

private:
    std::uint64_t bits_ = 0;
};

// Records of the business rules are structs whose members are called like the columns of their
// table. One table for each struct says which column fills which member:
//
//     constexpr RecordField<DocumentSurcharge> surcharge_fields[] = {
//         {"ide", &DocumentSurcharge::ide}, {"valpor", &DocumentSurcharge::valpor}, ...
template <typename Record>
struct RecordField {
    std::string_view column;
    std::variant<int Record::*, bool Record::*, double Record::*, std::string Record::*> member;
    Types types = all_types; // whose table or query has the column

    static constexpr Types all_types{document_type::sales_offer,       document_type::sales_order,
                                     document_type::sales_delivery,    document_type::sales_invoice,
                                     document_type::purchase_offer,    document_type::purchase_order,
                                     document_type::purchase_delivery, document_type::purchase_invoice,
                                     document_type::purchase_contract, document_type::work_certification};

    void take(Record& record, const Cvar& value) const
    {
        std::visit(
            [&](auto place) {
                using Value = std::remove_reference_t<decltype(record.*place)>;
                if constexpr (std::is_same_v<Value, bool>)
                    record.*place = value.to_bool();
                else
                    record.*place = database::value_as<Value>(value);
            },
            member);
    }
};

template <typename Record>
using RecordFields = std::span<const RecordField<Record>>;

// Fills a record from the cursor's row. Types differ in some columns: what a query lacks stays 0.
template <typename Record>
void read_record(Record& record, const database::DbCursor& row,
                 std::type_identity_t<RecordFields<Record>> fields, int type = document_type::sales_offer)
{
    core::Cerror_mute mute;
    for (const RecordField<Record>& field : fields)
        if (field.types.has(type))
            field.take(record, row.value(field.column));
}

// Adds a record for each row of a query.
template <typename Record>
Status read_records(database::Database& database, const database::Statement& query,
                    std::vector<Record>& records, std::type_identity_t<RecordFields<Record>> fields)
{
    database::DbCursor row{database};
    if (row.open_cursor(query) != 0)
        return Status::failed;
    for (; !row.at_end(); row.move_next())
        read_record(records.emplace_back(), row, fields);
    return Status::done;
}

// Keeps a record in step with a value that was written; columns that it does not hold are not its business.
template <typename Record>
void set_member(Record& record, std::string_view column, const Cvar& value,
                std::type_identity_t<RecordFields<Record>> fields)
{
    for (const RecordField<Record>& field : fields)
        if (field.column == column)
            field.take(record, value);
}

} // namespace business
