// While it lives, the program has been started under that name and with these options.
#pragma once

#include <string>
#include <vector>

#include "library/system/zol-system.h"

class StartedAs {
public:
    explicit StartedAs(const std::string& program, const std::vector<std::string>& options = {})
        : mWords{program} {
        mWords.insert(mWords.end(), options.begin(), options.end());
        for (std::string& word : mWords)
            mPointers.push_back(word.data());
        mPointers.push_back(nullptr);
        ZOL_System::setArgs(static_cast<int>(mWords.size()), mPointers.data());
    }
    ~StartedAs() { ZOL_System::setArgs(0, nullptr); }
    StartedAs(const StartedAs&) = delete;
    StartedAs& operator=(const StartedAs&) = delete;

    // As the process list shows them now.
    const std::vector<std::string>& words() const { return mWords; }

private:
    std::vector<std::string> mWords;
    std::vector<char*> mPointers;
};
