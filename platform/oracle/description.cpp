/*
 * Turns the text of a description into a Database and keeps the result until the text changes.
 * Home::parse goes through the lines and gives each to the function that WORDS has for its first
 * word, or else to the ASM storage. Lines build on those above: a file belongs to the last
 * tablespace, and a backup needs its tablespace to be there. Only after the last line are the
 * database's files placed in the disk groups.
 */
#include "platform/oracle/description.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <map>

namespace oracle {

using described::Line;

namespace {

// The order has to be that of Mode, because modeOf turns the place in this list into the value:
// mounted is at 2 and becomes MOUNTED.
const char* const MODES[] = {"closed", "started", "mounted", "open"};

Mode modeOf(const std::string& name) {
    const auto found = std::find(std::begin(MODES), std::end(MODES), name);
    // An error in the description itself, so it is no Refusal, which stands for an answer of the
    // database.
    if (found == std::end(MODES))
        throw std::runtime_error("'" + name + "' is no mode");
    return static_cast<Mode>(found - std::begin(MODES));
}

void readDatabase(Database& database, Line& line) {
    // The name is read first because it is the default for the next two. A second database line
    // sets all five anew, to the defaults where it is silent.
    database.name = line.next();
    database.sid = line.option("sid", database.name);
    database.uniqueName = line.option("unique", database.name);
    database.id = line.option("id", std::string("1234567890"));
    database.version = line.option("version", std::string("19.3.0.0.0"));
}

void readTablespace(Database& database, Line& line) {
    // Adds a tablespace each time, even for a name that exists; Database::tablespace then finds
    // the first one.
    Tablespace& tablespace = database.tablespaces.emplace_back();
    tablespace.name = line.next();
    tablespace.temporary = line.option("temporary", false);
    tablespace.readOnly = line.option("readonly", false);
}

void readFile(Database& database, Line& line) {
    if (database.tablespaces.empty())
        throw std::runtime_error("no tablespace stands above");
    const std::string path = line.next();
    // A file without a size counts 1 << 20, which is 1048576 bytes, in the sum that tellSize
    // gives.
    const int size = line.option("size", 1 << 20);
    database.tablespaces.back().files.push_back({path, static_cast<unsigned long>(size)});
}

void readBackup(Database& database, Line& line) {
    // Throws for a tablespace that no line above describes.
    Tablespace& tablespace = database.tablespace(line.next());
    tablespace.inBackup = line.nextFlag();
}

void readParameter(Database& database, Line& line) {
    const std::string name = line.next();
    // Lines for the same name are all kept; tellParameter lets the last one count.
    database.parameters.push_back({name, line.next()});
}

void readCatalog(Database& database, Line& line) {
    // The three words have no names in the line, so the order of these calls is what tells them
    // apart.
    database.catalog.user = line.next();
    database.catalog.password = line.next();
    database.catalog.connect = line.next();
}

// The words for the database itself. Those for disk groups and the cluster are known to Asm::read,
// which is asked only when a word is not found here.
const std::map<std::string, void (*)(Database&, Line&)> WORDS = {
    {"database", readDatabase},
    {"mode", [](Database& database, Line& line) { database.mode = modeOf(line.next()); }},
    {"restricted", [](Database& database, Line& line) { database.restricted = line.nextFlag(); }},
    {"readonly", [](Database& database, Line& line) { database.readOnly = line.nextFlag(); }},
    {"archived", [](Database& database, Line& line) { database.archived = line.nextFlag(); }},
    {"suspended", [](Database& database, Line& line) { database.suspended = line.nextFlag(); }},
    {"damaged", [](Database& database, Line& line) { database.damaged = line.nextFlag(); }},
    {"container", [](Database& database, Line& line) { database.container = line.next(); }},
    {"managed", [](Database& database, Line& line) { database.management = line.next(); }},
    {"role", [](Database& database, Line& line) { database.role = line.next(); }},
    {"tablespace", readTablespace},
    {"file", readFile},
    {"backup", readBackup},
    {"controlfile",
     [](Database& database, Line& line) { database.controlFiles.push_back(line.next()); }},
    {"redolog", [](Database& database, Line& line) { database.redoLogs.push_back(line.next()); }},
    {"passwordfile", [](Database& database, Line& line) { database.passwordFile = line.next(); }},
    {"changetracking",
     [](Database& database, Line& line) { database.changeTracking = line.next(); }},
    {"parameter", readParameter},
    {"catalog", readCatalog},
    {"tool", [](Database& database, Line& line) { database.playedTools.readTool(line); }},
    {"normal", [](Database& database, Line& line) { database.playedTools.readNormal(line); }},
};

void placeFiles(Database& database) {
    // Temporary files are placed as well. Paths outside the disk groups may be passed on freely,
    // since addDatabaseFile ignores them.
    for (const Tablespace& tablespace : database.tablespaces)
        for (const DataFile& file : tablespace.files)
            database.storage.addDatabaseFile(file.path);
    for (const auto& files : {database.controlFiles, database.redoLogs})
        for (const std::string& file : files)
            database.storage.addDatabaseFile(file);
    // Either may be empty or, like the password file, just the word unknown; neither begins with a
    // +, so no group takes it.
    for (const std::string& file : {database.passwordFile, database.changeTracking})
        database.storage.addDatabaseFile(file);
}

}  // namespace

int Refusal::code() const {
    // Skips the four characters of "ORA-" and reads up to the colon: "ORA-00959: tablespace" gives
    // 959.
    return std::atoi(what() + 4);
}

Tablespace& Database::tablespace(const std::string& wanted) {
    // The result can be changed in place, which readBackup does. It points into the vector and
    // does not outlive the next new tablespace.
    for (Tablespace& tablespace : tablespaces)
        if (tablespace.name == wanted)
            return tablespace;
    throw Refusal("ORA-00959: tablespace '" + wanted + "' does not exist");
}

Database Home::parse() const {
    Database database;
    read(text(), [&](Line line) {
        const std::string word = line.next();
        const auto known = WORDS.find(word);
        if (known != WORDS.end())
            known->second(database, line);
        else if (!database.storage.read(word, line))
            throw std::runtime_error("unknown word '" + word + "'");
        line.finish();
    });
    // Has to wait for the last line, as any line may still add, rename or drop a group or drop a
    // file.
    placeFiles(database);
    return database;
}

// Every statement asks, and a large description takes its time.
const Database& Home::database() const {
    std::string now = text();
    // The text is remembered only after parse has succeeded, so a faulty description throws at
    // each call and not just at the first. The result is overwritten when the text changes; who
    // needs it beyond that takes a copy, as controlDiskGroup does.
    if (now != mKnownText) {
        mKnown = parse();
        mKnownText = std::move(now);
    }
    return mKnown;
}

bool Home::belongsToUser() const {
    struct stat status;
    // The owner may be read only if stat succeeded, hence this order. A description that cannot be
    // found belongs to nobody.
    return ::stat(path().c_str(), &status) == 0 && status.st_uid == ::geteuid();
}

}  // namespace oracle
