// A shell that runs a command line beside this process: what ZOL_Process and ZOL_UserCommand have
// in common.
#pragma once

#include <sys/types.h>

#include <array>

#include "library/base/zol-cstring.h"

// Starts /bin/sh with these descriptors as its input, output and errors; -1 is that of this
// process. With isApart no signal from the terminal reaches the command. The result is 0, or the
// errno of the failure. All other open files of this process are closed for the command.
int ZOL_startShell(const ZOL_CString& commandLine, const std::array<int, 3>& descriptors,
                   pid_t& shell, bool isApart = false);

// The exit code, or the number of the signal that ended the command.
int ZOL_returnCodeOf(int waitStatus);
