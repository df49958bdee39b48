// Disk groups on the nodes of a cluster, through srvctl.
#include "dbcontrol/oracle/zol-oracleasmctl.h"
#include "dbcontrol/oracle/zol-stringutilfunctions.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-shellword.h"

namespace {

constexpr char SOURCE[] = "zol-oracleasmctl";

ZOL_CString srvctl(const ZOL_CString& verb, const ZOL_CString& diskGroup,
                   const ZOL_CString& nodes) {
    return "srvctl " + ZOL_shellWord(verb) + " diskgroup -g " + ZOL_shellWord(diskGroup) + " -n " +
           ZOL_shellWord(nodes);
}

}  // namespace

ZOL_CString ZOL_OracleAsmCtl::composeSrvctlDiskgroupCmd(const ZOL_CString& diskGroup,
                                                        const ZOL_CString& nodes,
                                                        const ZOL_CString& verb) const {
    ZOL_OPERATION(APPLICATION_MIN);
    return behindPrefix(srvctl(verb, diskGroup, nodes)) + " 2>&1";
}

// Disk Group DATA is running on rac1
bool ZOL_OracleAsmCtl::getDiskgroupStateForNode(const ZOL_CString& diskGroup,
                                                const ZOL_CString& node) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString command = srvctl("status", diskGroup, node);
    ZOL_CString status;
    try {
        status = answerTo(command);
    } catch (const ZOL_Exception&) {
        ZOL_TRACE(APPLICATION_MIN, "Could not determine node status for node: "
                                       << node << ". Assuming it is not running.");
        return false;
    }
    const bool isMounted = status.contains("is running");
    ZOL_TRACE_VALUE(APPLICATION_MIN, isMounted);
    if (!isMounted && !status.contains("is not running"))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(1220, "SYSTEM_COMMAND_NOT_SUCCESSFUL",
                                                      command.data(), status.data()));
    return isMounted;
}

void ZOL_OracleAsmCtl::getDiskgroupStatePerNode(const ZOL_CString& diskGroup, const Names& nodes,
                                                Names& mounted, Names& notMounted) {
    ZOL_OPERATION(APPLICATION_MIN);
    for (NameListIterator node(nodes); node();) {
        const bool isMounted = getDiskgroupStateForNode(diskGroup, node.peek());
        (isMounted ? mounted : notMounted).append(node.peek());
        ZOL_TRACE(APPLICATION_MIN, "Diskgroup: '" << diskGroup << "' is "
                                                  << (isMounted ? "" : "NOT ")
                                                  << "mounted on node '" << node.peek() << "'");
    }
}

void ZOL_OracleAsmCtl::processDiskgroupSrvctl(const ZOL_CString& diskGroup, const Names& nodes,
                                              const ZOL_CString& verb) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (nodes.isEmpty()) {
        ZOL_TRACE(APPLICATION_MIN, "No node names given. Nothing to " << verb << ", done.");
        return;
    }
    answerTo(srvctl(verb, diskGroup,
                    ZOL_StringUtilFunctions::concatentateStringListWithSeparator(nodes, ",")));
}

void ZOL_OracleAsmCtl::mountDiskgroupSrvctl(const ZOL_CString& diskGroup, const Names& nodes) {
    ZOL_OPERATION(APPLICATION_MIN);
    processDiskgroupSrvctl(diskGroup, nodes, "start");
}

void ZOL_OracleAsmCtl::unmountDiskgroupSrvctl(const ZOL_CString& diskGroup, const Names& nodes) {
    ZOL_OPERATION(APPLICATION_MIN);
    processDiskgroupSrvctl(diskGroup, nodes, "stop");
}

void ZOL_OracleAsmCtl::unmountDiskgroupFromMountedNodesSrvctl(const ZOL_CString& diskGroup,
                                                              const Names& nodes) {
    ZOL_OPERATION(APPLICATION_MIN);
    Names mounted, notMounted;
    getDiskgroupStatePerNode(diskGroup, nodes, mounted, notMounted);
    unmountDiskgroupSrvctl(diskGroup, mounted);
}
