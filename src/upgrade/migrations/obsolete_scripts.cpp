#include "upgrade/migrations/obsolete_scripts.hpp"

#include "core/files/file.hpp"
#include "core/files/folder.hpp"
#include "core/files/standard_folders.hpp"

#include <span>
#include <string>

namespace upgrade {

using namespace core;

namespace {

// Files for the social security, which has its own forms of them now.
constexpr std::string_view creta_folder = "RR_HH/Seguridad Social/CRETA";
constexpr std::string_view reports[] = {
    "Irapida/e_tc1_creta_bases.xjs",
    "Irapida/e_tc1_creta_confirmacion.xjs",
    "Irapida/e_tc1_creta_sol_borrador.xjs",
    "Irapida/e_tc1_creta_sol_calculo.xjs",
    "Irapida/e_tc1_creta_sol_tra_tra.xjs",
    "Libreria/lib_creta.xjs",
    "Libreria/lib_creta_bases.xjs",
    "Libreria/lib_creta_confirmacion.xjs",
    "Libreria/lib_creta_sol_borrador.xjs",
    "Libreria/lib_creta_sol_calculo.xjs",
    "Libreria/lib_creta_sol_tra_tra.xjs",
    "RR_HH/Seguridad Social/CRETA/creta_sol_tra_tra.xjs",
    "RR_HH/Seguridad Social/CRETA/creta_comprobar_tra_tra.xjs",
    "RR_HH/Seguridad Social/CRETA/creta_bases.xjs",
    "RR_HH/Seguridad Social/CRETA/creta_sol_borrador.xjs",
    "RR_HH/Seguridad Social/CRETA/creta_respuestas.xjs",
    "RR_HH/Seguridad Social/CRETA/creta_comprobar_dcl.xjs",
    "RR_HH/Seguridad Social/CRETA/creta_confirmacion.xjs",
    "RR_HH/Seguridad Social/CRETA/creta_sol_calculo.xjs",
    "RR_HH/Seguridad Social/CRETA/creta_comprobar_calculo.xjs",
    "RR_HH/Seguridad Social/CRETA/carpetas.xpr",
};

constexpr std::string_view actions[] = {
    "e_cnvacc03 modificación de precios.xjs",
    "empacc19 actualizar petición datos previos en conceptos de empleados.xjs",
    "emphceacc04 generarxml y envío web.xjs",
    "emphctacc11 envío web de contratos.xjs",
    "emphctacc13 envío web de prorrogas.xjs",
    "emphctacc15 envío web de transformacion.xjs",
};

void delete_files(std::string (*path_of)(std::string_view, std::string_view),
                  std::span<const std::string_view> names)
{
    for (std::string_view name : names)
        if (std::string path = path_of(name, {}); file_exists(path))
            file_delete(path);
}

} // namespace

void delete_obsolete_scripts(Upgrade&)
{
    delete_files(reports_path, reports);
    folder_delete(reports_path(creta_folder)); // unless it holds something else
}

void delete_obsolete_action_scripts(Upgrade&)
{
    delete_files(actions_path, actions);
}

} // namespace upgrade
