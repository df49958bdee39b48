// All KV7 command-line tools in one program, which answers to each of their names.
#include <algorithm>
#include <iostream>
#include <sstream>

#include "platform/kv7/tool.h"

using namespace kv7;

namespace {

const int ALREADY_SO = 1;
const int FAILED = 8;

int listActiveDatabases(const ToolRun& run) {
    for (const Database& database : run.instance.databases)
        if (run.instance.running && database.active)
            std::cout << "Database name = " << database.name << '\n';
    return 0;
}

int listDirectory(const ToolRun& run) {
    for (const Alias& entry : run.instance.directory()) {
        std::cout << "Database alias = " << entry.alias << '\n'
                  << "Database name = " << entry.database << '\n'
                  << "Entry type = " << (entry.node.empty() ? "local" : "remote") << "\n\n";
    }
    return 0;
}

int connect(const ToolRun& run) {
    run.instance.usableDatabase(run.values[0]);
    std::cout << run.command << ": done\n";
    return 0;
}

int succeed(const ToolRun&) {
    return 0;
}

int updateConfiguration(const ToolRun& run) {
    run.home.configure(run.instance.database(run.values[0]), partitionOfProcess(), run.values[1],
                       run.values[2]);
    return 0;
}

int tellVariable(const ToolRun& run) {
    const auto variable = run.instance.variables.find(run.values[0]);
    if (variable == run.instance.variables.end())
        throw Refusal(run.values[0] + " is not set");
    std::cout << variable->second << '\n';
    return 0;
}

int tellLevel(const ToolRun& run) {
    std::cout << "Instance " << run.instance.name << " runs \"KV7 v" << run.instance.version << '"';
    if (!run.instance.pack.empty())
        std::cout << "\nwith Fix Pack \"" << run.instance.pack << '"';
    std::cout << ".\n";
    return 0;
}

int tellWhetherRunning(const ToolRun& run) {
    std::cout << "The instance " << (run.instance.running ? "runs" : "does not run") << '\n';
    return run.instance.running ? 0 : FAILED;
}

int tellStoragePaths(const ToolRun& run) {
    const Database& database = run.instance.database(run.values[0]);
    std::cout << "Database " << database.name << "\n\nStorage Group Paths:\n"
              << "Group Path State Kind PathName\n";
    int number = 0;
    for (const StoragePath& storage : database.storagePaths) {
        std::cout << "0 " << number++ << " InUse Data " << storage.path;
        std::cout << (storage.real.empty() ? "" : " (" + storage.real + ")") << '\n';
    }
    return 0;
}

int tellStoragePathsOfPartition(const ToolRun& run) {
    for (const Partition& partition : run.instance.partitions) {
        if (std::to_string(partition.number) == run.values[1]) {
            const Instance there = run.home.parse(run.home.text(), partition.number);
            tellStoragePaths({run.home, there, run.command, run.values});
            std::cout << partition.host << ": " << run.command << " completed ok\n";
            return 0;
        }
    }
    throw Refusal("there is no partition " + run.values[1]);
}

int start(const ToolRun& run) {
    if (run.instance.running)
        return ALREADY_SO;
    run.home.change("running yes");
    return 0;
}

int stop(const ToolRun& run) {
    if (!run.instance.running)
        return ALREADY_SO;
    run.home.change("running no");
    return 0;
}

int initialiseCopy(const ToolRun& run) {
    run.home.configure(run.instance.database(run.values[0]), partitionOfProcess(),
                       Home::ROLLFORWARD, Home::PENDING);
    return 0;
}

// On all partitions at once.
int rollForward(const ToolRun& run) {
    const Database& database = run.instance.database(run.values[0]);
    if (!database.isPending()) {
        std::cout << "SQL1260N  " << database.name << " has nothing to roll forward\n";
        return FAILED;
    }
    for (const Partition& partition : run.instance.partitions)
        run.home.configure(database, partition.number, Home::ROLLFORWARD, "done");
    return 0;
}

// The command lines that the tools understand; % stands for a value.
const struct {
    const char* form;
    int (*run)(const ToolRun&);
} COMMANDS[] = {
    {"kv7 list active databases", listActiveDatabases},
    {"kv7 list database directory", listDirectory},
    {"kv7 connect to %", connect},
    {"kv7 connect reset", succeed},
    {"kv7 terminate", succeed},
    {"kv7 update db cfg for % using % %", updateConfiguration},
    {"kv7 rollforward db % to end of logs and stop", rollForward},
    {"kv7 rollforward db % stop", rollForward},
    {"kv7inidb % as ntr standby", initialiseCopy},
    {"kv7relocatedb -f %", relocate},
    {"kv7set %", tellVariable},
    {"kv7level", tellLevel},
    {"kv7pd -edus", tellWhetherRunning},
    {"kv7pd -db % -storagepaths", tellStoragePaths},
    {"kv7pd -db % -dbpartitionnum % -storagepaths", tellStoragePathsOfPartition},
    {"kv7start", start},
    {"kv7stop", stop},
    {"kv7_all %", runOnPartitions},
};

// Whether the words have this form; fills the values with those that stand for a %.
bool matches(const std::string& form, const std::vector<std::string>& words,
             std::vector<std::string>& values) {
    std::istringstream wanted(form);
    std::string part;
    values.clear();
    for (const std::string& word : words) {
        if (!(wanted >> part) || (part != "%" && part != word))
            return false;
        if (part == "%")
            values.push_back(word);
    }
    return !(wanted >> part);
}

// A large database has thousands of containers, and no real tool takes the time to read them. Empty
// lines stand for them, so that mistakes are told by their lines.
std::string withoutContainers(const std::string& text) {
    std::string rest;
    size_t begin = 0;
    for (size_t at; (at = text.find("\ncontainer ", begin)) != std::string::npos;) {
        rest.append(text, begin, at + 1 - begin);
        begin = std::min(text.find('\n', at + 1), text.size());
    }
    return rest.append(text, begin);
}

int run(const std::vector<std::string>& words) {
    const Home home(described::runningProgram());
    std::string command = words[0];
    for (size_t i = 1; i < words.size(); ++i)
        command += ' ' + words[i];
    home.record(command);
    const Instance instance = home.parse(withoutContainers(home.text()), partitionOfProcess());
    if (const described::Played* tool = instance.playedTools.find(command))
        return tool->play(home);
    std::vector<std::string> values;
    for (const auto& known : COMMANDS)
        if (matches(known.form, words, values))
            return known.run({home, instance, command, values});
    throw Refusal("unknown command: " + command);
}

}  // namespace

int main(int count, char** arguments) {
    std::vector<std::string> words(arguments, arguments + count);
    words[0].erase(0, words[0].rfind('/') + 1);
    try {
        return run(words);
    } catch (const std::exception& failure) {
        std::cerr << words[0] << ": " << failure.what() << '\n';
        return FAILED;
    }
}
