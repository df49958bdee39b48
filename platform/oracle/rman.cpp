// rman for a described database: "rman target / [msglog FILE append]", with its commands on
// standard input. As the real one does, it goes on after a failure and tells it in the end by its
// exit code.
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>

#include "platform/oracle/statement.h"

using namespace oracle;

namespace {

Result say(const std::string& message) {
    return {{}, {}, message};
}

// The user and the connect string may be bare or in quotes.
Result connectCatalog(Execution& execution) {
    // A description without a catalog user has no catalog, and then even matching empty values are
    // refused.
    const Catalog& catalog = execution.database.catalog;
    const auto& given = execution.values;
    if (catalog.user.empty() || given[0] != catalog.user || given[1] != catalog.password ||
        given[2] != catalog.connect)
        throw Refusal("ORA-01017: invalid username/password; logon denied");
    return say("connected to recovery catalog database");
}

Result copyControlFile(Execution& execution) {
    // The copy is a short text with the database's name and replaces a file already there. A path
    // that cannot be opened leaves the stream failed, which is what the condition sees. The
    // restore and the backup of a copy ask just whether their file exists, so a file written here
    // satisfies both.
    if (!(std::ofstream(execution.values[0]) << "control file of " << execution.database.name))
        throw Refusal("ORA-19504: failed to create file \"" + execution.values[0] + "\"");
    return say("Finished copy");
}

Result restoreControlFile(Execution& execution) {
    // Exactly STARTED is wanted: a mounted or open database has its control file in use. The
    // restore itself changes nothing in the description.
    if (execution.database.mode != STARTED)
        throw Refusal("RMAN-06496: must use the TO clause when the database is mounted or open");
    if (!std::filesystem::exists(execution.values[0]))
        throw Refusal("RMAN-06172: no AUTOBACKUP found or specified handle is not a valid copy");
    return say("Finished restore");
}

Result backUpCopy(Execution& execution) {
    if (!std::filesystem::exists(execution.values[0]))
        throw Refusal("RMAN-06056: could not access control file copy");
    return say("Finished backup");
}

Result listIncarnations(Execution& execution) {
    const Database& database = execution.database;
    return say("RMAN-06249: 1  1  " + database.name + "  " + database.id +
               "  CURRENT  1  01-JAN-20");
}

// Each entry holds the text of a command with % for its variable parts, a mode, and the function
// that answers. The functions read the parts by position, so moving a % in a text means changing
// the indexes in its function too.
const std::vector<Statement> COMMANDS = {
    {"connect catalog %/\"%\"@%", STARTED, connectCatalog},
    {"copy current controlfile to '%'", MOUNTED, copyControlFile},
    {"allocate channel % device type disk", STARTED,
     [](Execution&) { return say("allocated channel"); }},
    {"restore controlfile from '%'", STARTED, restoreControlFile},
    {"backup controlfilecopy '%'", MOUNTED, backUpCopy},
    {"backup incremental level=% database", MOUNTED,
     [](Execution&) { return say("Finished backup"); }},
    {"list incarnation", MOUNTED, listIncarnations},
};

// The commands of the input. Those of a group "run { ... }" count as if they stood alone.
std::vector<std::string> commandsOf(const std::string& input) {
    // There is one command from the start, and each separator outside quotes opens another. "run {
    // list incarnation; }" gives "run ", " list incarnation", " " and an empty end; isEmpty lets
    // run skip all but the second.
    std::vector<std::string> commands(1);
    char quote = '\0';
    for (char c : input) {
        // The closing quote is tested first, or it would never end the quoted part. The other kind
        // of quote inside is plain text, and the quotes stay in the command because the patterns
        // contain them.
        if (c == quote)
            quote = '\0';
        else if (quote == '\0' && (c == '\'' || c == '"'))
            quote = c;
        if (quote == '\0' && (c == ';' || c == '{' || c == '}'))
            commands.emplace_back();
        else
            commands.back() += c;
    }
    return commands;
}

bool isEmpty(const std::string& command) {
    const size_t begin = command.find_first_not_of(" \n\t");
    return begin == command.npos || command.compare(begin, 4, "run ") == 0;
}

int run(const Home& home, std::ostream& log) {
    int exitCode = 0;
    const std::string input(std::istreambuf_iterator<char>(std::cin), {});
    for (const std::string& command : commandsOf(input)) {
        if (isEmpty(command))
            continue;
        try {
            // Read again for each command, so that a command sees what earlier ones have changed
            // in the description.
            Database database = home.database();
            log << execute(home, database, database.mode, COMMANDS, command).message << '\n';
        } catch (const Refusal& refusal) {
            log << "RMAN-00569: =============== ERROR MESSAGE STACK FOLLOWS ===============\n"
                << refusal.what() << '\n';
            // One refused command decides the exit code, even if later ones succeed. Other
            // exceptions are not caught here: they leave the loop and end the program in main.
            exitCode = 1;
        }
    }
    return exitCode;
}

}  // namespace

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    std::string command = "rman";
    for (const std::string& word : words)
        command += ' ' + word;
    try {
        const Home home;
        home.record(command);
        const Database database = home.database();
        // An answer from the description goes before the checks of user, SID and syntax, and is
        // found by the whole command line, its words joined by single blanks.
        if (const described::Played* const played = database.playedTools.find(command))
            return played->play(home);
        const char* const sid = std::getenv("ORACLE_SID");
        // The test for a missing ORACLE_SID must stand before the comparison, since a string
        // cannot be compared with a null pointer.
        if (!home.belongsToUser() || !sid || sid != database.sid)
            throw Refusal("ORA-01031: insufficient privileges");
        if (words.size() == 5 && words[2] == "msglog" && words[4] == "append") {
            // Opened for appending, so the messages of earlier runs stay in the file.
            std::ofstream log(words[3], std::ios::app);
            return run(home, log);
        }
        if (words.size() > 3 || words[0] != "target" || words[1] != "/")
            throw Refusal("RMAN-00552: syntax error in command line arguments");
        return run(home, std::cout);
    } catch (const std::exception& failure) {
        std::cerr << failure.what() << '\n';
        return 1;
    }
}
