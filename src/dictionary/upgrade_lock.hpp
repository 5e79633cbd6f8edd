#pragma once

#include "core/verdict.hpp"
#include "database/database.hpp"
#include "dictionary/lock_row.hpp"
#include "platform/file.hpp"

#include <mutex>
#include <string>

namespace dictionary {

using core::Status;

// Waits until nobody else, in this process or in another, upgrades an open database, and keeps them
// out while it lives: some steps must not run twice. The lock of a process that dies ends with it, or
// after a minute. Where the file system has no such locks, only this process is kept in order.
class UpgradeLock {
public:
    explicit UpgradeLock(database::Database& database);
    ~UpgradeLock();
    UpgradeLock(const UpgradeLock&) = delete;
    UpgradeLock& operator=(const UpgradeLock&) = delete;

    Status take(); // fails when the server cannot be asked

private:
    core::Verdict try_to_take(); // refused while another has it
    core::Verdict try_to_take_file();
    std::string path_beside() const;

    database::Database& database_;
    std::unique_lock<std::mutex> of_this_process_;
    platform::File beside_; // an SQLite database, while it is locked
    LockRow row_;
};

} // namespace dictionary
