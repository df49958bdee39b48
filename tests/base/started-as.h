// While it lives, the program has been started under that name.
#pragma once

#include <string>

#include "library/base/zol-system.h"

class StartedAs {
public:
    explicit StartedAs(const std::string& executable) : mExecutable(executable) {
        ZOL_System::setArgs(1, mArguments);
    }
    ~StartedAs() { ZOL_System::setArgs(0, nullptr); }
    StartedAs(const StartedAs&) = delete;
    StartedAs& operator=(const StartedAs&) = delete;

private:
    std::string mExecutable;
    char* mArguments[2] = {mExecutable.data(), nullptr};
};
