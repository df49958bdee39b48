// The folder of a described instance: its description, from which everything there answers, and the
// log of what was called.
//
// Changes are appended to the description, where the next reader finds them: later lines win.
#pragma once

#include <functional>
#include <string>

#include "platform/described/line.h"

namespace described {

class Folder {
public:
    // Takes the path of a file one folder below it: the running tool or the loaded library.
    Folder(const std::string& program, const std::string& description);

    // The description as it stands now.
    std::string text() const;
    // Gives every line of such a text to the reader. A mistake that it throws gets the line's
    // number and is thrown on as std::runtime_error.
    void read(const std::string& text, const std::function<void(Line)>& reader) const;

    // Throws std::runtime_error when the description cannot be written.
    void change(const std::string& line) const;

    // Adds a line to calls.log; does nothing where no such file lies.
    void record(const std::string& call) const;

    const std::string& path() const { return mPath; }

private:
    const std::string mPath;
    const std::string mDescription;
};

// The path of the running program, all links resolved.
std::string runningProgram();

// The text as one word of a description's line.
std::string word(const std::string& text);

}  // namespace described
