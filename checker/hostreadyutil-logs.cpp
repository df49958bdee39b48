/*
 * Decides where a run puts its trace and its messages. initTrace comes before initLogging, which
 * names the trace file in a message and sends the header to the trace when it does not belong in
 * the log. The two share the name of the trace file through the command line. A run that answers
 * to another one opens no log files: its messages are kept, and main prints them behind the
 * result.
 */
#include <sys/stat.h>
#include <ext/stdio_filebuf.h>

#include <cerrno>
#include <cstdio>
#include <ostream>
#include <utility>

#include "checker/hostreadyutil.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-errnoexception.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-time.h"
#include "library/system/zol-filelogwriter.h"
#include "library/system/zol-system.h"
#include "library/system/zol-uidguard.h"
#include "report/zol-preregcheckxmllogwriter.h"
#include "run/zol-checkercmdline.h"
#include "run/zol-openlog.h"
#include "run/zol-runlog.h"

namespace {

constexpr char SOURCE[] = "hostreadyutil";

// hostreadybin.dbhost1.3.get_fs_type.20170216143005.trace, without the 3 where no partition is
// named.
ZOL_CString traceName(ZOL_CheckerCmdline& params, const ZOL_Time& start) {
    // The replacement at the end covers the whole name: a partition given as ../3 becomes .._3.
    ZOL_CString name = ZOL_System::basename(params.getExecutable(), "");
    name.append(".").append(ZOL_System::getHostname());
    if (!params.getPartition().isNull())
        name.append(".").append(params.getPartition());
    name.append(".").append(params.getFunction());
    name.append(".").append(start.asString("%Y%m%d%H%M%S")).append(".trace");
    // The caller's texts must not lead out of the directory.
    return name.replaceAll("/", "_");
}

ZOL_CString traceFile(ZOL_CheckerCmdline& params, const ZOL_Time& start) {
    // Only a recursive run takes over the file it is given, and so adds to the trace of the run
    // that started it. Other runs make a name from their own start time.
    if (params.isRecursive() && !params.getTraceFile().isNull())
        return params.getTraceFile();
    return ZOL_System::getFullPathName(traceName(params, start), params.getLogDir());
}

// Recursive runs append to this trace as the owner of the database. He may have put a program of
// root in its place: what others can change is no program any more.
void letOthersWrite(const ZOL_Descriptor& file) {
    // A file with mode 0755 loses its execute bits and gains write rights for group and others,
    // which gives 0666. One that has 0666 already is left alone.
    constexpr unsigned int OTHERS = S_IWGRP | S_IWOTH;
    constexpr unsigned int PROGRAM = S_ISUID | S_ISGID | S_IXUSR | S_IXGRP | S_IXOTH;
    // Stands until the function ends, so fstat and fchmod both run under it. errno is read before
    // the guard's destructor can change it.
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    struct stat status;
    if (fstat(file.get(), &status) != 0 ||
        ((status.st_mode & OTHERS) != OTHERS &&
         fchmod(file.get(), (status.st_mode & ~PROGRAM) | OTHERS) != 0))
        throw ZOL_ErrnoException(errno, SOURCE, __LINE__);
}

// Never deleted: destructors trace until the process is gone.
std::ostream* traceStream(ZOL_Descriptor file) {
    // The initializer runs once. The first descriptor passes to the stream through release; a
    // later call would get the same stream, and its own file would not be used.
    static std::ostream* const stream = new std::ostream(
        new __gnu_cxx::stdio_filebuf<char>(file.release(), std::ios::out | std::ios::app));
    return stream;
}

std::FILE* openLog(const ZOL_CString& path, const ZOL_CheckerCmdline& params) {
    try {
        // release gives the descriptor to the stream, or the temporary object would close it at
        // the end of the statement.
        return fdopen(ZOL_openLog(path, params.getUserId()).release(), "a");
    } catch (const ZOL_FileIOException& e) {
        std::fputs(e.getMessage().toAscii().data(), stderr);
        return nullptr;
    }
}

// A call that names no user is wrong: it does not cost the log of the last session.
std::FILE* startLog(const ZOL_CString& path, const ZOL_CheckerCmdline& params) {
    return params.getUser().isNull()
               ? openLog(path, params)
               : fdopen(ZOL_startLog(path, params.getUserId()).release(), "a");
}

// Whether the run that has started this one takes the messages over into its own logs.
bool answersToAnotherRun(ZOL_CheckerCmdline& params) {
    // COLLECT_DB_DATA counts only in a recursive run; called directly it has logs of its own.
    const int function = params.getFunctionCode();
    return function == ZOL_CheckerCmdline::COLLECT_PARTITION_DATA ||
           function == ZOL_CheckerCmdline::COLLECT_OS_DATA_FROM_HOST ||
           (function == ZOL_CheckerCmdline::COLLECT_DB_DATA && params.isRecursive());
}

// Either pointer may be null, and addLogs then leaves that writer out.
struct Logs {
    std::FILE* log;
    std::FILE* xmlLog;
};

Logs openLogs(ZOL_CheckerCmdline& params) {
    const ZOL_CString log = params.getLogFile();
    // The log hostready.log gets hostready.logXML beside it.
    const ZOL_CString xmlLog = log + "XML";
    // stat follows links, so a link to a device counts as one. A log that does not exist yet makes
    // stat fail and is treated as an ordinary file.
    struct stat status;
    // No log of ours belongs beside a device such as /dev/null.
    if (stat(log.data(), &status) == 0 && S_ISCHR(status.st_mode))
        return {openLog(log, params), nullptr};
    if (params.getFunctionCode() == ZOL_CheckerCmdline::PRINT_START_MESSAGE)
        return {startLog(log, params), startLog(xmlLog, params)};
    return {openLog(log, params), openLog(xmlLog, params)};
}

void addLogs(const Logs& logs) {
    // The writers that are there, the console among them, go only when the log has been opened.
    // clear comes before the new writer, which it would otherwise remove. main holds its own
    // pointer to the console writer and still prints the result through it.
    if (logs.log) {
        ZOL_DefaultLog::clear();
        ZOL_DefaultLog::addToDefault(new ZOL_FileLogWriter(L"PXL", 4, logs.log, nullptr));
    }
    if (logs.xmlLog)
        ZOL_DefaultLog::addToDefault(new ZOL_PreRegCheckXmlLogWriter(L"PXL", 4, logs.xmlLog));
}

}  // namespace

void HostreadyUtil::initTrace(ZOL_CheckerCmdline& params, const ZOL_Time& start) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!params.isTracing()) {
        params.setTraceFile("");
        return;
    }
    const ZOL_CString name = traceFile(params, start);
    try {
        ZOL_Descriptor file = ZOL_openLog(name, params.getUserId());
        // Has to happen before the next step, which moves the descriptor away.
        if (!params.isRecursive())
            letOthersWrite(file);
        ZOL_DefaultTrace::setTraceStream(traceStream(std::move(file)), false);
        ZOL_DefaultTrace::setContext(ALL & ~(COMM_MAX | DEADLOCK_MAX | EXTENDED | SOCKET_DATA));
        if (params.getTraceFile().isNull())
            params.setTraceFile(name);
    } catch (const ZOL_FileIOException&) {
        params.setTraceFile("");
    }
    ZOL_SystemTrace::initialize();
}

void HostreadyUtil::initLogging(ZOL_CheckerCmdline& params, const ZOL_Time& start) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (params.isAnswerOnlyFunction())
        return;
    const int function = params.getFunctionCode();

    if (answersToAnotherRun(params)) {
        // Takes the console writer out, so that messages do not get in front of the answer.
        ZOL_DefaultLog::clear();
        ZOL_keepRunLog();
    } else {
        addLogs(openLogs(params));
    }

    const ZOL_MsgString started =
        ZOL_NlsWrapper_getMessage(5, "HVT0005I", start.asString("%c").data());
    if (function == ZOL_CheckerCmdline::PRINT_START_MESSAGE) {
        ZOL_DefaultLog::writeMessage(createHeader());
        ZOL_DefaultLog::writeMessage(createCopyright());
        ZOL_DefaultLog::writeInfo(started);
    } else {
        // Only PRINT_START_MESSAGE puts the header into the log; the other functions add to a log
        // and leave theirs in the trace.
        ZOL_TRACE(ALL, (createHeader() + createCopyright()).toAscii());
        ZOL_TRACE(ALL, started.toAscii());
    }
    if (!params.getTraceFile().isNull())
        ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(
            461, "HVT0461I", params.getTraceFile().data(), ZOL_System::getpid()));
}
