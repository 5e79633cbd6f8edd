/*
 * Converts the identity of a database between a typed line, a ConnectionDescriptor, a provider's
 * connection string and an open connection. Parsing works from the end of the line inwards: the
 * number is cut off first, then the engine keyword is found in its bracket, then the credentials,
 * and last the place, whose reading depends on the engine. Building picks the provider and its
 * keywords by engine, while formatting gives back a line without the password. Everything here
 * works on its arguments and keeps no state between calls.
 */
#include "database/connection_descriptor.hpp"

#include "ado/connection.hpp"
#include "ado/connection_text.hpp"
#include "core/error_record.hpp"
#include "core/files/path.hpp"
#include "core/settings/registry.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "core/text/text_search.hpp"
#include "database/password_scrambling.hpp"
#include "database/records/table_record.hpp"
#include "platform/file.hpp"

#include <algorithm>
#include <charconv>

namespace database {

using namespace core;

namespace {

// Also serves engine_of_provider, where the keyword is the start of a provider's name or a part of
// a database product's name.
struct EngineKeyword {
    std::string_view keyword;
    EngineType engine;
};

// Read in both directions, by parsing and by formatting. EngineType::connection_string has no
// entry, so the formatter must deal with it before it looks at the keyword.
constexpr EngineKeyword engine_keywords[] = {
    {"ACCESS", EngineType::access},       {"SQLSERVER", EngineType::sql_server},
    {"ORACLE", EngineType::oracle},       {"MYSQL", EngineType::mysql},
    {"MARIADB", EngineType::mariadb},     {"SQLITE", EngineType::sqlite},
    {"SQLLOCALDB", EngineType::local_db},
};

bool contains_word(std::string_view text, std::string_view word)
{
    return str_find(text, word, CompareMode::ignore_case) != text.npos;
}

std::string in_program_folder(std::string_view path)
{
    return path_combine(library_environment().program_folder, path);
}

// Compares only as many characters as the keyword has, so whatever follows is ignored: "SQLSERVER
// <ana|x>)" gives sql_server. No keyword is the beginning of another, so the order of the table
// does not matter; a new one should keep to that.
EngineType engine_of_keyword(std::string_view text)
{
    for (const auto& [keyword, engine] : engine_keywords)
        if (same_name(text.substr(0, keyword.size()), keyword))
            return engine;
    return EngineType::none;
}

std::string_view keyword_of_engine(EngineType engine)
{
    for (const auto& [keyword, known] : engine_keywords)
        if (known == engine)
            return keyword;
    return {};
}

// A password may hold the bracket that opens the keyword.
std::size_t keyword_position(std::string_view text)
{
    // Walks from the last bracket to the left until one is followed by a keyword. In "db (MYSQL
    // <ana|a(b>)" the bracket before "b" is passed over and the one before MYSQL is found. When
    // none fits, the last bracket is the answer, or npos without brackets.
    std::size_t last = text.rfind('(');
    // At position 0 the walk must stop by itself: open - 1 would wrap round to npos, and rfind
    // would start again from the end for ever.
    for (std::size_t open = last; open != text.npos; open = open == 0 ? text.npos : text.rfind('(', open - 1))
        if (engine_of_keyword(text.substr(open + 1)) != EngineType::none)
            return open;
    return last;
}

// "user", "user|password", or with a scrambled password "user#letters" and "user/bytes".
void read_credentials(std::string_view text, ConnectionDescriptor& descriptor)
{
    std::size_t separator = text.find_first_of("|#/");
    // When "|" comes first, the rest is the password, so "ana|a#b" gives "a#b". Otherwise a "#"
    // wins over an earlier "/", which lets the user's name hold a slash: "dom/ana#xyz" is the user
    // "dom/ana" with the scrambled password "xyz".
    if (separator != text.npos && text[separator] != '|')
        separator = text.find('#') != text.npos ? text.find('#') : separator;
    descriptor.user = text.substr(0, separator);
    // Without a separator the whole text is the user, and the password stays empty.
    if (separator == text.npos)
        return;
    std::string_view password = text.substr(separator + 1);
    switch (text[separator]) {
    case '#':
        descriptor.password = password_unscramble_2(password);
        break;
    case '/':
        descriptor.password = password_unscramble_1(password);
        break;
    default:
        descriptor.password = password;
    }
}

// Cuts the number off the text that it was given, together with everything behind it: "A - B
// (ORACLE) [[[3]]]" becomes "A - B (ORACLE)" with number 3. Without both marks the text is left
// alone.
void read_number(std::string& text, ConnectionDescriptor& descriptor)
{
    std::size_t open = text.find("[[[");
    if (open == text.npos || text.find("]]]", open) == text.npos)
        return;
    // Reading stops at the first character that is not a digit, so the closing marks need no
    // cutting. If no number can be read, descriptor.number keeps its 0.
    std::from_chars(text.data() + open + 3, text.data() + text.size(), descriptor.number);
    text = str_trim(text.substr(0, open));
}

// Needs descriptor.engine to be set already, because that decides whether the text is split.
void read_place(std::string_view text, ConnectionDescriptor& descriptor)
{
    constexpr std::string_view separator = " - ";
    bool is_file = descriptor.engine == EngineType::access || descriptor.engine == EngineType::local_db ||
                   descriptor.engine == EngineType::sqlite;
    // A file path may itself contain " - ", so it is kept whole. For other engines the first
    // separator splits: "SRV01 - TALDB" gives server SRV01 and catalog TALDB, and a text without
    // it is all catalog.
    std::size_t end_of_server = is_file ? text.npos : text.find(separator);
    if (end_of_server != text.npos) {
        descriptor.server = str_trim(text.substr(0, end_of_server));
        text.remove_prefix(end_of_server + separator.size());
    }
    descriptor.catalog = str_trim(text);
    // SQLite paths are completed here, so build_connection_string uses them as they are. Those of
    // Access and LocalDB stay as typed until the connection string is built.
    if (descriptor.engine == EngineType::sqlite)
        descriptor.catalog = in_program_folder(descriptor.catalog);
}

// An equals sign marks a connection string, which may well mention such a file in one of its
// values. The marks count anywhere in the text, not just at its end.
bool names_access_file(std::string_view text)
{
    constexpr std::string_view marks[] = {".tal", ".qv", ".mdb", ".zup"};
    return text.find('=') == text.npos &&
           std::ranges::any_of(marks, [&](std::string_view mark) { return contains_word(text, mark); });
}

// A value with a ";" of its own would add keywords to the connection.
std::string connection_value(const std::string& value)
{
    // Quotes are also needed where a value begins with a quote, a brace or a space, or ends with a
    // space, since a reader would take these as syntax or trim them. Quotes inside are doubled:
    // a;b"c becomes "a;b""c".
    bool plain = value.find(';') == value.npos && value.find_first_of("\"'{ ") != 0 && !value.ends_with(' ');
    return plain ? value : text_printf("\"%s\"", str_replace(value, "\"", "\"\""));
}

// Rebuilds the text entry by entry instead of cutting the password out, so a password with a ";"
// inside quotes goes as a whole. The values that stay are quoted again where they need it.
std::string without_password(const std::string& connection_string)
{
    std::string text;
    ado::ConnectionText parts{connection_string};
    for (const auto& [key, value] : parts.entries())
        if (!same_name(key, "PWD") && !same_name(key, "Password"))
            text += text_printf("%s=%s;", key, connection_value(value));
    return text;
}

// The newer provider of SQL Server is used where it is installed.
bool msoledbsql_registered()
{
    // A missing key is an ordinary outcome here: it means that SQLOLEDB will be used.
    Cerror_mute expected;
    std::string class_id = reg_get_text(RegistryRoot::classes_root, "MSOLEDBSQL\\CLSID\\");
    std::string file =
        reg_get_text(RegistryRoot::classes_root, text_printf("CLSID\\%s\\InprocServer32\\", class_id));
    // The class id, the path registered for it and the status of that file must all be there, so
    // an entry left behind in the registry is not enough.
    return !class_id.empty() && !file.empty() && platform::file_status(file);
}

std::string sql_server_connection_string(const ConnectionDescriptor& descriptor)
{
    // Windows authentication is chosen only when both are empty. A password without a user still
    // leads to a login with credentials.
    bool trusted = descriptor.user.empty() && descriptor.password.empty();
    bool current = msoledbsql_registered();
    std::string text =
        text_printf("Provider=%s;Data Source=%s;Initial Catalog=%s;", current ? "MSOLEDBSQL" : "SQLOLEDB",
                    connection_value(descriptor.server), connection_value(descriptor.catalog));
    if (trusted)
        text += "Trusted_Connection=yes;";
    else
        text += text_printf("%s=%s;%s=%s;", current ? "UID" : "User ID", connection_value(descriptor.user),
                            current ? "PWD" : "Password", connection_value(descriptor.password));
    return current ? text : text + "MARS Connection=True;";
}

// The provider's name is tried first, by its beginning, so "Microsoft.Jet.OLEDB.4.0" counts as
// Access. Only then is the connection asked for its product name, which may hold the known name
// anywhere. What neither table knows becomes connection_string, and the caller then keeps the full
// text.
EngineType engine_of_provider(const ado::Connection& connection)
{
    constexpr EngineKeyword providers[] = {
        {"Microsoft.Jet", EngineType::access},  {"SQLOLEDB", EngineType::sql_server},
        {"MSOLEDBSQL", EngineType::sql_server}, {"OraOLEDB", EngineType::oracle},
        {"SQLNCLI", EngineType::local_db},
    };
    constexpr EngineKeyword database_names[] = {
        {"SQLite", EngineType::sqlite},
        {"SQL Server", EngineType::sql_server},
        {"MySQL", EngineType::mysql},
        {"MariaDB", EngineType::mariadb},
    };
    for (const auto& [name, engine] : providers)
        if (same_name(connection.provider().substr(0, name.size()), name))
            return engine;
    // Behind ODBC the driver knows.
    std::string database_name = connection.property("DBMS Name");
    for (const auto& [name, engine] : database_names)
        if (contains_word(database_name, name))
            return engine;
    return EngineType::connection_string;
}

} // namespace

ConnectionDescriptor parse_connection_descriptor(std::string_view given)
{
    ConnectionDescriptor descriptor;
    // Lines that were kept inside markup.
    std::string text = str_replace(str_replace(given, "&lt;", "<"), "&gt;", ">");
    // Has to come first: the keyword is only looked for in a text that ends with ")", and the
    // number stands behind that bracket.
    read_number(text, descriptor);
    // A line with nothing but a number ends here, with the number set and engine none.
    if (text.empty())
        return descriptor;

    std::size_t open = text.ends_with(')') ? keyword_position(text) : text.npos;
    if (open != text.npos)
        descriptor.engine = engine_of_keyword(std::string_view{text}.substr(open + 1));
    // A connection string may happen to end with a bracket too, so an unknown keyword together
    // with "=" also counts as one. An unknown keyword without "=" goes on: server and catalog are
    // read, but the engine stays none.
    if (open == text.npos || (descriptor.engine == EngineType::none && text.find('=') != text.npos)) {
        bool is_access = names_access_file(text);
        descriptor.engine = is_access ? EngineType::access : EngineType::connection_string;
        (is_access ? descriptor.catalog : descriptor.connection_string) = text;
        return descriptor;
    }
    // The search starts at the keyword's bracket and ends at the last ">", so a password may
    // contain that sign: "<ana|a>b>" gives "a>b". The comparison of the two positions keeps the
    // length below from wrapping round.
    std::size_t credentials = text.find('<', open);
    std::size_t end = text.rfind('>');
    if (credentials != text.npos && end != text.npos && end > credentials)
        read_credentials(std::string_view{text}.substr(credentials + 1, end - credentials - 1), descriptor);
    read_place(std::string_view{text}.substr(0, open), descriptor);
    return descriptor;
}

std::string format_connection_descriptor(const ConnectionDescriptor& descriptor, DescriptorUser user)
{
    std::string number = descriptor.number > 0 ? text_printf(" [[[%d]]]", descriptor.number) : "";
    std::string_view keyword = keyword_of_engine(descriptor.engine);
    // Comes before the test for an empty keyword, which would otherwise answer with nothing.
    if (descriptor.engine == EngineType::connection_string)
        return odbc_connection_caption(without_password(descriptor.connection_string));
    if (descriptor.engine == EngineType::local_db)
        return text_printf("%s (%s)%s", descriptor.catalog, keyword, number);
    if (keyword.empty())
        return {};
    // With the user shown, the result looks like "SRV01 - TALDB (SQLSERVER  <ana>) [[[3]]]".
    // Parsing it again gives the same server, catalog, user and number, but an empty password.
    bool with_user = user == DescriptorUser::shown && !descriptor.user.empty();
    std::string credentials = with_user ? text_printf("  <%s>", descriptor.user) : "";
    return text_printf("%s%s%s (%s%s)%s", descriptor.server, descriptor.server.empty() ? "" : " - ",
                       descriptor.catalog, keyword, credentials, number);
}

std::string build_connection_string(const ConnectionDescriptor& descriptor)
{
    switch (descriptor.engine) {
    case EngineType::access:
        return text_printf("Provider=Microsoft.Jet.OLEDB.4.0;Data Source=%s;User Id=%s;Password=%s;",
                           connection_value(in_program_folder(descriptor.catalog)),
                           connection_value(descriptor.user), connection_value(descriptor.password));
    case EngineType::sql_server:
        return sql_server_connection_string(descriptor);
    // User and data source are always put in quotes here, so their own quotes must be doubled;
    // only the password goes through connection_value, which adds quotes when needed.
    case EngineType::oracle:
        return text_printf("Provider=OraOLEDB.Oracle;Persist Security Info=True;User ID=\"%s\";"
                           "Data Source=\"%s\";Password=%s;Option=3;",
                           str_replace(descriptor.user, "\"", "\"\""),
                           str_replace(descriptor.server, "\"", "\"\""),
                           connection_value(descriptor.password));
    case EngineType::connection_string:
        return descriptor.connection_string;
    // Only the data source name is passed; user, password and catalog of the descriptor are not
    // used.
    case EngineType::mysql:
        return text_printf("DSN=%s", connection_value(descriptor.server));
    case EngineType::sqlite:
        return text_printf("Driver=SQLite3 ODBC Driver;Database=%s", connection_value(descriptor.catalog));
    case EngineType::local_db:
        return text_printf("Provider=SQLNCLI11;Data Source=(LocalDB)\\MSSQLLocalDB;AttachDBFileName=%s;"
                           "Initial Catalog=%s;Integrated Security=SSPI;",
                           connection_value(in_program_folder(descriptor.catalog)),
                           connection_value(path_file_name(descriptor.catalog, false)));
    default:
        return {};
    }
}

ConnectionDescriptor read_connection_properties(const ado::Connection& connection)
{
    ConnectionDescriptor descriptor;
    if (!connection.is_open())
        return descriptor;
    ado::ConnectionText text{connection.connection_string()};
    descriptor.engine = engine_of_provider(connection);
    // For SQLite only the file is read, from the connection string; the other fields stay empty.
    if (descriptor.engine == EngineType::sqlite) {
        descriptor.catalog = text.value({"Database"});
        return descriptor;
    }
    if (descriptor.engine == EngineType::connection_string)
        descriptor.connection_string = connection.connection_string();
    descriptor.server = connection.property("Server Name");
    descriptor.catalog = connection.property("Current Catalog");
    // Several spellings are asked for because connection strings differ:
    // sql_server_connection_string alone writes UID and PWD for one provider, User ID and Password
    // for the other.
    descriptor.user = text.value({"UID", "User ID", "User"});
    descriptor.password = text.value({"PWD", "Password"});
    return descriptor;
}

// The extension counts only for engines whose catalog is a file path. A SQL Server database named
// "x.gk" is ordinary.
DatabaseRole database_role(const ConnectionDescriptor& descriptor)
{
    if (descriptor.engine != EngineType::access && descriptor.engine != EngineType::sqlite)
        return DatabaseRole::ordinary;
    std::string extension = path_extension(descriptor.catalog);
    if (same_name(extension, "gk"))
        return DatabaseRole::gk;
    return same_name(extension, "vtdb") ? DatabaseRole::vtdb : DatabaseRole::ordinary;
}

std::string connection_string_value(std::string_view connection_string, std::string_view key)
{
    std::size_t start = str_find(connection_string, text_printf("%s=", key), CompareMode::ignore_case);
    if (start == std::string_view::npos)
        return {};
    std::string_view value = connection_string.substr(start + key.size() + 1);
    // A quote ends a value as well as a semicolon, because the key may stand in a nested list: in
    // Extended Properties="Description=Shop;SERVER=srv1" the key SERVER gives srv1.
    std::size_t end = value.find_first_of(";\"");
    return end == value.npos ? std::string{} : std::string{value.substr(0, end)};
}

std::string odbc_connection_caption(const std::string& connection_string)
{
    constexpr std::string_view provider = "Provider=MSDASQL";
    // Any other text comes back whole, password included, which is why
    // format_connection_descriptor removes the password before it calls this.
    if (!same_name(std::string_view{connection_string}.substr(0, provider.size()), provider))
        return connection_string;
    return text_printf("%s %s (ODBC)", connection_string_value(connection_string, "Description"),
                       connection_string_value(connection_string, "SERVER"));
}

} // namespace database
