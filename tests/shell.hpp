#pragma once

#include <sys/wait.h>

#include <cstdio>
#include <string>

struct ShellResult {
    std::string output;
    int status = -1;
};

// Runs a tool of ours, or a program that judges what we wrote.
inline ShellResult shell(const std::string& command)
{
    ShellResult result;
    std::FILE* pipe = popen(command.c_str(), "r");
    for (int c; (c = std::getc(pipe)) != EOF;)
        result.output += static_cast<char>(c);
    const int status = pclose(pipe);
    result.status = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    return result;
}
