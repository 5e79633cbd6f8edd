#include "core/system/windows_services.hpp"

#include "core/error_record.hpp"
#include "core/text/characters.hpp"
#include "core/translation/translation.hpp"

namespace core {

namespace {

constexpr unsigned class_not_registered = 0x80040154;

} // namespace

std::string resolve_shortcut(std::string_view path)
{
    if (str_lower(path).ends_with(".lnk"))
        error_printf("No se pudo resolver el link: %XH", class_not_registered);
    return std::string{path};
}

std::string find_on_drives(std::string_view)
{
    return {};
}

std::string file_version_text(std::string_view)
{
    return {};
}

int component_register(std::string_view path)
{
    return error_printf("%s (%s)", translate("Error al registrar componente"), path);
}

int process_run_as_user(std::string_view, std::string_view, std::string_view, std::string_view)
{
    return error_text(translate_printf("No se encuentra %s", "advapi32.dll"));
}

std::string user_name_ex(int)
{
    return {};
}

bool os_is_vista_or_later()
{
    return false;
}

int Colecom::start(int)
{
    return 0;
}

} // namespace core
