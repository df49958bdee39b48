/*
 * Sorts messages by the letter behind their identifier, notes in a flag which kinds came by and
 * hands the text on to writeToLog or writeToTrace, which do nothing until a derived class
 * overrides them. writeMessage finds the letter with getMsgType and lets writeAs choose the
 * virtual method for it. The flags are set before the output and not cleared here. No method here
 * takes mMutex.
 */
#include "library/base/zol-logwriter.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-list.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-logwriter";

}  // namespace

ZOL_LogWriter::ZOL_LogWriter(const ZOL_WString& prefix, unsigned long digits)
    : mPrefixes{prefix}, mTypePosition(prefix.length() + digits) {}

// One mTypePosition serves all prefixes, hence the demand for equal lengths: with 4 digits, "PXL"
// puts the letter at 7, a prefix of two characters would put it at 6.
ZOL_LogWriter::ZOL_LogWriter(const ZOL_List<ZOL_WString>& prefixes, unsigned long digits) {
    if (prefixes.isEmpty()) {
        ZOL_TRACE(APPLICATION_MIN, "ZOL_LogWriter constructed with empty prefix list");
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    }
    const ZOL_WString& first = prefixes.first();
    for (long i = 0; i < prefixes.entries(); ++i) {
        const ZOL_WString& prefix = prefixes[i];
        if (prefix.length() != first.length()) {
            ZOL_TRACE(APPLICATION_MIN,
                      "ZOL_LogWriter constructed with prefixes of different sizes: "
                          << prefix.toAscii() << ", " << first.toAscii());
            throw ZOL_IllegalAccessException(SOURCE, __LINE__);
        }
        mPrefixes.push_back(prefix);
    }
    mTypePosition = first.length() + digits;
}

// The flags come along, so the copy goes on reporting the kinds its source has seen; mMutex is not
// listed, so the copy gets a fresh one.
ZOL_LogWriter::ZOL_LogWriter(const ZOL_LogWriter& other)
    : ZOL_ConcurrentObject(other),
      mContainsInfo(other.mContainsInfo),
      mContainsWarning(other.mContainsWarning),
      mContainsError(other.mContainsError),
      mContainsStackDump(other.mContainsStackDump),
      mContainsTrace(other.mContainsTrace),
      mPrefixes(other.mPrefixes),
      mTypePosition(other.mTypePosition) {}

ZOL_LogWriter& ZOL_LogWriter::operator=(const ZOL_LogWriter& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

wchar_t ZOL_LogWriter::getMsgType(const ZOL_WString& text) const {
    // The letter must exist: "PXL0364" has length 7, equal to the position, and gives '?'. What
    // stands between prefix and letter is not looked at.
    if (text.length() <= mTypePosition)
        return L'?';
    for (const ZOL_WString& prefix : mPrefixes)
        if (text(0, prefix.length()) == prefix)
            return text[mTypePosition];
    return L'?';
}

// The '?' of a text without an identifier ends in the default branch, as information.
void ZOL_LogWriter::writeAs(wchar_t type, const ZOL_MsgString& message) {
    switch (type) {
        case L'E':
        case L'S':
            return writeError(message);
        case L'W':
            return writeWarning(message);
        default:
            return writeInfo(message);
    }
}

void ZOL_LogWriter::writeMessage(const ZOL_MsgString& message) {
    writeAs(getMsgType(message), message);
}

void ZOL_LogWriter::writeInfo(const ZOL_MsgString& message) {
    mContainsInfo = true;
    writeToLog(message);
}

void ZOL_LogWriter::writeWarning(const ZOL_MsgString& message) {
    mContainsWarning = true;
    writeToLog(message);
}

void ZOL_LogWriter::writeError(const ZOL_MsgString& message) {
    mContainsError = true;
    writeToLog(message);
}

void ZOL_LogWriter::writeStackTrace(const ZOL_WString& text) {
    mContainsStackDump = true;
    writeToLog(text);
}

void ZOL_LogWriter::writeTrace(const ZOL_WString& text) {
    mContainsTrace = true;
    writeToTrace(text);
}

void ZOL_LogWriter::stackDump() {
    const ZOL_WString stack(ZOL_StackTraceMark::getStackTrace(), ZOL_WString::ascii);
    writeStackTrace(ZOL_NlsWrapper_getMessage(9306, "HVT9306I") + stack);
}
