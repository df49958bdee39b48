/*
 * Runs the common rules for Oracle databases and afterwards traces how many volume groups hold
 * data, log and control files on the local host.
 */
#include "checker/zol-volumelayoutcheckora.h"

#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-volumelayoutcheckora";

}  // namespace

void ZOL_VolumeLayoutCheckOra::doValidate() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_VolumeLayoutCheck::doValidate();
    using Os = ZOL_CollectorOs;
    // These lists only feed the trace; the findings are already in mFindings.
    const Names listVgData = getOs()->getVgList(Os::DATA_FILE, Os::LOCALHOST);
    const Names listVgLog = getOs()->getVgList(Os::REDOLOG_FILE, Os::LOCALHOST);
    const Names listVgControl = getOs()->getVgList(Os::CONTROL_FILE, Os::LOCALHOST);
    ZOL_TRACE_VALUE(APPLICATION_MIN, listVgData.entries());
    ZOL_TRACE_VALUE(APPLICATION_MIN, listVgLog.entries());
    ZOL_TRACE_VALUE(APPLICATION_MIN, listVgControl.entries());
}
