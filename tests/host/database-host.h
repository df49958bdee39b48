// A private host with a database, on which the product's tooling makes its checks.
//
//     enterDatabaseHost();
//     describeHost(sample("sound") + "group datavg\nvolume log /home/db/log xfs\n");
//     check("validate_volumegroup_layout");
//
// sample/database-host tells how to describe one. Later lines change what earlier ones say, so only
// what is special needs to be said.
#pragma once

#include <pty.h>

#include "sample/private-host.h"
#include "tests/host/program.h"
#include "tests/places.h"
#include "tests/scratch.h"

// For the rest of the process's life.
inline void enterDatabaseHost() {
    [[maybe_unused]] static const bool isThere =
        (enterPrivateHost("kv7prd:1500 kv7qas:1501 oracle:1600:oinstall,dba "
                          "grid:1601:oinstall,asmadmin"),
         true);
}

inline std::string sample(const std::string& name) {
    return readFile(SAMPLE_DIR "/" + name) + "\n";
}

// Runs a check as the -u user. Its log begins anew.
inline Result check(const std::string& function, const std::string& user = "kv7prd") {
    writeFile("/home/run/check.log", "");
    return runCommand(
        "KDRXRBENVIRONMENT=/home/run/state /home/hostready/hostreadybin -l /home/run/check.log "
        "-u " +
        user + " -f " + function);
}
inline std::string checkLog() {
    return readFile("/home/run/check.log");
}

// Starts a check of kv7prd's database on a terminal, and opens the other end of that.
inline pid_t startOnTerminal(const char* function, int& terminal) {
    const pid_t process = forkpty(&terminal, nullptr, nullptr, nullptr);
    if (process != 0)
        return process;
    constexpr char PROGRAM[] = "/home/hostready/hostreadybin";
    execl(PROGRAM, PROGRAM, "-u", "kv7prd", "-l", "/home/run/check.log", "-f", function, nullptr);
    _exit(127);
}

// A log that commands of all users add their lines to, once it is there.
class CallLog {
public:
    explicit CallLog(std::string path) : path(std::move(path)) {
        writeFile(this->path, "");
        std::filesystem::permissions(this->path, std::filesystem::perms(0666));
    }
    // The lines of this command since the last time.
    std::size_t take(const std::string& command = "") const {
        std::size_t count = 0;
        std::ifstream calls(path);
        for (std::string line; std::getline(calls, line);)
            count += line.compare(0, command.size(), command) == 0;
        std::filesystem::resize_file(path, 0);
        return count;
    }

private:
    std::string path;
};

// Of root and the owners of databases, until the host is described anew.
inline CallLog countLogins() {
    const std::string log = "/home/logins";
    for (const std::string user : {"root", "kv7prd", "oracle", "grid"}) {
        const std::string profile = "/home/" + user + "/.profile";
        if (readFile(profile).find(log) == std::string::npos)
            std::ofstream(profile, std::ios::app) << "echo >>" << log << "\n";
    }
    return CallLog(log);
}

// Begins a series of checks, which collects its facts anew.
inline void beginChecks() {
    std::filesystem::remove_all("/home/run");
    std::filesystem::create_directory("/home/run");
    check("print_start_message");
}

// Without the rights of root there is no private host, and the tests are skipped.
inline void describeHost(const std::string& description) {
    if (geteuid() != 0)
        return;
    writeFile("/home/description", description);
    if (std::system("'" SAMPLE_DIR "/database-host' '" INSTALLED "/..' /home/description") != 0)
        throw std::runtime_error("no such host");
    beginChecks();
}

// What lies below its file systems; sample/storage-stack tells how to describe it.
inline void describeStack(const std::string& description) {
    writeFile("/home/description", description);
    if (std::system("'" SAMPLE_DIR "/storage-stack' /home/description") != 0)
        throw std::runtime_error("no such storage");
    beginChecks();
}
