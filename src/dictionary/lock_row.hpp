#pragma once

#include "core/verdict.hpp"
#include "database/database.hpp"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <string>
#include <thread>

namespace dictionary {

// A lock for databases whose own ones hold on one node only, or need rights that nobody grants: a row,
// which its holder writes anew from time to time. Whoever finds it silent for too long takes it from a
// process that died.
class LockRow {
public:
    explicit LockRow(database::Database& database,
                     std::chrono::milliseconds silence_of_the_dead = std::chrono::minutes{1})
        : database_(database)
        , silence_of_the_dead_(silence_of_the_dead)
    {
    }
    ~LockRow();
    LockRow(const LockRow&) = delete;
    LockRow& operator=(const LockRow&) = delete;

    core::Verdict try_to_take(); // refused while another has it

private:
    core::Verdict take_from(const std::string& holder);
    core::Verdict hold(core::Verdict taken);
    void show_life(const std::stop_token& stop, const std::string& connection_text, ado::Connection& busy);

    database::Database& database_;
    std::chrono::milliseconds silence_of_the_dead_;
    std::string mark_; // ours; empty while another has the lock
    std::string mark_of_other_;
    std::chrono::steady_clock::time_point seen_first_;
    std::mutex waking_;
    std::condition_variable_any wake_;
    std::jthread life_;
};

} // namespace dictionary
