/*
 * Keeps file names and process ids in fixed tables of atomic places, which a signal handler can go
 * through without a lock. The objects claim an empty place and clear it when they go. Once begin
 * has installed it, the handler signals the commands, unlinks the files and raises the signal
 * again.
 */
#include "library/system/zol-removedonsignal.h"

#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <cstring>

namespace {

// A signal may come at any moment: whoever takes a name out of its place has it for himself.
std::atomic<char*> names[64];
std::atomic<pid_t> commands[256];
bool hasBegun = false;

void removeAndEnd(int signal) {
    for (const auto& command : commands)
        if (const pid_t process = command)
            kill(process, SIGTERM);
    for (auto& name : names)
        if (const char* const path = name.exchange(nullptr))
            unlink(path);
    std::raise(signal);
}

}  // namespace

ZOL_RemovedOnSignal::ZOL_RemovedOnSignal(const ZOL_CString& path) {
    char* const name = strdup(path.data());
    for (auto& place : names) {
        char* none = nullptr;
        // Succeeds only on an empty place, so two threads never share one. When all 64 are taken,
        // mPlace stays null and the copy is freed.
        if (place.compare_exchange_strong(none, name)) {
            mPlace = &place;
            return;
        }
    }
    std::free(name);
}

ZOL_RemovedOnSignal::~ZOL_RemovedOnSignal() {
    // Gives null when the handler has taken the name; then nothing is freed while unlink may still
    // use it.
    if (mPlace)
        std::free(mPlace->exchange(nullptr));
}

ZOL_EndedOnSignal::ZOL_EndedOnSignal(pid_t process) {
    for (auto& place : commands) {
        pid_t none = 0;
        if (place.compare_exchange_strong(none, process)) {
            mPlace = &place;
            return;
        }
    }
}

ZOL_EndedOnSignal::~ZOL_EndedOnSignal() {
    if (mPlace)
        *mPlace = 0;
}

bool ZOL_EndedOnSignal::isOurWork() {
    return hasBegun;
}

void ZOL_RemovedOnSignal::begin() {
    hasBegun = true;
    for (const int signal : {SIGINT, SIGTERM, SIGHUP, SIGQUIT, SIGPIPE, SIGALRM}) {
        struct sigaction action = {};
        sigaction(signal, nullptr, &action);
        if (action.sa_handler != SIG_DFL)
            continue;
        action.sa_handler = removeAndEnd;
        // The handler's own signal ends the process at once.
        action.sa_flags = SA_RESETHAND | SA_NODEFER;
        sigaction(signal, &action, nullptr);
    }
}
