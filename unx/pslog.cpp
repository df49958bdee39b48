// The system log.
#undef COMPARED_LOOKUPS  // they are defined here
#include <syslog.h>

#include <cstdarg>
#include <cstdlib>

#include "nls/amsgrtrv.h"
#include "unx/psfile.h"
#include "ut/globalrc.h"

void psLogMsg(int severity, const char* text, int enabled) {
    constexpr int SENT = 7;
    constexpr int LONGEST = 8783;
    // The text is an argument, not the format, so percent signs in it are harmless.
    if (enabled && severity == SENT)
        syslog(LOG_ERR, "%.*s", LONGEST, text);
}

int psLogNlsMsg(int number, int severity, int enabled, ...) {
    // The number is recorded even if logging is not enabled.
    if (gRC)
        gRC->set(number);
    if (!enabled)
        return -1;
    std::va_list args;
    va_start(args, enabled);
    char* text = nullptr;
    nlvsprintf(text, number, args);
    va_end(args);
    if (!text)
        return -1;
    psLogMsg(severity, text, enabled);
    std::free(text);
    // 0 means that the text was found; psLogMsg may still have dropped it for its severity.
    return 0;
}
