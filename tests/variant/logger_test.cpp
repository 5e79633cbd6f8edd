/*
 * Checks the log files and two other stores whose contents depend on the calling thread: results
 * kept for a caller and the root folder of the module. A logger writes to files once set_up has
 * given it a level and a folder, and reads them back by day, given as a number such as 20231020.
 * The tests with threads join them before they look at what was left behind.
 */
#include "variant/logger.hpp"

#include "core/dates/date.hpp"
#include "temporary_folder.hpp"
#include "variant/module_home.hpp"
#include "variant/thread_results.hpp"

#include <gtest/gtest.h>

#include <unistd.h>

#include <thread>

namespace vti {

TEST(Logger, WritesItsLayoutUpToItsLevel)
{
    TemporaryFolder folder;
    int today = core::date_current();
    Logger log;
    // An entry before set_up must do no harm and must not turn up in the file later.
    log.failure("before any set-up");
    log.set_up(2, Path(folder.path + "/a/b"));
    // Level 2 lets failures through and holds this one back. The log must begin with the failure
    // that follows, which shows that neither earlier entry got in.
    log.info("beyond the level");
    log.failure("año");
    std::string text = log.read_log(today);
    std::string start =
        "FAILURE: \n at Pid:" + std::to_string(getpid()) + " Thid: " + std::to_string(gettid()) + " [";
    // The entry holds details that change from run to run, so its start and its end are compared
    // and the place in the source is searched for in between.
    EXPECT_EQ(text.substr(0, start.size()), start);
    std::string end = "\naño\n\t\t *** END ***\n\n";
    EXPECT_EQ(text.substr(text.size() - end.size()), end);
    EXPECT_NE(text.find("tests/variant/logger_test.cpp:"), text.npos) << text;
    EXPECT_EQ(log.file_path_of(20231020).file_name(), "log_20231020.txt");
    log.delete_log(today);
    EXPECT_EQ(log.read_log(today), "");
}

TEST(Logger, ForgetsItsDailyFilesAfterAWeek)
{
    TemporaryFolder folder;
    std::map<std::string, bool> stays;
    // Eight days back is too old, seven days back still stays. Names that are not exactly log_, a
    // date and .txt are left alone, however old their date.
    stays["log_" + std::to_string(core::date_add(core::date_current(), -8)) + ".txt"] = false;
    stays["log_" + std::to_string(core::date_add(core::date_current(), -7)) + ".txt"] = true;
    stays["log_abc.txt"] = stays["log_4711_20231001.txt"] = stays["log_20231001.ini"] = true;
    for (const auto& [name, kept] : stays)
        Path(Path(folder.path), name).write_text("x");
    // Setting up does the cleaning; no entry has to be written for it.
    Logger().set_up(9, Path(folder.path));
    for (const auto& [name, kept] : stays)
        EXPECT_EQ(Path(Path(folder.path), name).exists(), kept) << name;
}

TEST(Logger, WhatItsFolderDoesNotTakeGoesToStandardError)
{
    TemporaryFolder folder;
    Logger log;
    // "file" is a plain file, so no folder can be made below it and the entry has to go elsewhere.
    log.set_up(2, Path(folder.write("file", "") + "/logs"));
    testing::internal::CaptureStderr();
    log.failure("the reason");
    EXPECT_NE(testing::internal::GetCapturedStderr().find("the reason"), std::string::npos);
}

TEST(LoggerThreads, EveryEntryIsWholeAndInItsOwnLog)
{
    TemporaryFolder folder;
    constexpr int entries = 200;
    std::vector<std::thread> threads;
    for (int number = 0; number < 8; ++number) {
        threads.emplace_back([&, number] {
            // Every thread sets up a logger of its own. Numbers 0 to 3 share one folder and 4 to 7
            // the other, so four threads append to the same file at a time.
            Logger::of_thread().set_up(2, Path(folder.path + (number < 4 ? "/one" : "/two")));
            for (int i = 0; i < entries; ++i)
                Logger::of_thread().failure(std::string(5000, static_cast<char>('a' + number)));
        });
    }
    for (std::thread& thread : threads)
        thread.join();
    std::string text = Logger().set_up(2, Path(folder.path + "/two")).read_log(core::date_current());
    std::map<char, int> whole;
    for (char letter = 'a'; letter <= 'h'; ++letter) {
        // An entry counts when its 5000 letters and its end mark stand together; one that another
        // thread had broken into would not match.
        std::string entry = "\n" + std::string(5000, letter) + "\n\t\t *** END ***\n\n";
        for (std::size_t at = 0; (at = text.find(entry, at)) != text.npos; at += entry.size())
            ++whole[letter];
    }
    // The maps must be equal, so a single entry of a to d, which belong to the other folder, would
    // fail the test as well as a lost one.
    EXPECT_EQ(whole, (std::map<char, int>{{'e', entries}, {'f', entries}, {'g', entries}, {'h', entries}}));
}

TEST(ThreadResultsThreads, StayUntilTheirOwnThreadReleasesThem)
{
    // The reference has to stay good while another result is added and while another thread
    // releases its own.
    const std::string& text = ThreadResults::instance().add(std::string("reply"));
    ThreadResults::instance().add(1);
    std::thread([] { ThreadResults::instance().release(); }).join();
    EXPECT_EQ(text, "reply");
    // A weak pointer does not keep the object alive, so it shows whether release has destroyed it.
    std::weak_ptr<int> object;
    object = ThreadResults::instance().add(std::make_shared<int>(1));
    ThreadResults::instance().release();
    EXPECT_TRUE(object.expired());
}

TEST(ModuleHomeThreads, EveryRequestHasItsOwnRoot)
{
    std::string own = ModuleHome::instance().root();
    EXPECT_TRUE(Path(own).is_directory()) << own;
    ModuleHome::instance().set_root("c:\\svc");
    // The root set above holds for this thread; a new thread still starts with the original one.
    std::thread([&] { EXPECT_EQ(ModuleHome::instance().root(), own); }).join();
    EXPECT_EQ(ModuleHome::instance().path("bin").text(), "c:\\svc\\bin");
    EXPECT_EQ(ModuleHome::load_library(Path("/missing.so")), nullptr);
}

} // namespace vti
