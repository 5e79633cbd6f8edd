/*
 * Writes one row to table log for an operation and, with tracking, returns to it when the
 * operation ends. log creates the row and keeps its id in pending_; complete, finish or the
 * destructor then go through close, which writes the final state and clears pending_. Whichever
 * comes first settles the row, and later calls do nothing.
 */
#include "dictionary/audit_log.hpp"

#include "core/dates/date.hpp"
#include "core/error_record.hpp"
#include "core/text/text.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/store_all.hpp"

namespace dictionary {

using namespace core;
using database::TableKind;

AuditLogger::~AuditLogger()
{
    std::ignore = finish(); // else the row stays pending, which tells of a failure too
}

Status AuditLogger::log(const AuditRecord& record)
{
    // Without tracking nobody comes back to the row, so it is written as completed from the start.
    State state = tracking_ == Tracking::on ? State::pending : State::completed;
    ColumnValues values{{"emp", database_.current_company()},
                        {"ori", 0},
                        {"ope", static_cast<int>(record.operation)},
                        {"fec", date_current()},
                        {"hor", time_now()},
                        {"usu", database_.user().code},
                        {"tab", str_left(record.table, 16)},
                        {"tip", record.type},
                        {"cod", str_left(record.code, 24)},
                        {"res", str_left(record.description, 128)},
                        {"est", static_cast<int>(state)}};
    if (!record.comment.empty())
        values.set("tex", record.comment);
    int row = 0;
    const Status stored = store_all(database_, [&]() -> Status { // it is mostly written alone
        const Read<int> id = database_.table("log").create_record(values);
        if (id)
            row = *id;
        return id;
    });
    // The id is taken over only once store_all has succeeded, so close never writes to a row whose
    // creation failed. One logger follows one row at a time.
    if (stored && tracking_ == Tracking::on)
        pending_ = row;
    return stored;
}

Status AuditLogger::log_table_operation(std::string_view table, AuditOperation operation, int id)
{
    auto definition = database_.find_table(table);
    bool has_code = definition && id != 0 &&
                    is_one_of(definition->record().kind, TableKind::code, TableKind::typed_code,
                              TableKind::concept_master);
    // A table that is unknown, has no codes or comes without an id is logged by its name alone.
    if (!has_code)
        return log({.operation = operation, .table = table});

    Cvar type, code, description;
    // A column the table lacks is skipped and its variable stays empty, but a failed read ends the
    // call before anything is logged.
    for (auto [column, value] : {std::pair{"tip", &type}, {"cod", &code}, {"res", &description}})
        if (definition->record().find_field(column) && !definition->read_column(id, column, *value))
            return Status::failed;
    bool is_concept = definition->record().kind == TableKind::concept_master;
    // The record holds mere views of these texts, so it is passed on within the same statement.
    // The description is logged for concepts only, even where another table has a "res".
    return log({.operation = operation,
                .table = table,
                .type = type.to_int(),
                .code = code.to_text(),
                .description = is_concept ? description.to_text() : ""});
}

Status AuditLogger::complete()
{
    return close(State::completed, {});
}

Status AuditLogger::finish()
{
    // The caller is about to show the reason: no other error may take its place.
    std::string reason = last_error().message;
    Cerror_mute keep_the_reason;
    return close(State::failed, reason);
}

Status AuditLogger::close(State state, std::string_view message)
{
    if (pending_ == 0)
        return Status::done;
    ColumnValues values{{"est", static_cast<int>(state)}};
    if (!message.empty())
        values.set("err", message);
    // pending_ is cleared before the write, so a write that fails is not tried again by the
    // destructor.
    return database_.table("log").write_columns(std::exchange(pending_, 0), values);
}

} // namespace dictionary
