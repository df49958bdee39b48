#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstring>

#include "checker/hostreadyutil.h"
#include "checker/zol-check.h"
#include "collectors/zol-collectorfactory.h"
#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-time.h"
#include "library/system/zol-descriptor.h"
#include "library/system/zol-file.h"
#include "library/system/zol-filelogwriter.h"
#include "library/system/zol-removedonsignal.h"
#include "library/system/zol-safeframe.h"
#include "library/system/zol-system.h"
#include "osadapter/zol-pythonexception.h"
#include "report/zol-msgcontextprereqchecker.h"
#include "run/zol-checkercmdline.h"
#include "run/zol-runlog.h"

namespace {

constexpr char SOURCE[] = "main";

// What the caller learns. A failure leaves what was reached before.
struct Outcome {
    ZOL_CString result = ZOL_Check::ERROR;
    int returnCode = 2;
};

// A mask that takes rights from the process itself would leave directories and files that no later
// run can use.
void keepOwnRights() {
    umask(umask(S_IRWXG | S_IRWXO) & ~S_IRWXU);
}

// The caller may have closed standard output. The next file to be opened would take its place and
// receive the result.
void occupyStandardStreams() {
    int file;
    do
        file = open("/dev/null", O_RDONLY);
    while (file != -1 && file <= STDERR_FILENO);
    close(file);
}

// Some runs go on as the database owner, with his libraries and the terminal. Through a descriptor
// for reading and writing, as terminals are open, a process that they leave behind could read what
// root types later on.
void keepTerminalInput() {
    const ZOL_Descriptor nothing(open("/dev/null", O_RDONLY | O_CLOEXEC));
    dup2(nothing.get(), STDIN_FILENO);
    for (int output : {STDOUT_FILENO, STDERR_FILENO}) {
        if (!isatty(output))
            continue;
        const ZOL_CString path = ZOL_Descriptor::pathOf(output);
        const ZOL_Descriptor terminal(open(path.data(), O_WRONLY | O_NOCTTY | O_CLOEXEC));
        if (terminal.isValid())
            dup2(terminal.get(), output);
    }
}

// The program's files lie beside it, and perhaps not beside a link to it.
void followLink(char** argv) {
    if (!ZOL_System::doesDirExist(ZOL_System::getInstallDirectory() + "/EN_US"))
        argv[0] = ::strdup(ZOL_File::symLink("/proc/self/exe").data());
}

void openCatalogue() {
    auto* context = new ZOL_MsgContextPrereqChecker(0, "");
    HostreadyUtil::rememberContextPointer.append(context);
    ZOL_NlsWrapper_init("kdr.cat", ZOL_System::getInstallDirectory().data(), false, context);
}

void run(ZOL_CheckerCmdline& params, const ZOL_Time& start,
         ZOL_CountedPointer<ZOL_LogWriter>& console, Outcome& outcome) {
    console = ZOL_DefaultLog::addToDefault(new ZOL_FileLogWriter(L"PXL", 4, stdout, nullptr));
    if (params.parse()) {
        outcome = {"", 0};
        return;
    }
    params.validateLogDir();
    int argc;
    char** argv;
    ZOL_System::getArgs(argc, argv);
    ZOL_DefaultTrace::registerCommandlineArguments(argc, argv);
    HostreadyUtil::initTrace(params, start);
    HostreadyUtil::initLogging(params, start);
    params.validate();

    outcome.result = HostreadyUtil::executeFunction(params, start);
    if (!params.isLocalOnlyFunction())
        outcome.result.prepend(ZOL_CheckerCmdline::hostreadyutilOutputStartMarker + "\n");
    // The function is done. What fails now is one more error for the log.
    outcome.returnCode = 1;
    ZOL_CollectorFactory::saveAndDelete(params);
    outcome.returnCode = HostreadyUtil::printOperationEnd(params, start, 0);
    if (params.getFunctionCode() == ZOL_CheckerCmdline::PRINT_CLOSE_MESSAGE)
        outcome.result = ZOL_System::toCString(static_cast<long>(params.getEndTime()));
    console->writeMessage(ZOL_MsgString(ZOL_MsgString::NON_CATALOGED_ID,
                                        ZOL_WString(outcome.result + "\n", ZOL_WString::ascii)));
    ZOL_DefaultTrace::endTrace();
}

// A run that answers to another one has no log but its output.
void printResult(const Outcome& outcome) {
    std::fputs((outcome.result + "\n" + ZOL_runLog()).data(), stdout);
}

// The reason comes last, or it would leave the screen with the usage text behind it.
void explainWrongCall(const ZOL_Exception& failure, const Outcome& outcome,
                      const ZOL_CountedPointer<ZOL_LogWriter>& console,
                      ZOL_CheckerCmdline& params) {
    ZOL_DefaultLog::changeLogWriter({}, console);
    ZOL_DefaultLog::writeError(failure.getMessage());
    params.printUsage();
    printResult(outcome);
    std::fflush(stdout);
    std::fputs(failure.getMessage().toAscii().data(), stderr);
}

void printFailure(const ZOL_Exception& failure, const Outcome& outcome) {
    ZOL_DefaultLog::writeError(ZOL_messageForUsers(failure));
    printResult(outcome);
}

void cleanUp(const ZOL_CString& locale) {
    // The writers put down what they still hold.
    ZOL_DefaultLog::clear();
    for (long i = 0; i < HostreadyUtil::rememberContextPointer.entries(); ++i)
        delete HostreadyUtil::rememberContextPointer[i];
    HostreadyUtil::rememberContextPointer.clear();
    HostreadyUtil::setLC_ALL(locale);
}

}  // namespace

int main(int argc, char** argv) {
    ZOL_enterSafeFrame();
    keepOwnRights();
    occupyStandardStreams();
    keepTerminalInput();
    // Inherited as ignored, it would hide the return codes of all commands.
    std::signal(SIGCHLD, SIG_DFL);
    ZOL_RemovedOnSignal::begin();
    const ZOL_Time start;
    ZOL_System::setArgs(argc, argv);

    Outcome outcome;
    ZOL_CString locale;
    try {
        ZOL_StackTraceMark::initialize();
        locale = HostreadyUtil::unsetLC_ALL();
        followLink(argv);
        openCatalogue();
    } catch (...) {
        printResult(outcome);
        cleanUp(locale);
        return outcome.returnCode;
    }

    ZOL_CheckerCmdline params;
    ZOL_CountedPointer<ZOL_LogWriter> console;
    try {
        run(params, start, console, outcome);
    } catch (const ZOL_CmdlineException& e) {
        if (e.isFromShellCommand())
            printFailure(e, outcome);
        else
            explainWrongCall(e, outcome, console, params);
    } catch (const ZOL_Exception& e) {
        printFailure(e, outcome);
    } catch (...) {
        printFailure(ZOL_UnknownException(L"(...)", SOURCE, __LINE__), outcome);
    }
    cleanUp(locale);
    // A result that nobody got is none.
    if (std::fflush(stdout) != 0 || std::ferror(stdout))
        return 2;
    return outcome.returnCode;
}
