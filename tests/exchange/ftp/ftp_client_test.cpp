#include "exchange/ftp/ftp_client.hpp"

#include "core/dates/date.hpp"
#include "core/error_record.hpp"
#include "core/user_interface.hpp"
#include "ftp_server.hpp"
#include "full_disk.hpp"

namespace exchange {

using namespace std::string_literals;

class FtpClient : public testing::Test {
protected:
    static void SetUpTestSuite() { server = std::make_unique<FtpServer>(); }
    static void TearDownTestSuite() { server.reset(); }

    void TearDown() override
    {
        session.close();
        core::set_user_interface({});
        platform::remove_tree(server->files.path);
        platform::create_folder(server->files.path);
    }

    std::string names(std::string_view pattern, core::ListKind kind)
    {
        std::vector<FtpEntry> entries;
        EXPECT_EQ(session.list(pattern, entries, kind), 0) << core::last_error().message;
        std::string text;
        for (const FtpEntry& entry : entries)
            text += entry.name + (entry.is_folder ? "/ " : " ");
        return text;
    }

    static inline std::unique_ptr<FtpServer> server;
    const TemporaryFolder& files = server->files;
    Cine session;
};

TEST_F(FtpClient, ConnectsAsTheServerTextSays)
{
    files.write("obras/2024/plano.txt", "x");
    struct Case {
        std::string text, user, password;
        int result;
        std::string folder;
    };
    const std::string& address = server->address;
    for (const Case& c : std::vector<Case>{
             {"ftp://ana:se:creta@" + address + "/obras/2024", "", "", 0, "/obras/2024"},
             {"ftp:\\\\" + address + "\\obras", "ana", "se:creta", 0, "/obras"},
             {"otra:se:creta@" + address, "ana", "", 0, "/"},
             {address, "", "", 0, "/"},
             {"ana@" + address + "/obras/no/2024", "", "se:creta", -1, "/obras"},
             {"luis@obras.es:cl@ve@" + address + "/obras", "", "", 0, "/obras"},
             {"ana:mala@" + address, "", "", -1, ""},
         })
    {
        EXPECT_EQ(session.connect(c.text, c.user, c.password), c.result) << c.text;
        EXPECT_EQ(session.pwd(), c.folder) << c.text;
    }
    EXPECT_EQ(session.connect("ana:mala@" + address), -1);
    EXPECT_EQ(core::last_error().message,
              "InternetConnect (" + address + "): 67, 530 Authentication failed. (67)");
}

TEST_F(FtpClient, FilesArriveAsTheyAre)
{
    ASSERT_EQ(session.connect(server->address, "ana", "se:creta"), 0) << core::last_error().message;
    std::string bytes(300'000, 'x');
    bytes += "a\r\nb\n\0\xff"s;
    TemporaryFolder local;
    for (std::string name : {"plain.txt", "50% año; #1?.pdf", "a'b\"c&d=e"}) {
        EXPECT_EQ(session.put_from_list(bytes, name), 0) << core::last_error().message;
        EXPECT_EQ(session.get_file(name, local / "copy"), 0);
        EXPECT_TRUE(local.read("copy") == bytes) << name;
        EXPECT_EQ(session.put_file(local / "copy", "sent"), 0);
        std::string received;
        EXPECT_EQ(session.get_to_list("sent", received), 0);
        EXPECT_TRUE(received == bytes) << name;
        EXPECT_EQ(session.rename(name, name + "2"), 0) << core::last_error().message;
        EXPECT_EQ(names("*", core::ListKind::files), name + "2 sent ");
        EXPECT_EQ(session.remove(name + "2"), 0);
    }
    EXPECT_EQ(session.put_from_list("", "empty"), 0);
    EXPECT_EQ(session.get_to_list("empty", bytes), 0);
    EXPECT_EQ(bytes, "");
}

TEST_F(FtpClient, WorksInItsCurrentFolder)
{
    files.write("a/b/x.txt", "deep");
    ASSERT_EQ(session.connect(server->address, "ana", "se:creta"), 0);
    std::string bytes;
    EXPECT_EQ(session.get_to_list("a/b/x.txt", bytes), 0);
    EXPECT_EQ(bytes, "deep");
    EXPECT_EQ(session.pwd(), "/a/b");
    EXPECT_EQ(session.put_from_list("up", "../y.txt"), 0);
    EXPECT_EQ(session.pwd(), "/a/b") << "a text does not change the folder";
    EXPECT_EQ(files.read("a/y.txt"), "up");
    EXPECT_EQ(session.cd("missing"), -1);
    EXPECT_EQ(session.remove("missing.txt"), -1);
    EXPECT_EQ(session.put_from_list("here", "z.txt"), 0) << "after errors it is still there";
    EXPECT_EQ(files.read("a/b/z.txt"), "here");
    EXPECT_EQ(session.cd(".."), 0);
    EXPECT_EQ(session.mkdir("c"), 0);
    EXPECT_EQ(session.rmdir("b"), -1) << "it has files";
    EXPECT_EQ(names("", core::ListKind::folders), "b/ c/ ");
    EXPECT_EQ(session.rmdir("c"), 0);
    EXPECT_EQ(session.get_to_list("/a/y.txt", bytes), 0);
    EXPECT_EQ(session.remove("/missing.txt"), -1);
    EXPECT_EQ(session.pwd(), "/");
    EXPECT_EQ(session.get_to_list("/", bytes), -1) << "a listing is no file";
}

TEST_F(FtpClient, DoesNotTakeAProxyForTheServer)
{
    setenv("ftp_proxy", server->proxy.c_str(), 1);
    setenv("no_proxy", "elsewhere", 1);
    EXPECT_EQ(session.connect(server->address), -1);
    unsetenv("ftp_proxy");
    unsetenv("no_proxy");
}

TEST_F(FtpClient, ListsByPatternInTheOrderOfADictionary)
{
    for (std::string name : {"zeta.txt", "Árbol.txt", "ñu.txt", "nube.txt", "b.pdf", "sub/c.txt"})
        files.write(name, "123");
    platform::create_folder(files / "empty");
    ASSERT_EQ(session.connect(server->address), 0);
    EXPECT_EQ(names("*.txt", core::ListKind::files), "Árbol.txt nube.txt ñu.txt zeta.txt ");
    EXPECT_EQ(names("*", core::ListKind::files_and_folders),
              "Árbol.txt b.pdf empty/ nube.txt ñu.txt sub/ zeta.txt ");
    EXPECT_EQ(names("sub/*", core::ListKind::files), "c.txt ");
    EXPECT_EQ(names("empty/*", core::ListKind::files), "");

    std::vector<FtpEntry> entries;
    ASSERT_EQ(session.list("b.pdf", entries), 0);
    ASSERT_EQ(entries.size(), 1);
    EXPECT_EQ(entries[0].size, 3);
    EXPECT_GE(entries[0].date, core::date_add(core::date_current(), -1));
    EXPECT_EQ(session.list("missing/*", entries), -1);
}

TEST_F(FtpClient, ListsLinksBlanksAndNamesWithoutADot)
{
    for (std::string name : {" a b.txt", "LEAME", "sub/c"})
        files.write(name, "1");
    ASSERT_EQ(symlink("sub", (files / "to folder").c_str()), 0);
    ASSERT_EQ(symlink("LEAME", (files / "to file").c_str()), 0);
    ASSERT_EQ(session.connect(server->address), 0);
    EXPECT_EQ(names("*.*", core::ListKind::files_and_folders), " a b.txt LEAME sub/ to file to folder/ ");
}

TEST_F(FtpClient, ReadsEachFormOfAListing)
{
    struct Case {
        std::string line, name;
        std::int64_t size;
        int date;
    };
    for (const Case& c : std::vector<Case>{
             {"drwxr-xr-x 2 ana 1 4096 Dec 26 20:20 x y", "x y", 4096, 20231226},
             {"-rw-r--r-- 1 Mar 5000000000 Feb  9  2019  x", " x", 5'000'000'000, 20190209},
             {"-rw-r--r-- 1 7 Jan 12 10:23 5 2019 x", "5 2019 x", 7, 20240112},
             {"-rw-r--r-- 1 ana domain users 7 Jan 12 10:23 a", "a", 7, 20240112},
             {"-rw-r--r-- 1 ana ruiz domain users 7 Jan 12 10:23 a", "a", 7, 20240112},
             {"-rw-r--r-- 1 ana obras 7 ene  9 10:23 a", "a", 7, 0},
             {"-rw-r--r-- 1 1000 1000 7  9 ene  2019 a", "a", 7, 0},
             {"02-09-19  11:32PM       <DIR>          Mis obras", "Mis obras", 0, 20190209},
             {"total 12", "", 0, 0},
         })
    {
        const FtpEntry entry = read_listed_entry(c.line, 20240315).value_or(FtpEntry{});
        EXPECT_EQ(std::tuple(entry.name, entry.size, entry.date), std::tuple(c.name, c.size, c.date))
            << c.line;
        EXPECT_EQ(entry.is_folder, c.line[0] == 'd' || c.name == "Mis obras") << c.line;
    }
}

// Who downloads what is listed puts each name behind a folder of his own.
TEST_F(FtpClient, AListedNameNeverLeadsElsewhere)
{
    std::string listing;
    for (std::string name : {"../owned.txt", "..\\owned.txt", "/etc/passwd", "..", "a\x1b[2J", "good.txt"})
        listing += "-rw-r--r-- 1 a b 5 Jan 12 10:23 " + name + "\r\n";
    const ScriptedFtpServer hostile{listing};
    ASSERT_EQ(session.connect(hostile.address), 0);
    EXPECT_EQ(names("*", core::ListKind::files_and_folders), "good.txt ");
}

class StoppedFtpClient : public FtpClient {
protected:
    void stop_after(std::chrono::milliseconds time)
    {
        core::UserInterface interface;
        interface.show_progress = [end = std::chrono::steady_clock::now() + time](std::string_view, int,
                                                                                  int) {
            return std::chrono::steady_clock::now() > end;
        };
        core::set_user_interface(interface);
    }
};

TEST_F(StoppedFtpClient, EachStepReadsItsOwnAnswer)
{
    const ScriptedFtpServer late{"late"};
    ASSERT_EQ(session.connect(late.address), 0);
    stop_after(std::chrono::milliseconds{200});
    EXPECT_EQ(session.put_from_list("x", "a"), 1);
    core::set_user_interface({});
    EXPECT_EQ(session.remove("missing"), -1);
}

TEST_F(StoppedFtpClient, HasNoHalfListing)
{
    const ScriptedFtpServer links{"links"};
    ASSERT_EQ(session.connect(links.address), 0);
    stop_after(std::chrono::milliseconds{300});
    std::vector<FtpEntry> entries;
    EXPECT_EQ(session.list("*", entries, core::ListKind::files_and_folders), 1);
    EXPECT_TRUE(entries.empty());
}

TEST_F(FtpClient, GoesOnAfterAPauseThatTheServerEnded)
{
    const ScriptedFtpServer idle{"idle"};
    ASSERT_EQ(session.connect(idle.address), 0);
    EXPECT_EQ(session.remove("missing"), -1);
    EXPECT_TRUE(core::last_error().message.starts_with("FtpDeleteFile, 550 ")) << core::last_error().message;
}

TEST_F(FtpClient, FindsTheNamesThatAServerListsInWindows1252)
{
    const FtpServer old_server{"cp1252"};
    old_server.files.write("Año/Peñón.txt", "x");
    ASSERT_EQ(session.connect(old_server.address, "ana", "se:creta"), 0);
    EXPECT_EQ(names("*", core::ListKind::folders), "Año/ ");
    EXPECT_EQ(names("Año/Peñ*", core::ListKind::files), "Peñón.txt ");
    std::string bytes;
    EXPECT_EQ(session.get_to_list("Año/Peñón.txt", bytes), 0) << core::last_error().message;
    EXPECT_EQ(session.pwd(), "/Año");
    EXPECT_EQ(session.remove("Peñón.txt"), 0);
    session.close();
}

TEST_F(FtpClient, ShowsTheStatesOfAFileTransferAfterAText)
{
    std::string shown;
    core::UserInterface interface;
    interface.show_progress = [&](std::string_view text, int, int) { return (shown += text).empty(); };
    core::set_user_interface(interface);
    ASSERT_EQ(session.connect(server->address, "ana", "se:creta"), 0);
    ASSERT_EQ(session.put_from_list("x", "a"), 0);
    EXPECT_EQ(shown.find("INTERNET_STATUS_"), shown.npos);
    ASSERT_EQ(session.get_file("a", files / "b"), 0);
    for (std::string state : {"CONNECTING_TO_SERVER", "REQUEST_SENT", "RESPONSE_RECEIVED",
                              "CONNECTION_CLOSED", "REQUEST_COMPLETE"})
        EXPECT_NE(shown.find("INTERNET_STATUS_" + state), shown.npos) << state;
}

TEST_F(FtpClient, ReadsTheTimesOfListings)
{
    struct Case {
        std::string text;
        int date, time;
    };
    for (const Case& c : std::vector<Case>{{"Mar 15 10:23", 20240315, 102300},
                                           {"Mar 16 00:10", 20240316, 1000},
                                           {"Mar 17 10:23", 20230317, 102300},
                                           {"Feb  9  2019", 20190209, 0},
                                           {"02-09-19  11:32PM", 20190209, 233200},
                                           {"02-09-2019  12:05AM", 20190209, 500},
                                           {"02-09-19  12:05PM", 20190209, 120500},
                                           {"9 ene 2019", 0, 0},
                                           {"", 0, 0}})
    {
        FtpEntry entry;
        read_listed_time(c.text, 20240315, entry);
        EXPECT_EQ(entry.date, c.date) << c.text;
        EXPECT_EQ(entry.time, c.time) << c.text;
    }
}

TEST_F(FtpClient, NamesCannotCarryCommands)
{
    files.write("victim.txt", "x");
    files.write("other.txt", "x");
    EXPECT_EQ(session.connect(server->address, "ana", "se:creta\r\nDELE victim.txt"), -1);
    ASSERT_EQ(session.connect(server->address, "ana", "se:creta"), 0);
    std::string bytes;
    EXPECT_EQ(session.mkdir("new\r\nDELE victim.txt"), -1);
    EXPECT_EQ(session.remove("other.txt\nDELE victim.txt"), -1);
    EXPECT_EQ(session.get_to_list("other.txt\r\nDELE victim.txt", bytes), -1);
    EXPECT_EQ(session.put_from_list("y", "other.txt\r\nDELE victim.txt"), -1);
    EXPECT_EQ(session.cd("x\r\nDELE victim.txt"), -1);
    EXPECT_EQ(names("*", core::ListKind::files_and_folders), "other.txt victim.txt ");
}

TEST_F(FtpClient, AFailedOrInterruptedDownloadLeavesTheLocalFile)
{
    files.write("big", std::string(5'000'000, 'x'));
    TemporaryFolder local;
    local.write("copy", "old");
    EXPECT_EQ(session.get_file("big", local / "copy"), -1) << "no session";
    ASSERT_EQ(session.connect(server->address), 0);
    EXPECT_EQ(session.get_file("missing", local / "copy"), -1);
    EXPECT_TRUE(core::last_error().message.starts_with("FtpGetFile, 550 ")) << core::last_error().message;
    int result = 0;
    {
        FullDisk full;
        result = session.get_file("big", local / "copy");
    }
    EXPECT_EQ(result, -1);
    EXPECT_TRUE(core::last_error().message.ends_with("File too large")) << core::last_error().message;

    core::UserInterface interface;
    interface.show_progress = [](std::string_view, int done, int) { return done > 10; };
    core::set_user_interface(interface);
    EXPECT_EQ(session.get_file("big", local / "copy"), 1);
    EXPECT_EQ(local.read("copy"), "old");
    core::set_user_interface({});
    EXPECT_EQ(session.get_file("big", local / "copy"), 0) << "the session goes on";
    EXPECT_EQ(local.read("copy").size(), 5'000'000);
}

} // namespace exchange
