// A private host with a database, on which the product's tooling makes its checks.
//
//     enterDatabaseHost();
//     describeHost(sample("sound") + "group datavg\nvolume log /home/db/log xfs\n");
//     check("validate_volumegroup_layout");
//
// sample/database-host tells how to describe one. Later lines change what earlier ones say, so only
// what is special needs to be said.
#pragma once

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

// From now on each login of root and of the database owners counts.
inline void countLogins() {
    const std::filesystem::path logins = "/home/logins";
    writeFile(logins, "");
    std::filesystem::permissions(logins, std::filesystem::perms(0666));
    for (const std::string user : {"root", "kv7prd", "oracle"})
        std::ofstream("/home/" + user + "/.profile", std::ios::app) << "printf . >>/home/logins\n";
}
// Since the last time.
inline std::size_t takeLogins() {
    const std::size_t logins = readFile("/home/logins").size();
    writeFile("/home/logins", "");
    return logins;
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
