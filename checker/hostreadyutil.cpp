/*
 * Frames a run: LC_ALL is emptied at its beginning, and at its end the exit code is worked out and
 * the closing messages are written. main keeps what unsetLC_ALL returns and hands it to setLC_ALL
 * when it cleans up. printOperationEnd needs the function done and the default log still in place,
 * because it judges the run by what that log contains.
 */
#include "checker/hostreadyutil.h"

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-time.h"
#include "library/system/zol-system.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "hostreadyutil";

// Runs that are a part of another one, or whose output somebody else frames, end silently.
bool endsSilently(ZOL_CheckerCmdline& params) {
    // This concerns the message with the return code, which then goes to the trace.
    // PRINT_CLOSE_MESSAGE still logs the end and the duration.
    switch (params.getFunctionCode()) {
        case ZOL_CheckerCmdline::PRINT_START_MESSAGE:
        case ZOL_CheckerCmdline::PRINT_CLOSE_MESSAGE:
        case ZOL_CheckerCmdline::GET_STORAGE_TYPE:
            return true;
        default:
            return params.isRecursive();
    }
}

ZOL_MsgString returnCodeMessage(int returnCode) {
    return ZOL_NlsWrapper_getMessage(24, "HVT0024I", returnCode);
}

ZOL_MsgString endMessage(const ZOL_Time& end) {
    return ZOL_NlsWrapper_getMessage(20, "HVT0020I", end.asString("%c").data());
}

ZOL_MsgString durationMessage(long seconds) {
    return ZOL_NlsWrapper_getMessage(21, "HVT0021I",
                                     ZOL_System::durationToString(seconds).toAscii().data());
}

}  // namespace

const ZOL_CString HostreadyUtil::LC_ALL_ENV = "LC_ALL";
ZOL_List<ZOL_MsgContext*> HostreadyUtil::rememberContextPointer;

ZOL_CString HostreadyUtil::unsetLC_ALL() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString old = ZOL_System::getenv(LC_ALL_ENV);
    if (!old.isNull())
        setLC_ALL("");
    ZOL_TRACE_VALUE(APPLICATION_MIN, old);
    return old;
}

void HostreadyUtil::setLC_ALL(const ZOL_CString& value) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_System::setenv(LC_ALL_ENV, value);
    ZOL_TRACE_VALUE(APPLICATION_MIN, ZOL_System::getenv(LC_ALL_ENV));
}

int HostreadyUtil::printOperationEnd(ZOL_CheckerCmdline& params, const ZOL_Time& start,
                                     int returnCode) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (params.isAnswerOnlyFunction())
        return returnCode;

    const ZOL_CountedPointer<ZOL_LogWriter> log = ZOL_DefaultLog::getDefault();
    // Only 0 is changed: one warning makes it 1, while a code that already reports a failure
    // stays.
    if (returnCode == 0 && (log->containsError() || log->containsWarning()))
        returnCode = 1;
    if (endsSilently(params))
        ZOL_TRACE(ALL, returnCodeMessage(returnCode).toAscii());
    else
        ZOL_DefaultLog::writeInfo(returnCodeMessage(returnCode));

    // Taken once, so that the messages and the stored end time agree.
    const ZOL_Time end;
    if (params.getFunctionCode() == ZOL_CheckerCmdline::PRINT_CLOSE_MESSAGE) {
        // main returns this time as the result of the function.
        params.setEndTime(end.seconds());
        ZOL_DefaultLog::writeInfo(endMessage(end));
        // Counts from the start time on the command line, not from the start of this run: 1000 and
        // 1130 give 130 seconds.
        ZOL_DefaultLog::writeInfo(
            durationMessage(end.seconds() - static_cast<long>(params.getStartTime())));
        ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(13915, "PREREQCHECKER_CHECKLIST_HINT"));
    } else {
        ZOL_TRACE(ALL, endMessage(end).toAscii());
    }
    // Spares making the message when nobody traces. This duration is that of the present run
    // alone.
    if (ZOL_DefaultTrace::isTraced(ALL)) {
        const ZOL_MsgString duration = durationMessage(end.seconds() - start.seconds());
        ZOL_TRACE(ALL, duration.toAscii());
    }
    return returnCode;
}
