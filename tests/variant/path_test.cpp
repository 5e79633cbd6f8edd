/*
 * Checks paths against real files in a temporary folder: their parts, reading and writing,
 * listing, and the removal of old files. The fixture builds files of a chosen age, and the tests
 * then compare names, contents and what is left on disk. Some parts of a path depend on what
 * exists there, so paths to nothing are checked separately.
 */
#include "variant/path.hpp"

#include "platform/file.hpp"
#include "temporary_folder.hpp"

#include <gtest/gtest.h>

#include <filesystem>

namespace vti {

namespace {

// The members are built in the order of their declaration: root needs the folder, and yesterday
// needs root.
class Paths : public testing::Test {
protected:
    Path make(std::string_view name, int days_old = 0)
    {
        Path path(root, name);
        path.write_text("x");
        // Age comes last, since writing the file sets its time to now.
        age(path, days_old);
        return path;
    }
    static void age(const Path& path, int days_old)
    {
        std::filesystem::last_write_time(path.text(), std::filesystem::file_time_type::clock::now() -
                                                          std::chrono::days(days_old));
    }

    TemporaryFolder folder;
    Path root{folder.path};
    // One day, 86,400 seconds, before the folder was made: a file of three days is older than
    // this, a new one is not.
    std::int64_t yesterday = root.modified_time() - 86'400;
};

} // namespace

TEST_F(Paths, HaveParts)
{
    Path file = make("a.d/b.c.txt");
    EXPECT_EQ(file.file_name(), "b.c.txt");
    EXPECT_EQ(file.stem(), "b.c");
    EXPECT_EQ(file.extension(), "txt");
    EXPECT_EQ(file.folder(), folder.path + "/a.d");
    EXPECT_EQ(make("a.d/plain").extension(), "");

    Path missing("C:\\a\\b.txt");
    // Nothing exists here, so folder gives back the whole text and there is no extension. parent
    // works on the text alone, with backslashes too.
    EXPECT_EQ(missing.folder(), "C:\\a\\b.txt");
    EXPECT_EQ(missing.extension(), "");
    EXPECT_EQ(missing.parent(), "C:\\a");
    EXPECT_EQ(Path(Path(Path("/data").parent()), "Temporal").text(), "/Temporal");
    missing.to_parent();
    missing.append("x");
    EXPECT_EQ(missing.text(), "C:\\a\\x");
    EXPECT_FALSE(Path().make_dirs());
}

TEST_F(Paths, ReadAndWriteWholeFiles)
{
    Path file(root, "new/deep/a.txt");
    // Appending makes the missing folders and the file.
    EXPECT_TRUE(file.append_text("a\n"));
    EXPECT_TRUE(file.append_text("\xF1"));
    // The bytes come back as they were written, while read_text turns the single byte F1 into ñ.
    EXPECT_EQ(file.read_bytes().bytes, "a\n\xF1");
    EXPECT_EQ(file.read_text(), "a\nñ");
    EXPECT_TRUE(file.write_text("b"));
    EXPECT_EQ(file.read_text(), "b");
    EXPECT_FALSE(root.write_text("a folder"));
    EXPECT_FALSE(Path(root, "new").remove()); // not empty
}

TEST_F(Paths, ListWhatAFilterAccepts)
{
    make("a.txt");
    make("b.ini");
    make("sub/c.TXT");
    auto names = [](const std::vector<Path>& paths) {
        std::string text;
        for (const Path& path : paths)
            text += path.file_name() + " ";
        return text;
    };
    EXPECT_EQ(names(root.list()), "a.txt b.ini sub ");
    // The contents of a folder come before the folder itself. The filter for "txt" also takes
    // c.TXT.
    EXPECT_EQ(names(root.list_recursive()), "a.txt b.ini c.TXT sub ");
    EXPECT_EQ(names(root.list_recursive(has_extension({"txt"}))), "a.txt c.TXT ");

    int code = 0;
    PathVisitor visitor;
    // A folder that can't be listed gives an empty list; the reason goes to the visitor instead of
    // being thrown.
    visitor.on_error = [&](const coded_exception& error) { code = error.code(); };
    EXPECT_TRUE(Path(root, "missing").list({}, visitor).empty());
    EXPECT_EQ(code, 200011);

    ibundle found;
    // The result is nested like the folders: under the name of each, "archivos" holds its files
    // with their times.
    dutil::list_folder(root, found);
    const ibundle& content = found.get_bundle(root.file_name());
    EXPECT_EQ(content.get_bundle("archivos").get_string("a.txt"), Path(root, "a.txt").modified_text());
    EXPECT_TRUE(content.get_bundle("sub").get_bundle("archivos").has("c.txt"));
}

TEST_F(Paths, CleaningUpTakesOnlyWhatIsOld)
{
    make("old.tmp", 3);
    make("new.tmp");
    make("sub/old.tmp", 3);
    make("sub/deep/old.tmp", 3);
    make("fresh/new.tmp");
    Path(root, "waiting").make_dir();
    // This lies beside the temporary folder and is reached from it through the link alone, so the
    // test removes it by hand at the end.
    Path outside = make("../" + root.file_name() + "-outside/old.tmp", 3);
    std::filesystem::create_directory_symlink(outside.parent(), folder.path + "/link");

    root.delete_older(yesterday); // in use: just modified
    EXPECT_TRUE(Path(root, "old.tmp").exists());

    // Making the files has just changed root, and that protected it. With root made older, the
    // same call deletes.
    age(root, 3);
    root.delete_older(yesterday);
    std::string left;
    for (const Path& path : root.list_recursive())
        left += path.file_name() + " ";
    // "sub" goes together with its old files, while the empty but new "waiting" stays. The link is
    // listed but not entered.
    EXPECT_EQ(left, "new.tmp fresh link new.tmp waiting ");
    // The target is now old as well, yet neither call may reach through the link and delete in it.
    age(Path{outside.parent()}, 3);
    Path(root, "link").delete_older(yesterday);
    Path(root, "link").remove_tree();
    EXPECT_TRUE(outside.exists());
    platform::remove_tree(outside.parent());
}

} // namespace vti
