#pragma once

#include "platform/folder.hpp"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

// A folder of a test's own, gone with all its content when the test ends.
struct TemporaryFolder {
    TemporaryFolder()
        : path(testing::TempDir() + "test-XXXXXX")
    {
        mkdtemp(path.data());
    }
    ~TemporaryFolder() { platform::remove_tree(path); }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    std::string path;
};
