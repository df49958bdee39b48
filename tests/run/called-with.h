// The command line of a run that was called with these options.
#pragma once

#include "run/zol-checkercmdline.h"
#include "tests/started-as.h"

// The program has started before its command line is made, which asks for the program's name.
class CalledWith : private StartedAs, public ZOL_CheckerCmdline {
public:
    explicit CalledWith(const std::vector<std::string>& options,
                        const char* program = "/opt/hostready/hostreadybin")
        : StartedAs(program, options) {
        parse();
    }
};
