// For tests that need users: root can su to them on the private host that the script of the same
// name makes.
#pragma once

#include <sched.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

#include "tests/places.h"

// Puts this process on a private host with these users, for the rest of its life. Only root can do
// so; the tests of others, who stay where they are, have to skip what needs one: see root-test.h.
inline void enterPrivateHost(const std::string& users) {
    if (geteuid() != 0)
        return;
    const std::string machine = std::filesystem::read_symlink("/proc/self/ns/mnt");
    const std::string script = "'" SAMPLE_DIR "/private-host' --left '" + machine + "' " + users;
    if (unshare(CLONE_NEWNS) != 0 || std::system(script.c_str()) != 0)
        throw std::runtime_error("no private host");
    // As the script does for the commands that it runs there.
    umask(022);
}

// While it lives, this process of root looks like a set-uid program that the user has started.
class StartedBy {
public:
    explicit StartedBy(uid_t user) { become(user, 0); }
    ~StartedBy() { become(0, 0); }

private:
    static void become(uid_t real, uid_t effective) {
        if (setresuid(real, effective, 0) != 0)
            throw std::runtime_error("needs root");
    }
};
