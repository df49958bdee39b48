// Catalogue messages on their way to a caller, who gets the text while the severe ones are logged.
#undef COMPARED_LOOKUPS  // they are defined here
#include <cstdlib>
#include <cstring>
#include <string>

#include "cu/date.h"
#include "cu/errno-guard.h"
#include "cu/text.h"
#include "nls/arguments.h"
#include "nls/settings.h"
#include "unx/psfile.h"
#include "ut/globalrc.h"
#include "ut/logutils.h"
#include "ut/msglog.h"
#include "ut/trace.h"

namespace {

constexpr char SOURCE[] = "ut/msglog";

bool isSevere(unsigned char severity) {
    return severity >= NLS_W;
}

bool carriesTime(unsigned char severity) {
    return isSevere(severity) && getNlsGlobalObjectHandle()->displayFlag == 1;
}

template <typename Char>
void format(Char*& text, int number, std::va_list args, unsigned char& severity) {
    if (gRC)
        gRC->set(number);
    getNlsGlobalObjectHandle()->catalogue.nlVmessage(number, text, args, &severity);
}

template <typename Char>
unsigned char formatAndLog(Char*& text, int number, std::va_list args) {
    unsigned char severity = 0;
    format(text, number, args, severity);
    if (text && isSevere(severity) && errorLogFile.isOpen())
        LogMsg(text);
    return severity;
}

template <typename Char>
void putTimeInFront(Char*& text) {
    char time[40];
    const nfDate date = timeOfMessage();
    std::strcat(dateNfDateToString(&date, time), " ");
    Char* const begin = StrDup(text, time);
    Char* const whole = begin ? StrApp(begin, text) : nullptr;
    if (!whole)
        return std::free(begin);
    std::free(text);
    text = whole;
}

template <typename Char>
int logvsprintf(Char*& text, int number, std::va_list args) {
    const ErrnoGuard keepErrno;
    const unsigned char severity = formatAndLog(text, number, args);
    if (text && carriesTime(severity))
        putTimeInFront(text);
    return static_cast<int>(StrLen(text));
}

template <typename Char>
int logsprintf(Char*& text, int number, std::va_list args) {
    const ErrnoGuard keepErrno;
    formatAndLog(text, number, args);
    return static_cast<int>(StrLen(text));
}

template <typename Char>
Char* logMessage(Char*& text, int number, std::va_list args) {
    logsprintf(text, number, args);
    return text;
}

void printTime() {
    nfDate now;
    char time[32];
    dateLocal(&now);
    pkFputs(dateNfDateToString(&now, time), stdout);
    pkFputs(" ", stdout);
}

// Writes the text of an event wherever its flags ask.
void output(std::uint8_t flags, std::string text, unsigned char severity) {
    if (flags & EVENT_ADD_NEWLINE) {
        TRACE(TR_TEST, "adding newline character to buffer\n");
        text += '\n';
    }
    if (flags & EVENT_TO_STDOUT) {
        if (TEST_CLC_TIMESTAMP.set || carriesTime(severity))
            printTime();
        pkFputs(text.c_str(), stdout);
    }
    if (flags & EVENT_TO_ERROR_LOG)
        LogMsg(text.c_str());
    if (!(flags & EVENT_NOT_TO_SCHEDULE_LOG) && ScheduleMode == 1 &&
        schedLogFile.loggingActive() == 1)
        LogSchedMsg(text.c_str());
    if (flags & EVENT_TO_OUTPUT_ROUTINE)
        msgOut(severity, text.c_str());
}

bool fits(std::size_t needed, std::uint16_t available) {
    TRACE(needed > available && TR_ERROR,
          "nlLogPrintf(): msgSize(%zu) greater than avail(%d); returning.\n", needed, available);
    return needed <= available;
}

}  // namespace

std::uint16_t nlLogPrintf(eventLog_t* event, char* buffer, std::uint16_t available,
                          std::va_list args) {
    const ErrnoGuard keepErrno;
    TRACE(TR_ENTER && TR_DEBUG, "Enter: nlLogPrintf\n");
    TRACE(TR_EVENT, "nlLogPrintf: msg number = %d\n", event->number);
    std::string content;
    if (event->flags & EVENT_WITH_ITEMS) {
        if (!getNlsGlobalObjectHandle()->catalogue.nlEventMessage(event, content, args) ||
            !fits(content.size(), available))
            return 0;
    }
    char* formatted = nullptr;
    unsigned char severity = 0;
    format(formatted, event->number, args, severity);
    if (!formatted) {
        TRACE(TR_ERROR, "nlLogPrintf(): No memory to generate %d message; returning.\n",
              event->number);
        return 0;
    }
    const std::string text = takeText(formatted);
    event->textLength = static_cast<std::uint16_t>(text.size());
    content += text;
    if (!fits(content.size(), available))
        return 0;
    content.copy(buffer, content.size());
    output(event->flags, text, severity);
    return static_cast<std::uint16_t>(content.size());
}

int nlLogvsprintf(char*& text, int number, std::va_list args) {
    return logvsprintf(text, number, args);
}

int nlLogvsprintf(wchar_t*& text, int number, std::va_list args) {
    return logvsprintf(text, number, args);
}

int nlLogsprintf(char*& text, int number, ...) {
    PASS_ON_TO(logsprintf);
}

int nlLogsprintf(wchar_t*& text, int number, ...) {
    PASS_ON_TO(logsprintf);
}

char* nlLogMessage(char*& text, int number, ...) {
    PASS_ON_TO(logMessage);
}

wchar_t* nlLogMessage(wchar_t*& text, int number, ...) {
    PASS_ON_TO(logMessage);
}
