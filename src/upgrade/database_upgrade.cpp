/*
 * Takes a database from its version stamp to the one this program needs. A database newer than the
 * program is opened, as a rule without editing; otherwise the user is asked, unless the file is
 * one of the program's own. A refusal ends in a database without editing or in an error. A consent
 * runs the steps under a process log, whose warnings are then copied to the trace. The new stamp
 * is written last, so a failure on the way leaves the old one.
 */
#include "core/dates/date.hpp"
#include "core/dates/date_text.hpp"
#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "core/system/process_log.hpp"
#include "core/text/collation.hpp"
#include "core/text/splitting.hpp"
#include "core/user_interface.hpp"
#include "database/schema/column_changes.hpp"
#include "database/schema/own_objects.hpp"
#include "database/schema/table_storage.hpp"
#include "dictionary/audit_log.hpp"
#include "dictionary/database_version.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using namespace core;
using dictionary::AuditOperation;
using dictionary::program_db_version;

namespace {

// One for the whole process. It is empty until set_host_upgrade_hook is called, and calling an
// empty function would throw.
std::function<void()> host_upgrade_hook;

void run_host_upgrade_hook()
{
    if (host_upgrade_hook)
        host_upgrade_hook();
}

std::string name_of(const CompanyDatabase& database)
{
    return database.descriptor_text(database::DescriptorUser::shown);
}

// Files that the program keeps for itself are no matter for the user.
bool is_quiet(const CompanyDatabase& database)
{
    return database.role() == database::DatabaseRole::gk || database.role() == database::DatabaseRole::vtdb;
}

std::string versions_text(std::string_view version)
{
    return translate_printf("Versión anterior: %s - Versión actual: %s", version, program_db_version);
}

Status audit(CompanyDatabase& database, AuditOperation operation, std::string_view version)
{
    return dictionary::AuditLogger{database}.log({.operation = operation, .comment = versions_text(version)});
}

Status open_newer_database(CompanyDatabase& database)
{
    // With this setting at 0 the user is not warned, and the database also keeps its editable
    // state.
    if (state_get_int("doc", "avisaver") == 0)
        return Status::done;
    show_information(
        translate("AVISO"),
        translate("Su versión del programa está mas anticuado que la versión de la base de datos\n"
                  "Compruebe que está ejecutando la última versión del programa\n"
                  "Debe actualizar cuanto antes e intentar no realizar modificaciones en la base de datos"));
    database.set_editable(false);
    return Status::done;
}

// The values are the positions of the buttons in ask_to_upgrade, because the result of
// ask_question is cast to this type. Both orders have to change together.
enum class Answer { yes, no, cancel }; // without windows, the first

Answer ask_to_upgrade(const CompanyDatabase& database)
{
    return static_cast<Answer>(ask_question(
        translate("¿Actualizar versión anterior?"),
        text_printf("%s\n\n%s", name_of(database),
                    translate("La estructura de la base de datos debe ser modificada.\n"
                              "Es recomendable que ningún usuario mas esté conectado a la base de datos\n"
                              "¿Desea que se hagan los cambios en la base de datos (Recomendado)?")),
        {translate("Sí"), translate("No"), translate("Cancela")}));
}

// Names no buttons, so it depends on the default ones of ask_question. The caller only tells yes
// from everything else.
Answer ask_to_open_anyway()
{
    return static_cast<Answer>(
        ask_question(translate("¿Abrir Base deDatos?"),
                     translate("¿Desea abrir la base de datos de todas maneras?\n"
                               "No se recomienda trabajar hasta que no se realicen los cambios en la BD")));
}

// The refusal is audited first, whatever follows. After a no, the second question decides whether
// the database opens without editing; a cancel skips that question and gives the error at once.
Status decline_upgrade(CompanyDatabase& database, std::string_view version, Answer answer)
{
    if (!audit(database, AuditOperation::upgrade_refused, version))
        database::trace_warning(); // the user's answer counts all the same
    if (answer != Answer::no || ask_to_open_anyway() != Answer::yes)
        return error_text(translate("Operación cancelada\nNo se abre la base de datos"));
    database.set_editable(false);
    return Status::done;
}

// The log file may hold earlier runs, so the place where this one begins is kept with its path.
struct LogPart {
    std::string path;
    std::size_t beginning = 0;
};

Status upgrade_with_log(Upgrade& upgrade, std::string_view version, LogPart& log)
{
    CompanyDatabase& database = upgrade.database;
    Cprocess_log process{
        text_printf("%s\n%s (%s)", name_of(database), translate("Actualizando versión"), version),
        "chequeover"};
    // Set before the work starts, so that the caller can find the log after a failure too.
    log = {process.path(), static_cast<std::size_t>(process.beginning())};
    // One that was interrupted has left half a line.
    trace_printf("\n[%s %s]  %s  %s\n", date_to_text(date_current()), time_to_text(time_now()),
                 name_of(database), versions_text(version));
    // The order matters, as the first failure skips the rest: the audit entry is written only
    // after all steps have succeeded, and the new version only after the entry.
    if (renew_table_storage(database) != 0 || !upgrade.run_steps(upgrade_steps()) ||
        !trace_broken_objects(database) || !audit(database, AuditOperation::upgrade, version) ||
        !database.table("ver").write_column(1, "ver", program_db_version))
        return Status::failed;
    process.finish(translate("Proceso de comprobación de versión correcto"),
                   is_quiet(database) ? Cprocess_log::Summary::none : Cprocess_log::Summary::show);
    return Status::done;
}

// Of thousands of lines, those that somebody has to look at.
void trace_warnings_of(const LogPart& part)
{
    Cerror_mute keep_the_reason;
    std::string log;
    // A log that cannot be read is passed over, since the result of the upgrade is already
    // settled.
    if (!is_tracing() || part.path.empty() || file_read(part.path, log) != 0)
        return;
    // erase stops at the end of the text, so a file shorter than expected just leaves nothing to
    // search.
    log.erase(0, part.beginning);
    const std::string warning = translate("AVISO") + ":";
    for (const std::string& line : split_lines(log))
        if (line.find(warning) != line.npos)
            trace_printf("%s\n", line);
    trace_printf("%s: %s\n", translate("Registro de la actualización"), part.path);
}

} // namespace

// Replaces the hook set before; an empty function removes it.
void set_host_upgrade_hook(std::function<void()> hook)
{
    host_upgrade_hook = std::move(hook);
}

Status upgrade_database(CompanyDatabase& database, std::string_view version)
{
    // A stamp that some databases were given by mistake.
    Upgrade upgrade{database, version == "2006121" ? "20061201" : version};
    // The comparison uses the corrected stamp, while the messages and the audit below show version
    // as it was found.
    if (str_compare(program_db_version, upgrade.stamp()) < 0)
        return open_newer_database(database);
    // Runs before the question, so also when the user then declines, but not for a newer database.
    run_host_upgrade_hook();
    if (Answer answer = is_quiet(database) ? Answer::yes : ask_to_upgrade(database); answer != Answer::yes)
        return decline_upgrade(database, version, answer);

    // It may take long, also because somebody else has a table in use: only its log tells.
    trace_printf("%s (%s): %s\n", translate("Actualizando versión"), version, temp_path("chequeover.log"));
    LogPart log;
    // The process log lives inside this call and is destroyed before trace_warnings_of opens its
    // file.
    const Status result = upgrade_with_log(upgrade, version, log);
    trace_warnings_of(log);
    return result;
}

} // namespace upgrade
