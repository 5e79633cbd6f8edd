#include "core/files/file_types.hpp"
#include "core/files/standard_folders.hpp"
#include "core/system/help.hpp"
#include "core/system/library_environment.hpp"
#include "core/system/process_log.hpp"
#include "core/system/processes.hpp"
#include "core/system/shared_libraries.hpp"
#include "core/system/windows_services.hpp"
#include "core/text/characters.hpp"
#include "core/text/text_fitting.hpp"
#include "core/user_interface.hpp"
#include "temporary_folder.hpp"

#include <sys/stat.h>

#include <filesystem>
#include <regex>

namespace core {

class Programs : public testing::Test {
protected:
    ~Programs() override
    {
        set_user_interface({});
        library_start();
    }

    void start(const std::string& registry)
    {
        folder.write("registro.ini", registry);
        folder.write("vt.ini", "");
        library_start(folder / "vt.so");
    }

    TemporaryFolder folder;
};

TEST_F(Programs, AreFoundByTheTypeOfAFile)
{
    start(R"(HKEY_CLASSES_ROOT\.txt\=textfile
HKEY_CLASSES_ROOT\textfile\shell\=change
HKEY_CLASSES_ROOT\textfile\shell\change\command\="/opt/My Editor/edit" "%1"
HKEY_CLASSES_ROOT\textfile\shell\print\command\=notepad.exe /p %1
HKEY_CLASSES_ROOT\.doc\=Word.Document
HKEY_CLASSES_ROOT\Word.Document\CurVer\=Word.Document.8
HKEY_CLASSES_ROOT\Word.Document.8\shell\read\command\=C:\word.exe %1
HKEY_CLASSES_ROOT\.xlsx\=Excel.Sheet.12
)");
    EXPECT_EQ(file_type_command("a.TXT"), "/opt/My Editor/edit");
    EXPECT_EQ(file_type_command("a.txt", "print"), "notepad.exe");
    EXPECT_EQ(file_type_command("a.txt", "play"), "/opt/My Editor/edit");
    EXPECT_EQ(file_type_command("a.doc"), "C:\\word.exe");
    EXPECT_EQ(file_type_command("a.other"), "");
    EXPECT_FALSE(word_installed()) << "no version";
    EXPECT_TRUE(excel_installed());
    EXPECT_EQ(file_open_associated("a.other"), -1);

    folder.write("usuarios.ini", "excel_desactivado=1");
    start("");
    EXPECT_FALSE(excel_installed());
}

TEST_F(Programs, GetTheirArgumentsInTheirOwnFolder)
{
    folder.write("my programs/show", "#!/bin/sh\nprintf '%s|' \"$PWD\" \"$@\" >out\nexit 3\n");
    std::string program = folder / "my programs/show";
    chmod(program.c_str(), 0700);
    std::string own_folder = folder / "my programs";
    EXPECT_EQ(program_open_file("\"" + program + "\"", "a file;$(x)", Wait::until_end), 3);
    EXPECT_EQ(folder.read("my programs/out"), own_folder + "|" + own_folder + "/a file;$(x)|");
    EXPECT_EQ(program_open_file("#" + program, "/a \"b c\"  d", Wait::until_end), 3);
    EXPECT_EQ(folder.read("my programs/out"), own_folder + "|/a|b c|d|");

    std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(folder.path);
    EXPECT_EQ(program_open_file("my programs/show", "x", Wait::until_end), 3) << "from the current folder";
    std::filesystem::current_path(before);
    EXPECT_EQ(folder.read("my programs/out"), own_folder + "|" + own_folder + "/x|");
    EXPECT_EQ(process_run({"no such program", "x"}), -1);
    EXPECT_EQ(last_error().message, "No se pudo crear el proceso\n(no such program x : Err: 2)");
}

TEST_F(Programs, SharedLibrariesAreInstalledOnce)
{
    folder.write("bin/a.dll", "new");
    start("");
    EXPECT_EQ(shared_library_install("a.dll"), 0) << "nothing is shared here";
    start("HKEY_LOCAL_MACHINE\\Software\\AppVeltrak\\Compartido\\Librerias\\Carpeta=" +
          (folder / "shared/all"));
    EXPECT_EQ(shared_library_install("a.dll"), 1);
    EXPECT_EQ(folder.read("shared/all/bin/a.dll"), "new");
    EXPECT_EQ(shared_library_install("a.dll"), 0);
    EXPECT_EQ(shared_library_install("b.dll"), -1);
}

TEST(SharedLibraries, CompareVersions)
{
    struct Case {
        std::string_view a, b;
        int result;
    };
    for (auto [a, b, result] : {Case{"5.2.10", "5.2.9", 1},
                                {"5.2", "5.2.0", 0},
                                {"1,0,3", "1.0.4", -1},
                                {"", "1.0", -1},
                                {"", "", 0},
                                {"#ab", "#AB", 0},
                                {"#ab", "#b", 1}})
        EXPECT_EQ(version_compare(a, b), result) << a << " and " << b;
}

TEST_F(Programs, AProcessLogTakesTheTraces)
{
    start("");
    std::string outside;
    set_trace_output([&](std::string_view text) { outside += text; });
    std::vector<std::string> shown;
    UserInterface interface;
    interface.show_message = [&](const Message& message) {
        shown.push_back(message.text);
        return 0;
    };
    set_user_interface(interface);

    Cfil other;
    other.create(temp_path("upgrade.log"));
    {
        Cprocess_log log{"Title", "upgrade"};
        EXPECT_EQ(log.path(), folder / "Temporal/upgrade1.log");
        trace_printf("one\n");
        Cprocess_log inner{"Inner", "other"};
        trace_printf("two\n");
        inner.finish("", Cprocess_log::Summary::show);
        log.finish("Done", Cprocess_log::Summary::show);
        trace_printf("behind");
    }
    std::regex summary{
        "one\r\ntwo\r\n-{21}\r\n\\[[0-9/]+ [0-9:]+\\]  -->  Tiempo total empleado : 00:0.\\.[0-9]{3}\r\n"};
    EXPECT_TRUE(std::regex_match(folder.read("Temporal/upgrade1.log"), summary))
        << folder.read("Temporal/upgrade1.log");
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_EQ(shown[0].substr(0, 35), "Done\nAvisos en archivo de log: 4\n(/");
    EXPECT_EQ(outside, "behind");

    {
        Cprocess_log interrupted{"Title", "upgrade"};
    }
    std::string both = folder.read("Temporal/upgrade1.log");
    EXPECT_TRUE(both.starts_with("one\r\n") && both.find("\nProceso interrumpido. ") != both.npos) << both;
    set_trace_output({});
}

TEST(Colecom, StartsInEveryModeAndAgain)
{
    Colecom components;
    for (int mode : {0, 1, 2})
        EXPECT_EQ(components.start(mode), 0);
}

TEST(TextFitting, CutsInFrontOfPoints)
{
    TextMeasure measure = [](std::string_view text) { return static_cast<int>(character_count(text)) * 3; };
    struct Case {
        std::string_view text;
        int width;
        std::string_view result;
    };
    for (auto [text, width, result] : {Case{"Informe anual", 39, "Informe anual"},
                                       {"Informe anual", 33, "Informe..."},
                                       {"Año ñu", 15, "Añ..."},
                                       {"Informe", 9, "..."},
                                       {"Informe", 6, ".."},
                                       {"Informe", 5, "."},
                                       {"Informe", 2, ""},
                                       {"ab  \nInforme", 12, "ab\r\nI..."}})
        EXPECT_EQ(text_fit_width(text, width, measure), result) << text << " in " << width;
    TextSize size = text_block_size("ab\r\nc", 10, measure);
    EXPECT_EQ(size.width, 6);
    EXPECT_EQ(size.height, 20);
}

TEST(Help, PagesOfTheWeb)
{
    EXPECT_EQ(help_address("http://help", "Taliro\\Doc/a.htm"), "http://help/index.html?doc_a.htm");
    EXPECT_EQ(help_address("http://help/", ""), "http://help/index.html?previo.htm");
}

} // namespace core
