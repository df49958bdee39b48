#include "library/system/zol-childshell.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

int ZOL_startShell(const ZOL_CString& commandLine, const std::array<int, 3>& descriptors,
                   pid_t& shell, bool isApart) {
    posix_spawn_file_actions_t actions;
    ::posix_spawn_file_actions_init(&actions);
    for (int number = 0; number < 3; ++number)
        if (descriptors[number] != -1)
            ::posix_spawn_file_actions_adddup2(&actions, descriptors[number], number);
    ::posix_spawn_file_actions_addclosefrom_np(&actions, 3);
    posix_spawnattr_t attributes;
    ::posix_spawnattr_init(&attributes);
    ::posix_spawnattr_setflags(&attributes, isApart ? POSIX_SPAWN_SETSID : 0);
    const char* const words[] = {"sh", "-c", commandLine.data(), nullptr};
    const int error = ::posix_spawn(&shell, "/bin/sh", &actions, &attributes,
                                    const_cast<char* const*>(words), environ);
    ::posix_spawnattr_destroy(&attributes);
    ::posix_spawn_file_actions_destroy(&actions);
    return error;
}

int ZOL_returnCodeOf(int waitStatus) {
    return WIFSIGNALED(waitStatus) ? WTERMSIG(waitStatus) : WEXITSTATUS(waitStatus);
}
