// Hands everything it receives to its member writers, in the order in which they were added. What
// it contains is what its members contain.
#pragma once

#include <vector>

#include "library/base/zol-countedpointer.h"
#include "library/base/zol-logwriter.h"

class ZOL_MultiLogWriter : public ZOL_LogWriter {
public:
    using Member = ZOL_CountedPointer<ZOL_LogWriter>;

    ZOL_MultiLogWriter() = default;
    ZOL_MultiLogWriter(const ZOL_MultiLogWriter&) = delete;
    ZOL_MultiLogWriter& operator=(const ZOL_MultiLogWriter& other) = default;

    void writeMessage(const ZOL_MsgString& message) override;
    void writeInfo(const ZOL_MsgString& message) override;
    void writeWarning(const ZOL_MsgString& message) override;
    void writeError(const ZOL_MsgString& message) override;
    void writeStackTrace(const ZOL_WString& text) override;
    void writeTrace(const ZOL_WString& text) override;

    bool containsInfo() const override;
    bool containsWarning() const override;
    bool containsError() const override;
    bool containsStackDump() const override;
    bool containsTrace() const override;
    bool isTracing() const override;
    bool isLogging() const override;
    // The members' targets, separated by commas.
    ZOL_CString getTarget() const override;

    // Puts the current time in front of every message.
    virtual void doLogTimeStamp(bool doLog);

    // Returns the pointer it was given; an empty one adds nothing.
    Member addLogWriter(const Member& writer);
    // Replaces the old writer by the new one, which comes last, and returns it. When the old one is
    // no member the new one is added all the same; with onlyIfFound nothing is added or returned.
    Member changeLogWriter(const Member& newWriter, const Member& oldWriter, bool onlyIfFound);
    void clear();

private:
    using MessageOperation = void (ZOL_LogWriter::*)(const ZOL_MsgString&);
    using TextOperation = void (ZOL_LogWriter::*)(const ZOL_WString&);
    using Question = bool (ZOL_LogWriter::*)() const;

    void writeToAll(MessageOperation write, const ZOL_MsgString& message);
    void writeToAll(TextOperation write, const ZOL_WString& text);
    bool isTrueForAny(Question question) const;

    std::vector<Member> mLogWriters;
    bool mLogTimeStamp = false;
};
