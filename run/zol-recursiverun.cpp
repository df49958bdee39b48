#include "run/zol-recursiverun.h"

#include <cstdlib>

#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-usercommand.h"
#include "run/zol-runlog.h"

namespace {

constexpr char SOURCE[] = "zol-recursiverun";
const ZOL_CString& START = ZOL_CheckerCmdline::hostreadyutilOutputStartMarker;

using Facts = ZOL_RecursiveRun::Facts;

Facts readFacts(const ZOL_CString& text) {
    return Facts(ZOL_StringSerialization(text).pop());
}

// "hosta: ... completed ok" or "hosta: ... completed rc=2". The facts in front of it may quote
// other such lines.
int returnCodeOf(const ZOL_CString& statusLine) {
    const ZOL_CString label = "completed rc=";
    const long position = statusLine.last(label);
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

void ZOL_RecursiveRun::add(const char* option, const ZOL_CString& value) {
    mCommand.append(" ").append(option).append(" ").append(ZOL_shellWord(value));
}

void ZOL_RecursiveRun::add(const char* flag) {
    mCommand.append(" ").append(flag).append(" ");
}

Facts ZOL_RecursiveRun::onThisHost() const {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_UserCommand run(mCommand + " -y ", mOwner);
    try {
        run.answer(1);
    } catch (const ZOL_CmdlineException&) {
        ZOL_raiseFailureOf(run.output());
        throw;
    }
    return readFacts(run.outputBehind(START));
}

ZOL_RecursiveRun::Answer ZOL_RecursiveRun::onPartition(const ZOL_CString& partition,
                                                       const ZOL_CString& host) const {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!ZOL_System::isDecimal(partition))
        throw ZOL_IllegalParameterException(partition, "partition", SOURCE, __LINE__);
    const ZOL_CString remoteCommand = "<<+" + partition + "<" + mCommand + " -y 2>&1 ";
    const ZOL_CString command = "kv7_all " + ZOL_shellDoubleQuoted(remoteCommand) + " ";
    ZOL_UserCommand run(command, mOwner, ZOL_UserCommand::LANG_C);
    run.answer();
    const ZOL_CString answer = run.outputBehind(START);

    const auto failure = [&](int returnCode) {
        return ZOL_NlsWrapper_getMessage(6572, "ERROR_FROM_SHELL_COMMAND", returnCode,
                                         command.data(), answer.data(), run.loginOutput().data());
    };
    const long status = answer.last(host + ":");
    if (status < 0)
        throw ZOL_IllegalAccessException(failure(0));
    const int returnCode = returnCodeOf(answer(status));
    const ZOL_CString printed = answer(0, status).trim();
    try {
        return {readFacts("\n" + printed), "", returnCode};
    } catch (const ZOL_Exception&) {
        if (returnCode == 0)
            throw;
        const ZOL_CString log = ZOL_runLogIn(printed);
        if (log.isNull())
            throw ZOL_Exception(failure(returnCode));
        return {Facts(), log, returnCode};
    }
}
