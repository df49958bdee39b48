#include "collectors/zol-collectoroskv7.h"

#include <memory>

#include "collectors/zol-collectorfactory.h"
#include "collectors/zol-collectorkv7.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-system.h"
#include "library/system/zol-uidguard.h"
#include "run/zol-checkercmdline.h"
#include "run/zol-recursiverun.h"
#include "run/zol-runlog.h"
#include "run/zol-sharedcopy.h"

namespace {

constexpr char SOURCE[] = "zol-collectoroskv7";

ZOL_RunLogFrame frameOf(const char* host, const char* log) {
    return {ZOL_NlsWrapper_getMessage(9055, "PREINSTALL_LOG_INFO_FOR_HOST", host, log),
            ZOL_NlsWrapper_getMessage(9056, "PREINSTALL_LOG_WARNING_FOR_HOST", host, log),
            ZOL_NlsWrapper_getMessage(9057, "PREINSTALL_LOG_ERROR_FOR_HOST", host, log),
            ZOL_NlsWrapper_getMessage(9058, "PREINSTALL_LOG_END_FOR_HOST", host)};
}

// What the run on a host begins with. It lies beside the copy of the program, where every host sees
// it. Several runs may ask the same host at once.
class InputFile {
public:
    InputFile(const ZOL_SharedCopy& copy, const ZOL_CString& host, const ZOL_CollectorOs* facts)
        : mCopy(copy),
          mName("hostreadyInputFor" + host + "." + ZOL_System::toCString(ZOL_System::getpid())) {
        ZOL_StringSerialization stream;
        stream.push(facts);
        ZOL_TRACE_VALUE(APPLICATION_MIN, stream.getData().data());
        mCopy.writeFile(mName, stream.getData());
    }
    ~InputFile() { mCopy.removeFile(mName); }
    InputFile(const InputFile&) = delete;
    InputFile& operator=(const InputFile&) = delete;

    const ZOL_CString& name() const { return mName; }

private:
    const ZOL_SharedCopy mCopy;
    const ZOL_CString mName;
};

ZOL_OnlyPointer<ZOL_CollectorOs> layoutFrom(const ZOL_CString& host,
                                            const ZOL_RecursiveRun::Answer& answer) {
    if (!answer.facts.isValid())
        throw ZOL_Exception(frameOf(host.data(), answer.log.data()).errors);
    auto layout = ZOL_CollectorOs::cast(answer.facts);
    const ZOL_CString log = layout->getLogContents();
    ZOL_passOnRunLog(log, answer.returnCode, frameOf(host.data(), log.data()));
    return layout;
}

}  // namespace

ZOL_PROTOTYPE(ZOL_CollectorOsKv7);

ZOL_OnlyPointer<ZOL_CollectorOs> ZOL_CollectorOsKv7::getOsDataFromHost(const ZOL_CString& host,
                                                                       ZOL_CollectorOs* input) {
    return askHost(host, input)();
}

ZOL_CollectorOs::HostAnswer ZOL_CollectorOsKv7::askHost(const ZOL_CString& host,
                                                        ZOL_CollectorOs* input) {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_UidGuard root = ZOL_UidGuard::root();
    ZOL_CheckerCmdline& params = *getParams();
    // Another series of checks may have removed the copy since the database was examined.
    ZOL_CollectorFactory::instance().createKv7Application(params)->copyExecutables();
    const ZOL_CString partition = mhsHost2Partition(host, ZOL_MapCreationType::MUST_EXIST);
    const auto inputFile = std::make_shared<InputFile>(
        ZOL_SharedCopy(params.getSharedPath(), params.getUser()), host, input);

    const auto run = std::make_shared<ZOL_RecursiveRun>(
        params.getSharedExecutable(), ZOL_CheckerCmdline::COLLECT_OS_DATA_FROM_HOST,
        params.getUser());
    run->add("-c", params.getSharedPath() + "/" + inputFile->name());
    run->add("-H", host);
    run->add("-l", ZOL_CheckerCmdline::partitionLogFile);
    if (params.isTracing())
        run->add("-t");
    run->startOnHost(host, partition);
    return [host, inputFile, run] { return layoutFrom(host, run->answer()); };
}

void ZOL_CollectorOsKv7::writeFields(ZOL_Serialization&, unsigned int) const {}

void ZOL_CollectorOsKv7::readFields(ZOL_Serialization&, unsigned int) {}
