#include "platform/file.hpp"

#include "platform/folder.hpp"
#include "platform/path.hpp"
#include "platform/process.hpp"

#include <gtest/gtest.h>

#include <filesystem>

namespace platform {

namespace {

class PlatformFiles : public testing::Test {
protected:
    PlatformFiles()
    {
        std::string name = testing::TempDir() + "platform-XXXXXX";
        folder = mkdtemp(name.data());
    }
    ~PlatformFiles() override { remove_tree(folder); }

    std::string folder;
};

} // namespace

TEST_F(PlatformFiles, PathsAreFoundInAnyCaseWithEitherSeparator)
{
    create_folder(folder + "/Datos");
    replace_file(folder + "/Datos/AÑO.ini", "x");
    EXPECT_EQ(system_path(folder + "\\datos\\año.INI"), folder + "/Datos/AÑO.ini");
    EXPECT_EQ(system_path(folder + "\\DATOS\\New.txt"), folder + "/Datos/New.txt");
    EXPECT_EQ(system_path(folder + "\\Other\\New.txt"), folder + "/Other/New.txt");
    EXPECT_EQ(read_file(folder + "/datos/año.ini" + std::string(1, '\0') + ".txt"), std::nullopt);
}

TEST_F(PlatformFiles, AnExclusiveFileIsEmptiedOnlyOnceItIsOurs)
{
    std::string path = folder + "/log";
    replace_file(path, "old");
    File reader;
    ASSERT_TRUE(reader.open(path, OpenMode::read));
    File writer;
    EXPECT_FALSE(writer.open(path, OpenMode::create, Sharing::exclusive));
    EXPECT_EQ(read_file(path), "old");
    reader.close();
    ASSERT_TRUE(writer.open(path, OpenMode::create, Sharing::exclusive));
    EXPECT_FALSE(reader.open(path, OpenMode::read));
    EXPECT_FALSE(replace_file(path, "new"));
}

TEST_F(PlatformFiles, AReplacementKeepsLinksAndRightsAndLeavesNothingBehind)
{
    namespace fs = std::filesystem;
    std::string path = folder + "/settings";
    replace_file(path, "old");
    fs::permissions(path, fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink("settings", folder + "/link");
    EXPECT_TRUE(replace_file(folder + "/link", "new"));
    {
        Replacement dropped;
        ASSERT_TRUE(dropped.open(path));
        dropped.write("half");
    }
    EXPECT_EQ(read_file(path), "new");
    EXPECT_EQ(fs::status(path).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    auto entries = list_folder(folder);
    ASSERT_EQ(entries->size(), 2u);
    EXPECT_TRUE(entries->front().status.is_link);
}

TEST_F(PlatformFiles, RemovingATreeLeavesWhatItsLinksLeadTo)
{
    create_folder(folder + "/kept");
    replace_file(folder + "/kept/file", "x");
    create_folder(folder + "/gone");
    std::filesystem::create_directory_symlink(folder + "/kept", folder + "/gone/link");
    EXPECT_TRUE(remove_tree(folder + "/gone"));
    EXPECT_EQ(read_file(folder + "/kept/file"), "x");
}

TEST_F(PlatformFiles, AProgramGetsItsArgumentsAsTheyAre)
{
    Process process;
    std::vector<std::string> arguments{"sh", "-c", "printf %s \"$1\" >out; exit 3", "sh", "a b; $(c) \"'*"};
    ASSERT_TRUE(process.start(arguments, folder));
    EXPECT_EQ(process.wait(), 3);
    EXPECT_EQ(read_file(folder + "/out"), arguments.back());

    Process missing;
    std::vector<std::string> nothing{"/no/such/program"};
    EXPECT_FALSE(missing.start(nothing));
}

} // namespace platform
