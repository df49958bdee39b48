#include "library/base/zol-defaultlog.h"

#include "library/base/zol-logreporter.h"
#include "library/base/zol-multilogwriter.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-defaultlog";

// Never destroyed by itself: destructors of other units write messages.
ZOL_CountedPointer<ZOL_MultiLogWriter>* ppcDefaultLog = nullptr;
bool hasTimeStamps = false;

ZOL_MultiLogWriter* newMultiLogWriter() {
    auto* writer = new ZOL_MultiLogWriter;
    writer->doLogTimeStamp(hasTimeStamps);
    return writer;
}

ZOL_CountedPointer<ZOL_MultiLogWriter>& defaultLog() {
    if (!ppcDefaultLog) {
        ppcDefaultLog = new ZOL_CountedPointer<ZOL_MultiLogWriter>(newMultiLogWriter());
        if (ZOL_Reporter::isEmpty())
            ZOL_Reporter::setReporter(
                ZOL_OnlyPointer<ZOL_Reporter::ReporterImpl>(new ZOL_LogReporter));
    }
    return *ppcDefaultLog;
}

// The trace mutex is free again before the writers are called.
template <class Text>
void write(void (ZOL_LogWriter::*operation)(const Text&), const Text& text) {
    const KeepThread keepThread;
    try {
        ZOL_TRACE(ALL, text.toAscii());
        const ZOL_CountedPointer<ZOL_LogWriter> writers = ZOL_DefaultLog::getDefault();
        (writers.peek()->*operation)(text);
    } catch (...) {
    }
}

}  // namespace

ZOL_CountedPointer<ZOL_LogWriter> ZOL_DefaultLog::addToDefault(
    const ZOL_CountedPointer<ZOL_LogWriter>& writer) {
    ZOL_OPERATION(APPLICATION_MIN);
    return defaultLog()->addLogWriter(writer);
}

void ZOL_DefaultLog::clear() {
    defaultLog() = newMultiLogWriter();
}

ZOL_CountedPointer<ZOL_LogWriter> ZOL_DefaultLog::changeLogWriter(
    const ZOL_CountedPointer<ZOL_LogWriter>& newWriter,
    const ZOL_CountedPointer<ZOL_LogWriter>& oldWriter) {
    ZOL_OPERATION(APPLICATION_MIN);
    return defaultLog()->changeLogWriter(newWriter, oldWriter, false);
}

ZOL_CountedPointer<ZOL_LogWriter> ZOL_DefaultLog::getDefault() {
    return defaultLog().peek();
}

ZOL_Mutex& ZOL_DefaultLog::peekMutex() {
    return defaultLog()->peekMutex();
}

ZOL_CString ZOL_DefaultLog::getTarget() {
    return ppcDefaultLog ? (*ppcDefaultLog)->getTarget() : ZOL_CString();
}

void ZOL_DefaultLog::writeMessage(const ZOL_MsgString& message) {
    write(&ZOL_LogWriter::writeMessage, message);
}

void ZOL_DefaultLog::writeInfo(const ZOL_MsgString& message) {
    write(&ZOL_LogWriter::writeInfo, message);
}

void ZOL_DefaultLog::writeWarning(const ZOL_MsgString& message) {
    write(&ZOL_LogWriter::writeWarning, message);
}

void ZOL_DefaultLog::writeError(const ZOL_MsgString& message) {
    write(&ZOL_LogWriter::writeError, message);
}

void ZOL_DefaultLog::writeStackTrace(const ZOL_WString& text) {
    write(&ZOL_LogWriter::writeStackTrace, text);
}

void ZOL_DefaultLog::writeTrace(const ZOL_WString& text) {
    write(&ZOL_LogWriter::writeTrace, text);
}

void ZOL_DefaultLog::stackDump() {
    const KeepThread keepThread;
    try {
        getDefault()->stackDump();
    } catch (...) {
    }
}

void ZOL_DefaultLog::doLogTimeStamp(bool doLog) {
    hasTimeStamps = doLog;
    if (ppcDefaultLog)
        (*ppcDefaultLog)->doLogTimeStamp(doLog);
}

void ZOL_DefaultLog::cleanup() {
    delete ppcDefaultLog;
    ppcDefaultLog = nullptr;
}
