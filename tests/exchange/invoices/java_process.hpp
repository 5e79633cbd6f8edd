#pragma once

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

#include <functional>

// A Java machine never leaves the process that started it, nor changes its class path.
inline void in_another_process(const std::function<void()>& checks)
{
    std::fflush(stdout);
    pid_t child = fork();
    if (child == 0) {
        checks();
        std::fflush(stdout);
        _exit(testing::Test::HasFailure());
    }
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
}
