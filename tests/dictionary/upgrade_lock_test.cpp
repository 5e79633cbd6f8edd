#include "dictionary/upgrade_lock.hpp"

#include "core/error_record.hpp"
#include "new_company.hpp"

#include <sys/wait.h>
#include <unistd.h>

namespace dictionary {

namespace {

void connect(database::Database& database, const std::string& file)
{
    ASSERT_EQ(database.connect_database(connection_string(file), database::Database::Missing::create), 0)
        << core::last_error().message;
}

} // namespace

TEST(UpgradeLock, DatabasesInOneFolderDoNotWaitForEachOther)
{
    TemporaryFolder folder;
    database::Database one, other;
    connect(one, folder / "one.db");
    connect(other, folder / "other.db");
    {
        UpgradeLock of_one{one}, of_other{other};
        EXPECT_TRUE(of_one.take());
        EXPECT_TRUE(of_other.take());
    }
    EXPECT_FALSE(platform::file_status(folder / "one.db-upgrade"));
}

// By this name it runs first: a process that is forked later may inherit a lock that some thread held.
TEST(UpgradeLockDeathTest, OneProcessAtATimeHasIt)
{
    constexpr int processes = 4, turns = 50;
    TemporaryFolder folder;
    folder.write("count", "0");
    auto count = [&] {
        database::Database database;
        connect(database, folder / "company.db");
        for (int turn = 0; turn < turns; ++turn) {
            UpgradeLock lock{database};
            if (!lock.take())
                _exit(1);
            platform::replace_file(folder / "count", std::to_string(std::stoi(folder.read("count")) + 1));
        }
        _exit(0);
    };
    for (int process = 0; process < processes; ++process)
        if (fork() == 0)
            count();
    for (int process = 0; process < processes; ++process)
        wait(nullptr);
    EXPECT_EQ(folder.read("count"), std::to_string(processes * turns));
}

} // namespace dictionary
