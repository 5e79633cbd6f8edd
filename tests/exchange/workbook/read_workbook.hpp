#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

// What an independent reader finds in a workbook; read_workbook.py tells what can be asked.
inline std::string read_workbook(const std::string& what, const std::string& path)
{
    std::string command =
        "PYTHONIOENCODING=utf-8 /usr/bin/python3 tests/exchange/workbook/read_workbook.py " + what + " '" +
        path + "'";
    std::string output;
    FILE* pipe = popen(command.c_str(), "r");
    char buffer[65536];
    while (std::size_t count = fread(buffer, 1, sizeof buffer, pipe))
        output.append(buffer, count);
    EXPECT_EQ(pclose(pipe), 0);
    return output;
}
