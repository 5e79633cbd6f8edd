#include "database/schema/access_files.hpp"

#include "ado/error.hpp"
#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "database/com_error.hpp"
#include "database/database.hpp"

namespace database {

using namespace core;

namespace {

std::string access_connection(std::string_view path)
{
    ConnectionDescriptor descriptor;
    descriptor.engine = EngineType::access;
    descriptor.catalog = path;
    return build_connection_string(descriptor);
}

} // namespace

int create_database_file(std::string_view connection_text)
{
    return Database{}.connect_database(connection_text, Database::Missing::create);
}

int compact_access_database(std::string_view source, std::string_view destination)
{
    if (destination.empty())
        return error_text(translate("No se ha indicado basde de datos destino"));
    if (source.empty())
        return error_text(translate("No se ha indicado basde de datos origen"));
    ado::Error no_engine{ado::ErrorCode::provider_not_found, "JRO.JetEngine",
                         translate_printf("No hay controlador para la BD: %s", "Access")};
    return report_com_error(no_engine, access_connection(source) + '\n' + access_connection(destination));
}

} // namespace database
