/*
 * Maps message numbers to return codes and keeps the highest in three counters under one mutex.
 * set finds the code with codeOf, and raise lifts the counters that are lower. Their order, rc <=
 * rcMacroMax <= rcMax, carries the rest: raise needs to test just the first, and clear keeps the
 * order by zeroing from the front. Without the mutex set and overrideMaxRCs change nothing, while
 * reads and clears go on.
 */
#include "ut/globalrc.h"

#include <algorithm>
#include <iterator>

#include "cu/format.h"
#include "nls/amsgrtrv.h"
#include "ut/enterexit.h"
#include "ut/trace.h"

GlobalRC* gRC = nullptr;
GlobalRC* GlobalRC::instanceP = nullptr;

namespace {

constexpr char SOURCE[] = "ut/globalrc";

const char* const NAMES[] = {"rc", "rcMacroMax", "rcMax"};

constexpr int NOTE = 4;
constexpr int WARNING = 8;
constexpr int FAILURE = 12;

constexpr int AUDIT_LOG_FAILED = 2046;
constexpr int INTERNAL_ERROR = 9999;

// Messages that are worth a code of their own, whatever their severity. Sorted.
constexpr int NOTES[] = {
    326,   1086,  1115,  1136,  1147,  1154,  1159,  1228,  1242,  1243,  1269,  1413,  1469,
    1753,  1754,  1802,  1803,  1804,  1946,  1947,  2838,  3008,  5154,  5279,  5823,  9085,
    9098,  9101,  9134,  9137,  9256,  9288,  9289,  9290,  9294,  9733,  9951,  9958,  14005,
    14007, 14008, 14017, 14018, 14025, 14037, 14042, 14044, 14045, 14077, 14084, 14973, 14987,
};

int codeOfSeverity(int severity) {
    switch (severity) {
        case NLS_K:
        case NLS_E:
        case NLS_S:
            return FAILURE;
        case NLS_W:
            return WARNING;
        default:
            return 0;
    }
}

// The list wins over the severity. For 2046 a set TEST_AUDITLOGRC decides: 4 gives 4, 0 gives
// WARNING; when it is not set the code is FAILURE.
int codeOf(int messageNumber) {
    if (std::binary_search(std::begin(NOTES), std::end(NOTES), messageNumber))
        return NOTE;
    if (messageNumber == AUDIT_LOG_FAILED && TEST_AUDITLOGRC.set)
        return TEST_AUDITLOGRC.value >= 1 ? TEST_AUDITLOGRC.value : WARNING;
    if (messageNumber == AUDIT_LOG_FAILED || messageNumber == INTERNAL_ERROR)
        return FAILURE;
    return codeOfSeverity(nlGetMsgSev(messageNumber));
}

// Traces an operation's beginning and end.
class Operation {
public:
    explicit Operation(const char* name) : name(name) { trace("entry"); }
    ~Operation() { trace("exit"); }
    Operation(const Operation&) = delete;
    Operation& operator=(const Operation&) = delete;

private:
    void trace(const char* place) const {
        TRACE(TR_EXTRC_DETAIL, "GlobalrC::%s() %s.\n", name, place);
    }

    const char* name;
};

}  // namespace

GlobalRC* GlobalRC::Instance() {
    if (!instanceP)
        instanceP = new GlobalRC;
    return instanceP;
}

GlobalRC::GlobalRC() : mutex(pkCreateMutex()) {}

GlobalRC::~GlobalRC() {
    pkDestroyMutex(mutex);
    // The next Instance() creates a new keeper instead of handing out this one.
    instanceP = nullptr;
}

int GlobalRC::set(int messageNumber) {
    const Operation operation("set");
    const int code = codeOf(messageNumber);
    TRACE(TR_EXTRC_DETAIL, "msgNum = %d.\n", messageNumber);
    TRACE(TR_EXTRC_DETAIL, "msgRC = %d.\n", code);
    if (!acquire())
        return 0;
    const int raised = raise(messageNumber, code);
    // A result of 0 does not prove that nothing changed: after a failed release the counters keep
    // the new code.
    return release() ? raised : 0;
}

int GlobalRC::get() {
    return read(RC, "get");
}

int GlobalRC::getMacroMax() {
    return read(MACRO_MAX, "getMacroMax");
}

int GlobalRC::getMax() {
    return read(MAX, "getMax");
}

int GlobalRC::clearRC() {
    return clear(RC, "clearRC");
}

int GlobalRC::clearMacroRC() {
    return clear(MACRO_MAX, "clearMacroRC");
}

int GlobalRC::clearAllRC() {
    return clear(MAX, "clearAllRC");
}

// Can lower the codes as well: 4 over 0, 8, 12 gives 4, 4, 4. Mutex failures are just traced here,
// without the message that acquire and release issue.
int GlobalRC::overrideMaxRCs(int value) {
    const TREnterExit<char> trace(SOURCE, __LINE__, "GlobalRC::overrideMaxRCs()");
    if (pkAcquireMutex(mutex) != 0) {
        TRACE(TR_EXTRC, "%s: Unable to acquire global rc mutex\n", trace.name());
        return 0;
    }
    TRACE(TR_EXTRC_DETAIL, "%s: Before processing, overrideRC = %d, %s.\n", trace.name(), value,
          values().c_str());
    std::fill(std::begin(counters), std::end(counters), value);
    TRACE(TR_EXTRC, "%s: rc = rcMacroMax = rcMax = %d.\n", trace.name(), value);
    if (pkReleaseMutex(mutex) != 0) {
        TRACE(TR_EXTRC, "%s: Unable to release global rc mutex\n", trace.name());
        return 0;
    }
    return 1;
}

// The caller holds the mutex. If the lowest counter already reaches the code, the others do too.
// With 0, 8, 12 a code of 8 gives 8, 8, 12 and returns 1; the next 8 returns 0.
int GlobalRC::raise(int messageNumber, int code) {
    TRACE(TR_EXTRC_DETAIL, "Before processing, %s.\n", values().c_str());
    if (counters[RC] >= code)
        return 0;
    TRACE(TR_EXTRC, "msgNum = %d changed the Global RC.\n", messageNumber);
    TRACE(TR_EXTRC, "Old values: %s.\n", values().c_str());
    for (int& counter : counters)
        counter = std::max(counter, code);
    TRACE(TR_EXTRC, "New values: %s.\n", values().c_str());
    TRACE(TR_EXTRC_DETAIL, "After processing, %s.\n", values().c_str());
    return 1;
}

int GlobalRC::read(Counter counter, const char* name) {
    const Operation operation(name);
    // A failed acquire does not stop the read; release must not run then, as the lock is not held.
    const bool held = acquire();
    const int value = counters[counter];
    TRACE(TR_EXTRC_DETAIL, "%s = %d.\n", NAMES[counter], value);
    if (held)
        release();
    return value;
}

int GlobalRC::clear(Counter last, const char* name) {
    const Operation operation(name);
    const bool held = acquire();
    TRACE(TR_EXTRC_DETAIL, "Before processing, %s.\n", values(last).c_str());
    // The last counter is included: clearMacroRC turns 8, 8, 12 into 0, 0, 12.
    std::fill(counters, counters + last + 1, 0);
    TRACE(TR_EXTRC_DETAIL, "After processing, %s.\n", values(last).c_str());
    if (held)
        release();
    return 1;
}

// With MACRO_MAX the text is, for example, "rc = 0, rcMacroMax = 8".
std::string GlobalRC::values(Counter last) const {
    std::string text;
    for (int at = 0; at <= last; ++at)
        text += formatText("%s%s = %d", at == 0 ? "" : ", ", NAMES[at], counters[at]);
    return text;
}

bool GlobalRC::acquire() {
    if (pkAcquireMutex(mutex) == 0)
        return true;
    reportFailure("Unable to acquire global rc mutex\n");
    return false;
}

bool GlobalRC::release() {
    if (pkReleaseMutex(mutex) == 0)
        return true;
    reportFailure("Unable to release global rc mutex\n");
    return false;
}

void GlobalRC::reportFailure(const char* text) {
    TRACE(TR_EXTRC, "%s", text);
    if (reporting)
        return;
    // The report can come back through set, whose acquire may fail again. The flag stops that
    // second pass after its trace line; without it the two would call each other without end.
    reporting = true;
    nlprintf(9999, SOURCE, __LINE__, text);
    reporting = false;
}
