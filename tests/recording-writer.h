// A log writer that keeps what it received: a line "error: text" for every call.
#pragma once

#include <string>

#include "library/base/zol-logwriter.h"

// Notes each message under its kind in one string and, for infos, warnings and errors, then hands
// it on to ZOL_LogWriter, so that the base class still does its part; a stack trace is only noted.
// The string grows in the order of the calls and is not emptied here. A message that itself ends
// in a newline leaves an empty line behind it.
class RecordingWriter : public ZOL_LogWriter {
public:
    RecordingWriter() : ZOL_LogWriter(L"PXL", 4) {}
    using ZOL_LogWriter::ZOL_LogWriter;

    void writeInfo(const ZOL_MsgString& message) override {
        record("info: ", message);
        ZOL_LogWriter::writeInfo(message);
    }
    void writeWarning(const ZOL_MsgString& message) override {
        record("warning: ", message);
        ZOL_LogWriter::writeWarning(message);
    }
    void writeError(const ZOL_MsgString& message) override {
        record("error: ", message);
        ZOL_LogWriter::writeError(message);
    }
    void writeStackTrace(const ZOL_WString& text) override { record("stack: ", text); }
    ZOL_CString getTarget() const override { return "recorder"; }

    std::string received;

private:
    void record(const char* kind, const ZOL_WString& text) {
        received += kind;
        received += text.toAscii().data();
        received += '\n';
    }
};
