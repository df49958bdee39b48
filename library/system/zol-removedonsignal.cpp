#include "library/system/zol-removedonsignal.h"

#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <cstring>

namespace {

// A signal may come at any moment: whoever takes a name out of its place has it for himself.
std::atomic<char*> names[64];

void removeAndEnd(int signal) {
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
        if (place.compare_exchange_strong(none, name)) {
            mPlace = &place;
            return;
        }
    }
    std::free(name);
}

ZOL_RemovedOnSignal::~ZOL_RemovedOnSignal() {
    if (mPlace)
        std::free(mPlace->exchange(nullptr));
}

void ZOL_RemovedOnSignal::begin() {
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
