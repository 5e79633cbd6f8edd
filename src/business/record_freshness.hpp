#pragma once

#include "business/amounts.hpp"
#include "business/record_fields.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>

namespace business {

// Whether a record still holds what is stored in a column. Blanks around a text do not count.
template <typename Record>
bool agrees(const Record& record, const RecordField<Record>& field, const Cvar& stored)
{
    return std::visit(
        [&](auto place) {
            const auto& held = record.*place;
            using Value = std::remove_cvref_t<decltype(held)>;
            if constexpr (std::is_same_v<Value, std::string>)
                return core::trim_view(held) == core::trim_view(stored.to_text());
            else if constexpr (std::is_same_v<Value, bool>)
                return held == stored.to_bool();
            else
                return is_same(held, stored.to_double());
        },
        field.member);
}

inline Status refuse_as_changed()
{
    return core::error_text(
        core::translate("Las líneas han cambiado desde que se cargaron. Debe cargarlas de nuevo"));
}

// Fails when the row of a record no longer has what it holds in these columns: somebody else has changed it,
// or deleted it, and as ids are given out again, it may even be another's by now. It also locks the row: ask
// in the transaction that changes it.
template <typename Record>
Status check_row_is_as_held(database::Database& database, std::string_view table, const Record& record,
                            std::type_identity_t<RecordFields<Record>> fields,
                            std::span<const std::string_view> columns)
{
    database::DbCursor row{database};
    if (database.execute_sql(
            {core::text_printf("update %s set %s=%s where ide=?", table, columns[0], columns[0]),
             record.ide}) != 0 ||
        row.open_cursor({core::text_printf("select * from %s where ide=?", table), record.ide}) != 0)
        return Status::failed;
    auto is_as_held = [&](const RecordField<Record>& field) {
        core::Cerror_mute older_databases_lack_columns;
        return std::ranges::find(columns, field.column) == columns.end() ||
               agrees(record, field, row.value(field.column));
    };
    return !row.at_end() && std::ranges::all_of(fields, is_as_held) ? Status::done : refuse_as_changed();
}

} // namespace business
