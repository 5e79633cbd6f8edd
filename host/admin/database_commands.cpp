#include "database_commands.hpp"

#include "core/error_record.hpp"
#include "core/text/collation.hpp"
#include "database/schema/database_creation.hpp"
#include "database/schema/table_synchronisation.hpp"
#include "dictionary/database_version.hpp"
#include "dictionary/upgrade_lock.hpp"
#include "upgrade/migrations/passed_over_tables.hpp"

#include <sys/stat.h>

#include <iostream>

namespace admin {

using dictionary::CompanyDatabase;

namespace {

// Long work tells what it does on the trace.
void print_trace()
{
    core::set_trace_output([](std::string_view text) {
        std::string lines{text};
        std::erase(lines, '\r');
        std::cout << lines << std::flush;
    });
}

int create(CompanyDatabase& database, const std::string& descriptor)
{
    ::umask(S_IRWXG | S_IRWXO); // its file will hold the companies' keys
    if (database.connect_database(connection_string(descriptor), CompanyDatabase::Missing::create) != 0)
        return -1;
    return database.create_company_database() ? 0 : -1;
}

} // namespace

std::string connection_string(const std::string& descriptor)
{
    return database::build_connection_string(database::parse_connection_descriptor(descriptor));
}

int create_database(Arguments arguments)
{
    CompanyDatabase database;
    return create(database, arguments[0]);
}

int create_database_of_companies(Arguments arguments)
{
    if (arguments[0] != "--companies")
        return core::error_text("create takes [--companies] DATABASE");
    CompanyDatabase database;
    if (create(database, arguments[1]) != 0)
        return -1;
    return database.parameters().set_database_parameter("emp_multiples", 1) ? 0 : -1;
}

int check_database(Arguments arguments)
{
    print_trace();
    CompanyDatabase database;
    if (!database.open_company_database(connection_string(arguments[0])))
        return -1;
    core::Cvar version;
    if (database.query_scalar("select ver from ver", version) != 0)
        return -1;
    if (core::str_compare(version.to_text(), dictionary::program_db_version) > 0)
        return core::error_text("the database is of a newer version (" + version.to_text() +
                                ") than this program, which would cut its longer texts");
    dictionary::UpgradeLock lock{database}; // two at once would make and rename the same tables
    if (!lock.take() || database::check_database(database) != 0)
        return -1;
    return upgrade::recover_passed_over_tables(database) ? 0 : -1;
}

int regenerate_indexes(Arguments arguments)
{
    print_trace();
    CompanyDatabase database;
    if (!database.open_company_database(connection_string(arguments[0])))
        return -1;
    return database::regenerate_indexes(database);
}

} // namespace admin
