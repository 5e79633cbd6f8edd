#include "core/files/path.hpp"

#include "core/system/library_environment.hpp"
#include "temporary_folder.hpp"

namespace core {

TEST(Path, Combine)
{
    struct Case {
        std::string_view base, specification, extension, result;
    };
    for (auto [base, specification, extension, result] : {
             Case{"C:\\a\\b", "..\\c\\x.txt", "", "C:\\a\\c\\x.txt"},
             {"C:\\a\\b", "D:\\y.txt", "", "D:\\y.txt"},
             {"C:\\a\\b", "x", "txt", "C:\\a\\b\\x.txt"},
             {"C:\\a\\b", "\\x.txt", "", "C:\\x.txt"},
             {"C:\\a\\b", "\\\\server\\share\\x.txt", "", "\\\\server\\share\\x.txt"},
             {"C:\\a\\b", "", "", "C:\\a\\b"},
             {"/srv/app", "sub\\x.old", "new", "/srv/app/sub/x.new"},
             {"/srv/app", ".\\..\\..\\..\\x", "", "/x"},
             {"/srv/app", "/etc/x", "", "/etc/x"},
             {"", "../../x", "", "../../x"},
         })
        EXPECT_EQ(path_combine(base, specification, extension), result) << base << " + " << specification;
    EXPECT_EQ(path_combine("C:\\a\\b.len", "x", "txt", PathBase::file), "C:\\a\\x.txt");
}

TEST(Path, Relative)
{
    struct Case {
        std::string_view path, base, result;
    };
    for (auto [path, base, result] : {
             Case{"C:\\a\\c\\x.txt", "C:\\a\\b", "..\\c\\x.txt"},
             {"C:\\A\\b\\x.txt", "C:\\a\\B\\", "x.txt"},
             {"C:\\ab\\x.txt", "C:\\a", "..\\ab\\x.txt"},
             {"D:\\x.txt", "C:\\a", "D:\\x.txt"},
             {"/srv/x", "/var/lib", "../../srv/x"},
             {"/srv/x", "/", "srv/x"},
         })
        EXPECT_EQ(path_relative(path, base), result) << path << " from " << base;
}

TEST(Path, Variant)
{
    TemporaryFolder folder;
    folder.write("informe001.pdf", "");
    std::string path = folder / "informe007.pdf";
    struct Case {
        PathChanges changes;
        std::string result;
    };
    for (const auto& [changes, result] : {
             Case{{.number = "+1"}, "informe008.pdf"},
             {{.number = "*"}, "informe002.pdf"},
             {{.number = "12"}, "informe12.pdf"},
             {{.name = "+-bis", .extension = ".txt"}, "informe007-bis.txt"},
             {{.name = "-ES"}, "inforES007.pdf"},
             {{.folder = "otros", .name = "nota"}, "otros/nota007.pdf"},
         })
        EXPECT_EQ(path_variant(path, changes), folder / result);
    EXPECT_EQ(path_variant("pedido_20240115093000.pdf", {.extension = "xml"}), "pedido_20240115093000.xml");
    EXPECT_EQ(path_variant("9223372036854775808.pdf", {.extension = "xml"}), "9223372036854775808.xml");
}

TEST(Path, Parts)
{
    EXPECT_EQ(path_folder("C:\\a\\b.c\\x.tar.gz"), "C:\\a\\b.c");
    EXPECT_EQ(path_folder("/x"), "/");
    EXPECT_EQ(path_folder("x"), "");
    EXPECT_EQ(path_file_name("/a.b/x.tar.gz", false), "x.tar");
    EXPECT_EQ(path_extension("/a.b/x"), "");
    for (std::string_view root : {"C:", "C:\\", "\\", "/", "\\\\server", "\\\\server\\"})
        EXPECT_TRUE(path_is_root(root)) << root;
    for (std::string_view other : {"", "C:\\a", "\\a", "a", "\\\\server\\share"})
        EXPECT_FALSE(path_is_root(other)) << other;
}

} // namespace core
