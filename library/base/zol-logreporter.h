// Brings the messages that the base library reports through ZOL_Reporter to the default log, which
// installs it.
#pragma once

#include "library/base/zol-defaultlog.h"
#include "library/base/zol-reporter.h"

class ZOL_LogReporter : public ZOL_Reporter::ReporterImpl {
public:
    ZOL_LogReporter() = default;
    ZOL_LogReporter& operator=(const ZOL_LogReporter&) = delete;

    void writeWarning(ZOL_MsgString& message) override { ZOL_DefaultLog::writeWarning(message); }
    void writeInfo(ZOL_MsgString& message) override { ZOL_DefaultLog::writeInfo(message); }
    void writeError(ZOL_MsgString& message) override { ZOL_DefaultLog::writeError(message); }
    void stackDump() override { ZOL_DefaultLog::stackDump(); }
};
