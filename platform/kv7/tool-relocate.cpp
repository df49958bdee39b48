#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "platform/kv7/tool.h"

namespace kv7 {

namespace {

struct Change {
    std::string key;
    std::string from;
    std::string to;
};

std::string withoutQuotes(const std::string& path) {
    return path.size() > 1 && path[0] == '"' ? path.substr(1, path.size() - 2) : path;
}

// Lines of the form KEY=OLD,NEW.
std::vector<Change> readChanges(const std::string& name) {
    std::ifstream file(name);
    std::vector<Change> changes;
    for (std::string line; std::getline(file, line);) {
        const size_t equals = std::min(line.find('='), line.size());
        const size_t comma = std::min(line.find(',', equals), line.size());
        changes.push_back({line.substr(0, equals),
                           withoutQuotes(line.substr(equals, comma - equals).erase(0, 1)),
                           withoutQuotes(line.substr(comma).erase(0, 1))});
    }
    return changes;
}

const Change& find(const std::vector<Change>& changes, const std::string& key) {
    for (const Change& change : changes)
        if (change.key == key)
            return change;
    throw Refusal(key + " is missing");
}

std::vector<std::string> oldValues(const Instance& instance, const Database& database,
                                   const std::string& key) {
    if (key == "DB_NAME")
        return {database.name};
    if (key == "DB_PATH")
        return {instance.path};
    if (key == "INSTANCE")
        return {instance.name};
    if (key == "NODENUM")
        return {std::to_string(partitionOfProcess())};
    if (key == "LOG_DIR")
        return {database.config.at("LOGPATH")};
    std::vector<std::string> paths;
    if (key == "STORAGE_PATH")
        for (const StoragePath& storage : database.storagePaths)
            paths.push_back(storage.real.empty() ? storage.path : storage.real);
    if (key == "CONT_PATH")
        for (const Tablespace& tablespace : database.tablespaces)
            for (const Container& container : tablespace.containers)
                paths.push_back(container.path);
    return paths;
}

void requireDirectory(const std::string& path) {
    if (!std::filesystem::is_directory(path))
        throw Refusal("there is no directory " + path);
}

}  // namespace

int relocate(const ToolRun& run) {
    const std::vector<Change> changes = readChanges(run.values[0]);
    const Change& name = find(changes, "DB_NAME");
    const std::string folder = '/' + find(changes, "INSTANCE").to;
    const Instance instance = run.home.parse(run.home.text(), partitionOfProcess());
    const Database& database = instance.database(name.from);
    char partition[sizeof "/NODE" + 10];
    std::snprintf(partition, sizeof partition, "/NODE%04d", partitionOfProcess());

    const std::string here = '@' + std::to_string(partitionOfProcess()) + ' ';
    std::string description = here + "renamed " + word(name.from) + ' ' + word(name.to);
    for (const Change& change : changes) {
        const auto old = oldValues(instance, database, change.key);
        if (std::find(old.begin(), old.end(), change.from) == old.end())
            throw Refusal(change.key + ": " + change.from + " is not known");
        if (change.key == "DB_PATH")
            requireDirectory(change.to + folder);
        if (change.key == "STORAGE_PATH")
            requireDirectory(change.to + folder + partition + '/' + name.to);
        if (change.from[0] == '/')
            description += '\n' + here + "moved " + word(change.from) + ' ' + word(change.to);
    }
    run.home.change(description);
    std::cout << name.from << " is relocated\n";
    return 0;
}

}  // namespace kv7
