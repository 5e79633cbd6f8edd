#include "ado/time_limit.hpp"
#include "core/error_record.hpp"
#include "core/system/database_opened.hpp"
#include "core/text/collation.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"
#include "database/schema/database_creation.hpp"
#include "database/schema/table_names.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/database_version.hpp"
#include "dictionary/kept_readings.hpp"
#include "dictionary/store_all.hpp"
#include "dictionary/upgrade_lock.hpp"

#include <set>

namespace dictionary {

using namespace core;

namespace {

// An upgrade asks nobody; a program with windows has them again afterwards.
class WithoutWindows {
public:
    WithoutWindows() { set_no_window_mode(true); }
    ~WithoutWindows() { set_no_window_mode(was_on_); }

private:
    bool was_on_ = no_window_mode();
};

Status refuse_older_database(CompanyDatabase&, std::string_view version)
{
    return error_text(
        translate_printf("La base de datos es de una versión anterior (%s) a la de este programa (%s).\n"
                         "Se debe actualizar antes de utilizarla.",
                         version, program_db_version));
}

UpgradeDatabase upgrade_database = refuse_older_database;

Status read_version(CompanyDatabase& database, std::string& version)
{
    static KeptReadings<std::string> versions;
    std::string state = database.connection_property("Data State");
    if (auto kept = versions.find(state)) {
        version = *kept;
        return Status::done;
    }
    Cvar value;
    int result = database.query_scalar("select ver from ver", value);
    version = value.to_text();
    if (result == 0 && !version.empty()) {
        versions.keep(state, version);
        return Status::done;
    }
    std::string reason = result == 0 ? "" : "\n\n" + last_error().message;
    return error_text(
        translate("Versión incorrecta de base de datos\n"
                  "Si se trata de una base de datos de una versión anterior deberá importar los datos\n"
                  "con la opción de Convertir base de datos en una base de datos vacía.") +
        reason);
}

bool is_older(std::string_view version)
{
    return str_compare(version, program_db_version) < 0;
}

bool has_parameters_by_company(std::string_view version)
{
    return str_compare(version, "20020914") >= 0;
}

// The parameters of the oldest have no company yet: the upgrade loads them when they do.
Status upgrade_from(CompanyDatabase& database, std::string_view version)
{
    if (has_parameters_by_company(version) && !database.parameters().load_settings())
        return Status::failed;
    return upgrade_database(database, version);
}

// Only the settings tell whether the current company counts, and then they may be another's.
Status load_settings_of_company(CompanyDatabase& database)
{
    const int loaded_for = database.current_company();
    if (!database.parameters().load_settings())
        return Status::failed;
    return database.current_company() == loaded_for ? Status::done : database.parameters().load_settings();
}

// Only who moves a database brings tables with other names: each process asks once.
class CheckedDatabases {
public:
    bool contains(const std::string& connection_text)
    {
        std::lock_guard lock{mutex_};
        return texts_.contains(connection_text);
    }
    void add(const std::string& connection_text)
    {
        std::lock_guard lock{mutex_};
        texts_.insert(connection_text);
    }

private:
    std::mutex mutex_;
    std::set<std::string> texts_;
};

void note_database_opened()
{
    permit_file_dialogs(true);
    database_opened_flag = true;
}

} // namespace

void set_database_upgrade(UpgradeDatabase upgrade)
{
    upgrade_database = upgrade ? std::move(upgrade) : refuse_older_database;
}

Status CompanyDatabase::open_company_database(std::string_view connection_text)
{
    if (connect_database(connection_text) != 0)
        return Status::failed;
    note_database_opened();
    if (check_version() && parameters_.load_settings()) {
        std::ignore = run_initial_statements(); // none of them is worth the database
        return Status::done;
    }
    Cerror_mute keep_the_reason;
    close();
    return Status::failed;
}

Status CompanyDatabase::check_version()
{
    std::string version;
    if (!read_version(*this, version))
        return Status::failed;
    if (!is_older(version))
        return check_table_names();
    if (!wait_without_limit())
        return Status::failed;
    // The first requests after an update of the program arrive together: one of them upgrades,
    // the others find the work done.
    UpgradeLock lock{*this};
    if (!lock.take() || !read_version(*this, version))
        return Status::failed;
    if (!is_older(version))
        return Status::done;
    const WithoutWindows without_windows;
    return upgrade_from(*this, version);
}

// One step of an upgrade may take longer than any request waits.
Status CompanyDatabase::wait_without_limit()
{
    const std::string patient = ado::without_time_limit(connection_text());
    return patient == connection_text() ? Status::done : connect_database(patient);
}

// Who may only read and write rows is served without the tables that wait for an administrator.
Status CompanyDatabase::check_table_names()
{
    static CheckedDatabases checked;
    const std::string asked = connection_text();
    if (!is_mysql(engine_type()) || checked.contains(asked))
        return Status::done;
    const Read<bool> has_old_names = database::has_tables_to_rename(*this);
    if (!has_old_names.was_read())
        return Status::failed;
    if (!*has_old_names) {
        checked.add(asked);
        return Status::done;
    }
    if (!wait_without_limit())
        return Status::failed;
    UpgradeLock lock{*this};
    const bool has_lock{lock.take()};
    if (checked.contains(asked)) // another request was first
        return Status::done;
    if (has_lock && database::rename_tables(*this) == 0)
        trace_printf("%s: %s\n", translate("AVISO"),
                     translate("Se han renombrado tablas de un servidor Linux. Si una actualización anterior"
                               " no las vio, \"vtws-admin check\" recupera lo que les falta"));
    else if (database::was_denied(*this))
        trace_printf(
            "%s: %s: %s\n", translate("AVISO"),
            translate("Este programa no ve las tablas con mayúsculas en su nombre. Un administrador"
                      " debe ejecutar \"vtws-admin check\" con un usuario que pueda modificar tablas"),
            str_flatten_lines(last_error().message));
    else
        return Status::failed;
    checked.add(asked);
    return Status::done;
}

Status CompanyDatabase::reopen_database(std::string_view connection_text, Upgrade upgrade)
{
    const UserSecurity user = user_;
    const int company = company_;
    if (connect_database(connection_text) != 0)
        return Status::failed;
    const Status has_table_names = check_table_names();
    user_ = user;
    company_ = company;
    note_database_opened();
    if (!has_table_names || !check_version_on_reopen(upgrade)) {
        Cerror_mute keep_the_reason;
        close();
        return Status::failed;
    }
    if (!run_initial_statements())
        show_warning(translate("Aviso"), last_error().message);
    return Status::done;
}

Status CompanyDatabase::check_version_on_reopen(Upgrade upgrade)
{
    std::string version;
    if (!read_version(*this, version)) {
        show_warning(translate("Aviso"), last_error().message);
        if (!user_interface().control_and_shift_held())
            return Status::failed;
        show_warning(translate("Apertura especial"), translate("Abrir BD en modo especial"));
        return Status::done;
    }
    if (upgrade == Upgrade::skipped || no_window_mode() || version == program_db_version)
        return load_settings_of_company(*this);

    // Where upgrading is the right of a role, it does not happen in passing.
    Cvar role;
    if (has_parameters_by_company(version) &&
        query_scalar("select dat from cab where cod='seg_rolchequeo' and emp=-99", role) != 0)
        return Status::failed;
    if (role.to_text().empty()) {
        UpgradeLock lock{*this};
        if (!lock.take() || !read_version(*this, version) ||
            (version != program_db_version && !upgrade_from(*this, version)))
            return Status::failed;
    }
    return load_settings_of_company(*this);
}

// A database server may want some statements at the start of each connection. One that fails is
// no reason to refuse the database.
Status CompanyDatabase::run_initial_statements()
{
    if (engine_type() != EngineType::sql_server && engine_type() != EngineType::oracle)
        return Status::done;
    constexpr std::size_t shortest_statement = 6;
    for (auto& statement : split_at(parameters_.get_database_text("emp_comini"), ';')) {
        if (statement.size() < shortest_statement ||
            execute_sql(statement, nullptr, database::SqlTrace::on) == 0)
            continue;
        return error_printf("%s (%s)\n(%s)\n%s", translate("Error al procesar comando de inicialización"),
                            statement, last_error().message,
                            translate("Se continua la apertura de la base de datos."));
    }
    return Status::done;
}

Status CompanyDatabase::create_company_database()
{
    note_database_opened();
    return store_all(*this, [&]() -> Status {
        if (database::create_all_tables(*this) != 0)
            return Status::failed;
        // The folder at the root of all concepts, and the version.
        bool has_first_rows =
            table("con").create_record({{"emp", 0}, {"tip", type_code::folder}, {"cod", "."}}, 1) &&
            table("car").create_record({}, 1) && table("ver").create_record({{"ver", program_db_version}}, 1);
        return has_first_rows ? Status::done : Status::failed;
    });
}

int CompanyDatabase::close()
{
    if (is_open())
        note_database_opened();
    int result = Database::close();
    user_ = {};
    parameters_.clear();
    subtypes_.clear();
    company_ = 0;
    return result;
}

} // namespace dictionary
