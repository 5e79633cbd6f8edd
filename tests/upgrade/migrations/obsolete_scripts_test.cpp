/*
 * Tests that scripts no longer in use are deleted from disk, while scripts that users have added
 * stay, and with them their folder. It works on files in a temporary folder only; the company is
 * never connected to a database.
 */
#include "upgrade/migrations/obsolete_scripts.hpp"

#include "core/files/file.hpp"
#include "core/files/folder.hpp"
#include "core/system/library_environment.hpp"
#include "temporary_folder.hpp"
#include "upgrade/upgrade.hpp"

#include <gtest/gtest.h>

namespace upgrade {
namespace {

TEST(ObsoleteScriptsTest, AreDeletedAndNothingElse)
{
    TemporaryFolder folder;
    // Makes the temporary folder the place of the library, so that the scripts written below are
    // the ones found.
    core::library_start(folder / "vt.so");
    std::string creta = "Informes/RR_HH/Seguridad Social/CRETA";
    folder.write(creta + "/creta_bases.xjs", "");
    folder.write(creta + "/own.xjs", "");
    folder.write("Acciones/emphctacc11 envío web de contratos.xjs", "");
    folder.write("Acciones/own.xjs", "");
    CompanyDatabase company;
    Upgrade upgrade{company, ""};
    auto files = [&] {
        return core::file_list(folder / "*", core::ListForm::with_extension,
                               core::ListKind::files_in_all_subfolders);
    };
    // Of four files two go, and the two named own.xjs remain.
    delete_obsolete_scripts(upgrade);
    delete_obsolete_action_scripts(upgrade);
    EXPECT_EQ(files().size(), 2u);

    // Once the user's script is gone too, a further run removes the empty folder.
    core::file_delete(folder / creta + "/own.xjs");
    delete_obsolete_scripts(upgrade);
    EXPECT_FALSE(core::folder_exists(folder / creta));
    EXPECT_EQ(files().size(), 1u);
    // Undoes the setting above, so that later tests do not work with a folder that no longer
    // exists.
    core::library_start();
}

} // namespace
} // namespace upgrade
