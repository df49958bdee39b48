// Paths of the database from other sources than the monitor: the storage paths that kv7pd tells,
// and the containers that a connection to the database tells.
#include <algorithm>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "dbcontrol/kv7/zol-kv7library.h"
#include "dbcontrol/kv7/zol-kv7partitions.h"
#include "library/base/zol-cmdlineexception.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-shellword.h"
#include "library/system/zol-system.h"
#include "library/system/zol-usercommand.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";
constexpr int ALL_TABLESPACES = 0xfffe;

}  // namespace

void ZOL_KV7Ctl::getAllStoragePaths() {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CString command = "kv7pd -db " + ZOL_shellWord(mDBName);
    if (mIsMultiPartition)
        command += " -dbpartitionnum " + ZOL_System::toCString(mPartitionNumber);
    command += " -storagepaths";
    ZOL_UserCommand tool(command, mUser);
    const ZOL_CString output = tool.answer();

    // The partition's own return code stands in the output.
    if (mIsMultiPartition && ZOL_hasKv7PartitionFailed(output)) {
        const int partitionCode = ZOL_getKv7PartitionCode(output);
        throw ZOL_CmdlineException(
            ZOL_NlsWrapper_getMessage(6572, "ERROR_FROM_SHELL_COMMAND", partitionCode,
                                      command.data(), output.data(), tool.loginOutput().data()),
            command, partitionCode, tool.loginOutput() + "\n" + output, SOURCE, __LINE__);
    }
    addStoragePaths(output);
}

void ZOL_KV7Ctl::addStoragePaths(const ZOL_CString& output) {
    bool isBelowHeading = false;
    bool isBelowColumnNames = false;
    ZOL_CTokenizer lines(output);
    for (ZOL_CString line = lines("\n"); !line.isNull(); line = lines("\n")) {
        if (!isBelowHeading) {
            isBelowHeading = line.contains("Storage Group Paths:");
            if (isBelowHeading)
                ZOL_TRACE(APPLICATION_MIN, "Found heading: " << line);
        } else if (!isBelowColumnNames && line.contains("PathName")) {
            isBelowColumnNames = true;
            ZOL_TRACE(APPLICATION_MIN, "Found sub-heading: " << line);
        } else if (line.contains("kv7pd -db") && line.contains("completed")) {
            isBelowHeading = isBelowColumnNames = false;
        } else {
            addStoragePath(line.trim());
        }
    }
}

// The path is the fifth word. What follows it belongs to the path of the partition.
void ZOL_KV7Ctl::addStoragePath(const ZOL_CString& line) {
    ZOL_CTokenizer words(line);
    for (int column = 1; column < 5; ++column)
        words(" ");
    const ZOL_CString path = words(" ");
    if (path.isNull())
        return;
    if (mTbspContList.contains(path)) {
        ZOL_TRACE(APPLICATION_MIN, "Path " << path << " already known, ignored");
        return;
    }
    mTbspContList.append(path);
    const ZOL_CString rest = words("\n");
    const ZOL_CString wholePath = rest.isNull() ? path : path + " " + rest;
    ZOL_TRACE(APPLICATION_MIN,
              "Adding new path for partition " << mPartitionNumber << ": " << wholePath);
    mPartition2StoragePaths.insert(mPartitionNumber, wholePath);
}

ZOL_List<ZOL_CString> ZOL_KV7Ctl::getDBTablespaceContainers() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!mIsConnected)
        connectToDB();
    unsigned int count = 0;
    p_sqlbotcq(&mSqlca, ALL_TABLESPACES, &count);
    bool isComplete = SqlInfoPrint("open tablespace container query", __LINE__);
    if (!isComplete)
        count = 0;

    const auto containers = ZOL_allocateKv7Memory<kv7Container>(count);
    unsigned int fetched = 0;
    p_sqlbftcq(&mSqlca, count, containers.get(), &fetched);
    isComplete &= SqlInfoPrint("query tablespace container", __LINE__);
    ZOL_List<ZOL_CString> names;
    for (unsigned int i = 0; i < std::min(fetched, count); ++i) {
        const kv7Container& container = containers[i];
        const ZOL_CString name = ZOL_readKv7Field(container.name);
        names.append(name + "\n");
        ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(6816, "HVT6816I", name.data()));
        if (container.accessible)
            continue;
        ZOL_DefaultLog::writeInfo(ZOL_NlsWrapper_getMessage(6817, "HVT6817E", name.data()));
        isComplete = false;
    }
    p_sqlbctcq(&mSqlca);
    SqlInfoPrint("close tablespace container query", __LINE__);
    if (!isComplete)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(6822, "HVT6822E"));
    return names;
}
