// Through this point the base library reports messages of its own to whatever sink the application
// installed. Without a sink they are dropped.
#pragma once

#include "library/base/zol-msgstring.h"
#include "library/base/zol-mutex.h"
#include "library/base/zol-onlypointer.h"

class ZOL_Reporter {
public:
    class ReporterImpl {
    public:
        virtual ~ReporterImpl() noexcept(false) {}
        virtual void writeWarning(ZOL_MsgString& message) = 0;
        virtual void writeInfo(ZOL_MsgString& message) = 0;
        virtual void writeError(ZOL_MsgString& message) = 0;
        virtual void stackDump() = 0;
    };

    virtual ~ZOL_Reporter() noexcept(false) {}
    ZOL_Reporter& operator=(const ZOL_Reporter& other);

    static bool isEmpty() { return !mpReporter; }
    // Returns the sink that was installed before.
    static ZOL_OnlyPointer<ReporterImpl> setReporter(ZOL_OnlyPointer<ReporterImpl> reporter);
    static void writeError(ZOL_MsgString message);
    static void writeWarning(ZOL_MsgString message);
    static void writeInfo(ZOL_MsgString message);
    static void stackDump();

private:
    // Owned, but not deleted when the process ends: destructors report failures until then.
    static ReporterImpl* mpReporter;
    static ZOL_Mutex mMutex;
};
