// The command line of a run that was called with these options.
#pragma once

#include <string>
#include <vector>

#include "collectors/zol-checkercmdline.h"
#include "library/base/zol-system.h"

// The process's arguments while this lives.
class ProcessArguments {
public:
    explicit ProcessArguments(const std::vector<std::string>& words) : mWords(words) {
        for (std::string& word : mWords)
            mPointers.push_back(word.data());
        ZOL_System::setArgs(static_cast<int>(mPointers.size()), mPointers.data());
    }
    ~ProcessArguments() { ZOL_System::setArgs(0, nullptr); }
    ProcessArguments(const ProcessArguments&) = delete;
    ProcessArguments& operator=(const ProcessArguments&) = delete;

private:
    std::vector<std::string> mWords;
    std::vector<char*> mPointers;
};

// They stand before the command line is made, which asks for the program's name.
class CalledWith : private ProcessArguments, public ZOL_CheckerCmdline {
public:
    explicit CalledWith(std::vector<std::string> options,
                        const char* program = "/opt/hostready/hostreadybin")
        : ProcessArguments((options.insert(options.begin(), program), options)) {
        parse();
    }
};
