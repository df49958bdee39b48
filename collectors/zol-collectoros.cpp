/*
 * Manages what a collector needs around its facts: the command line and adapter of this process,
 * the checks on file types, and the passage through a stream. An adapter must be set by initialize
 * or switchToNFS before getOsInterface is called. A collector read from a stream has neither
 * adapter nor command line, and needs setParams before initialize.
 */
#include "collectors/zol-collectoros.h"

#include "collectors/zol-collectoros-fields.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-streamedfields.h"
#include "library/system/zol-safeframe.h"
#include "library/system/zol-system.h"
#include "osadapter/zol-nfsosadapter.h"
#include "osadapter/zol-pythonosadapter.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-collectoros";

}  // namespace

ZOL_PROTOTYPE(ZOL_CollectorOs);

const ZOL_CString ZOL_CollectorOs::LOCALHOST("localhost");

ZOL_CheckerCmdline* ZOL_CollectorOs::getParams() const {
    if (!mSession.mpParams)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return mSession.mpParams;
}

void ZOL_CollectorOs::initialize() {
    ZOL_OPERATION(APPLICATION_MIN);
    // An adapter already in use is kept, so a later call does not undo switchToNFS.
    if (mSession.mOsInterface.isValid())
        return;
    useOsInterface(ZOL_PythonOsAdapter::getInstanceExternal());
    // Its user could fill the directory of a set-uid program.
    if (ZOL_isSetUidRun())
        mSession.mOsInterface->setLogDirectory(ZOL_System::dirname(getParams()->getTraceFile()));
    mSession.mOsInterface->setTracing(getParams()->isTracing(), "");
}

void ZOL_CollectorOs::switchToNFS() {
    ZOL_OPERATION(APPLICATION_MIN);
    useOsInterface(ZOL_NFSOsAdapter::getInstance());
    // Kept outside the session, so a copy still knows it although it has no adapter.
    mIsNFSInstance = true;
}

void ZOL_CollectorOs::useOsInterface(const ZOL_CountedPointer<ZOL_OsAdapterInterface>& adapter) {
    mSession.mOsInterface = adapter;
}

ZOL_CountedPointer<ZOL_OsAdapterInterface> ZOL_CollectorOs::getOsInterface() const {
    if (!mSession.mOsInterface.isValid())
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return mSession.mOsInterface;
}

ZOL_CollectorOs::FILE_TYPE ZOL_CollectorOs::ofFiles(FILE_TYPE type) {
    // Returns its argument so that it can stand inside an index: CONTROL_FILE gives 2, the last
    // element of arrays of three, while OTHER_FILE throws. For arrays of two, perHost refuses
    // CONTROL_FILE as well.
    if (type != CONTROL_FILE)
        perHost(type);
    return type;
}

ZOL_CollectorOs::FILE_TYPE ZOL_CollectorOs::perHost(FILE_TYPE type) {
    if (type != DATA_FILE && type != REDOLOG_FILE)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return type;
}

void ZOL_CollectorOs::writeFields(ZOL_Serialization& stream, unsigned int) const {
    // Writing and reading walk through the same visitFields, which keeps their order equal.
    visitFields([&](auto, const auto& field) { ZOL_writeField(stream, field); }, *this);
}

void ZOL_CollectorOs::readFields(ZOL_Serialization& stream, unsigned int) {
    mSession.mOsInterface = nullptr;
    mSession.mpParams = nullptr;
    // The fields differ in type, so the exception is recognized by its address.
    const auto read = [&](auto, auto& field) {
        ZOL_readField(stream, field);
        // The queries rely on the records. Only a root volume group may be missing on a host.
        if (static_cast<const void*>(&field) != &mhsHost2RootVg)
            ZOL_requireObjects(field);
    };
    visitFields(read, *this);
}
