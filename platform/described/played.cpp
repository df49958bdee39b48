#include "platform/described/played.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <iostream>

namespace described {

void PlayedTools::readTool(Line& line) {
    Played& tool = mAll.emplace_back();
    tool.command = line.next();
    tool.changes = line.options("change");
    tool.output = line.options("print");
    tool.exitCode = line.option("exit", 0);
    tool.signal = line.option("signal", 0);
    tool.once = line.option("once", false);
    tool.seconds = line.option("seconds", 0);
}

void PlayedTools::readNormal(Line& line) {
    const std::string command = line.next();
    mAll.erase(std::remove_if(mAll.begin(), mAll.end(),
                              [&](const Played& one) { return one.command == command; }),
               mAll.end());
}

const Played* PlayedTools::find(const std::string& command) const {
    const auto found = std::find_if(mAll.rbegin(), mAll.rend(), [&](const Played& one) {
        return command.compare(0, one.command.size(), one.command) == 0;
    });
    return found == mAll.rend() ? nullptr : &*found;
}

// A server finishes what it has begun, also when the tool has been killed meanwhile.
void Played::serve(const Folder& folder) const {
    const pid_t server = fork();
    if (server != 0) {
        waitpid(server, nullptr, 0);
        return;
    }
    sleep(seconds);
    for (const std::string& line : changes)
        folder.change(line);
    _exit(0);
}

int Played::play(const Folder& folder) const {
    if (once)
        folder.change("normal " + word(command));
    if (changes.empty())
        sleep(seconds);
    else
        serve(folder);
    for (const std::string& line : output)
        std::cout << line << '\n';
    std::cout.flush();
    if (signal != 0)
        std::raise(signal);
    return exitCode;
}

}  // namespace described
