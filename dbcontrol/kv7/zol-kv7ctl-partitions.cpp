#include <optional>

#include "dbcontrol/kv7/zol-kv7ctl.h"
#include "dbcontrol/kv7/zol-kv7partitions.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "library/system/zol-file.h"
#include "library/system/zol-system.h"
#include "library/system/zol-uidguard.h"
#include "library/system/zol-usercommand.h"

namespace {

constexpr char SOURCE[] = "zol-kv7ctl";

// A line of the nodes file: partition number, host, three settings, and what kind of member it is.
struct Node {
    explicit Node(const ZOL_CString& line) {
        ZOL_CTokenizer fields(line);
        number = fields(" ");
        host = fields(" ");
        for (int setting = 0; setting < 3; ++setting)
            fields(" ");
        const ZOL_CString kind = fields(" ").trim();
        isTesselMember = kind == "MEMBER" || kind == "CF";
    }

    ZOL_CString number;
    ZOL_CString host;
    bool isTesselMember;
};

// None without the file. The owner may have put a link to anything under the name, so root reads it
// as the owner.
std::optional<ZOL_CString> readNodesFile(const ZOL_CString& owner) {
    const bool isRoot = ZOL_System::geteuid() == 0;
    const ZOL_UidGuard guard =
        ZOL_UidGuard::effective(isRoot ? ZOL_System::getUserID(owner) : ZOL_System::geteuid());
    const ZOL_CString path =
        ZOL_System::getUserHomeDir(ZOL_WString(owner, ZOL_WString::ascii)).toAscii() +
        "/sqllib/kv7nodes.cfg";
    ZOL_TRACE_VALUE(APPLICATION_MIN, path.data());
    if (!ZOL_File::exists(path, ZOL_File::TYPE_FILE))
        return std::nullopt;
    return ZOL_File(path, "rb").readToEnd();
}

}  // namespace

// Without the file, or with one line in it, the database has one partition.
void ZOL_KV7Ctl::readKv7NodesCfg() {
    ZOL_OPERATION(APPLICATION_MIN);
    if (mNodesCfgRead)
        return;
    const std::optional<ZOL_CString> nodes = readNodesFile(mUser);
    mIsWWQ &= nodes.has_value();
    ZOL_CTokenizer lines(nodes.value_or(""));
    for (ZOL_CString line = lines("\n"); !line.isNull(); line = lines("\n")) {
        line = line.trim();
        if (line.isNull())
            continue;
        const Node node(line);
        mPartitionList.append(node.number);
        mPartitions2Host.insert(node.number, node.host);
        mIsTessel |= node.isTesselMember;
    }
    mIsMultiPartition = mPartitionList.entries() > 1 && !mIsTessel;
    mIsWWQ |= mIsMultiPartition;
    mNodesCfgRead = true;
}

void ZOL_KV7Ctl::isKV7ALLCmdOK() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString command = "kv7_all \"pwd 2>&1 \" ";
    ZOL_UserCommand everywhere(command, "", ZOL_UserCommand::LANG_C);
    const int returnCode = everywhere.run();
    const ZOL_CString output = everywhere.output();
    if (returnCode != 0 || ZOL_hasKv7PartitionFailed(output) || !output.contains("completed ok"))
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(1220, "SYSTEM_COMMAND_NOT_SUCCESSFUL", command.data(),
                                      (everywhere.loginOutput() + "\n" + output).data()));
}
