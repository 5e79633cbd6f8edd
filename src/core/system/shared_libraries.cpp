#include "core/system/shared_libraries.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/folder.hpp"
#include "core/files/path.hpp"
#include "core/settings/registry.hpp"
#include "core/system/library_environment.hpp"
#include "core/system/windows_services.hpp"
#include "core/text/characters.hpp"
#include "core/text/splitting.hpp"
#include "core/translation/translation.hpp"

namespace core {

namespace {

std::vector<int> version_parts(std::string_view version)
{
    return split_to_ints(version, version.find('.') == version.npos ? ',' : '.');
}

} // namespace

int version_compare(std::string_view a, std::string_view b)
{
    if (a.empty() || b.empty())
        return static_cast<int>(!a.empty()) - static_cast<int>(!b.empty());
    if (a[0] == '#' && b[0] == '#') // no numbers, but marks of a build
        return str_lower(a) == str_lower(b) ? 0 : 1;
    std::vector<int> parts_a = version_parts(a), parts_b = version_parts(b);
    std::size_t count = std::max(parts_a.size(), parts_b.size());
    parts_a.resize(count);
    parts_b.resize(count);
    return parts_a < parts_b ? -1 : parts_a == parts_b ? 0 : 1;
}

int file_version_compare(std::string_view path_a, std::string_view path_b)
{
    return version_compare(file_version_text(path_a), file_version_text(path_b));
}

int shared_library_install(std::string_view file_name)
{
    std::string shared;
    {
        Cerror_mute mute;
        shared = shared_libraries_folder();
    }
    if (shared.empty())
        return 0;
    std::string source = path_inside(path_inside(library_environment().program_folder, "bin"), file_name);
    std::string folder = path_inside(shared, "bin");
    std::string target = path_inside(folder, file_name);
    if (folder_create(folder, Parents::create) != 0)
        return error_printf("%s: %s\n%s: %s\n%s.\n\n(%s)", translate("Librería"), file_name,
                            translate("Carpeta"), folder,
                            translate("No se puede crear la carpeta de destino de las librerías comunes."),
                            last_error().message);
    if (file_exists(target) && file_version_compare(source, target) <= 0)
        return 0;
    if (file_copy(source, target) == 0)
        return 1;
    return error_printf(
        "%s: %s. %s.\n\n(%s)", translate("Librería"), file_name,
        translate("La librería común tiene una versión anterior a la de la aplicación, pero no\n"
                  "se ha podido actualizar, posiblemente porque la está utilizando otra aplicación.\n"
                  "Si tiene otras aplicaciones de Quorvane ejecutándose en este equipo,\n"
                  "deberá cerrarlas para poder actualizar y registrar la nueva versión de la librería."),
        last_error().message);
}

} // namespace core
