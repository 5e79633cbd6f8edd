/*
 * Keeps a history of single columns of concepts in table concam. is_column_change_logged tells
 * from the parameters whether a column is wanted; log_column_change does not ask this itself, so
 * it is up to the caller. The latter reads the old value from the concept's table, compares it
 * with the new one and stores both in one row.
 */
#include "dictionary/change_log.hpp"

#include "core/dates/date.hpp"
#include "core/error_record.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "database/records/code_texts.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_types.hpp"

namespace dictionary {

using namespace core;

bool is_column_change_logged(CompanyDatabase& database, int type, std::string_view column)
{
    std::string columns = database.parameters().get_parameter_text(text_printf("logcam%d", type));
    return text_list_contains(columns, column) || text_list_contains(columns, "*");
}

Status log_column_change(CompanyDatabase& database, int type, int id, std::string_view column,
                         const Cvar& new_value)
{
    const ConceptType* known = find_concept_type(type);
    if (!known)
        return error_text("Tipo incorrecto (070228.10)");
    Cvar old_value;
    if (!database.table(known->table).read_column(id, column, old_value))
        return Status::failed;
    // The whole values are compared, before they are masked or cut: a changed secret still gets
    // its row, though both sides show "***", and so do long texts that differ only after the 128th
    // character.
    if (old_value.format() == new_value.format())
        return Status::done; // written again as it is
    const database::FieldRecord* field = database.table(known->table).record().find_field(column);
    auto kept = [&](const Cvar& value) {
        // Quotes are replaced before the cut, so the limit of 128 applies to the text as it is
        // stored.
        return field && field->secret ? "***" : str_left(database::quote_to_acute(value.format()), 128);
    };
    return database.table("concam").create_record({{"conide", id},
                                                   {"fec", date_current()},
                                                   {"hor", time_now()},
                                                   {"usu", str_left(database.user().code, 24)},
                                                   {"tip", type},
                                                   {"cam", str_left(column, 24)},
                                                   {"valant", kept(old_value)},
                                                   {"valnue", kept(new_value)}});
}

} // namespace dictionary
