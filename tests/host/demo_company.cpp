#include "demo_company.hpp"

#include "core/error_record.hpp"
#include "dictionary/company_database.hpp"

#include <filesystem>

namespace host {

using dictionary::CompanyDatabase;

namespace {

std::string connection_string(const std::string& file)
{
    return database::build_connection_string(database::parse_connection_descriptor(file + " (SQLITE)"));
}

void require(bool done)
{
    if (!done)
        throw std::runtime_error(core::last_error().message);
}

// Made once: copying it is faster.
const std::string& company_template()
{
    static const TemporaryFolder folder;
    static const std::string file = [] {
        std::string path = folder / "template.db";
        CompanyDatabase database;
        require(database.connect_database(connection_string(path), CompanyDatabase::Missing::create) == 0);
        require(database.create_company_database() == 0);
        require(database.table("auxemp").create_record(
                    {{"cod", "DEMO"}, {"res", "Construcciones de muestra"}, {"numemp", 1}}) != 0);
        return path;
    }();
    return file;
}

} // namespace

DemoCompany::DemoCompany()
    : connection_(connection_string(folder_ / "company.db"))
{
    std::filesystem::copy_file(company_template(), folder_ / "company.db");
    folder_.write("vtws-varerozur.ini", "DB.DATA=" + folder_ / "company.db" + " (SQLITE)|1\n");
}

void DemoCompany::execute(const std::string& statement) const
{
    CompanyDatabase database;
    require(database.connect_database(connection_) == 0);
    require(database.execute_sql(statement) == 0);
}

} // namespace host
