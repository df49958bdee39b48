#include "ut/trace.h"

TraceObject* traceObj = nullptr;

int trCanOutPut() {
    if (!traceObj || !traceObj->output || !traceObj->tracingOn)
        return 0;
    const bool toConsole = traceObj->output == stdout || traceObj->output == stderr;
    return traceObj->consoleAllowed || traceObj->consoleMode || !toConsole;
}

int trVPrintf(const char*, unsigned int, const char*, std::va_list) {
    return 0;
}
