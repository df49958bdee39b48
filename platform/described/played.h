// Answers that a description puts in place of a tool's own work, by these lines:
//
//     tool "COMMAND" change "LINE" print "LINE" print "LINE" exit 1 once yes
//     normal "COMMAND"
#pragma once

#include <string>
#include <vector>

#include "platform/described/folder.h"

namespace described {

// What is played for every command that begins with this one.
struct Played {
    std::string command;
    // For the description: what the command does all the same, or what somebody else does just now.
    std::vector<std::string> changes;
    std::vector<std::string> output;
    int exitCode = 0;
    int signal = 0;
    bool once = false;
    // How long it takes.
    int seconds = 0;

    // Prints, and dies of the signal if there is one; the result is the exit code.
    int play(const Folder& folder) const;

private:
    void serve(const Folder& folder) const;
};

class PlayedTools {
public:
    void readTool(Line& line);
    void readNormal(Line& line);

    // The last line that fits the command decides; null when the tool is to do its work.
    const Played* find(const std::string& command) const;

private:
    std::vector<Played> mAll;
};

}  // namespace described
