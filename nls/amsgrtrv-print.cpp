// Printing messages, and logging the severe ones.
#undef COMPARED_LOOKUPS  // they are defined here
#include <unistd.h>

#include <cstdlib>
#include <memory>

#include "nls/amsgrtrv.h"
#include "nls/settings.h"
#include "unx/psfile.h"
#include "unx/stream.h"
#include "ut/globalrc.h"
#include "ut/logutils.h"
#include "ut/msglog.h"

namespace {

// The texts come from calloc in newText, so they must go back through std::free and not delete.
struct Free {
    void operator()(char* text) const { std::free(text); }
};
using HeapText = std::unique_ptr<char, Free>;

void offerReturnCode(int number) {
    if (gRC)
        gRC->set(number);
}

void printTime(std::FILE* stream) {
    const nfDate time = timeOfMessage();
    char dateText[16];
    char timeText[16];
    dateFmt(&time, dateText, timeText);
    std::fprintf(stream, "%s %s ", dateText, timeText);
}

// What happens to a text before it is printed.
void logText(std::FILE* stream, const char* text, unsigned char severity) {
    // The schedule log receives messages of every severity; the check below only holds back the
    // error log and the time.
    if (ScheduleMode == 1 && schedLogFile.loggingActive())
        LogSchedMsg(text);
    if (severity <= NLS_I)
        return;
    if (errorLogFile.isOpen())
        LogMsg(text);
    // The time goes out here, ahead of the text, because the callers print only after logText
    // returns.
    if (getNlsGlobalObjectHandle()->displayFlag == 1 && isConsole(stream))
        printTime(stream);
}

// The result is null if no text could be made, and both callers then print and log nothing.
HeapText format(int number, std::va_list args, unsigned char& severity) {
    char* text = nullptr;
    getNlsGlobalObjectHandle()->catalogue.nlVmessage(number, text, args, &severity);
    return HeapText(text);
}

}  // namespace

// The return code is offered only once a text exists, unlike in nlfprintf. The text leaves through
// msgOut, by severity; the stream merely decides whether the time is printed.
int nlvfprintf(std::FILE* stream, int number, std::va_list args) {
    const ErrnoGuard keepErrno;
    unsigned char severity = 0;
    const HeapText text = format(number, args, severity);
    if (!text)
        return 0;
    offerReturnCode(number);
    logText(stream, text.get(), severity);
    if (getNlsGlobalObjectHandle()->clientType != ctCLAPI)
        msgOut(severity, text.get());
    return 0;
}

int nlprintf(int number, ...) {
    std::va_list args;
    va_start(args, number);
    nlvfprintf(stdout, number, args);
    va_end(args);
    return 0;
}

int nlfprintf(std::FILE* stream, int number, ...) {
    const ErrnoGuard keepErrno;
    // Offered before the lookup, so the number is set even if the message cannot be found.
    offerReturnCode(number);
    std::va_list args;
    va_start(args, number);
    unsigned char severity = 0;
    const HeapText text = format(number, args, severity);
    va_end(args);
    if (!text)
        return 0;
    logText(stream, text.get(), severity);
    // For a ctCLAPI client only the console stays silent; a text meant for another stream is still
    // written.
    if (getNlsGlobalObjectHandle()->clientType != ctCLAPI || !isConsole(stream))
        pkFputs(text.get(), stream);
    return 0;
}
