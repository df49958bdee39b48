// Catalogue messages and diagnoses in the trace.
#undef COMPARED_LOOKUPS  // they are defined here
#include <string>

#include "cu/errno-guard.h"
#include "cu/format.h"
#include "cu/text.h"
#include "cu/wide.h"
#include "nls/amsgrtrv.h"
#include "ut/globalrc.h"
#include "ut/logutils.h"
#include "ut/msglog.h"
#include "ut/trace.h"

namespace {

std::string prefixOf(const char* file, unsigned int line) {
    return TR_PREFIX ? formatText("%-20s(%4u): ", file, line) : "";
}

// What is worth a line although its class may be off. A flag can also hold 2, which is no class.
bool isTraced(unsigned char traceClass) {
    return TR_ERROR || (traceClass != 0 && traceClass != 2);
}

// Messages above are logged whatever their severity.
constexpr int LAST_USUAL_NUMBER = 9999;

bool takesDiagnoses() {
    return !TEST_DISABLE_DIAG_LOGMSGS.set && errorLogFile.isOpen() && errorLogFile.loggingActive();
}

int diagnose(unsigned char traceClass, const std::string& text) {
    if (takesDiagnoses()) {
        char* header = nullptr;
        nlsprintf(header, 361);
        LogMsg((takeText(header) + text).c_str());
    }
    if (!trCanOutPut())
        return 0;
    if (isTraced(traceClass))
        trOutTSTrMessage(text.c_str());
    return static_cast<int>(text.size());
}

}  // namespace

int trNlsPrintf(const char* file, unsigned int line, int number, ...) {
    if (!trCanOutPut())
        return 0;
    const ErrnoGuard keepErrno;
    std::va_list args;
    va_start(args, number);
    char* text = nullptr;
    nlLogvsprintf(text, number, args);
    va_end(args);
    return trOutTSTrMessage((prefixOf(file, line) + takeText(text)).c_str());
}

int trNlsLogPrintf(const char* file, unsigned int line, unsigned char traceClass, int number, ...) {
    const ErrnoGuard keepErrno;
    const bool usual = number <= LAST_USUAL_NUMBER;
    if (gRC)
        gRC->set(number);
    std::va_list args;
    va_start(args, number);
    char* formatted = nullptr;
    if (usual)
        nlLogvsprintf(formatted, number, args);
    else
        nlvsprintf(formatted, number, args);
    va_end(args);
    const std::string text = takeText(formatted);
    const int length = static_cast<int>(text.size());

    if (usual) {
        if (isTraced(traceClass))
            trPrintf(file, line, "%s", text.c_str());
        if (traceObj && traceObj->errorRoute)
            std::fputs(text.c_str(), traceObj->errorRoute);
        return length;
    }
    const std::string record = prefixOf(file, line) + text;
    const int logged = LogMsg(record.c_str());
    if (!trCanOutPut())
        return 0;
    if (isTraced(traceClass))
        trOutTSTrMessage(record.c_str());
    return logged != 0 ? -logged : length;
}

int trLogDiagMsg(const char* file, unsigned int line, unsigned char traceClass, const char* format,
                 ...) {
    if (!takesDiagnoses() && !trCanOutPut())
        return 0;
    const ErrnoGuard keepErrno;
    std::va_list args;
    va_start(args, format);
    const std::string text = vformatText(format, args);
    va_end(args);
    return diagnose(traceClass, prefixOf(file, line) + text);
}

int trLogDiagMsg(const char* file, unsigned int line, unsigned char traceClass,
                 const wchar_t* format, ...) {
    if (!takesDiagnoses() && !trCanOutPut())
        return 0;
    const ErrnoGuard keepErrno;
    std::va_list args;
    va_start(args, format);
    const std::wstring text = vformatText(format, args);
    va_end(args);
    return diagnose(traceClass, prefixOf(file, line) + narrowAnyway(text));
}
