/*
 * Keeps a pivot and the view built from it in step, and moves cubes and their arrangements between
 * the site and files. Changes to the arrangement go through change(), which edits the pivot,
 * builds the view anew and then calls on_change; transposing alone skips the building. New cubes
 * are first summed up or read in full and only then shown, so a failure leaves the site as it was.
 * An arrangement is applied after its cube, since it is applied to the pivot on show.
 */
#include "cube/site.hpp"

#include "core/error_record.hpp"
#include "core/files/file.hpp"
#include "core/files/folder.hpp"
#include "core/files/path.hpp"
#include "core/files/standard_folders.hpp"
#include "core/text/encoding.hpp"
#include "core/translation/translation.hpp"
#include "cube/configuration.hpp"
#include "cube/cube_file.hpp"
#include "cube/filling.hpp"

namespace cube {

using namespace core;

namespace {

std::string automatic_configuration(const Ccubo& definition)
{
    // Saving and restoring both take the path from here, so the same configuration name leads back
    // to the same file.
    return temp_path(path_file_name(definition.configuration_name), "cnfcube");
}

// A view that no longer fits its cube is no reason to show none.
void try_configuration(CubeSite& site, std::string_view path)
{
    const Cerror_mute quiet;
    static_cast<void>(apply_cube_configuration(site, path));
}

} // namespace

void CubeSite::show(Pivot pivot)
{
    // Set before the change, so that on_change already finds the site filled.
    is_filled_ = true;
    change([&](Pivot& own) { own = std::move(pivot); });
}

void CubeSite::change(const std::function<void(Pivot&)>& how)
{
    how(pivot_);
    // The old view is destroyed here, so references taken from view() do not outlive a change.
    view_.emplace(pivot_);
    on_change();
}

void CubeSite::transpose()
{
    // The flag only swaps which axis gives the rows and which the columns; placements and sums
    // stay, and the view object is kept.
    pivot_.transposed = !pivot_.transposed;
    on_change();
}

void CubeSite::expand_all()
{
    change([](Pivot& pivot) {
        // The last dimension has nothing below it to open, so three dimensions need level 2. An
        // empty placement would give -1 and is held at 0.
        for (Placement& placement : pivot.placements)
            placement.expand_to(std::max(static_cast<int>(placement.dimensions.size()) - 1, 0));
    });
}

void CubeSite::collapse_all()
{
    change([](Pivot& pivot) {
        for (Placement& placement : pivot.placements)
            placement.expand_to(0);
    });
}

void CubeSite::toggle_tree_mode()
{
    change([](Pivot& pivot) {
        for (Placement& placement : pivot.placements)
            placement.is_tree = !placement.is_tree;
    });
}

int fill_cube_from_query(CubeSite& site, Ccubo& definition)
{
    // Must come before the new cube is shown, which replaces the arrangement. It is saved under
    // the name that is read again below, so filling a cube anew keeps its layout.
    keep_arrangement(site, definition);
    if (!definition.cube_file.empty())
        return open_microcube_file(site, definition);
    std::optional<Pivot> pivot = sum_up(definition);
    if (!pivot)
        return -1;
    // The rows are released only after they were summed up; after a failure the definition still
    // has them.
    definition.names = {};
    definition.rows = {};
    site.show(std::move(*pivot));
    if (!definition.configuration_name.empty())
        try_configuration(site, automatic_configuration(definition));
    return 0;
}

int open_microcube_file(CubeSite& site, const Ccubo& definition)
{
    const std::string& path = definition.cube_file;
    if (load_cube_file(site, path) != 0)
        return -1;
    // The pattern takes names that merely begin alike: for a cube named sales, sales_north.cnfcube
    // matches too. The first one listed is tried, and its failure does not fail the opening.
    const std::vector<std::string> views = file_list(
        path_inside(path_folder(path), path_file_name(path, false) + "*.cnfcube"), ListForm::whole_path);
    if (!views.empty())
        try_configuration(site, views.front());
    return 0;
}

int load_cube_file(CubeSite& site, std::string_view path)
{
    std::string bytes;
    if (file_read(path, bytes) != 0)
        return -1;
    std::optional<Pivot> pivot = read_cube_bytes(bytes);
    if (!pivot)
        return error_printf("%s (%s)", last_error().message, path);
    site.show(std::move(*pivot));
    return 0;
}

int save_cube_file(const CubeSite& site, std::string_view path)
{
    return file_write(path, cube_file_bytes(site.pivot()));
}

int serialize_cube_configuration(const CubeSite& site, std::string_view path)
{
    return path.empty() ? error_text(translate("Nombre de fichero incorrecto"))
                        : file_write(path, configuration_text(site.pivot()));
}

int apply_cube_configuration(CubeSite& site, std::string_view path)
{
    std::string text;
    if (file_read(path, text) != 0)
        return -1;
    if (text.find('~') == text.npos) // which would take every dimension off the axes
        return error_printf(
            "%s: %s", translate("Se ha producido un error durante el proceso de la configuración"), path);
    int step = 0;
    // The view is rebuilt and on_change called even when a step fails; the number of that step
    // then goes into the message.
    site.change([&](Pivot& pivot) { step = apply_configuration_text(pivot, as_utf8(text)); });
    return step == 0
               ? 0
               : error_printf("%s (%ld): %s",
                              translate("Se ha producido un error al aplicar la configuración"), step, path);
}

void keep_arrangement(const CubeSite& site, const Ccubo& definition)
{
    const Cerror_mute quiet; // a convenience: its failure stops nothing
    // A site that was never filled saves nothing, so its empty pivot cannot overwrite an
    // arrangement kept earlier.
    if (site.is_filled() && !definition.configuration_name.empty())
        static_cast<void>(serialize_cube_configuration(site, automatic_configuration(definition)));
}

} // namespace cube
