// The records of the error log and the schedule log.
#undef COMPARED_LOOKUPS  // they are defined here
#include "ut/msglog.h"

#include <string>

#include "cu/date.h"
#include "cu/errno-guard.h"
#include "cu/rc.h"
#include "cu/wide.h"
#include "nls/settings.h"
#include "ut/logutils.h"

int ScheduleMode = 0;

namespace {

std::string dated(const nfDate& time, const char* text) {
    char dateAndTime[32];
    return std::string(dateNfDateToString(&time, dateAndTime)) + ' ' + text;
}

// The message with this number announces nothing that a schedule log should keep.
bool isSilent(const nlsMsg* lastMessage) {
    constexpr unsigned int NOTHING_TO_REPORT = 11025;
    return lastMessage && lastMessage->number == NOTHING_TO_REPORT;
}

bool endsLine(const std::string& text) {
    return !text.empty() && text.back() == '\n';
}

}  // namespace

int LogMsg(const char* text) {
    if (!text)
        return RC_INVALID_PARM;
    if (!errorLogFile.loggingActive())
        return 0;
    if (!nls_mutex)
        return RC_INVALID_PARM;
    if (!errorLogFile.isOpen())
        return 0;
    const ErrnoGuard keepErrno;
    pkAcquireMutexNested(nls_mutex);
    nfDate now;
    dateLocal(&now);
    errorLogFile.SetTimeOfLastMsg(now);
    const std::string record = dated(now, text);
    const bool written = errorLogFile.write(endsLine(record) ? record : record + '\n');
    pkReleaseMutexNested(nls_mutex);
    return written ? static_cast<int>(record.size()) : RC_LOG_WRITE_FAILED;
}

int LogMsg(const wchar_t* text) {
    return text ? LogMsg(narrowAnyway(text).c_str()) : RC_INVALID_PARM;
}

int LogSchedMsg(const char* text) {
    nlsGlobalObject_t* const settings = getNlsGlobalObjectHandle();
    if (!text || !schedLogFile.loggingActive() || !schedLogFile.isOpen() ||
        isSilent(settings->catalogue.localCache))
        return 0;
    const ErrnoGuard keepErrno;
    nfDate now;
    dateLocal(&now);
    const std::string piece = settings->schedLineStart ? dated(now, text) : text;
    schedLogFile.write(piece);
    settings->schedLineStart = endsLine(piece);
    return 0;
}

int LogSchedMsg(const wchar_t* text) {
    return text ? LogSchedMsg(narrowAnyway(text).c_str()) : 0;
}

int LogAuditMsg(const char*) {
    return 0;
}

int LogAuditMsg(const wchar_t*) {
    return 0;
}

void SetMsgLoggingMode(int mode) {
    errorLogFile.setLoggingActive(static_cast<unsigned int>(mode));
    schedLogFile.setLoggingActive(static_cast<unsigned int>(mode));
}

nfDate timeOfMessage() {
    nfDate time = errorLogFile.GetTimeOfLastMsg();
    if (!errorLogFile.isOpen())
        dateLocal(&time);
    return time;
}
