// The facts of an Oracle database under SAP, which always counts as one on file systems.
#pragma once

#include "collectors/zol-collectororacle.h"

class ZOL_CollectorOracleSap : public ZOL_CollectorOracle {
    ZOL_SERIALIZABLE(ZOL_CollectorOracleSap, ZOL_CollectorOracle, L"ZOL_CollectorOracleSap", 1)

public:
    explicit ZOL_CollectorOracleSap(ZOL_CheckerCmdline& params) : ZOL_CollectorOracle(params) {}
    ZOL_CollectorOracleSap(const ZOL_CollectorOracleSap&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_CollectorOracleSap)

    ZOL_Set<ZOL_CString> getForbiddenFiles() override;
    // SAP backs up by its own tools, without a recovery catalog: ZOL_IllegalAccessException.
    void getRmanIncarnation(Incarnations& incarnations) override;

private:
    // To be read from a stream.
    ZOL_CollectorOracleSap() = default;
};
