#include "platform/kv7/description.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <iterator>
#include <sstream>

#include "platform/kv7/line.h"

namespace kv7 {

namespace {

// Gathers what one partition sees of the lines.
class Reader {
public:
    explicit Reader(int partition) : mPartition(partition) {}

    void read(Line line) {
        if (line.empty())
            return;
        std::string keyword = line.next();
        if (keyword[0] == '@') {
            const bool here = keyword == '@' + std::to_string(mPartition);
            keyword = line.next();
            if (keyword == "database" || keyword == "tablespace")
                throw std::runtime_error("a " + keyword + " lies on all partitions");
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
        if (mInstance.partitions.empty())
            mInstance.partitions.push_back({0, "localhost"});
        return std::move(mInstance);
    }

private:
    static const std::map<std::string, void (Reader::*)(Line&)> KEYWORDS;

    void readInstance(Line& line) {
        mInstance.name = line.next();
        mInstance.service = line.option("service", mInstance.name);
        mInstance.path = line.option("path", "/" + mInstance.name);
    }
    void readVersion(Line& line) {
        mInstance.version = line.next();
        mInstance.pack = line.option("pack", std::string());
    }
    void readRunning(Line& line) { mInstance.running = line.nextFlag(); }
    void readPartition(Line& line) {
        mInstance.partitions.push_back({line.nextNumber(), line.next()});
        const auto rest = line.rest();
        mInstance.clustered |= rest.size() > 3 && (rest[3] == "MEMBER" || rest[3] == "CF");
    }
    void readSet(Line& line) {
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
        mOpen = known - all.begin();
        if (known == all.end())
            all.emplace_back().name = name;
        database().active = line.option("active", database().active);
    }
    void readPath(Line& line) { database().path = line.next(); }
    void readConfig(Line& line) {
        const std::string name = line.next();
        database().config[name] = line.next();
    }
    void readStorage(Line& line) {
        database().storagePaths.push_back({line.next(), line.option("real", std::string())});
    }
    void readTablespace(Line& line) {
        Tablespace& tablespace = database().tablespaces.emplace_back();
        tablespace.name = line.next();
        tablespace.type = line.option("type", 0);
        tablespace.content = line.option("content", 0);
        tablespace.state = line.option("state", 0);
        tablespace.automatic = line.option("automatic", false);
    }
    void readContainer(Line& line) {
        if (database().tablespaces.empty())
            throw std::runtime_error("no tablespace stands above");
        database().tablespaces.back().containers.push_back(
            {line.next(), line.option("accessible", true)});
    }

    void readFail(Line& line) {
        mInstance.playedCodes.push_back({line.next(), line.nextNumber(), line.option("call", 0)});
    }
    void readTool(Line& line) {
        PlayedTool tool;
        tool.command = line.next();
        tool.output = line.options("print");
        tool.exitCode = line.option("exit", 0);
        tool.signal = line.option("signal", 0);
        tool.once = line.option("once", false);
        mInstance.playedTools.push_back(tool);
    }
    void readNormal(Line& line) {
        const std::string command = line.next();
        auto& all = mInstance.playedTools;
        all.erase(std::remove_if(all.begin(), all.end(),
                                 [&](const PlayedTool& one) { return one.command == command; }),
                  all.end());
    }
    void readDamage(Line& line) { mInstance.damage = line.next(); }
    void readEstimate(Line& line) { mInstance.estimate = line.nextNumber(); }
    // make-home has taken the name out of the library.
    void readMissing(Line& line) { line.next(); }

    Database& database() {
        if (mOpen == mInstance.databases.size())
            throw std::runtime_error("no database stands above");
        return mInstance.databases[mOpen];
    }

    const int mPartition;
    Instance mInstance;
    size_t mOpen = 0;
};

const std::map<std::string, void (Reader::*)(Line&)> Reader::KEYWORDS = {
    {"instance", &Reader::readInstance},
    {"version", &Reader::readVersion},
    {"running", &Reader::readRunning},
    {"partition", &Reader::readPartition},
    {"set", &Reader::readSet},
    {"node", &Reader::readNode},
    {"alias", &Reader::readAlias},
    {"database", &Reader::readDatabase},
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

// Adds to a file that exists already.
bool append(const std::string& file, const std::string& text) {
    const int descriptor = ::open(file.c_str(), O_WRONLY | O_APPEND | O_CLOEXEC);
    if (descriptor < 0)
        return false;
    const bool written = ::write(descriptor, text.data(), text.size()) == ssize_t(text.size());
    ::close(descriptor);
    return written;
}

}  // namespace

Instance parse(const std::string& text, int partition) {
    Reader reader(partition);
    std::istringstream lines(text);
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        try {
            reader.read(Line(line));
        } catch (const std::runtime_error& mistake) {
            throw std::runtime_error("kv7instance.cfg:" + std::to_string(number) + ": " +
                                     mistake.what());
        }
    }
    return reader.take();
}

const Database& Instance::database(const std::string& wanted) const {
    for (const Database& database : databases)
        if (database.name == wanted)
            return database;
    throw Refusal("there is no database " + wanted);
}

std::vector<Alias> Instance::directory() const {
    std::vector<Alias> entries;
    for (const Database& database : databases)
        entries.push_back({database.name, database.name, ""});
    entries.insert(entries.end(), aliases.begin(), aliases.end());
    return entries;
}

Home::Home(const std::string& program)
    : mFolder(program.substr(0, program.rfind('/', program.rfind('/') - 1))) {}

std::string Home::text() const {
    std::ifstream file(mFolder + "/kv7instance.cfg");
    if (!file)
        throw std::runtime_error(mFolder + "/kv7instance.cfg: " + std::strerror(errno));
    return std::string(std::istreambuf_iterator<char>(file), {});
}

void Home::change(const std::string& line) const {
    if (!append(mFolder + "/kv7instance.cfg", '\n' + line))
        throw Refusal(std::string("the description cannot be changed: ") + std::strerror(errno));
}

void Home::configure(const Database& database, int partition, const std::string& name,
                     const std::string& value) const {
    change("database " + word(database.name) + "\n@" + std::to_string(partition) + " config " +
           word(name) + ' ' + word(value));
}

void Home::record(const std::string& call) const {
    append(mFolder + "/calls.log", call + '\n');
}

std::string word(const std::string& text) {
    const char quote = text.find('"') == std::string::npos ? '"' : '\'';
    return quote + text + quote;
}

int partitionOfProcess() {
    const char* number = std::getenv("KV7NODE");
    return number ? std::atoi(number) : 0;
}

}  // namespace kv7
