// Whether the instance runs, and starting and stopping it.
#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-system.h"
#include "library/system/zol-usercommand.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";

// How long another start or stop may take.
constexpr unsigned long PAUSE = 5000;
// Allows 720 pauses, hence 721 runs at most. The time that the runs themselves take is not
// counted.
constexpr unsigned long LONGEST_WAIT = 60 * 60 * 1000;

// The exit code of the status tool, which stands behind this word in the output; -1 without it.
long statusCode(const ZOL_CString& output) {
    ZOL_CTokenizer lines(output);
    for (ZOL_CString line = lines("\n"); !line.isNull(); line = lines("\n")) {
        if (!line.contains("KDRRC"))
            continue;
        // The first word is dropped and the second converted, so "KDRRC 4" gives 4. Only the first
        // line with the word counts.
        ZOL_CTokenizer words(line.trim());
        words(" ");
        return ZOL_System::atoUINT64(words(" ").data(), 10);
    }
    return -1;
}

// Runs the whole command again as long as its output tells of another start or stop. When the time
// is up, the last return code and output go back as they are, and the caller treats them like any
// other result.
int runWhenFree(const ZOL_CString& command, const ZOL_CString& user, ZOL_CString& output) {
    for (unsigned long waited = 0;; waited += PAUSE) {
        ZOL_UserCommand run(command, user, ZOL_UserCommand::LANG_C);
        const int returnCode = run.run();
        output = run.output();
        if (!output.contains(ZOL_KV7Ctl::KV7STARTSTOPACTIVE) || waited >= LONGEST_WAIT)
            return returnCode;
        ZOL_System::sleep(PAUSE);
    }
}

}  // namespace

// The result is whether the state is the expected one, not whether the instance runs: a stopped
// instance gives true for isExpected false.
bool ZOL_KV7Ctl::isRunning(bool isExpected) {
    ZOL_OPERATION(APPLICATION_MIN);
    // The echo puts the status into the output, because the exit code of the whole line is that of
    // the echo. A partition list that has not been read is empty and takes the short form. In the
    // long one the backslash keeps the outer shell from replacing $? before the runner gets the
    // text.
    const ZOL_CString command = mPartitionList.entries() < 2
                                    ? "kv7pd -edus ; echo KDRRC $? "
                                    : ZOL_CString("kv7_all \"") + BACKUP_CATALOG_PARTITION +
                                          "0<kv7pd -edus ; echo KDRRC \\$? \"";
    ZOL_UserCommand status(command, "", ZOL_UserCommand::LANG_C);
    // Gives false whatever was expected, and logs no state, since none is known.
    if (status.run() != 0)
        return false;
    // Output without the word gives -1 and so counts as not running.
    const bool isRunning = statusCode(status.output()) == 0;
    if (isRunning && !isExpected)
        ZOL_DefaultLog::writeError(ZOL_NlsWrapper_getMessage(1068, "CLONE_INSTANCE_IS_RUNNING"));
    if (!isRunning && isExpected)
        ZOL_DefaultLog::writeError(
            ZOL_NlsWrapper_getMessage(1069, "CLONE_INSTANCE_IS_NOT_RUNNING"));
    return isRunning == isExpected;
}

void ZOL_KV7Ctl::doInstance(const ZOL_CString& action, ZOL_CString& output) {
    ZOL_OPERATION(APPLICATION_MIN);
    const char* name = mInstanceName.data();
    const bool starts = action == START_INSTANCE;
    ZOL_DefaultLog::writeMessage(
        ZOL_NlsWrapper_getMessage(starts ? 6520 : 6524, starts ? "HVT6520I" : "HVT6524I", name));

    switch (runWhenFree(starts ? "kv7start" : "kv7stop", mUser, output)) {
        case 0:
            ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(
                starts ? 6521 : 6525, starts ? "HVT6521I" : "HVT6525I", name));
            return;
        case 1:  // it was so already
            ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(
                starts ? 6529 : 6526, starts ? "HVT6529I" : "HVT6526W", name));
            return;
    }
    // The exception names only the instance, so the tool's output is logged first.
    ZOL_DefaultLog::writeMessage(ZOL_NlsWrapper_getMessage(6538, "HVT6538X", output.data()));
    throw ZOL_Exception(
        ZOL_NlsWrapper_getMessage(starts ? 6523 : 6527, starts ? "HVT6523E" : "HVT6527E", name));
}

// Names of nodes have eight characters at most.
ZOL_CString ZOL_KV7Ctl::getRemoteNodeName() const {
    ZOL_OPERATION(APPLICATION_MIN);
    // Five characters and the prefix SBY make eight. The server db1.site is cut to "db1.s", then
    // at the dot to "db1", and becomes SBYDB1; dbserver7 becomes SBYDBSER.
    ZOL_CString start = mDBServer(0, 5);
    const long dot = start.first('.');
    if (dot > 0)
        start = start(0, dot);
    return ("SBY" + start.toUpper()).trim();
}
