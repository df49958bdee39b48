/*
 * Turns signals into the end of a thread or of the process. psSetupSignals blocks the shutdown
 * signals and installs psTrapHandler for the traps; psWaitShutdown then takes a blocked signal
 * with sigwait and sets the flag that getGlobalInSignal returns. psSignalShutdownEvent starts the
 * same path from inside the program with a SIGTERM. In psTrapHandler SIGUSR1 cancels just the
 * thread, while the other traps abort the process.
 */
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <iterator>

#include "cu/errno-guard.h"
#include "unx/psthread.h"
#include "ut/logutils.h"
#include "ut/msglog.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "unx/pssignal";

// SIGUSR1 is no fault: psThreadKill sends it to end a single thread.
const int trapCatchTable[] = {SIGILL, SIGFPE, SIGBUS, SIGSEGV, SIGUSR1, SIGABRT, SIGTRAP};
const int sigCatchTable[] = {SIGQUIT, SIGTERM, SIGPWR, SIGXCPU, SIGXFSZ};

volatile sig_atomic_t bInSignalExit = 0;

template <std::size_t N>
int fill(sigset_t& set, const int (&signals)[N]) {
    // The calls return 0 or -1, so the joined value is 0 just when each one succeeded.
    int rc = sigemptyset(&set);
    for (const int signal : signals)
        rc |= sigaddset(&set, signal);
    return rc;
}

const char* nameOf(int signal) {
    switch (signal) {
        case SIGINT:
            return "SIGINT";
        case SIGQUIT:
            return "SIGQUIT";
        case SIGTERM:
            return "SIGTERM";
        default:
            return "";
    }
}

// The trap may have come while this thread held any lock or was inside the memory allocator. So its
// lines go straight to the descriptors.
ssize_t writeAtOnce(std::FILE* stream, const char* line) {
    return stream ? write(fileno(stream), line, std::strlen(line)) : 0;
}

void traceAtOnce(const char* line) {
    if (trCanOutPut())
        writeAtOnce(traceObj->output, line);
}

}  // namespace

int getGlobalInSignal() {
    return bInSignalExit;
}

int pkInstallSignalHandler(int signal, psSignalHandler_t handler) {
    // Zeroed flags mean no SA_RESTART: a blocking call that the handler interrupts can fail with
    // EINTR.
    struct sigaction action = {};
    action.sa_handler = handler;
    sigemptyset(&action.sa_mask);
    return sigaction(signal, &action, nullptr);
}

int psSetupSignals(psSignalSets** sets) {
    // Writing to a pipe or socket without a reader then fails with EPIPE instead of ending the
    // process.
    pkInstallSignalHandler(SIGPIPE, SIG_IGN);
    psSignalInit();
    auto* const made = static_cast<psSignalSets*>(std::malloc(sizeof(psSignalSets)));
    if (!made)
        return -1;
    int rc = fill(made->trap, trapCatchTable) | fill(made->shutdown, sigCatchTable);
    // Threads inherit this: only the one that waits for the shutdown receives the signals.
    rc |= pthread_sigmask(SIG_BLOCK, &made->shutdown, nullptr);
    for (auto signal = std::begin(trapCatchTable); rc == 0 && signal != std::end(trapCatchTable);
         ++signal) {
        if (pkInstallSignalHandler(*signal, psTrapHandler) == 0)
            continue;
        trLogDiagMsg(SOURCE, __LINE__, TR_THREAD, "Unable to establish handler for trap %d.\n",
                     *signal);
        rc = -1;
    }
    *sets = made;
    // The sets are handed over also when rc is -1, so the caller frees them then too.
    return rc;
}

int psWaitShutdown(psSignalSets* sets) {
    int signal = 0;
    int rc;
    do {
        rc = sigwait(&sets->shutdown, &signal);
        TRACE(TR_THREAD,
              "psWaitShutdown: sigwait returned(%d), reason(%s), errno(%d), reason(%s)\n", rc,
              std::strerror(rc), errno, std::strerror(errno));
        if (rc == EINTR)
            TRACE(TR_THREAD, "psWaitShutdown: continue waiting...\n");
    } while (rc == EINTR);
    // Set also when sigwait failed, so the shutdown counts as begun either way.
    bInSignalExit = 1;
    if (rc != 0) {
        TRACE(TR_THREAD, "sigwait failed in pkWaitshutdown. returned: %d, (errno %d: reason %s)\n",
              rc, errno, std::strerror(errno));
        return -1;
    }
    TRACE(TR_THREAD, "ZELK shutting down, signal %s (%d) \n", nameOf(signal), signal);
    return 0;
}

void psSignalShutdownEvent() {
    kill(psGetMainPID(), SIGTERM);
}

void psSignalProcess(int code) {
    if (code == 1)
        psSignalShutdownEvent();
    else
        TRACE(TR_THREAD, "Called with invalid signal (%d).\n", code);
}

void psSignalInit() {}

void psSignalUnload(int) {}

void psTrapHandler(int signal) {
    const ErrnoGuard keepErrno;
    char line[100];
    if (TR_THREAD) {
        std::snprintf(line, sizeof line, "Unknown thread %u terminating on signal %d\n",
                      static_cast<unsigned int>(pthread_self()), signal);
        traceAtOnce(line);
    }
    // With the default type the cancellation is a mere request, so the thread goes on from here to
    // its next cancellation point. Returning after a fault would run the failing instruction
    // again.
    if (signal == SIGUSR1) {
        pthread_cancel(pthread_self());
        return;
    }
    std::snprintf(line, sizeof line, "Unknown thread, fatal error, signal %d\n", signal);
    if (TR_ERROR || TR_GENERAL)
        traceAtOnce(line);
    writeAtOnce(errorLogFile.stream(), line);
    psAbort();
}

void psAbort() {
    // SIGABRT is caught too: with psTrapHandler still in place, std::abort would lead back here.
    pkInstallSignalHandler(SIGABRT, SIG_DFL);
    std::abort();
}
