#pragma once

#include "database/engine.hpp"

#include <string>
#include <string_view>

namespace ado {
class Connection;
}

namespace database {

// What the file of a database says about its use.
enum class DatabaseRole {
    ordinary = 0,
    gk = 1,     // a file with the extension gk
    vtdb = 2,   // a file with the extension vtdb
    system = 3, // set by Database::set_system_role alone
};

// Names one database. Settings hold it as a line that a person can type:
//     SRV01 - TALDB (SQLSERVER <ana|password>) [[[3]]]
//     data/company.db (SQLITE)
struct ConnectionDescriptor {
    EngineType engine = EngineType::none;
    std::string server;  // host, or the ODBC data source name on MySQL
    std::string catalog; // database name, or the path of a database file
    std::string user;
    std::string password;
    int number = 0;
    std::string connection_string; // of a database that was given by it (engine 5)
};

ConnectionDescriptor parse_connection_descriptor(std::string_view text);

// The line again. A password is never part of it.
enum class DescriptorUser { hidden, shown };
std::string format_connection_descriptor(const ConnectionDescriptor& descriptor, DescriptorUser user);

// What Database::connect_database takes; empty for an engine that has no such text.
std::string build_connection_string(const ConnectionDescriptor& descriptor);

// Describes an open connection.
ConnectionDescriptor read_connection_properties(const ado::Connection& connection);

DatabaseRole database_role(const ConnectionDescriptor& descriptor);

// The value of a key inside a connection string, whatever the letter case of the key.
std::string connection_string_value(std::string_view connection_string, std::string_view key);

// "Description SERVER (ODBC)" of an ODBC connection string; any other text as it is.
std::string odbc_connection_caption(const std::string& connection_string);

} // namespace database
