/*
 * Puts together the command line of another checker run, starts it as the owner and turns what it
 * prints into facts or a log. The constructor and add() extend mCommand, a start function wraps it
 * and fills mStarted, and answer() reads from there. So options have to be added before the start,
 * and answer() needs a start before it. For a host, answer() also splits off the partition
 * runner's status line before answerFrom() decodes the rest.
 */
#include "run/zol-recursiverun.h"

#include <algorithm>
#include <csignal>
#include <cstdlib>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "run/zol-runlog.h"

namespace {

constexpr char SOURCE[] = "zol-recursiverun";
// Binding the reference does not read the string, so the order in which the statics of the two
// source files are constructed does not matter.
const ZOL_CString& START = ZOL_CheckerCmdline::hostreadyutilOutputStartMarker;

// A host waits for its partitions, and has to tell which of them does not answer.
constexpr int MINUTES_FOR_PARTITION = 5;
constexpr int MINUTES_FOR_HOST = 15;
// Of the limit. A run that does not end when it is asked to is killed, and the limit with it;
// behind su the signal's number is 128 more.
constexpr int OUT_OF_TIME[] = {124, SIGKILL, 128 + SIGKILL};

// The partition goes into the command without quotes, unlike the values given to add(), so this
// check must come before the text is put together.
void requireNumber(const ZOL_CString& partition) {
    if (!ZOL_System::isDecimal(partition))
        throw ZOL_IllegalParameterException(partition, "partition", SOURCE, __LINE__);
}

// "hosta: ... completed ok" or "hosta: ... completed rc=2". The facts in front of it may quote
// other such lines.
int returnCodeOf(const ZOL_CString& statusLine) {
    const ZOL_CString label = "completed rc=";
    const long position = statusLine.last(label);
    // "completed rc=2" gives 2, and a line without the label counts as 0.
    return position < 0 ? 0 : std::atoi(statusLine(position + label.length()).data());
}

}  // namespace

ZOL_RecursiveRun::ZOL_RecursiveRun(const ZOL_CString& program,
                                   ZOL_CheckerCmdline::HOSTREADYUTIL_FCT function,
                                   const ZOL_CString& owner)
    : mOwner(owner), mCommand(ZOL_shellWord(program)) {
    add("-f", ZOL_CheckerCmdline::getFunctionName(function));
    add("-u", owner);
}

// Only the value is quoted as one shell word; the option is appended as it stands.
void ZOL_RecursiveRun::add(const char* option, const ZOL_CString& value) {
    mCommand.append(" ").append(option).append(" ").append(ZOL_shellWord(value));
}

void ZOL_RecursiveRun::add(const char* flag) {
    mCommand.append(" ").append(flag).append(" ");
}

void ZOL_RecursiveRun::start() {
    start(mCommand + " -y ");
}

void ZOL_RecursiveRun::startForPartition(const ZOL_CString& partition) {
    requireNumber(partition);
    mNoAnswer = ZOL_NlsWrapper_getMessage(6581, "NO_ANSWER_FROM_PARTITION", partition.data(),
                                          MINUTES_FOR_PARTITION)
                    .toAscii();
    // timeout executes its argument without a shell, so the variable has to be set through env.
    startWithin(MINUTES_FOR_PARTITION, "env KV7NODE=" + partition + " " + mCommand + " -y ");
}

void ZOL_RecursiveRun::startOnHost(const ZOL_CString& host, const ZOL_CString& partition) {
    requireNumber(partition);
    mHost = host;
    mNoAnswer =
        ZOL_NlsWrapper_getMessage(6582, "NO_ANSWER_FROM_HOST", host.data(), MINUTES_FOR_HOST)
            .toAscii();
    const ZOL_CString remoteCommand =
        ZOL_KV7Ctl::BACKUP_CATALOG_PARTITION + partition + "<" + mCommand + " -y 2>&1 ";
    // Quoted once more so that kv7_all gets one word; otherwise the shell here would itself act on
    // the "<" and the "2>&1".
    startWithin(MINUTES_FOR_HOST, "kv7_all " + ZOL_shellDoubleQuoted(remoteCommand) + " ");
}

void ZOL_RecursiveRun::startWithin(int minutes, const ZOL_CString& command) {
    // Kept without the limit, because failure() quotes mCommand.
    mCommand = command;
    start("timeout -k 5 " + ZOL_System::toCString(minutes) + "m " + command,
          ZOL_UserCommand::LANG_C);
}

// Nothing stands between the command and whoever ends it.
void ZOL_RecursiveRun::start(const ZOL_CString& command, int options) {
    mStarted.emplace("exec " + command, mOwner, options);
    mStarted->start();
}

ZOL_RecursiveRun::Answer ZOL_RecursiveRun::answer() {
    ZOL_OPERATION(APPLICATION_MIN);
    const int returnCode = mStarted->run();
    const bool isOutOfTime = std::count(std::begin(OUT_OF_TIME), std::end(OUT_OF_TIME), returnCode);
    // Only a run with a limit has set mNoAnswer; without one, 124 is judged like any other code.
    if (isOutOfTime && !mNoAnswer.isNull())
        return {Facts(), mNoAnswer, returnCode};
    const ZOL_CString printed = mStarted->outputBehind(START);
    if (mHost.isNull())
        return answerFrom(printed, returnCode);
    const long status = printed.last(mHost + ":");
    // This code is the one of the command started here. The checker's own code on the host stands
    // in the status line, so both have to be looked at.
    if (returnCode != 0 || status < 0)
        throw failure(returnCode, printed);
    return answerFrom(printed(0, status), returnCodeOf(printed(status)));
}

ZOL_RecursiveRun::Answer ZOL_RecursiveRun::answerFrom(const ZOL_CString& printed,
                                                      int returnCode) const {
    try {
        return {Facts(ZOL_StringSerialization("\n" + printed.trim()).pop()), "", returnCode};
    } catch (const ZOL_Exception&) {
        // A run that reports success must have sent facts, so the error in decoding them goes on
        // to the caller. With any other code the output is searched for a log instead.
        if (returnCode == 0)
            throw;
        const ZOL_CString log = ZOL_runLogIn(printed);
        if (log.isNull())
            throw failure(returnCode, printed);
        return {Facts(), log, returnCode};
    }
}

ZOL_Exception ZOL_RecursiveRun::failure(int returnCode, const ZOL_CString& printed) const {
    return ZOL_Exception(ZOL_NlsWrapper_getMessage(6572, "ERROR_FROM_SHELL_COMMAND", returnCode,
                                                   mCommand.data(), printed.data(),
                                                   mStarted->loginOutput().data()));
}

ZOL_RecursiveRun::Facts ZOL_RecursiveRun::facts() {
    const Answer answer = this->answer();
    // The return code is not looked at: facts that came with code 1 are returned like any others.
    if (!answer.facts.isValid())
        ZOL_raiseFailureOf(answer.log);
    return answer.facts;
}
