// What a described Oracle database looks like. All tools answer from the file oracle.cfg of
// the owner's home, and from nothing else; README.md tells how to write one.
#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "platform/described/played.h"
#include "platform/oracle/asm.h"

namespace oracle {

// An error as Oracle tells it, with its code: "ORA-01034: ORACLE not available".
struct Refusal : std::runtime_error {
    using std::runtime_error::runtime_error;
    int code() const;
};

enum Mode { CLOSED, STARTED, MOUNTED, OPEN };

struct DataFile {
    std::string path;
    unsigned long size = 0;
};

struct Tablespace {
    std::string name;
    bool temporary = false;
    bool readOnly = false;
    bool inBackup = false;
    std::vector<DataFile> files;
};

struct Parameter {
    std::string name;
    std::string value;
};

// Of the recovery catalog.
struct Catalog {
    std::string user;
    std::string password;
    std::string connect;
};

struct Database {
    std::string name;
    std::string sid;
    std::string uniqueName;
    std::string id;
    std::string version;
    std::string role = "PRIMARY";
    std::string container = "NO";
    // Who manages the instances of a cluster database: "policy" or "administrator".
    std::string management = "administrator";
    Mode mode = OPEN;
    bool restricted = false;
    bool readOnly = false;
    bool archived = true;
    bool suspended = false;
    // What recovery has to do.
    bool damaged = false;
    std::vector<Tablespace> tablespaces;
    std::vector<std::string> controlFiles;
    std::vector<std::string> redoLogs;
    std::string passwordFile;
    std::string changeTracking;
    std::vector<Parameter> parameters;
    Catalog catalog;
    // Where its files may lie, and the cluster that it may run on.
    Asm storage;
    described::PlayedTools playedTools;

    Tablespace& tablespace(const std::string& name);
};

// The folder oracle of an owner's home.
class Home : public described::Folder {
public:
    Home() : Folder(described::runningProgram(), "oracle.cfg") {}

    // As the description stands now. Throws std::runtime_error when it cannot be understood.
    const Database& database() const;

    // Whether the user of this process may connect without a password.
    bool belongsToUser() const;

private:
    Database parse() const;

    mutable std::string mKnownText;
    mutable Database mKnown;
};

}  // namespace oracle
