#include "core/files/file.hpp"

#include "core/error_record.hpp"
#include "core/files/file_stream.hpp"
#include "core/files/folder.hpp"
#include "core/files/path.hpp"
#include "core/text/scrambled_text.hpp"
#include "core/user_interface.hpp"
#include "full_disk.hpp"
#include "temporary_folder.hpp"

#include <filesystem>

namespace core {

TEST(File, HeadersAndScrambling)
{
    TemporaryFolder folder;
    std::string path = folder / "new/text";
    std::string bytes;
    ASSERT_EQ(file_write(path, "año\r\n", Scrambling::scrambled, "V1"), 0);
    EXPECT_EQ(folder.read("new/text").find("año"), std::string::npos);
    EXPECT_EQ(file_read(path, bytes, Scrambling::scrambled, "V1"), 0);
    EXPECT_EQ(bytes, "año\r\n");
    EXPECT_EQ(file_read(path, bytes, Scrambling::scrambled, "V2"), -1);
    EXPECT_EQ(last_error().message, "En versión (" + path + " : V1 != V2)");

    folder.write("plain", "plain");
    EXPECT_EQ(file_read(folder / "plain", bytes, Scrambling::maybe), 0);
    EXPECT_EQ(bytes, "plain");
    EXPECT_EQ(file_read(folder / "plain", bytes, Scrambling::scrambled), -1);
    EXPECT_EQ(last_error().message, "Clave incorrecta (" + (folder / "plain") + ")");
    EXPECT_EQ(file_write(folder / "no/such/text", ""), -1) << "only the last folder is created";
}

TEST(File, WhatIsAppendedIsReadWithWhatWasThere)
{
    TemporaryFolder folder;
    std::string bytes;
    for (Scrambling scrambling : {Scrambling::none, Scrambling::scrambled}) {
        std::string path = folder / (scrambling == Scrambling::none ? "new/plain" : "new/scrambled");
        EXPECT_EQ(file_append(path, "uno ", scrambling, "V1"), 0);
        EXPECT_EQ(file_append(path, "dos", scrambling, "V1"), 0);
        EXPECT_EQ(file_append(path, "tres", scrambling, "V2"), -1);
        EXPECT_EQ(file_read(path, bytes, scrambling, "V1"), 0);
        EXPECT_EQ(bytes, "uno dos");
    }
    EXPECT_EQ(file_append(folder / "new/plain", "tres", Scrambling::scrambled, "V1"), -1);
    EXPECT_EQ(folder.read("new/plain"), "V1uno dos");

    text_scramble(bytes, "CLAVEDATO");
    std::string older = folder.write("older", bytes);
    EXPECT_EQ(file_append(older, " tres", Scrambling::scrambled), 0);
    EXPECT_EQ(file_read(older, bytes, Scrambling::scrambled), 0);
    EXPECT_EQ(bytes, "uno dos tres");
}

TEST(File, OnAFullDiskNothingIsAppended)
{
    TemporaryFolder folder;
    const std::string path = folder.write("a.txt", "old");
    {
        FullDisk full;
        EXPECT_EQ(file_append(path, std::string(200, 'x')), -1);
    }
    EXPECT_EQ(folder.read("a.txt"), "old");
}

TEST(File, CopiesChangeTheCodePage)
{
    TemporaryFolder folder;
    folder.write("dos.txt", "a\xA4o"); // "año"
    EXPECT_EQ(file_copy(folder / "dos.txt", "", {.code_page = CodePageChange::dos_to_ansi}), 0);
    EXPECT_EQ(folder.read("dos.txt"), "a\xF1o");
    std::string text(81919, 'x');
    folder.write("utf8.txt", text += "ñ"); // straddles two blocks
    EXPECT_EQ(file_copy(folder / "utf8.txt", folder / "new.txt", {.code_page = CodePageChange::ansi_to_dos}),
              0);
    EXPECT_EQ(folder.read("new.txt").substr(81919), "\xA4");
    EXPECT_EQ(file_copy(folder / "utf8.txt", folder / "new.txt", {.code_page = CodePageChange::ansi_to_dos}),
              -1)
        << "it exists";
    EXPECT_EQ(file_copy(folder / "dos.txt", folder / "new.txt", {.append = true}), 0);
    EXPECT_EQ(folder.read("new.txt").substr(81919), "\xA4"
                                                    "a\xF1o");
}

TEST(File, AnInterruptedCopyLeavesNothing)
{
    TemporaryFolder folder;
    folder.write("big", std::string(100'000, 'x'));
    std::vector<std::string> lines;
    UserInterface interface;
    interface.show_progress = [&](std::string_view text, int, int) {
        lines.emplace_back(text);
        return true;
    };
    set_user_interface(interface);
    EXPECT_EQ(file_copy(folder / "big", folder / "copy", {.with_progress = true}), -1);
    EXPECT_EQ(last_error().message, "Copia cancelada");
    EXPECT_EQ(lines, std::vector<std::string>{"Copiando archivo (81%)"});
    EXPECT_EQ(platform::list_folder(folder.path)->size(), 1u);

    set_no_window_mode(true);
    EXPECT_EQ(file_copy(folder / "big", folder / "copy", {.with_progress = true}), 0);
    set_no_window_mode(false);
    set_user_interface({});
}

TEST(FileStream, ChangesTheCodePageUntilItIsClosed)
{
    TemporaryFolder folder;
    Cfil file;
    ASSERT_EQ(file.create(folder / "dos.txt"), 0);
    file.set_code_page(CodePageChange::ansi_to_dos);
    file.write("ñ");
    file.write("\xF1");
    file.open_append(folder / "dos.txt");
    file.write("\xF1");
    file.open_read(folder / "dos.txt");
    EXPECT_EQ(folder.read("dos.txt"), "\xA4\xA4\xF1");

    file.set_code_page(CodePageChange::dos_to_ansi);
    std::string read(4, '.');
    EXPECT_EQ(file.read(read), 3);
    EXPECT_EQ(read, "\xF1\xF1\xB1.");
}

TEST(FileStream, CountsFromAFileAreChecked)
{
    TemporaryFolder folder;
    Cfil file;
    ASSERT_EQ(file.create(folder / "list"), 0);
    std::vector<int> numbers{3, 14, -2}, read;
    EXPECT_EQ(file.write_counted_list(numbers), 0);
    EXPECT_EQ(file.print_line("100%"), 0);
    EXPECT_EQ(file.print_line("%d%%", 5), 0);
    EXPECT_EQ(file.count_lines(), 2);
    EXPECT_EQ(file.seek(0), 0);
    EXPECT_EQ(file.read_list(read), 0);
    EXPECT_EQ(read, numbers);
    EXPECT_EQ(file.read_list(read), -1) << "\"100%\" is no count";
    EXPECT_EQ(folder.read("list"), "(missing)") << "it is open for one";
    file.close();
    EXPECT_EQ(folder.read("list").substr(16), "100%\r\n5%\r\n");
}

TEST(Folder, ListsByPattern)
{
    TemporaryFolder folder;
    for (const char* name : {"b.TXT", "A.txt", "ñ.txt", "c.doc", "sub/d.txt"})
        folder.write(name, "");
    using Names = std::vector<std::string>;
    EXPECT_EQ(file_list(folder / "*.TXT"), (Names{"A", "b", "ñ"}));
    EXPECT_EQ(file_list(folder / "*.*", ListForm::with_extension, ListKind::files_and_folders),
              (Names{"A.txt", "b.TXT", "c.doc", "ñ.txt", "sub"}));
    EXPECT_EQ(file_list(folder / "[c-d]*", ListForm::whole_path, ListKind::files_in_all_subfolders),
              (Names{folder / "c.doc", folder / "sub/d.txt"}));
    EXPECT_EQ(file_list(folder / "missing/x.txt"), Names{"x"});
    EXPECT_EQ(file_list(folder / "missing/*.txt"), Names{});
}

TEST(Folder, DeletingNeverFollowsLinks)
{
    TemporaryFolder folder;
    folder.write("kept/file", "x");
    folder.write("old/sub/file", "x");
    std::filesystem::create_directory_symlink(folder / "kept", folder / "old/link");
    EXPECT_EQ(folder_delete(folder / "old"), -1);
    EXPECT_EQ(folder_delete(folder / "old/link", {.files = true, .subfolders = true}), -1);
    EXPECT_EQ(folder_delete(folder / "old", {.files = true, .subfolders = true}), 0);
    EXPECT_FALSE(folder_exists(folder / "old"));
    EXPECT_EQ(folder.read("kept/file"), "x");
}

TEST(Folder, CreatesAndCopiesTrees)
{
    TemporaryFolder folder;
    EXPECT_EQ(folder_create(folder / "a/b"), -1);
    EXPECT_EQ(folder_create(folder / "a/b", Parents::create), 0);
    EXPECT_EQ(folder_create(folder / "x/../y/z"), 0);
    EXPECT_TRUE(folder_exists(folder / "y/z") && !folder_exists(folder / "x"));

    folder.write("a/b/file", "new");
    folder.write("copy/a/b/file", "old");
    EXPECT_EQ(folder_copy(folder / "a", folder / "copy"), 0);
    EXPECT_EQ(folder.read("copy/a/b/file"), "new");
    EXPECT_EQ(folder_copy(folder / "a", folder / "a/b"), -1) << "would never end";
    EXPECT_EQ(folder_copy(folder / "missing", folder / "copy"), -1);
    EXPECT_EQ(shell_copy_files({folder / "a"}, folder / "moved", Transfer::move), 0);
    EXPECT_FALSE(folder_exists(folder / "a"));
    EXPECT_EQ(folder.read("moved/a/b/file"), "new");

    folder.write("moved/list.txt", "x");
    EXPECT_EQ(folder_copy(folder / "moved/*.txt", folder / "moved/copy"), 0) << "no folder matches";
    EXPECT_EQ(folder.read("moved/copy/list.txt"), "x");
    EXPECT_EQ(folder_copy(folder / "moved/*", folder / "moved/copy"), -1) << "would never end";
}

TEST(Folder, WhatIsInItsPlaceAlreadyIsNotMovedAway)
{
    TemporaryFolder folder;
    const std::string file = folder.write("a/b/file", "x");
    std::filesystem::create_symlink("a", folder / "link");
    for (const std::string& own : {folder / "a/b", folder / "link/b", folder / "link/../a/b"}) {
        EXPECT_EQ(shell_copy_files({file}, own, Transfer::move), 0) << own;
        EXPECT_EQ(shell_copy_files({folder / "a/b"}, path_folder(own), Transfer::move), 0) << own;
        EXPECT_EQ(folder_copy(folder / "a/b", own + "/new"), -1) << own << " would never end";
        EXPECT_EQ(folder.read("a/b/file"), "x") << own;
    }
}

} // namespace core
