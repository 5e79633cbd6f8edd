#include "ado/odbc_text.hpp"

#include "ado/error.hpp"
#include "ado/time_limit.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"

#include <dlfcn.h>
#include <sql.h>
#include <sqlext.h>

#include <cstdlib>
#include <filesystem>
#include <mutex>

namespace ado {

namespace {

[[noreturn]] void refuse(std::string_view driver)
{
    throw Error(ErrorCode::provider_not_found, "ODBC",
                core::translate_printf("No hay controlador para la BD: %s", driver));
}

std::mutex listing_drivers; // the manager notes where its files are without a lock

// The name of the first registered driver that meets a condition.
template <typename Condition>
std::string registered_driver(Condition condition)
{
    const std::lock_guard lock{listing_drivers};
    SQLHENV environment = nullptr;
    SQLAllocHandle(SQL_HANDLE_ENV, SQL_NULL_HANDLE, &environment);
    SQLSetEnvAttr(environment, SQL_ATTR_ODBC_VERSION, reinterpret_cast<SQLPOINTER>(SQL_OV_ODBC3), 0);
    std::string found;
    SQLCHAR name[256];
    SQLSMALLINT length = 0;
    SQLUSMALLINT direction = SQL_FETCH_FIRST;
    while (found.empty() &&
           SQL_SUCCEEDED(SQLDrivers(environment, direction, name, sizeof name, &length, nullptr, 0, nullptr)))
    {
        std::string driver = reinterpret_cast<const char*>(name);
        if (condition(driver))
            found = driver;
        direction = SQL_FETCH_NEXT;
    }
    SQLFreeHandle(SQL_HANDLE_ENV, environment);
    return found;
}

// Drivers are installed in a folder beside the driver manager.
std::string installed_library(std::string_view file)
{
    Dl_info manager{};
    dladdr(reinterpret_cast<void*>(&SQLDrivers), &manager);
    std::filesystem::path path = manager.dli_fname ? manager.dli_fname : "";
    path = path.parent_path() / "odbc" / file;
    return std::filesystem::exists(path) ? path.string() : std::string{};
}

std::string installed_driver(const std::string& name)
{
    std::string driver =
        registered_driver([&](const std::string& other) { return equal_names(other, name); });
    if (driver.empty() && (contains_name(name, "MariaDB") || contains_name(name, "MySQL")))
        driver = installed_library("libmaodbc.so");
    if (driver.empty() && (contains_name(name, "FreeTDS") || contains_name(name, "SQL Server")))
        driver = installed_library("libtdsodbc.so");
    if (driver.empty() && contains_name(name, "Oracle"))
        driver = registered_driver([](const std::string& other) { return contains_name(other, "Oracle"); });
    if (driver.empty())
        refuse(name);
    return driver;
}

std::string entry(std::string_view key, const std::string& value)
{
    if (value.empty())
        return {};
    if (value.find_first_of(";{}=") == value.npos && value.front() != ' ' && value.back() != ' ')
        return std::string{key} + "=" + value + ";";
    std::string braced = std::string{key} + "={";
    for (char letter : value)
        braced.append(letter == '}' ? 2 : 1, letter);
    return braced + "};";
}

// "server", "server,1433", "server:1433", "tcp:server" or "server\instance".
std::string sql_server_text(const ConnectionText& text)
{
    std::string server = text.value({"Data Source", "Server", "Address"});
    if (server.starts_with("tcp:"))
        server.erase(0, 4);
    std::size_t separator = server.find_first_of(",:");
    std::string port = separator == server.npos ? text.value({"Port"}) : server.substr(separator + 1);
    server.resize(std::min(separator, server.size()));
    return entry("Driver", installed_driver("FreeTDS")) + entry("Server", server) + entry("Port", port) +
           entry("Database", text.value({"Initial Catalog", "Database"})) +
           entry("UID", text.value({"User ID", "UID"})) + entry("PWD", text.value({"Password", "PWD"})) +
           entry("Trusted_Connection", text.value({"Trusted_Connection"})) +
           "TDS_Version=7.4;ClientCharset=UTF-8;";
}

std::string oracle_text(const ConnectionText& text)
{
    return entry("Driver", installed_driver("Oracle")) + entry("DBQ", text.value({"Data Source"})) +
           entry("UID", text.value({"User ID"})) + entry("PWD", text.value({"Password"}));
}

// This driver leaves the time limit of a statement to the server, which may be the one that hangs.
std::string mariadb_time_limits(const ConnectionText& text)
{
    std::chrono::seconds limit = time_limit(text);
    if (limit.count() == 0)
        return {};
    return core::text_printf("CONN_TIMEOUT=%d;READ_TIMEOUT=%d;WRITE_TIMEOUT=%d;",
                             connecting_limit(limit).count(), limit.count(), limit.count());
}

// In "db1:3306"; an address with several colons has none.
std::size_t port_position(std::string_view node)
{
    std::size_t colon = node.find(':');
    return colon == node.rfind(':') ? colon : node.npos;
}

std::string node_entries(std::string_view node)
{
    std::size_t port = port_position(node);
    return entry("Server", core::str_trim(node.substr(0, port))) +
           (port == node.npos ? "" : entry("Port", core::str_trim(node.substr(port + 1))));
}

std::string plain_odbc_text(const ConnectionText& text, std::string_view node)
{
    constexpr int count_found_rows = 2; // a row that is saved unchanged is no vanished row
    int options = count_found_rows;
    std::string entries;
    for (const auto& [key, value] : text.entries()) {
        if (!node.empty() && equal_names(key, "Server"))
            entries += node_entries(node);
        else if (equal_names(key, "Port") && port_position(node) != node.npos)
            continue;
        else if (equal_names(key, "Driver"))
            entries += entry(key, installed_driver(value));
        else if (equal_names(key, "Option"))
            options |= std::atoi(value.c_str());
        else if (!equal_names(key, "Provider") && !equal_names(key, "Charset") &&
                 !equal_names(key, time_limit_key))
            entries += entry(key, value);
    }
    return entries + mariadb_time_limits(text) + "OPTION=" + std::to_string(options) + ";CHARSET=utf8mb4;";
}

} // namespace

std::vector<std::string> odbc_texts(const ConnectionText& text)
{
    std::string provider = text.value({"Provider"});
    std::string driver = text.value({"Driver"});
    if (equal_names(provider, "SQLOLEDB") || equal_names(provider, "MSOLEDBSQL") ||
        contains_name(driver, "SQL Server") || contains_name(driver, "FreeTDS"))
        return {sql_server_text(text)};
    if (contains_name(provider, "OraOLEDB"))
        return {oracle_text(text)};
    if (!provider.empty() && !contains_name(provider, "MSDASQL"))
        refuse(provider);
    std::vector<std::string> nodes = core::split_at(text.value({"Server"}), ',');
    if (nodes.empty()) // a socket or a data source tells
        nodes = {""};
    for (std::string& node : nodes)
        node = plain_odbc_text(text, node);
    return nodes;
}

} // namespace ado
