#pragma once

#include "dictionary/company_database.hpp"

#include <gtest/gtest.h>

#include <barrier>
#include <string>
#include <thread>
#include <vector>

namespace dictionary {

// Users with a connection each, who begin every change at the same moment.
template <typename Change> // (CompanyDatabase& own, int user, int time)
void at_once(const std::string& connection_text, int users, int times, Change change)
{
    std::barrier ready{users};
    std::vector<std::jthread> threads;
    for (int user = 0; user < users; ++user)
        threads.emplace_back([&, user] {
            CompanyDatabase own;
            EXPECT_TRUE(own.open_company_database(connection_text));
            for (int time = 0; time < times; ++time) {
                ready.arrive_and_wait();
                change(own, user, time);
            }
        });
}

} // namespace dictionary
