/*
 * Passes what it receives to the writers in mLogWriters, in their order, and answers questions
 * about kinds and state by asking them, so a writer that is removed takes its answers along. Most
 * calls run through writeToAll or isTrueForAny, which hold mMutex during the whole walk. With
 * mLogTimeStamp set, messages get the time in front, while stack traces and traces stay as they
 * are.
 */
#include "library/base/zol-multilogwriter.h"

#include <algorithm>

#include "library/base/zol-time.h"

namespace {

// Keeps the message number, but the result has no context.
ZOL_MsgString withTimeStamp(const ZOL_MsgString& message) {
    const ZOL_WString now(ZOL_Time().asString(nullptr), ZOL_WString::ascii);
    return {message.getMessageId(), now + L" " + message};
}

}  // namespace

void ZOL_MultiLogWriter::writeMessage(const ZOL_MsgString& message) {
    if (!mLogTimeStamp)
        return writeToAll(&ZOL_LogWriter::writeMessage, message);

    // Behind the time the members would not find the identifier any more.
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    const ZOL_MsgString stamped = withTimeStamp(message);
    // Each member judges the unstamped text by its own prefixes: what one writes as an error may
    // be information to another that does not know the prefix. This way the member's own
    // writeMessage is not called.
    for (const Member& writer : mLogWriters)
        writer->writeAs(writer->getMsgType(message), stamped);
}

void ZOL_MultiLogWriter::writeInfo(const ZOL_MsgString& message) {
    writeToAll(&ZOL_LogWriter::writeInfo, message);
}

void ZOL_MultiLogWriter::writeWarning(const ZOL_MsgString& message) {
    writeToAll(&ZOL_LogWriter::writeWarning, message);
}

void ZOL_MultiLogWriter::writeError(const ZOL_MsgString& message) {
    writeToAll(&ZOL_LogWriter::writeError, message);
}

// The inherited stackDump also ends here, so the stack is taken once and all members get the same
// text.
void ZOL_MultiLogWriter::writeStackTrace(const ZOL_WString& text) {
    writeToAll(&ZOL_LogWriter::writeStackTrace, text);
}

void ZOL_MultiLogWriter::writeTrace(const ZOL_WString& text) {
    writeToAll(&ZOL_LogWriter::writeTrace, text);
}

bool ZOL_MultiLogWriter::containsInfo() const {
    return isTrueForAny(&ZOL_LogWriter::containsInfo);
}

bool ZOL_MultiLogWriter::containsWarning() const {
    return isTrueForAny(&ZOL_LogWriter::containsWarning);
}

bool ZOL_MultiLogWriter::containsError() const {
    return isTrueForAny(&ZOL_LogWriter::containsError);
}

bool ZOL_MultiLogWriter::containsStackDump() const {
    return isTrueForAny(&ZOL_LogWriter::containsStackDump);
}

bool ZOL_MultiLogWriter::containsTrace() const {
    return isTrueForAny(&ZOL_LogWriter::containsTrace);
}

bool ZOL_MultiLogWriter::isTracing() const {
    return isTrueForAny(&ZOL_LogWriter::isTracing);
}

bool ZOL_MultiLogWriter::isLogging() const {
    return isTrueForAny(&ZOL_LogWriter::isLogging);
}

ZOL_CString ZOL_MultiLogWriter::getTarget() const {
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    ZOL_CString targets;
    for (const Member& writer : mLogWriters) {
        const ZOL_CString target = writer->getTarget();
        if (target.isNull())
            continue;
        // Separates only from the second target on: "a", null and "b" give "a, b".
        if (!targets.isNull())
            targets += ", ";
        targets += target;
    }
    return targets;
}

void ZOL_MultiLogWriter::doLogTimeStamp(bool doLog) {
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    mLogTimeStamp = doLog;
}

ZOL_MultiLogWriter::Member ZOL_MultiLogWriter::addLogWriter(const Member& writer) {
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    // An invalid writer is not added, yet still returned. Duplicates are not looked for: a writer
    // added twice gets each message twice.
    if (writer.isValid())
        mLogWriters.push_back(writer);
    return writer;
}

// Removes all occurrences of the old writer and appends the new one at the end: A, B, A, C with A
// changed to D becomes B, C, D. An invalid new writer just removes the old one. If the old one is
// missing and onlyIfFound is set, nothing changes and the result is an empty Member.
ZOL_MultiLogWriter::Member ZOL_MultiLogWriter::changeLogWriter(const Member& newWriter,
                                                               const Member& oldWriter,
                                                               bool onlyIfFound) {
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    const auto kept = std::remove(mLogWriters.begin(), mLogWriters.end(), oldWriter);
    // Has to be settled before the erase, which invalidates kept if anything was found.
    const bool isFound = kept != mLogWriters.end();
    mLogWriters.erase(kept, mLogWriters.end());
    // addLogWriter takes mMutex again while it is held here, which relies on the mutex being
    // recursive.
    return isFound || !onlyIfFound ? addLogWriter(newWriter) : Member();
}

void ZOL_MultiLogWriter::clear() {
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    mLogWriters.clear();
}

void ZOL_MultiLogWriter::writeToAll(MessageOperation write, const ZOL_MsgString& message) {
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    // Stamped once before the loop, so all members show the same time.
    const ZOL_MsgString text = mLogTimeStamp ? withTimeStamp(message) : message;
    for (const Member& writer : mLogWriters)
        (writer.peek()->*write)(text);
}

void ZOL_MultiLogWriter::writeToAll(TextOperation write, const ZOL_WString& text) {
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    for (const Member& writer : mLogWriters)
        (writer.peek()->*write)(text);
}

bool ZOL_MultiLogWriter::isTrueForAny(Question question) const {
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    // Stops at the first member that says yes; without members the answer is false.
    return std::any_of(mLogWriters.begin(), mLogWriters.end(),
                       [&](const Member& writer) { return (writer.peek()->*question)(); });
}
