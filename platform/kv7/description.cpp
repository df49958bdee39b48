/*
 * Turns the text of a description into an Instance as one partition sees it, and answers lookups
 * on the result. Home::parse passes the lines one by one to a Reader, which picks a handler by the
 * first word; the handlers fill a single Instance that take() gives away at the end. The order of
 * lines matters: a database line opens a database, and the lines below add to it until another one
 * is opened.
 */
#include "platform/kv7/description.h"

#include <algorithm>
#include <cstdlib>

namespace kv7 {

using described::Line;

namespace {

// Gathers what one partition sees of the lines.
class Reader {
public:
    explicit Reader(int partition) : mPartition(partition) {}

    void read(Line line) {
        std::string keyword = line.next();
        // A line such as "@1 config LOGPATH /logs" holds for partition 1 only; without the mark a
        // line holds for all partitions.
        if (keyword[0] == '@') {
            const bool here = keyword == '@' + std::to_string(mPartition);
            keyword = line.next();
            // Checked before the partition is compared, so that the mistake shows on every
            // partition and not just on the one named.
            if (keyword == "database" || keyword == "tablespace")
                throw std::runtime_error("a " + keyword + " lies on all partitions");
            // The rest of a line for another partition is not looked at, so an unknown word in it
            // is reported only there.
            if (!here)
                return;
        }
        const auto known = KEYWORDS.find(keyword);
        if (known == KEYWORDS.end())
            throw std::runtime_error("unknown word '" + keyword + "'");
        (this->*known->second)(line);
        line.finish();
    }

    Instance take() {
        // A description without partition lines stands for a single partition 0 on this machine.
        if (mInstance.partitions.empty())
            mInstance.partitions.push_back({0, "localhost"});
        // Moves the result out, so the reader is of no use afterwards.
        return std::move(mInstance);
    }

private:
    static const std::map<std::string, void (Reader::*)(Line&)> KEYWORDS;

    void readInstance(Line& line) {
        mInstance.name = line.next();
        // Both options fall back on the name: "instance abc" alone gives the service abc and the
        // path /abc.
        mInstance.service = line.option("service", mInstance.name);
        mInstance.path = line.option("path", "/" + mInstance.name);
    }
    void readVersion(Line& line) {
        mInstance.version = line.next();
        mInstance.pack = line.option("pack", std::string());
    }
    void readRunning(Line& line) { mInstance.running = line.nextFlag(); }
    void readPartition(Line& line) {
        // The braces matter: a braced list is evaluated from left to right, so the number is read
        // before the host. The other handlers that read several words in one list rely on this
        // too.
        mInstance.partitions.push_back({line.nextNumber(), line.next()});
        const auto rest = line.rest();
        // The kind is the fourth word after the host. One line with MEMBER or CF is enough to mark
        // the whole instance, and later lines do not take that back.
        mInstance.clustered |= rest.size() > 3 && (rest[3] == "MEMBER" || rest[3] == "CF");
    }
    void readSet(Line& line) {
        // Read in a statement of its own, because in an assignment the right side is evaluated
        // first and the two words would be swapped.
        const std::string name = line.next();
        mInstance.variables[name] = line.next();
    }
    void readNode(Line& line) {
        mInstance.nodes.push_back({line.next(), line.next(), line.next()});
    }
    void readAlias(Line& line) {
        mInstance.aliases.push_back({line.next(), line.next(), line.option("node", std::string())});
    }

    // A database may be opened again further below; its lines then add to the earlier ones.
    void readDatabase(Line& line) {
        const std::string name = line.next();
        auto& all = mInstance.databases;
        const auto known = std::find_if(all.begin(), all.end(),
                                        [&](const Database& one) { return one.name == name; });
        // An index and not a pointer, since the vector may move as it grows. For a new name it
        // equals the old size, which is just where emplace_back puts the database: with two
        // present, the third gets 2.
        mOpen = known - all.begin();
        if (known == all.end())
            all.emplace_back().name = name;
        // The former value is the default, so opening a database again without the option keeps it
        // active or inactive as it was.
        database().active = line.option("active", database().active);
    }
    // Opens the database, so that lines "moved" below tell its new paths.
    void readRenamed(Line& line) {
        readDatabase(line);
        database().name = line.next();
        // Takes the database out of directory() under its own name; from then on it is listed only
        // if an alias line names it.
        database().catalogued = false;
    }
    void readMoved(Line& line) {
        const std::string from = line.next();
        const std::string to = line.next();
        // Compares whole paths: moving /a to /b changes /a but leaves /a/data alone, which needs a
        // line of its own.
        const auto move = [&](std::string& path) { path = path == from ? to : path; };
        move(database().path);
        // Leaves an empty LOGPATH behind when none was set, which kv7CfgGet tells in the same way
        // as a missing one.
        move(database().config["LOGPATH"]);
        for (StoragePath& storage : database().storagePaths) {
            move(storage.path);
            move(storage.real);
        }
        for (Tablespace& tablespace : database().tablespaces)
            for (Container& container : tablespace.containers)
                move(container.path);
    }
    void readPath(Line& line) { database().path = line.next(); }
    void readConfig(Line& line) {
        const std::string name = line.next();
        // A later line for the same name replaces the value, which is how Home::configure() can
        // change a setting by adding lines.
        database().config[name] = line.next();
    }
    void readStorage(Line& line) {
        database().storagePaths.push_back({line.next(), line.option("real", std::string())});
    }
    void readTablespace(Line& line) {
        // Added before its words are read; a refusal in between throws away the whole Instance, so
        // no half-read tablespace is seen.
        Tablespace& tablespace = database().tablespaces.emplace_back();
        tablespace.name = line.next();
        tablespace.type = line.option("type", 0);
        tablespace.content = line.option("content", 0);
        tablespace.state = line.option("state", 0);
        tablespace.automatic = line.option("automatic", false);
    }
    void readContainer(Line& line) {
        // Needed because back() on an empty vector is undefined.
        if (database().tablespaces.empty())
            throw std::runtime_error("no tablespace stands above");
        database().tablespaces.back().containers.push_back(
            {line.next(), line.option("accessible", true)});
    }

    void readFail(Line& line) {
        // Without the option, call is 0 and the code is played at every call of the entry, not
        // just at the first.
        mInstance.playedCodes.push_back(
            {line.next(), line.nextNumber(), line.option("call", 0), line.option("seconds", 0)});
    }
    void readTool(Line& line) { mInstance.playedTools.readTool(line); }
    void readNormal(Line& line) { mInstance.playedTools.readNormal(line); }
    void readDamage(Line& line) { mInstance.damage = line.next(); }
    void readEstimate(Line& line) { mInstance.estimate = line.nextNumber(); }
    // make-home has taken the name out of the library.
    void readMissing(Line& line) { line.next(); }

    Database& database() {
        // Before the first database line the index and the size are both 0. Afterwards the index
        // stays below the size, because databases are only added.
        if (mOpen == mInstance.databases.size())
            throw std::runtime_error("no database stands above");
        return mInstance.databases[mOpen];
    }

    const int mPartition;
    Instance mInstance;
    size_t mOpen = 0;
};

// A new word needs an entry here and a handler that takes the Line by reference; words that are
// not listed are refused by read().
const std::map<std::string, void (Reader::*)(Line&)> Reader::KEYWORDS = {
    {"instance", &Reader::readInstance},
    {"version", &Reader::readVersion},
    {"running", &Reader::readRunning},
    {"partition", &Reader::readPartition},
    {"set", &Reader::readSet},
    {"node", &Reader::readNode},
    {"alias", &Reader::readAlias},
    {"database", &Reader::readDatabase},
    {"renamed", &Reader::readRenamed},
    {"moved", &Reader::readMoved},
    {"path", &Reader::readPath},
    {"config", &Reader::readConfig},
    {"storage", &Reader::readStorage},
    {"tablespace", &Reader::readTablespace},
    {"container", &Reader::readContainer},
    {"fail", &Reader::readFail},
    {"tool", &Reader::readTool},
    {"normal", &Reader::readNormal},
    {"damage", &Reader::readDamage},
    {"estimate", &Reader::readEstimate},
    {"missing", &Reader::readMissing},
};

}  // namespace

bool Database::isPending() const {
    // A database without this setting is not pending.
    const auto setting = config.find(Home::ROLLFORWARD);
    return setting != config.end() && setting->second == Home::PENDING;
}

// The reference points into this Instance, so it must not be kept beyond it; currentInstance()
// replaces its Instance when the description changes.
const Database& Instance::database(const std::string& wanted) const {
    for (const Database& database : databases)
        if (database.name == wanted)
            return database;
    throw Refusal("there is no database " + wanted);
}

const Database& Instance::usableDatabase(const std::string& wanted) const {
    const Database& found = database(wanted);
    if (found.isPending())
        throw Refusal(wanted + " must be rolled forward first");
    return found;
}

// Catalogued databases come first, each under its own name and without a node, then the aliases in
// the order of their lines.
std::vector<Alias> Instance::directory() const {
    std::vector<Alias> entries;
    for (const Database& database : databases)
        if (database.catalogued)
            entries.push_back({database.name, database.name, ""});
    entries.insert(entries.end(), aliases.begin(), aliases.end());
    return entries;
}

Instance Home::parse(const std::string& text, int partition) const {
    Reader reader(partition);
    // What the reader throws passes through to the caller; for an entry point, answer() turns it
    // into code -1.
    read(text, [&](Line line) { reader.read(std::move(line)); });
    return reader.take();
}

void Home::configure(const Database& database, int partition, const std::string& name,
                     const std::string& value) const {
    // Two lines: the first opens the database, the second sets the value for one partition. The
    // mark stands only on the second, as a database line with one is refused. They go in together,
    // since another database line between them would take the setting.
    change("database " + word(database.name) + "\n@" + std::to_string(partition) + " config " +
           word(name) + ' ' + word(value));
}

int partitionOfProcess() {
    const char* number = std::getenv("KV7NODE");
    // atoi gives 0 for a text that does not start with a number, the same partition as without the
    // variable.
    return number ? std::atoi(number) : 0;
}

}  // namespace kv7
