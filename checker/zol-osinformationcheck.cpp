/*
 * Takes a serialized collector from a file as the input of a new one, lets the new one gather its
 * data on this host, and returns it as a serialized string. collect() does the reading and
 * gathering and must run before validate(), which adds the log and packs the result.
 */
#include "checker/zol-osinformationcheck.h"

#include "collectors/zol-collectorfactory.h"
#include "collectors/zol-collectoros.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-file.h"
#include "library/system/zol-safeframe.h"
#include "library/system/zol-system.h"
#include "library/system/zol-uidguard.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-osinformationcheck";

// The caller chooses the file, so it is read with his rights.
ZOL_CString readFileOfCaller(const ZOL_CString& name) {
    // The guard stays until the return, so the tests, the opening and the reading all happen under
    // the caller's user ID.
    const ZOL_UidGuard asCaller = ZOL_UidGuard::effective(ZOL_System::getuid());
    // An empty file is refused like a missing one, as no object could be restored from it.
    if (!ZOL_File::exists(name, ZOL_File::TYPE_FILE) || ZOL_File::getFileSize(name) == 0)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    ZOL_TRACE(APPLICATION_MIN, "Reading from file " << name << ".\n");
    return ZOL_File(name, "r").readToEnd();
}

}  // namespace

ZOL_OnlyPointer<ZOL_CollectorOs> ZOL_OsInformationCheck::readInput() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString classString = readFileOfCaller(getParams()->getClassFile());
    ZOL_TRACE_VALUE(APPLICATION_MIN, classString.data());
    return ZOL_CollectorOs::cast(
        ZOL_OnlyPointer<ZOL_Serializable>(ZOL_StringSerialization(classString).pop()));
}

void ZOL_OsInformationCheck::collect() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_OnlyPointer<ZOL_CollectorOs> input = readInput();
    mpOs = ZOL_CollectorFactory::instance().createOs(*getParams());
    // Both record calls hand over what the collection has to work on, so they come before
    // collectData().
    mpOs->recordInput(&*input);
    mpOs->recordForbiddenFiles(*input);
    mpOs->collectData();
    // Nothing after this needs root.
    ZOL_becomeUser(getParams()->getUser());
}

ZOL_CString ZOL_OsInformationCheck::validate() {
    ZOL_OPERATION(APPLICATION_MIN);
    // The log has to be recorded before the collector is pushed; later it could no longer get into
    // the stream.
    getOs()->recordLog();
    ZOL_StringSerialization stream;
    stream.push(getOs());
    ZOL_TRACE_VALUE(APPLICATION_MIN, stream.getData().data());
    return stream.getData();
}
