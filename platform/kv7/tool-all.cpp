#include <sys/wait.h>

#include <cstdio>
#include <cstdlib>

#include "platform/kv7/tool.h"

namespace kv7 {

namespace {

const std::string ONE_PARTITION = "<<+";

// Every partition runs on this machine; what tells them apart is KV7NODE.
int runOn(const Partition& partition, const std::string& command) {
    setenv("KV7NODE", std::to_string(partition.number).c_str(), 1);
    const int status = std::system(command.c_str());
    if (status == -1)
        throw Refusal("the shell cannot be started");
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

std::string oneLine(std::string command) {
    for (char& character : command)
        character = character == '\n' ? ' ' : character;
    command.erase(command.find_last_not_of(' ') + 1);
    return command;
}

}  // namespace

int runOnPartitions(const ToolRun& run) {
    std::string command = run.values[0];
    std::string only;
    if (command.compare(0, ONE_PARTITION.size(), ONE_PARTITION) == 0) {
        const size_t end = command.find('<', ONE_PARTITION.size());
        if (end == std::string::npos)
            throw Refusal("the prefix <<+N< is not closed");
        only = command.substr(ONE_PARTITION.size(), end - ONE_PARTITION.size());
        command.erase(0, end + 1);
    }
    std::freopen("/dev/null", "r", stdin);
    bool found = false;
    for (const Partition& partition : run.instance.partitions) {
        if (!only.empty() && only != std::to_string(partition.number))
            continue;
        found = true;
        const int code = runOn(partition, command);
        std::printf("%s: %s completed %s\n", partition.host.c_str(), oneLine(command).c_str(),
                    code == 0 ? "ok" : ("rc=" + std::to_string(code)).c_str());
        std::fflush(stdout);
    }
    if (!found)
        throw Refusal("there is no partition " + only);
    return 0;
}

}  // namespace kv7
