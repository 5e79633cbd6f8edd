#include "core/settings/state.hpp"

#include "core/files/standard_folders.hpp"
#include "core/system/library_environment.hpp"
#include "core/text/numbers.hpp"
#include "core/user_interface.hpp"
#include "platform/environment.hpp"
#include "temporary_folder.hpp"

#include <filesystem>
#include <thread>

namespace core {

TEST(SettingsStore, KeepsLinesSortedAndValuesWhole)
{
    TemporaryFolder folder;
    std::string path = folder.write("a.ini", "b=2\r\n\r\n ; note \r\nA=x=y");
    {
        Cini store;
        EXPECT_EQ(store.load(path), 0);
        EXPECT_EQ(store.get("A"), "x=y");
        EXPECT_EQ(store.get("a", "none"), "none") << "letter case matters";
        EXPECT_EQ(store.get_int("c", 7), 7);
        store.set("ñ", "one\r\ntwo\nthree");
        store.set("b", "3");
        EXPECT_EQ(store.get("ñ"), "one\r\ntwo three");
        EXPECT_EQ(store.changes(), 2);
        EXPECT_EQ(store.save(), 0);
        EXPECT_EQ(folder.read("a.ini"), "; note\r\nA=x=y\r\nb=3\r\nñ=one\\/two three\r\n");
        store.set("b", "4");
    }
    EXPECT_EQ(folder.read("a.ini").substr(8, 10), "A=x=y\r\nb=4") << "the last changes are saved at the end";

    {
        Cini store;
        store.load(path);
        store.set("b", "a\\/b\r\nc");
    }
    Cini again;
    again.load(path);
    EXPECT_EQ(again.get("b"), "a\\/b\r\nc");
}

TEST(SettingsStore, TwoProgramsKeepWhatEachHasSet)
{
    TemporaryFolder folder;
    std::string path = folder.write("a.ini", "a=1\r\nb=1\r\nc=1\r\nd=1\r\n");
    Cini first, second;
    first.load(path);
    second.load(path);
    first.set("a", "2");
    first.set("d", "2");
    EXPECT_EQ(first.save(), 0);
    second.set("a", "3");
    second.set("b", "2");
    second.set("d", "1"); // as it was
    EXPECT_EQ(second.save(), 0);
    first.set("c", "2");
    EXPECT_EQ(first.save(), 0);
    EXPECT_EQ(folder.read("a.ini"), "a=3\r\nb=2\r\nc=2\r\nd=2\r\n");
}

TEST(SettingsStore, AFileKeepsItsEncoding)
{
    TemporaryFolder folder;
    Cini store;
    store.load(folder.write("a.ini", "a\xF1o=1\r\n"));
    EXPECT_EQ(store.get("año"), "1");
    store.set("€", "ó");
    EXPECT_EQ(store.save(), 0);
    EXPECT_EQ(folder.read("a.ini"), "a\xF1o=1\r\n\x80=\xF3\r\n");
    store.set("x", "Ω"); // which that code page lacks
    EXPECT_EQ(store.save(), 0);
    EXPECT_EQ(folder.read("a.ini"), "año=1\r\nx=Ω\r\n€=ó\r\n");
}

TEST(SettingsStore, WhatWasNotReadIsNotWrittenOver)
{
    TemporaryFolder folder;
    std::string path = folder.write("a.ini", "a=1\r\n");
    {
        platform::File other;
        ASSERT_TRUE(other.open(path, platform::OpenMode::update, platform::Sharing::exclusive));
        Cini store;
        EXPECT_EQ(store.load(path), -1);
        store.set("b", "2");
        other.close();
        EXPECT_EQ(store.save(), -1);
        EXPECT_EQ(store.changes(), 1);
    }
    EXPECT_EQ(folder.read("a.ini"), "a=1\r\n");
    Cini unread;
    unread.set("b", "2");
    EXPECT_EQ(unread.get("b"), "2") << "a store without a file keeps its settings to itself";
}

TEST(SettingsStore, Lists)
{
    using Names = std::vector<std::string>;
    using Numbers = std::vector<int>;
    Cini store;
    Names names;
    Numbers numbers;
    store.set("named", "a,1 b,2");
    store.get_pairs("named", names, numbers);
    EXPECT_EQ(names, (Names{"a", "b"}));
    EXPECT_EQ(numbers, (Numbers{1, 2}));
    store.set("mixed", "a,1 7");
    store.get_pairs("mixed", names, numbers);
    EXPECT_EQ(names, Names{});
    EXPECT_EQ(numbers, (Numbers{1, 7}));
    store.set_pairs("blanks", Names{"Código cliente", "2 m", "Total"}, Numbers{30, -1, 40});
    store.get_pairs("blanks", names, numbers);
    EXPECT_EQ(names, (Names{"Código cliente", "2 m", "Total"}));
    EXPECT_EQ(numbers, (Numbers{30, -1, 40}));
    store.set_pairs("ints", Names{"a", ""}, Numbers{3, -2});
    EXPECT_EQ(store.get("ints"), "3 -2 ");
    EXPECT_EQ(store.keys("M"), Names{"ixed"});
}

TEST(SettingsStoreThreads, ShareAStore)
{
    TemporaryFolder folder;
    Cini store;
    store.load(folder / "a.ini");
    std::vector<std::thread> threads;
    for (int number = 0; number < 4; ++number)
        threads.emplace_back([&store, name = std::to_string(number)] {
            for (int i = 0; i < 50; ++i)
                store.set(name, std::to_string(store.get_int(name) + 1));
            store.save();
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(folder.read("a.ini"), "0=50\r\n1=50\r\n2=50\r\n3=50\r\n");
}

TEST(SettingsStoreThreads, ShareAFileWithOtherStores)
{
    TemporaryFolder folder;
    const std::string path = folder.write("a.ini", "");
    std::vector<std::thread> threads;
    for (int number = 0; number < 8; ++number)
        threads.emplace_back([&path, name = std::to_string(number)] {
            Cini store;
            store.load(path);
            store.set(name, "1");
        });
    for (std::thread& thread : threads)
        thread.join();
    Cini all;
    all.load(path);
    EXPECT_EQ(all.keys("").size(), threads.size());
}

class LibraryStart : public testing::Test {
protected:
    ~LibraryStart() override { library_start(); }

    int start() { return library_start(folder / "VtDll.so"); }

    TemporaryFolder folder;
};

TEST_F(LibraryStart, FindsTheUsersState)
{
    std::string own = "vt_" + user_name() + ".ini";
    folder.write("Base/vt.ini",
                 "estado_dirtemporal=x\r\nlocal_manual=1\r\nlocal_sepmil=,\r\nlocal_sepdec=.\r\n");
    start();
    EXPECT_EQ(library_environment().program_name, "Vt");
    EXPECT_EQ(library_environment().data_folder, folder / "Base");
    EXPECT_EQ(double_to_text_grouped(1234.5), "1,234.5");
    EXPECT_EQ(data_path("Informes", "a", "txt"), folder / "Informes/a.txt");
    folder.write("Base/vt.ini", "local_manual=1\r\nlocal_sepmil=’\r\n");
    start();
    EXPECT_EQ(int_to_text_grouped(1234567), "1’234’567");
    EXPECT_EQ(text_to_int("1’234’567"), 1234567);
    EXPECT_EQ(text_to_double("1’234,5"), 1234.5);
    folder.write("Base/vt.ini", "local_manual=1\r\nlocal_sepmil=,\r\nlocal_sepdec=.\r\n");

    folder.write("inis/x", "");
    folder.write("users/x", "");
    folder.write("usuarios.ini", "dir_inis=" + (folder / "USERS") + "\r\n");
    start();
    state_set_int("estado", "menutex", 1);
    state_set_window_rect("form", {-1, 2, 300, 70000});
    EXPECT_EQ(state_store().save(), 0);
    EXPECT_EQ(folder.read("users/" + own), folder.read("inis/" + own));
    start();
    EXPECT_EQ(state_get_int("estado", "menutex"), 1);
    EXPECT_EQ(state_get("local", "sepmil"), ",") << "it began as a copy of the common one";
    WindowRect rect;
    EXPECT_TRUE(state_get_window_rect("form", rect));
    EXPECT_EQ(rect, (WindowRect{-1, 2, 300, 70000}));
}

TEST_F(LibraryStart, FindsTheFoldersOfTheUser)
{
    struct Case {
        std::string settings, temporary, configuration;
    };
    std::string user = "/" + user_name();
    folder.write("named/x", "");
    folder.write("vt.ini", "");
    for (const auto& [settings, temporary, configuration] : {
             Case{"", folder / "Temporal", folder / "Configuracion"},
             {"dir_temporales=" + (folder / "tmp"), folder / "tmp" + user, folder / "Configuracion"},
         })
    {
        folder.write("usuarios.ini", settings);
        start();
        EXPECT_EQ(temp_path("a", "txt"), temporary + "/a.txt") << settings;
        EXPECT_EQ(temp_path("a.CNI"), configuration + "/a.CNI") << settings;
        EXPECT_TRUE(std::filesystem::is_directory(configuration));
    }
    EXPECT_EQ(temp_path("a", "txt", "_pglobales_"), folder / "tmp/_pglobales_/a.txt");

    folder.write("usuarios.ini", "dir_temporales=LOCAL");
    start();
    std::string local = temp_folder().value();
    std::filesystem::perms rights = std::filesystem::status(local).permissions();
    EXPECT_EQ(rights, std::filesystem::perms::owner_all) << local << " is closed to others";
    platform::remove_tree(local);
}

TEST_F(LibraryStart, MovesOldConfigurationsOnce)
{
    folder.write("vt.ini", "elitemporales_dias=10");
    folder.write("Temporal/a.pjs", "old");
    folder.write("Temporal/b.pjs", "old");
    folder.write("Configuracion/b.pjs", "new");
    folder.write("Temporal/c.txt", "");
    folder.write("Temporal/d.txt", "");
    auto long_ago = std::filesystem::file_time_type::clock::now() - std::chrono::hours{24 * 12};
    std::filesystem::last_write_time(folder / "Temporal/c.txt", long_ago);
    start();
    EXPECT_EQ(folder.read("Configuracion/a.pjs"), "old");
    EXPECT_EQ(folder.read("Configuracion/b.pjs"), "new");
    EXPECT_EQ(folder.read("Temporal/c.txt"), "(missing)") << "older than the days kept";
    EXPECT_EQ(folder.read("Temporal/d.txt"), "");
}

TEST_F(LibraryStart, AMissingTemporaryFolderOfTheSystemIsNotTheCurrentOne)
{
    const char* named = getenv("TMPDIR");
    const std::string before = named ? named : "/tmp";
    setenv("TMPDIR", (folder / "missing").c_str(), 1);
    EXPECT_EQ(platform::system_temporary_folder(), "/tmp");
    setenv("TMPDIR", before.c_str(), 1);
}

TEST_F(LibraryStart, WithoutATemporaryFolderTheCurrentOneIsLeftAlone)
{
    std::string old = folder.write("here/company.db", "x");
    folder.write("here/a.pjs", "x");
    std::filesystem::last_write_time(old, std::filesystem::file_time_type{});
    folder.write("usuarios.ini",
                 "dir_temporales=" + folder.write("file", "") + "/tmp\nelitemporales_dias=7\n");
    folder.write("vt.ini", "");

    // A window asks for folders of its own while it shows the error.
    UserInterface window;
    int shown = 0;
    window.show_message = [&](const Message&) {
        ++shown;
        EXPECT_EQ(config_path("x", "txt"), folder / "Configuracion/x.txt");
        EXPECT_EQ(temp_path("x"), "");
        return 0;
    };
    set_user_interface(window);
    std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(folder / "here");
    start();
    std::filesystem::current_path(before);
    set_user_interface({});
    EXPECT_EQ(shown, 1);
    EXPECT_EQ(folder.read("here/company.db"), "x");
    EXPECT_EQ(folder.read("Configuracion/a.pjs"), "(missing)");
}

} // namespace core
