#pragma once

#include "platform/file.hpp"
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

    std::string operator/(const std::string& name) const { return path + "/" + name; }

    // Writes a file, with the folders on the way, and answers its path.
    std::string write(const std::string& name, const std::string& content) const
    {
        for (std::size_t slash = name.find('/'); slash != name.npos; slash = name.find('/', slash + 1))
            platform::create_folder(*this / name.substr(0, slash));
        EXPECT_TRUE(platform::replace_file(*this / name, content));
        return *this / name;
    }
    std::string read(const std::string& name) const
    {
        return platform::read_file(*this / name).value_or("(missing)");
    }

    std::string path;
};
