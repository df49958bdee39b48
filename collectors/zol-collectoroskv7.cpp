#include "collectors/zol-collectoroskv7.h"

#include "collectors/zol-checkercmdline.h"
#include "collectors/zol-recursiverun.h"
#include "collectors/zol-sharedcopy.h"
#include "library/base/zol-defaultlog.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"

namespace {

constexpr char SOURCE[] = "zol-collectoroskv7";

ZOL_MsgString logMessage(int returnCode, const char* host, const char* log) {
    switch (returnCode) {
        case 0:
            return ZOL_NlsWrapper_getMessage(9055, "PREINSTALL_LOG_INFO_FOR_HOST", host, log);
        case 1:
            return ZOL_NlsWrapper_getMessage(9056, "PREINSTALL_LOG_WARNING_FOR_HOST", host, log);
        default:
            return ZOL_NlsWrapper_getMessage(9057, "PREINSTALL_LOG_ERROR_FOR_HOST", host, log);
    }
}

void relayLog(const ZOL_CString& host, const ZOL_CollectorOs& layout, int returnCode) {
    if (layout.hasLogContents()) {
        ZOL_DefaultLog::writeMessage(
            logMessage(returnCode, host.data(), layout.getLogContents().data()));
        ZOL_DefaultLog::writeMessage(
            ZOL_NlsWrapper_getMessage(9058, "PREINSTALL_LOG_END_FOR_HOST", host.data()));
    } else if (returnCode > 1) {
        throw ZOL_Exception(SOURCE, __LINE__);
    }
}

}  // namespace

ZOL_PROTOTYPE(ZOL_CollectorOsKv7);

ZOL_OnlyPointer<ZOL_CollectorOs> ZOL_CollectorOsKv7::getOsDataFromHost(const ZOL_CString& host,
                                                                       ZOL_CollectorOs* input) {
    ZOL_OPERATION(APPLICATION_MIN);
    ZOL_CheckerCmdline& params = *getParams();
    if (params.getSharedPath().isNull()) {
        ZOL_TRACE(ALL,
                  "Trying to recursively call the executable, but no shared path available - "
                  "something is wrong here...");
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    }
    ZOL_StringSerialization ser;
    ser.push(input);
    ZOL_TRACE_VALUE(APPLICATION_MIN, ser.getData().data());

    const ZOL_CString partition = mhsHost2Partition(host, ZOL_MapCreationType::MUST_EXIST);
    const ZOL_SharedCopy copy(params.getSharedPath(), params.getUser());
    const ZOL_CString inputFile = "hostreadyInputFor" + host;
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
    relayLog(host, *layout, returnCode);
    copy.removeFile(inputFile);
    return layout;
}

void ZOL_CollectorOsKv7::writeFields(ZOL_Serialization&, unsigned int) const {}

void ZOL_CollectorOsKv7::readFields(ZOL_Serialization&, unsigned int) {}
