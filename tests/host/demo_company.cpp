#include "demo_company.hpp"

#include "core/error_record.hpp"
#include "core/text/splitting.hpp"
#include "database/schema/database_creation.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/database_version.hpp"
#include "engines.hpp"
#include "service/cryptography.hpp"

#include <filesystem>
#include <set>

namespace host {

using database::EngineType;
using dictionary::CompanyDatabase;

namespace {

// Making all thousand tables takes MariaDB half a minute. These are those that conversations use.
const std::vector<std::string> mariadb_tables = core::split_at(
    "ver cab con car auxemp auxpai auxgas auxcue sercon conest calcab calmes caljor e_jor wsses "
    "cli prv emp res per concnt ius c_emp",
    ' ');

// The operator's keys for access tokens, made once.
const TemporaryFolder& token_keys()
{
    static const struct Keys : TemporaryFolder {
        Keys() { service::write_token_keys(path); }
    } folder;
    return folder;
}

void require(bool done)
{
    if (!done)
        throw std::runtime_error(core::last_error().message);
}

void register_company(CompanyDatabase& database)
{
    require(bool{database.table("auxemp").create_record(
        {{"cod", "DEMO"}, {"res", "Construcciones de muestra"}, {"numemp", 1}})});
}

// The file of a whole company, made once for each engine: copying it is faster.
std::string file_template(EngineType engine)
{
    static const TemporaryFolder folder;
    const std::string name = core::text_printf("%d", static_cast<int>(engine));
    const std::string file = folder / (name + ".db");
    if (std::filesystem::exists(file))
        return file;
    CompanyDatabase database;
    require(database.connect_database(database::new_database(engine, name, folder),
                                      CompanyDatabase::Missing::create) == 0);
    require(bool{database.create_company_database()});
    register_company(database);
    return file;
}

// Its tables are made once, too, and emptied for each company.
const std::string& renew_mariadb_company(const std::string& text)
{
    static std::set<std::string> with_tables;
    const bool has_tables = !with_tables.insert(text).second;
    CompanyDatabase database;
    require(database.connect_database(text) == 0);
    for (const std::string& name : mariadb_tables)
        require((has_tables ? database.execute_sql("delete from " + name)
                            : database::create_table(database, database.table(name).record())) == 0);
    require(bool{database.table("con").create_record({{"emp", 0}, {"tip", 1}, {"cod", "."}}, 1)});
    require(bool{database.table("ver").create_record({{"ver", dictionary::program_db_version}}, 1)});
    register_company(database);
    return text;
}

const std::string& private_mariadb()
{
    static const std::string text = MariadbServer::new_database("company");
    return text;
}

std::string new_company(EngineType engine, const TemporaryFolder& folder)
{
    if (engine == EngineType::mariadb)
        return renew_mariadb_company(private_mariadb());
    std::filesystem::copy_file(file_template(engine), folder / "company.db");
    return database::new_database(engine, "company", folder);
}

} // namespace

DemoCompany::DemoCompany(EngineType engine)
    : connection_(new_company(engine, folder_))
{
    write_settings();
}

DemoCompany::DemoCompany(const std::string& mariadb)
    : connection_(renew_mariadb_company(mariadb))
{
    write_settings();
}

void DemoCompany::write_settings() const
{
    folder_.write("vtws-varerozur.ini",
                  "DB.DATA=" + connection_ + "|1\nTOKEN.KEY=" + token_keys() / "token-public.pem" + "\n");
}

std::string DemoCompany::access_token() const
{
    return service::make_access_token(token_keys() / "token-private.pem",
                                      std::chrono::system_clock::now() + std::chrono::hours{1});
}

void DemoCompany::execute(const std::string& statement) const
{
    CompanyDatabase database;
    require(database.connect_database(connection_) == 0);
    require(database.execute_sql(statement) == 0);
}

std::string DemoCompany::value(const std::string& query) const
{
    CompanyDatabase database;
    core::Cvar value;
    require(database.connect_database(connection_) == 0 && database.query_scalar(query, value) == 0);
    return value.type() == core::Cvar::Type::bytes ? value.text() : value.to_text();
}

void DemoCompany::add_setting(const std::string& line) const
{
    folder_.write("vtws-varerozur.ini", folder_.read("vtws-varerozur.ini") + line + "\n");
}

} // namespace host
