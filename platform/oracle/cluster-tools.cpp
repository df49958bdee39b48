// srvctl, olsnodes, renamedg and oracleasm for a described host: one program, which does the work
// of the name that it is called by.
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>

#include "platform/oracle/description.h"

using namespace oracle;

namespace {

using described::word;
using Words = std::vector<std::string>;

// What a tool gets to work with. It holds references only, to objects of run that outlive the
// call. The database is a copy made at the start, so it does not show what home.change does
// meanwhile.
struct Call {
    const Home& home;
    Database& database;
    const Words& words;

    // What stands behind an option, or an empty text.
    std::string option(const std::string& name) const {
        // Takes the first match. An option that is the last word has nothing behind it and counts
        // as absent.
        const auto found = std::find(words.begin(), words.end(), name);
        return found == words.end() || found + 1 == words.end() ? "" : found[1];
    }
    // The value of a word like dgname=DATA.
    std::string value(const std::string& name) const {
        // The equals sign is part of the comparison, which starts at the front of the word: dgname
        // finds dgname=DATA but neither newdgname=DATA nor dgnames=DATA.
        for (const std::string& word : words)
            if (word.compare(0, name.size() + 1, name + '=') == 0)
                return word.substr(name.size() + 1);
        return "";
    }
};

// Ends the tool: main prints the reason and returns 1. Being noreturn, it may stand at the end of
// a function that owes a value, as in diskWithLabel.
[[noreturn]] void refuse(const std::string& why) {
    throw Refusal(why);
}

// Callers may read nodes[0], which is this host, without a check of their own, because an empty
// list is refused here.
const std::vector<Node>& clusterOf(const Call& call) {
    const std::vector<Node>& nodes = call.database.storage.nodes;
    if (nodes.empty())
        refuse("PRCR-1070: this host belongs to no cluster");
    return nodes;
}

void listNodes(const Call& call) {
    const std::vector<Node>& nodes = clusterOf(call);
    // The whole list of words is compared, so a further word behind -l or -s leads to the usage
    // line.
    if (call.words == Words{"-l"})
        std::cout << nodes[0].name << '\n';
    else if (call.words == Words{"-s"})
        for (const Node& node : nodes)
            std::cout << node.name << '\t' << (node.active ? "Active" : "Inactive") << '\n';
    else
        refuse("usage: olsnodes -l | -s");
}

// srvctl speaks the language of its environment.
std::string state(bool isRunning) {
    // LC_ALL goes before LANG. The search from position 0 asks only for the beginning, so
    // de_DE.UTF-8 counts as German; no variable at all gives English.
    const char* const all = std::getenv("LC_ALL");
    const char* const language = all ? all : std::getenv("LANG");
    if (language && std::string(language).rfind("de", 0) == 0)
        return isRunning ? " wird ausgeführt" : " wird nicht ausgeführt";
    return isRunning ? " is running" : " is not running";
}

// The database: this host's instance, and those on other nodes.

void tellInstance(const std::string& sid, bool isRunning, const std::string& node) {
    std::cout << "Instance " << sid << state(isRunning) << " on node " << node << '\n';
}

void stopDatabase(const Call& call) {
    // Only an abort stops the instances with open transactions. Otherwise they go on running,
    // while this host's instance is closed either way.
    const bool isAborted = call.option("-o") == "abort";
    call.home.change("mode closed");
    for (const Instance& instance : call.database.storage.instances)
        if (isAborted || !instance.busy)
            call.home.change("instance " + word(instance.sid) + " running no");
}

void controlDatabase(const Call& call) {
    const std::vector<Node>& nodes = clusterOf(call);
    const Database& database = call.database;
    // Stands before the choice of the command, so a wrong or absent -d is refused for config and
    // stop as well as for status.
    if (call.option("-d") != database.uniqueName)
        refuse("PRCD-1120: the resource for database " + call.option("-d") + " is unknown");
    if (call.words[0] == "config") {
        std::cout << "Database is " << database.management << " managed\n";
    } else if (call.words[0] == "status") {
        // An instance that is merely started or mounted counts as running too.
        tellInstance(database.sid, database.mode != CLOSED, nodes[0].name);
        for (const Instance& instance : database.storage.instances)
            tellInstance(instance.sid, instance.running, instance.node);
    } else if (call.words[0] == "stop") {
        stopDatabase(call);
    } else {
        refuse("PRKO-2001: invalid command syntax");
    }
}

// A disk group on some nodes.

Words namesIn(const std::string& list) {
    // An empty list gives no names, and a comma at the end adds none.
    Words names;
    std::istringstream stream(list);
    for (std::string name; std::getline(stream, name, ',');)
        names.push_back(name);
    return names;
}

void changeDiskGroup(const Call& call, const DiskGroup& group, const std::string& node) {
    const bool starts = call.words[0] == "start";
    // This host has its own flag in the group, while the other nodes stand together in one list,
    // which has to be written anew as a whole.
    if (node == clusterOf(call)[0].name) {
        call.home.change("diskgroup " + word(group.name) + " mounted " + (starts ? "yes" : "no"));
        return;
    }
    // A node that starts goes to the front and is left out of the rest, so it never stands there
    // twice. Starting node3 with node2,node4 gives node3,node2,node4; stopping node2 gives node4.
    std::string elsewhere = starts ? node : "";
    for (const std::string& other : namesIn(group.elsewhere))
        if (other != node)
            elsewhere += (elsewhere.empty() ? "" : ",") + other;
    call.home.change("diskgroup " + word(group.name) + " elsewhere " + word(elsewhere));
}

void controlDiskGroup(const Call& call) {
    const std::vector<Node>& nodes = clusterOf(call);
    const std::string name = call.option("-g");
    for (const std::string& node : namesIn(call.option("-n"))) {
        // Asked anew for each node, as changeDiskGroup builds on the list that the node before has
        // left. Starting node2,node3 writes node2, then node3,node2; from the copy in call the
        // second change would lose node2. The group points into this copy, which therefore must
        // live through the whole round.
        Database database = call.home.database();
        const DiskGroup* const group = database.storage.find(name);
        const auto known = std::find_if(nodes.begin(), nodes.end(),
                                        [&](const Node& one) { return one.name == node; });
        if (!group)
            refuse("PRCA-1000: ASM disk group " + name + " does not exist");
        // Nodes are worked off from left to right, so a refusal here leaves the changes for those
        // before in place.
        if (known == nodes.end() || !known->active)
            refuse("PRKO-2165: node " + node + " does not answer");
        if (call.words[0] != "status") {
            changeDiskGroup(call, *group, node);
            continue;
        }
        const bool isMounted = known == nodes.begin() ? group->mounted : group->isMountedOn(node);
        std::cout << "Disk Group " << name << state(isMounted) << " on " << node << '\n';
    }
}

// The command stands first and the kind of thing second. The check of the size is what lets the
// functions below read words[0].
void control(const Call& call) {
    if (call.words.size() > 1 && call.words[1] == "database")
        controlDatabase(call);
    else if (call.words.size() > 1 && call.words[1] == "diskgroup")
        controlDiskGroup(call);
    else
        refuse("PRKO-2001: invalid command syntax");
}

// The second phase only: the file tells the group's disks, a line for each.
void renameGroup(const Call& call) {
    const std::string name = call.value("dgname"), newName = call.value("newdgname");
    const DiskGroup* const group = call.database.storage.find(name);
    // The test for a null group has to come before the look at its mounted flag.
    if (call.value("phase") != "TWO" || !group || group->mounted)
        refuse("KFNDG-00405: disk group " + name + " cannot be renamed, or is mounted");
    // A file that cannot be opened gives no lines, which then fit only a group without disks.
    std::ifstream config(call.value("config"));
    Words lines, wanted;
    for (std::string line; std::getline(config, line);)
        lines.push_back(line);
    for (const AsmDisk& disk : group->disks)
        wanted.push_back(disk.path + ' ' + name + ' ' + newName);
    // The order of lines is free, but their number and text are not: with DATA renamed to COPY,
    // the disk ORCL:D1 needs exactly one line "ORCL:D1 DATA COPY". An additional blank line is
    // refused.
    if (!std::is_permutation(lines.begin(), lines.end(), wanted.begin(), wanted.end()))
        refuse("KFNDG-00407: the disks in " + call.value("config") + " are not those of " + name);
    // The group keeps its first name beside the new one, by which Asm::addDatabaseFile still finds
    // it for paths with the old name.
    call.home.change("diskgroup " + word(name) + " name " + word(newName));
}

// Finds only disks whose path has the ORCL: prefix, not those given by a device path. The
// reference points into call.database.
const AsmDisk& diskWithLabel(const Call& call, const std::string& label) {
    for (const DiskGroup& group : call.database.storage.groups)
        for (const AsmDisk& disk : group.disks)
            if (disk.path == "ORCL:" + label)
                return disk;
    refuse("Disk \"" + label + "\" does not exist or is not instantiated");
}

void manageDisks(const Call& call) {
    const Words& words = call.words;
    if (geteuid() != 0)
        refuse("oracleasm: only root can do this");
    if (words.size() == 3 && words[0] == "querydisk" && words[1] == "-d") {
        std::cout << "Disk \"" << words[2] << "\" is a valid ASM disk on device ["
                  << diskWithLabel(call, words[2]).device << "]\n";
    } else if (words.size() == 7 && words[0] == "renamedisk" && words[1] == "-f") {
        // Word 5 is the old label and word 6 the new one; the words between -f and these are not
        // looked at. The change names the disk by its old path, so its device and failure group
        // stay.
        call.home.change("disk " + word(diskWithLabel(call, words[5]).path) + " path " +
                         word("ORCL:" + words[6]));
    } else {
        refuse("oracleasm: invalid arguments");
    }
}

// The keys are the names by which the program can be called.
const std::map<std::string, void (*)(const Call&)> TOOLS = {
    {"olsnodes", listNodes},
    {"srvctl", control},
    {"renamedg", renameGroup},
    {"oracleasm", manageDisks},
};

int run(const std::string& tool, const Words& words) {
    const Home home;
    std::string command = tool;
    for (const std::string& word : words)
        command += ' ' + word;
    // Recorded before anything can be refused, so that failed calls are on record too.
    home.record(command);
    Database database = home.database();
    // An answer played from the description goes before the tool's own work. It is found by the
    // whole command, tool and words joined with single blanks, such as "olsnodes -s", and gives
    // the exit code.
    if (const described::Played* const played = database.playedTools.find(command))
        return played->play(home);
    // A name that is not in TOOLS makes at throw, and main turns that into the exit code 1.
    TOOLS.at(tool)({home, database, words});
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    const std::string path = arguments[0];
    try {
        // The last part of the path picks the tool: /opt/bin/srvctl gives srvctl. Without a slash,
        // npos + 1 is 0 and the whole name is taken.
        return run(path.substr(path.rfind('/') + 1), Words(arguments + 1, arguments + count));
    } catch (const std::exception& failure) {
        // Failures go to the standard output, like the answers; only the exit code tells them
        // apart.
        std::cout << failure.what() << '\n';
        return 1;
    }
}
