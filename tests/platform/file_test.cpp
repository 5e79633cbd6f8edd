/*
 * Tries the platform's file and process functions on real files, each test in a temporary folder
 * of its own. The tests set up a state, often with the same functions, and then read contents or
 * list the folder to see what has really happened. Some need more than one process or another
 * effective user to reach that state.
 */
#include "platform/file.hpp"

#include "platform/path.hpp"
#include "platform/process.hpp"
#include "temporary_folder.hpp"

#include <csignal>
#include <filesystem>
#include <sys/wait.h>
#include <unistd.h>

namespace platform {

TEST(PlatformFiles, PathsAreFoundInAnyCaseWithEitherSeparator)
{
    TemporaryFolder folder;
    create_folder(folder / "Datos");
    replace_file(folder / "Datos/AÑO.ini", "x");
    // Ñ and ñ differ too, so ignoring case has to work beyond ASCII. The result has the spelling
    // on disk.
    EXPECT_EQ(system_path(folder.path + "\\datos\\año.INI"), folder / "Datos/AÑO.ini");
    // Parts that exist take their spelling from the disk; the rest stay as given, with the
    // separators changed.
    EXPECT_EQ(system_path(folder.path + "\\DATOS\\New.txt"), folder / "Datos/New.txt");
    EXPECT_EQ(system_path(folder.path + "\\Other\\New.txt"), folder / "Other/New.txt");
    // Cut at the zero byte, as a C string would be, this name could lead to the existing file.
    EXPECT_EQ(read_file(folder / "datos/año.ini" + std::string(1, '\0') + ".txt"), std::nullopt);
}

TEST(PlatformFiles, AnExclusiveFileIsEmptiedOnlyOnceItIsOurs)
{
    TemporaryFolder folder;
    std::string path = folder / "log";
    replace_file(path, "old");
    File reader;
    ASSERT_TRUE(reader.open(path, OpenMode::read));
    File writer;
    // The refused opening asks for an empty file, so the old content must survive it.
    EXPECT_FALSE(writer.open(path, OpenMode::create, Sharing::exclusive));
    EXPECT_EQ(read_file(path), "old");
    reader.close();
    ASSERT_TRUE(writer.open(path, OpenMode::create, Sharing::exclusive));
    EXPECT_FALSE(reader.open(path, OpenMode::read));
    EXPECT_FALSE(replace_file(path, "new"));
}

TEST(PlatformFiles, AnOpenFileIsNoLongerWhereAnotherStands)
{
    TemporaryFolder folder;
    File file;
    ASSERT_TRUE(file.open(folder / "lock", OpenMode::create));
    EXPECT_TRUE(file.is_at(folder / "lock"));
    remove_file(folder / "lock");
    EXPECT_FALSE(file.is_at(folder / "lock"));
    // The open file still occupies its inode, so the new one is a different file under the same
    // name.
    replace_file(folder / "lock", "");
    EXPECT_FALSE(file.is_at(folder / "lock"));
}

TEST(PlatformFiles, AReplacementKeepsLinksAndRightsAndLeavesNothingBehind)
{
    TemporaryFolder folder;
    namespace fs = std::filesystem;
    std::string path = folder / "settings";
    replace_file(path, "old");
    fs::permissions(path, fs::perms::owner_read | fs::perms::owner_write);
    // The target is relative to the folder of the link, so it leads to the settings file beside
    // it.
    fs::create_symlink("settings", folder / "link");
    EXPECT_TRUE(replace_file(folder / "link", "new"));
    {
        // Goes out of scope half written: neither the content nor the folder may show a trace of
        // it.
        Replacement dropped;
        ASSERT_TRUE(dropped.open(path));
        dropped.write("half");
    }
    EXPECT_EQ(read_file(path), "new");
    EXPECT_EQ(fs::status(path).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    auto entries = list_folder(folder.path);
    // The settings and the link; a forgotten temporary file would be a third. The link is expected
    // first.
    ASSERT_EQ(entries->size(), 2u);
    EXPECT_TRUE(entries->front().status.is_link);
    // A temporary name made by adding to this one would be too long for the file system.
    EXPECT_TRUE(replace_file(folder / std::string(255, 'n'), "")) << "the longest name that a file can have";
}

TEST(PlatformFiles, ProtectionOfAFileCountsAndNotThatOfItsFolder)
{
    // Only the effective user changes; the real one stays root, which allows the return at the
    // end.
    if (geteuid() == 0 && seteuid(65534) != 0) // nothing is protected from root
        GTEST_SKIP();
    namespace fs = std::filesystem;
    {
        TemporaryFolder folder;
        const std::string locked = folder / "locked", writable = folder / "writable";
        for (const std::string& path : {locked, writable})
            replace_file(path, "the old content");
        fs::permissions(locked, fs::perms::owner_read);
        // Without write permission on the folder no file can be created beside the old one, so the
        // content has to be written into the file itself.
        fs::permissions(folder.path, fs::perms::owner_read | fs::perms::owner_exec);
        EXPECT_FALSE(replace_file(locked, "new"));
        // Shorter than the 15 characters before it, so a missing truncation would leave a tail.
        // The next replacement grows the file again.
        EXPECT_TRUE(replace_file(writable, "new"));
        EXPECT_EQ(read_file(writable), "new");
        EXPECT_TRUE(replace_file(writable, "a content that is longer"));
        EXPECT_EQ(read_file(writable), "a content that is longer");
        fs::permissions(folder.path, fs::perms::owner_all);
        EXPECT_FALSE(replace_file(locked, "new")) << "though the folder would let it be replaced";
        EXPECT_EQ(read_file(locked), "the old content");
    }
    // Comes after the inner block, so that the folder is removed by the user who created it.
    if (getuid() == 0) {
        ASSERT_EQ(seteuid(0), 0);
    }
}

TEST(PlatformFiles, AKilledReplacementLeavesTheOldOrTheNewContent)
{
    TemporaryFolder folder;
    std::string path = folder.write("data", "start");
    for (int round = 0; round < 5; ++round) {
        pid_t writer = fork();
        if (writer == 0) {
            // The child never leaves this loop, so it cannot run on into the rest of the tests.
            for (char c = 'a';; c = c == 'z' ? 'a' : c + 1)
                replace_file(path, std::string(1'000'000, c));
        }
        // Kills after 5, 8, 11, 14 and 17 ms, to catch the writer at different moments.
        usleep(5000 + round * 3000);
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        std::string content = folder.read("data");
        // A complete replacement is a million times one letter, so a mixture or a shorter file
        // fails. An empty file fails too, as content[0] is then the zero character.
        EXPECT_TRUE(content == "start" || content == std::string(1'000'000, content[0])) << content.size();
    }
}

TEST(PlatformFiles, RenamingNeverReplaces)
{
    TemporaryFolder folder;
    folder.write("a", "1");
    folder.write("b", "2");
    // B is taken because b exists and case does not count. A change of case in a file's own name,
    // as in the next line, is no collision.
    EXPECT_FALSE(rename_file(folder / "a", folder / "B"));
    EXPECT_TRUE(rename_file(folder / "a", folder / "A"));
    EXPECT_EQ(list_folder(folder.path)->front().name, "A");
    EXPECT_EQ(folder.read("b"), "2");
}

TEST(PlatformFiles, RemovingATreeLeavesWhatItsLinksLeadTo)
{
    TemporaryFolder folder;
    create_folder(folder / "kept");
    replace_file(folder / "kept/file", "x");
    create_folder(folder / "gone");
    std::filesystem::create_directory_symlink(folder / "kept", folder / "gone/link");
    // The link itself must go without being followed, or the file in the other folder would be
    // lost.
    EXPECT_TRUE(remove_tree(folder / "gone"));
    EXPECT_EQ(read_file(folder / "kept/file"), "x");
}

TEST(PlatformFiles, AProgramGetsItsArgumentsAsTheyAre)
{
    TemporaryFolder folder;
    Process process;
    // The last argument reaches the inner shell as $1. It holds spaces, quotes and a command
    // substitution, which would be altered if the arguments were joined into one command line. The
    // relative name out also shows that the program runs in the given folder.
    std::vector<std::string> arguments{"sh", "-c", "printf %s \"$1\" >out; exit 3", "sh", "a b; $(c) \"'*"};
    ASSERT_TRUE(process.start(arguments, folder.path));
    EXPECT_EQ(process.wait(), 3);
    EXPECT_EQ(read_file(folder / "out"), arguments.back());

    Process missing;
    std::vector<std::string> nothing{"/no/such/program"};
    // A program that cannot be executed is reported by start itself, not later by wait.
    EXPECT_FALSE(missing.start(nothing));
}

} // namespace platform
