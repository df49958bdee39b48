#include "collectors/zol-collectoroskv7.h"

#include "collectors/zol-checkercmdline.h"
#include "collectors/zol-collectorfactory.h"
#include "collectors/zol-collectorkv7.h"
#include "collectors/zol-recursiverun.h"
#include "collectors/zol-runlog.h"
#include "collectors/zol-sharedcopy.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"
#include "library/base/zol-system.h"
#include "library/base/zol-uidguard.h"

namespace {

constexpr char SOURCE[] = "zol-collectoroskv7";

ZOL_RunLogFrame frameOf(const char* host, const char* log) {
    return {{ZOL_NlsWrapper_getMessage(9055, "PREINSTALL_LOG_INFO_FOR_HOST", host, log),
             ZOL_NlsWrapper_getMessage(9056, "PREINSTALL_LOG_WARNING_FOR_HOST", host, log),
             ZOL_NlsWrapper_getMessage(9057, "PREINSTALL_LOG_ERROR_FOR_HOST", host, log)},
            ZOL_NlsWrapper_getMessage(9058, "PREINSTALL_LOG_END_FOR_HOST", host)};
}

}  // namespace

ZOL_PROTOTYPE(ZOL_CollectorOsKv7);

ZOL_OnlyPointer<ZOL_CollectorOs> ZOL_CollectorOsKv7::getOsDataFromHost(const ZOL_CString& host,
                                                                       ZOL_CollectorOs* input) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard root = ZOL_UidGuard::root();
    ZOL_CheckerCmdline& params = *getParams();
    // Another series of checks may have removed the copy since the database was examined.
    ZOL_CollectorFactory::instance().createKv7Application(params)->copyExecutables();
    ZOL_StringSerialization ser;
    ser.push(input);
    ZOL_TRACE_VALUE(APPLICATION_MIN, ser.getData().data());

    const ZOL_CString partition = mhsHost2Partition(host, ZOL_MapCreationType::MUST_EXIST);
    const ZOL_SharedCopy copy(params.getSharedPath(), params.getUser());
    const ZOL_CString inputFile =
        "hostreadyInputFor" + host + "." + ZOL_System::toCString(ZOL_System::getpid());
    copy.writeFile(inputFile, ser.getData());

    ZOL_RecursiveRun run(params.getSharedExecutable(),
                         ZOL_CheckerCmdline::COLLECT_OS_DATA_FROM_HOST, params.getUser());
    run.add("-c", params.getSharedPath() + "/" + inputFile);
    run.add("-H", host);
    run.add("-l", ZOL_CheckerCmdline::partitionLogFile);
    if (params.isTracing())
        run.add("-t");
    ZOL_OnlyPointer<ZOL_CollectorOs> layout;
    int returnCode = 0;
    run.onPartition(partition, host, [&](const ZOL_RecursiveRun::Facts& facts, int code) {
        layout = ZOL_CollectorOs::cast(facts);
        returnCode = code;
    });
    const ZOL_CString log = layout->getLogContents();
    ZOL_passOnRunLog(log, returnCode, frameOf(host.data(), log.data()));
    copy.removeFile(inputFile);
    return layout;
}

void ZOL_CollectorOsKv7::writeFields(ZOL_Serialization&, unsigned int) const {}

void ZOL_CollectorOsKv7::readFields(ZOL_Serialization&, unsigned int) {}
