// The nodes of the cluster, through olsnodes.
#include "dbcontrol/oracle/zol-oraclectlbase.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-oraclectlbase";

}  // namespace

ZOL_CString ZOL_OracleCtlBase::getRacLocalNodeName() {
    ZOL_OPERATION(APPLICATION_MIN);
    // Raises when olsnodes is missing or fails; getActiveRacClusterNodeNames below catches that
    // for its own call.
    return ZOL_SqlAnswer(answerTo("olsnodes -l")).lastValue();
}

// A line is the name of a node, a tab, and Active or Inactive.
bool ZOL_OracleCtlBase::getActiveRacClusterNodeNames(ZOL_List<ZOL_CString>& nodes,
                                                     bool reportsFailure) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CString output;
    try {
        // After a failure the output stays empty, so the loop finds no node and the result is
        // false, as without a cluster. reportsFailure decides only about the log.
        output = answerTo("olsnodes -s");
    } catch (const ZOL_Exception& failure) {
        ZOL_TRACE(APPLICATION_MIN, "Caught exception: " << failure.getMessage().toAscii());
        if (reportsFailure)
            ZOL_DefaultLog::writeError(failure.getMessage());
    }
    for (const ZOL_CString& line : ZOL_SqlAnswer(output).values()) {
        // In "node1<tab>Active" the tab is at 5: the word behind it is compared as a whole, and
        // the first 5 characters are the name. Lines without a tab are skipped.
        const long tab = line.first('\t');
        if (tab >= 0 && ZOL_SqlAnswer::wordsOf(line(tab)).front() == "Active")
            nodes.append(line(0, tab).trim());
    }
    // Names that the caller had in the list before count as well.
    return !nodes.isEmpty();
}

bool ZOL_OracleCtlBase::getNonLocalActiveRacClusterNodeNames(ZOL_List<ZOL_CString>& nodes) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!getActiveRacClusterNodeNames(nodes, false))
        return false;
    const ZOL_CString localNode = getRacLocalNodeName();
    ZOL_TRACE(APPLICATION_MIN,
              "Removing local node with name: '" << localNode << "' from node list.");
    nodes.remove(localNode);
    // True also when the local node was the only active one and the list is now empty.
    return true;
}
