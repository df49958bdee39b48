// One run of a KV7 command-line tool.
#pragma once

#include "platform/kv7/description.h"

namespace kv7 {

struct ToolRun {
    const Home& home;
    const Instance& instance;         // without the containers
    std::string command;              // the whole command line
    std::vector<std::string> values;  // its words that the tool takes as values
};

// kv7_all: runs a shell command on every partition, or on partition N behind the prefix "<<+N<".
int runOnPartitions(const ToolRun& run);

// kv7relocatedb: gives the partition of a database the names and paths of a configuration file.
int relocate(const ToolRun& run);

}  // namespace kv7
