#include "dictionary/lock_row.hpp"

#include "core/error_record.hpp"
#include "mariadb_server.hpp"
#include "temporary_folder.hpp"

#include <gtest/gtest.h>

namespace dictionary {

using core::Verdict;
using namespace std::chrono_literals;

TEST(LockRow, ADeadHolderLosesItAndALivingOneKeepsIt)
{
    constexpr std::chrono::milliseconds silence = 1200ms;
    const std::string text = MariadbServer::new_database("locked");
    database::Database one, other;
    ASSERT_EQ(one.connect_database(text), 0);
    ASSERT_EQ(other.connect_database(text), 0);
    auto take = [](LockRow& lock, std::chrono::milliseconds patience) {
        const auto start = std::chrono::steady_clock::now();
        Verdict verdict = Verdict::refused;
        while (verdict == Verdict::refused && std::chrono::steady_clock::now() - start < patience) {
            verdict = lock.try_to_take();
            std::this_thread::sleep_for(10ms);
        }
        return verdict;
    };
    {
        LockRow living{one, silence}, waiting{other, silence};
        EXPECT_EQ(living.try_to_take(), Verdict::allowed) << core::last_error().message;
        EXPECT_EQ(take(waiting, 2 * silence), Verdict::refused);
    }
    for (std::string_view left_behind :
         {"create table upgrade_lock (ide integer primary key, mark varchar(16))",
          "insert into upgrade_lock values (1,'dead')"})
        ASSERT_EQ(one.execute_sql(left_behind), 0) << core::last_error().message;
    LockRow next{other, silence};
    EXPECT_EQ(next.try_to_take(), Verdict::refused); // he may live
    EXPECT_EQ(take(next, 5s), Verdict::allowed);
}

} // namespace dictionary
