// What a description tells of the ASM instance and of the cluster. README.md lists the lines.
#pragma once

#include <string>
#include <vector>

#include "platform/described/line.h"

namespace oracle {

struct AsmDisk {
    // ORCL:LABEL under ASMLIB, else the path of a device.
    std::string path;
    std::string failureGroup;
    // Its numbers: 8,17
    std::string device;
    bool online = true;
    bool missing = false;

    std::string label() const { return path.substr(path.find(':') + 1); }
};

struct AsmFile {
    // From the root of its disk group.
    std::string path;
    // The number and the incarnation, which all names of a file share.
    std::string number;
    std::string incarnation;
    bool isDirectory = false;

    std::string name() const { return path.substr(path.rfind('/') + 1); }
    // Names that ASM has given end in the number and the incarnation.
    bool isSystemCreated() const;
};

struct AsmVolume {
    std::string device;
    std::string mountPath;
};

struct DiskGroup {
    std::string name;
    // Before it was renamed.
    std::string firstName;
    int ownNumber = 0;
    std::string redundancy = "EXTERN";
    bool mounted = true;
    // Further nodes on which it is mounted, with commas between them.
    std::string elsewhere;
    std::vector<AsmDisk> disks;
    std::vector<AsmFile> files;
    std::vector<AsmVolume> volumes;

    // As the views tell it, which have 0 for all that are not mounted.
    int number() const { return mounted ? ownNumber : 0; }
    bool isMountedOn(const std::string& node) const;
};

struct Node {
    std::string name;
    bool active = true;
};

// An instance of the database on another node.
struct Instance {
    std::string sid;
    std::string node;
    bool running = true;
    // Its transactions go on, so that only an abort stops it.
    bool busy = false;
};

struct Asm {
    std::string sid;
    std::string version;
    bool running = true;
    std::vector<DiskGroup> groups;
    // The first one is this host.
    std::vector<Node> nodes;
    std::vector<Instance> instances;

    // False for the word of a line that says nothing of these things.
    bool read(const std::string& word, described::Line& line);
    // What lies in a disk group that is described belongs to its files.
    void addDatabaseFile(const std::string& path);

    // Null when there is none.
    DiskGroup* find(const std::string& name);

private:
    void readInstance(described::Line& line);
    void readGroup(described::Line& line);
    void readDisk(described::Line& line);
    void readFile(described::Line& line);
    DiskGroup& lastNamed();

    int mGroupsSoFar = 0;
    int mDisksSoFar = 0;
    std::string mLastNamed;
    std::vector<std::string> mDroppedFiles;
};

}  // namespace oracle
