// Runs shell commands and keeps what they print.
#pragma once

#include <sys/wait.h>

#include <cstdio>
#include <stdexcept>
#include <string>

struct Result {
    std::string output;
    int exitCode;
};

// What the command writes to standard error is not part of the output.
inline Result runCommand(const std::string& command) {
    std::FILE* const pipe = popen(command.c_str(), "r");
    if (!pipe)
        throw std::runtime_error("no shell");
    Result result;
    char part[4096];
    while (const std::size_t length = std::fread(part, 1, sizeof part, pipe))
        result.output.append(part, length);
    result.exitCode = WEXITSTATUS(pclose(pipe));
    return result;
}
