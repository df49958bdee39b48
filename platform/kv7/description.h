// What one partition of a described KV7 instance looks like.
//
// The client library and the tools answer from the file kv7instance.cfg in the owner's sqllib, and
// from nothing else. README.md tells how to write one. What a call or a tool changes is appended to
// the file, where the next reader finds it: later lines win.
#pragma once

#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/described/played.h"

namespace kv7 {

// Why the instance does not do what it was asked for. Warnings are refusals with a positive code.
struct Refusal : std::runtime_error {
    explicit Refusal(const std::string& reason, int code = -1)
        : std::runtime_error(reason), code(code) {}
    int code;
};

struct Partition {
    int number = 0;
    std::string host;
};

struct Container {
    std::string path;
    bool accessible = true;
};

struct Tablespace {
    std::string name;
    int type = 0;
    int content = 0;
    int state = 0;
    bool automatic = false;
    std::vector<Container> containers;
};

struct StoragePath {
    std::string path;
    std::string real;
};

struct Database {
    std::string name;
    bool active = true;
    bool catalogued = true;
    std::string path;
    std::map<std::string, std::string> config;
    std::vector<StoragePath> storagePaths;
    std::vector<Tablespace> tablespaces;

    // Initialised as a copy, and not rolled forward yet.
    bool isPending() const;
};

struct Node {
    std::string name;
    std::string host;
    std::string service;
};

// An entry of the database directory; one with a node is remote.
struct Alias {
    std::string alias;
    std::string database;
    std::string node;
};

// A code that an entry point of the client library answers; call 0 means each of its calls.
struct PlayedCode {
    std::string entry;
    int code = 0;
    int call = 0;
    int seconds = 0;
};

struct Instance {
    std::string name;
    std::string service;
    std::string path;
    std::string version;
    std::string pack;
    bool running = true;
    bool clustered = false;
    std::vector<Partition> partitions;  // one numbered 0 on localhost where the file names none
    std::map<std::string, std::string> variables;
    std::vector<Database> databases;
    std::vector<Node> nodes;
    std::vector<Alias> aliases;
    std::vector<PlayedCode> playedCodes;
    described::PlayedTools playedTools;
    std::string damage;
    int estimate = -1;

    bool isPartitioned() const { return partitions.size() > 1 && !clustered; }
    // Refuses a name that the instance does not have.
    const Database& database(const std::string& name) const;
    // Refuses a pending one as well.
    const Database& usableDatabase(const std::string& name) const;
    // The database directory: the databases themselves, then what was catalogued besides.
    std::vector<Alias> directory() const;
};

// The folder sqllib of an owner's home.
class Home : public described::Folder {
public:
    // Takes the path of the running tool or of the loaded library.
    explicit Home(const std::string& program) : Folder(program, "kv7instance.cfg") {}

    // What a partition sees of a text of the description. Throws std::runtime_error with the line's
    // number when it cannot be understood.
    Instance parse(const std::string& text, int partition) const;

    // The setting that kv7inidb and the roll-forward change.
    static constexpr char ROLLFORWARD[] = "ROLLFORWARD";
    static constexpr char PENDING[] = "pending";
    // Appends a setting of the database to the description.
    void configure(const Database& database, int partition, const std::string& name,
                   const std::string& value) const;
};

using described::word;

// The partition that the process was started for, from KV7NODE.
int partitionOfProcess();

}  // namespace kv7
