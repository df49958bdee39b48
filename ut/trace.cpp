#include "ut/trace.h"

#include <algorithm>
#include <cstdarg>
#include <cstdlib>

#include "cu/date.h"
#include "cu/rc.h"
#include "cu/text.h"
#include "unx/stream.h"
#include "ut/trace-output.h"

TraceObject* traceObj = nullptr;

namespace {

constexpr char SOURCE[] = "ut/trace";

pthread_mutex_t traceMutex = PTHREAD_RECURSIVE_MUTEX_INITIALIZER_NP;

// ERROR stays as it is: messages are traced under it from the start.
void clearClasses() {
    for (TrClass* row = ClassTable; row->name; ++row)
        if (row->flag != &TR_ERROR)
            *row->flag = 0;
}

void clearTestTexts() {
    for (TestClass* row = TestClassTable; row->name; ++row) {
        std::free(row->flag->text);
        row->flag->text = nullptr;
    }
}

void openConsole() {
    if (!traceObj->consoleRoutine)
        return;
    traceObj->consoleMode =
        traceObj->consoleRoutine(TR_CONSOLE_OPEN, nullptr, traceObj->consoleData) == 0;
    if (!traceObj->consoleMode)
        return;
    traceObj->wrapping = false;
    traceObj->tracingOn = true;
    traceObj->output = stderr;
    tellUser("Tracing to stderr");
}

void openStandardStream(std::FILE* stream, const char* name) {
    traceObj->wrapping = false;
    traceObj->output = stream;
    trPrintf(SOURCE, __LINE__, "Tracing to %s\n", name);
}

void announceFile() {
    trPrintf(SOURCE, __LINE__, "Tracing to file: %s\n", traceObj->activeName.c_str());
    trPrintf(SOURCE, __LINE__, "Tracefile maximum length set to %u MB.\n", traceObj->maxSize);
    nfDate now;
    char date[16];
    char time[16];
    dateLocal(&now);
    dateFmt(&now, date, time);
    trPrintf(SOURCE, __LINE__, "%s\n%s %s - Trace begun.\n", std::string(64, '-').c_str(), date,
             time);
}

bool openFile(bool announce) {
    if (!openTraceFile("BEGINNING NEW TRACE\n\n"))
        return false;
    if (traceObj->begun)
        return true;
    if (traceObj->limitsSet) {
        traceObj->tracingOn = true;
        TR_TIMESTAMP = TR_PREFIX = 1;
    }
    if (announce)
        announceFile();
    traceObj->tracingOn = true;
    return true;
}

}  // namespace

TraceLock::TraceLock() : psMutexHold(&traceMutex) {}

void tellUser(const char* format, ...) {
    if (!traceObj->consoleAllowed)
        return;
    std::va_list args;
    va_start(args, format);
    std::vprintf(format, args);
    va_end(args);
}

int new_TraceObject(cliType_t clientType, unsigned long lastThread, trThreadTag_t threadTag) {
    if (traceObj)
        return 0;
    // Never destroyed: threads may trace until the process is gone.
    static TraceObject& object = *new TraceObject;
    object = TraceObject();
    object.clientType = clientType;
    object.lastThread = lastThread;
    object.threadTag = threadTag;
    clearClasses();
    clearTestTexts();
    for (TestClass* row = TestClassTable; row->name; ++row)
        *row->flag = {};
    traceObj = &object;
    return 0;
}

void delete_TraceObject() {
    traceObj = nullptr;
    clearClasses();
    clearTestTexts();
}

int trBegin(const char* name, int announce) {
    const int rc = trSetTraceFileNameNoLink(name);
    if (rc != 0 || traceObj->output)
        return rc;
    const TraceLock lock;
    const char* const active = traceObj->activeName.c_str();
    if (StriCmp(active, "CONSOLE") == 0)
        openConsole();
    else if (StriCmp(active, "STDOUT") == 0)
        openStandardStream(stdout, "stdout");
    else if (StriCmp(active, "STDERR") == 0)
        openStandardStream(stderr, "stderr");
    else if (!openFile(announce))
        return RC_TRACE_NOT_OPENED;
    traceObj->begun = true;
    return 0;
}

void trClose(int reset) {
    if (!traceObj)
        return;
    const TraceLock lock;
    if (reset)
        trReset(0);
    if (traceObj->consoleRoutine)
        traceObj->consoleRoutine(TR_CONSOLE_CLOSE, nullptr, traceObj->consoleData);
    traceObj->consoleMode = false;
    closeTraceFile();
    traceObj->activeName.clear();
}

void trReset(int close) {
    const TraceLock lock;
    clearClasses();
    if (close)
        trClose(0);
    traceObj->maxSize = 0;
    traceObj->segments = {};
    traceObj->wrapping = false;
    traceObj->limitsSet = false;
    traceObj->begun = false;
    traceObj->firstEnablePending = true;
    traceObj->configuredName.clear();
}

int trSetMaxTraceSize(unsigned int megabytes) {
    constexpr unsigned int LARGEST_FILE = 1000;
    traceObj->maxSize = megabytes;
    traceObj->wrapping = megabytes != 0;
    traceObj->limitsSet = true;
    if (megabytes != 0 && traceObj->segments.size != 0)
        trSetMaxTraceSegSize(traceObj->segments.size);
    else if (megabytes > LARGEST_FILE)
        trSetMaxTraceSegSize(LARGEST_FILE);
    return 0;
}

int trSetMaxTraceSegSize(unsigned int megabytes) {
    const unsigned int maximum = traceObj->maxSize;
    TraceSegments& segments = traceObj->segments;
    traceObj->limitsSet = true;
    if (megabytes == 0) {
        segments = {};
        return 0;
    }
    traceObj->wrapping = true;
    if (maximum == 0) {
        segments.size = segments.lastSize = megabytes;
        segments.count = TraceSegments::UNBOUNDED;
        return 0;
    }
    segments.size = std::min(megabytes, maximum);
    segments.count = (maximum - 1) / segments.size + 1;
    const unsigned int rest = maximum % segments.size;
    segments.lastSize = rest != 0 ? rest : segments.size;
    return 0;
}

void trStartTracing() {
    if (!traceObj->activeName.empty())
        traceObj->tracingOn = true;
}

void trStopTracing() {
    traceObj->tracingOn = false;
}

int trGetTraceState() {
    return traceObj->tracingOn;
}

int trIsStarted() {
    return traceObj->begun;
}

int trTraceIsRunning() {
    return traceObj->begun;
}

int trIsCommTracingEnabled() {
    return traceObj->commTracing;
}

int trCanOutPut() {
    if (!traceObj || !traceObj->output || !traceObj->tracingOn)
        return 0;
    return traceObj->consoleAllowed || traceObj->consoleMode || !isConsole(traceObj->output);
}

void trSetNoStdout() {
    if (traceObj)
        traceObj->consoleAllowed = false;
}

void trInstallConsoleCallback(trConsole_t routine, void* userData) {
    traceObj->consoleRoutine = routine;
    traceObj->consoleData = userData;
}

void trSetErrorProg(const char* text) {
    constexpr std::size_t LONGEST = 127;
    traceObj->errorProgram = std::string(text).substr(0, LONGEST);
}

const char* trGetErrorProg() {
    return traceObj->errorProgram.c_str();
}

std::FILE* trRouteErrToFile(std::FILE* stream) {
    return traceObj->errorRoute = stream;
}
