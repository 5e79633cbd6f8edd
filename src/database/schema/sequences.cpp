#include "database/schema/sequences.hpp"

#include "core/error_record.hpp"
#include "core/progress.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "database/schema/ddl.hpp"

namespace database {

using namespace core;

namespace {

void trace_warning(std::string_view sequence)
{
    trace_printf("%s: %s: %s\n", translate("AVISO"), sequence, str_flatten_lines(last_error().message));
}

std::string_view no_cache_option(EngineType engine)
{
    return engine == EngineType::sql_server ? " no cache" : " nocache";
}

void renew_sequence(Database& database, const TableRecord& table, SequenceWork work, std::string_view option)
{
    std::string sequence = text_printf("%s_seq", table.name);
    // Without it the new sequence would give ids a second time: the old one stays.
    Cvar highest_id;
    if (work == SequenceWork::recreate &&
        database.query_scalar(text_printf("select max(ide) from %s", table.name), highest_id) != 0)
        return trace_warning(sequence);

    trace_printf("Eliminando SEQUENCE (%s)\n", sequence);
    if (database.execute_sql(text_printf("drop sequence %s", sequence)) != 0)
        trace_warning(sequence);
    if (work == SequenceWork::drop)
        return;
    int start = highest_id.to_int() + 1;
    trace_printf("Creando SEQUENCE (%s) -> %d\n", sequence, start);
    if (database.execute_sql(text_printf("create sequence %s%s start with %d%s",
                                         schema_prefix(database.engine_type()), sequence, start, option)) !=
        0)
        trace_warning(sequence);
}

} // namespace

int manage_sequences(Database& database, SequenceWork work, std::string_view tables_without_cache)
{
    int done = 0;
    int total = static_cast<int>(database.schema().tables.size());
    for (const TableRecord& table : database.schema().tables) {
        if (progress_printf_percent(done, total, "%s %s (%d / %d)", translate("Sequence de tabla"),
                                    table.name, done + 1, total) != 0)
            return error_text(translate("Proceso cancelado"));
        bool uncached = text_list_contains(tables_without_cache, table.name);
        renew_sequence(database, table, work, uncached ? no_cache_option(database.engine_type()) : "");
        ++done;
    }
    return 0;
}

} // namespace database
