/*
 * Builds the ASM side of a description, one call of read for each line. Disk groups, disks, nodes
 * and instances are looked up by name or path and changed, or added when they are new. The order
 * of lines matters: a new disk and a volume go to the disk group named last, and a file needs its
 * group to stand above. Once the lines are through, addDatabaseFile puts the database's own files
 * into the groups, without those that a line has dropped.
 */
#include "platform/oracle/asm.h"

#include <algorithm>
#include <stdexcept>

namespace oracle {

using described::Line;

namespace {

// The thing of this name, or a new one at the end.
template <class Thing>
Thing& entry(std::vector<Thing>& things, std::string Thing::*name, const std::string& wanted) {
    // The reference that comes back points into the vector, so it holds only until the vector next
    // grows or shrinks.
    for (Thing& thing : things)
        if (thing.*name == wanted)
            return thing;
    Thing& thing = things.emplace_back();
    thing.*name = wanted;
    return thing;
}

template <class Thing>
void remove(std::vector<Thing>& things, std::string Thing::*name, const std::string& wanted) {
    // Without a match the vector stays as it is, so dropping an unknown thing is no error here.
    things.erase(std::remove_if(things.begin(), things.end(),
                                [&](const Thing& thing) { return thing.*name == wanted; }),
                 things.end());
}

// The number and the incarnation are the key, or stand at the end of the name that ASM has given.
AsmFile fileOf(const DiskGroup& group, const std::string& path, std::string key, bool isDirectory) {
    // An empty key is made from the path. /x.259.1 ends in two runs of digits behind dots and
    // gives 259.1; /x.dbf does not, so in a group that holds two files it gets 1002.1.
    if (key.empty()) {
        const size_t incarnation = path.rfind('.');
        const size_t number = path.rfind('.', incarnation - 1);
        const bool isSystemCreated =
            number != path.npos &&
            path.find_first_not_of("0123456789", number + 1) == incarnation &&
            path.find_first_not_of("0123456789", incarnation + 1) == path.npos;
        key = isSystemCreated ? path.substr(number + 1)
                              : std::to_string(1000 + group.files.size()) + ".1";
    }
    const size_t dot = key.find('.');
    return {path, key.substr(0, dot), key.substr(dot + 1), isDirectory};
}

}  // namespace

bool AsmFile::isSystemCreated() const {
    const std::string end = '.' + number + '.' + incarnation;
    return path.size() > end.size() && path.compare(path.size() - end.size(), end.size(), end) == 0;
}

bool DiskGroup::isMountedOn(const std::string& node) const {
    // The commas at both ends keep a name from matching a part of another: node1 is not found in
    // node10,node2.
    return (',' + elsewhere + ',').find(',' + node + ',') != std::string::npos;
}

DiskGroup* Asm::find(const std::string& name) {
    const auto found = std::find_if(groups.begin(), groups.end(),
                                    [&](const DiskGroup& group) { return group.name == name; });
    return found == groups.end() ? nullptr : &*found;
}

DiskGroup& Asm::lastNamed() {
    // Searched anew by name, because a kept pointer would dangle once groups grows. It also fails
    // when the group named last has been dropped.
    if (DiskGroup* const group = find(mLastNamed))
        return *group;
    throw std::runtime_error("no disk group stands above");
}

// A line for a group that is known already changes what it names.
void Asm::readGroup(Line& line) {
    const std::string name = line.next();
    DiskGroup& group = entry(groups, &DiskGroup::name, name);
    // Zero marks a group just added. The counter never goes back, so when the second group is
    // dropped, the next new one still gets 3.
    if (group.ownNumber == 0) {
        group.ownNumber = ++mGroupsSoFar;
        group.firstName = name;
    }
    group.redundancy = line.option("redundancy", group.redundancy);
    group.mounted = line.option("mounted", group.mounted);
    group.elsewhere = line.option("elsewhere", group.elsewhere);
    const bool isDropped = line.option("dropped", false);
    group.name = mLastNamed = line.option("name", name);
    if (isDropped)
        remove(groups, &DiskGroup::name, name);
}

void Asm::readDisk(Line& line) {
    const std::string path = line.next();
    std::vector<AsmDisk>* disks = nullptr;
    // A known disk stays in the group that holds it, whichever group was named last; only a new
    // path goes to the group above.
    for (DiskGroup& group : groups)
        for (const AsmDisk& disk : group.disks)
            if (disk.path == path)
                disks = &group.disks;
    if (!disks)
        disks = &lastNamed().disks;
    AsmDisk& disk = entry(*disks, &AsmDisk::path, path);
    // A new disk: the first gets 8,17 and the second 8,33. ORCL:D1 has D1 as its failure group, a
    // path without a colon the whole path.
    if (disk.failureGroup.empty()) {
        disk.failureGroup = disk.label();
        disk.device = "8," + std::to_string(16 * ++mDisksSoFar + 1);
    }
    disk.failureGroup = line.option("failgroup", disk.failureGroup);
    disk.device = line.option("device", disk.device);
    disk.online = line.option("online", disk.online);
    disk.missing = line.option("missing", disk.missing);
    disk.path = line.option("path", path);
    if (line.option("dropped", false))
        remove(*disks, &AsmDisk::path, path);
}

void Asm::readFile(Line& line) {
    const std::string path = line.next();
    const size_t slash = std::min(path.find('/'), path.size());
    // +DATA/a has its slash at 5, which leaves the four letters DATA. The inner min keeps the
    // start within an empty path, so that it meets the message below and not an error of substr.
    DiskGroup* const group = find(path.substr(std::min<size_t>(1, slash), slash - 1));
    if (path[0] != '+' || !group)
        throw std::runtime_error("'" + path + "' lies in no disk group");
    const std::string key = line.option("of", std::string());
    const bool isDirectory = line.option("directory", false);
    // Stands before fileOf, which counts the group's files to make up a number. A second line for
    // a path thus replaces the first.
    remove(group->files, &AsmFile::path, path.substr(slash));
    // Kept in mind because the database may still name the file, and addDatabaseFile would bring
    // it back.
    if (line.option("dropped", false))
        mDroppedFiles.push_back(path);
    else
        group->files.push_back(fileOf(*group, path.substr(slash), key, isDirectory));
}

void Asm::addDatabaseFile(const std::string& path) {
    const size_t slash = path.find('/');
    // Goes by the first name, so that a path with the old name still finds its group after a
    // rename. Empty paths and those without a leading + match no group.
    for (DiskGroup& group : groups)
        if (path.substr(0, slash) == '+' + group.firstName &&
            std::find(mDroppedFiles.begin(), mDroppedFiles.end(), path) == mDroppedFiles.end())
            group.files.push_back(fileOf(group, path.substr(slash), "", false));
}

bool Asm::read(const std::string& word, Line& line) {
    if (word == "asm") {
        sid = line.next();
        // These fall back to fixed values, unlike the options of groups, disks and nodes, which
        // fall back to what is already known.
        version = line.option("version", std::string("19.3.0.0.0"));
        running = line.option("running", true);
    } else if (word == "diskgroup") {
        readGroup(line);
    } else if (word == "disk") {
        readDisk(line);
    } else if (word == "asmfile") {
        readFile(line);
    } else if (word == "volume") {
        const std::string device = line.next();
        lastNamed().volumes.push_back({device, line.option("mounted", std::string())});
    } else if (word == "node") {
        Node& node = entry(nodes, &Node::name, line.next());
        node.active = line.option("active", node.active);
    } else if (word == "instance") {
        readInstance(line);
    } else {
        return false;
    }
    return true;
}

void Asm::readInstance(Line& line) {
    Instance& instance = entry(instances, &Instance::sid, line.next());
    instance.node = line.option("node", instance.node);
    instance.running = line.option("running", instance.running);
    instance.busy = line.option("busy", instance.busy);
}

}  // namespace oracle
