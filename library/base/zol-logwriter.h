// Receives the messages of the system and puts them somewhere; this base only sorts them and
// remembers which kinds came by, from which the program's exit code follows.
//
// The letter behind a message's identifier tells its kind: with the prefix "PXL" and 4 digits,
// "PXL0364E ..." is an error. E and S are errors, W is a warning, everything else is information,
// also a text without an identifier. Texts bring their own line ends.
#pragma once

#include <vector>

#include "library/base/zol-concurrentobject.h"
#include "library/base/zol-msgstring.h"

template <class T>
class ZOL_List;

class ZOL_LogWriter : public ZOL_ConcurrentObject {
public:
    ZOL_LogWriter() : ZOL_LogWriter(L"???", 0) {}
    ZOL_LogWriter(const ZOL_WString& prefix, unsigned long digits);
    // All prefixes have the same length, and there is at least one.
    ZOL_LogWriter(const ZOL_List<ZOL_WString>& prefixes, unsigned long digits);
    ZOL_LogWriter(const ZOL_LogWriter& other);
    // Assigning another writer raises ZOL_IllegalAccessException.
    ZOL_LogWriter& operator=(const ZOL_LogWriter& other);
    ~ZOL_LogWriter() noexcept(false) override {}

    // Hands the message to writeError, writeWarning or writeInfo.
    virtual void writeMessage(const ZOL_MsgString& message);
    virtual void writeInfo(const ZOL_MsgString& message);
    virtual void writeWarning(const ZOL_MsgString& message);
    virtual void writeError(const ZOL_MsgString& message);
    virtual void writeStackTrace(const ZOL_WString& text);
    virtual void writeTrace(const ZOL_WString& text);

    virtual bool containsInfo() const { return mContainsInfo; }
    virtual bool containsWarning() const { return mContainsWarning; }
    virtual bool containsError() const { return mContainsError; }
    virtual bool containsStackDump() const { return mContainsStackDump; }
    virtual bool containsTrace() const { return mContainsTrace; }
    virtual bool isTracing() const { return false; }
    virtual bool isLogging() const { return false; }
    virtual ZOL_CString getTarget() const { return "UNDEFINED"; }

    // The letter that tells the message's kind, '?' without an identifier.
    wchar_t getMsgType(const ZOL_WString& text) const;
    // Writes the message as the kind that the letter tells.
    void writeAs(wchar_t type, const ZOL_MsgString& message);
    // Writes the stack of the calling thread as a message.
    void stackDump();
    ZOL_Mutex& peekMutex() const { return mMutex; }

protected:
    virtual void writeToLog(const ZOL_WString&) {}
    virtual void writeToTrace(const ZOL_WString&) {}

    mutable ZOL_Mutex mMutex;
    bool mContainsInfo = false;
    bool mContainsWarning = false;
    bool mContainsError = false;
    bool mContainsStackDump = false;
    bool mContainsTrace = false;

private:
    std::vector<ZOL_WString> mPrefixes;
    // Where the letter stands in a message.
    unsigned long mTypePosition;
};
