// Runs a program and throws its output away. The result tells what it has used.
#pragma once

#include <fcntl.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <string>
#include <vector>

// Takes the command by value because argv points into its strings. The first word must be a path,
// as posix_spawn does not search PATH.
inline rusage run(std::vector<std::string> command) {
    std::vector<char*> argv;
    for (std::string& argument : command)
        argv.push_back(argument.data());
    argv.push_back(nullptr);

    posix_spawn_file_actions_t silence;
    posix_spawn_file_actions_init(&silence);
    // Only standard output is silenced; error messages still appear.
    posix_spawn_file_actions_addopen(&silence, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t process;
    int status;
    rusage usage;
    // wait4 gives the usage of this one child. A status other than 0 covers failing exits and
    // signals alike.
    if (posix_spawn(&process, argv[0], &silence, nullptr, argv.data(), environ) != 0 ||
        wait4(process, &status, 0, &usage) != process || status != 0)
        std::abort();
    posix_spawn_file_actions_destroy(&silence);
    return usage;
}
