#include "core/settings/registry.hpp"

#include "core/files/path.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/characters.hpp"
#include "core/text/text_list.hpp"

namespace core {

namespace {

std::string_view root_name(RegistryRoot root)
{
    switch (root) {
    case RegistryRoot::classes_root:
        return "HKEY_CLASSES_ROOT";
    case RegistryRoot::current_user:
        return "HKEY_CURRENT_USER";
    case RegistryRoot::local_machine:
        return "HKEY_LOCAL_MACHINE";
    }
    return {};
}

} // namespace

int reg_read_text(RegistryRoot root, std::string_view path, std::string& value)
{
    value.clear();
    std::string start = str_lower(text_printf("%s\\%s=", root_name(root), path));
    std::string file = path_inside(library_environment().program_folder, "registro.ini");
    Clistext lines;
    if (file_exists(file) && lines.read_lines(file) != 0)
        return -1;
    for (const std::string& line : lines) {
        if (!str_lower(line).starts_with(start))
            continue;
        value = line.substr(start.size());
        return 0;
    }
    return error_printf("%s (%s)", translate("Al leer registro"), path);
}

std::string reg_get_text(RegistryRoot root, std::string_view path)
{
    std::string value;
    reg_read_text(root, path, value);
    return value;
}

std::string shared_libraries_folder()
{
    return reg_get_text(RegistryRoot::local_machine, "Software\\AppVeltrak\\Compartido\\Librerias\\Carpeta");
}

} // namespace core
