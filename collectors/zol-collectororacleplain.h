// The facts of an Oracle database without SAP.
#pragma once

#include "collectors/zol-collectororacle.h"

class ZOL_CollectorOraclePlain : public ZOL_CollectorOracle {
    ZOL_SERIALIZABLE(ZOL_CollectorOraclePlain, ZOL_CollectorOracle, L"ZOL_CollectorOraclePlain", 1)

public:
    explicit ZOL_CollectorOraclePlain(ZOL_CheckerCmdline& params) : ZOL_CollectorOracle(params) {}
    ZOL_CollectorOraclePlain(const ZOL_CollectorOraclePlain&) = default;
    ZOL_REFUSE_ASSIGNMENT(ZOL_CollectorOraclePlain)

    // Disk groups hold no directories that a snapshot would have to leave out.
    ZOL_Set<ZOL_CString> getForbiddenFiles() override;
    bool isAsm() override;

protected:
    // To be read from a stream.
    ZOL_CollectorOraclePlain() = default;

private:
    bool hasAsmFiles() const;
};
