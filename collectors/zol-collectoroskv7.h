// The storage layout of a KV7 database, which may lie on several hosts. What the other hosts know
// is collected there, by the copy of the checker in the instance: see ZOL_CollectorKv7, which makes
// that copy and tells the command line where it is.
#pragma once

#include "collectors/zol-collectoros.h"

class ZOL_CollectorOsKv7 : public ZOL_CollectorOs {
    ZOL_SERIALIZABLE(ZOL_CollectorOsKv7, ZOL_CollectorOs, L"ZOL_CollectorOsKv7", 1)

public:
    explicit ZOL_CollectorOsKv7(ZOL_CheckerCmdline& params) : ZOL_CollectorOs(params) {}
    ZOL_CollectorOsKv7(const ZOL_CollectorOsKv7&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_CollectorOsKv7)

    ZOL_OnlyPointer<ZOL_CollectorOs> getOsDataFromHost(const ZOL_CString& host,
                                                       ZOL_CollectorOs* input) override;

private:
    HostAnswer askHost(const ZOL_CString& host, ZOL_CollectorOs* input) override;

    // To be read from a stream.
    ZOL_CollectorOsKv7() = default;
};
