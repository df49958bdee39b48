#include "library/base/zol-reporter.h"

#include "library/base/zol-exceptionfamily.h"

ZOL_Reporter::ReporterImpl* ZOL_Reporter::mpReporter = nullptr;
ZOL_Mutex ZOL_Reporter::mMutex;

ZOL_Reporter& ZOL_Reporter::operator=(const ZOL_Reporter& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException("zol-reporter", 48);
    return *this;
}

ZOL_OnlyPointer<ZOL_Reporter::ReporterImpl> ZOL_Reporter::setReporter(
    ZOL_OnlyPointer<ReporterImpl> reporter) {
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    ZOL_OnlyPointer<ReporterImpl> former(mpReporter);
    mpReporter = reporter.pop();
    return former;
}

void ZOL_Reporter::writeError(ZOL_MsgString message) {
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    if (mpReporter)
        mpReporter->writeError(message);
}

void ZOL_Reporter::writeWarning(ZOL_MsgString message) {
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    if (mpReporter)
        mpReporter->writeWarning(message);
}

void ZOL_Reporter::writeInfo(ZOL_MsgString message) {
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    if (mpReporter)
        mpReporter->writeInfo(message);
}

void ZOL_Reporter::stackDump() {
    ZOL_LockGuard<ZOL_Mutex> guard(mMutex);
    if (mpReporter)
        mpReporter->stackDump();
}
