#include "library/base/zol-exceptionindestructorhandler.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-reporter.h"

namespace {

constexpr char SOURCE[] = "zol-exceptionindestructorhandler";

}  // namespace

ZOL_ExceptionInDestructorHandler* ZOL_ExceptionInDestructorHandler::mpHandler = nullptr;

ZOL_ExceptionInDestructorHandler::ZOL_ExceptionInDestructorHandler(
    const ZOL_ExceptionInDestructorHandler&) {
    throw ZOL_IllegalAccessException(SOURCE, __LINE__);
}

ZOL_ExceptionInDestructorHandler& ZOL_ExceptionInDestructorHandler::operator=(
    const ZOL_ExceptionInDestructorHandler& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

bool ZOL_ExceptionInDestructorHandler::onExceptionInDestructor() {
    try {
        ZOL_Reporter::writeError(ZOL_NlsWrapper_getMessage(9214, "HVT9214E"));
        ZOL_Reporter::stackDump();
    } catch (...) {
        // The failure that is being reported counts more than the report.
    }
    return true;
}

void ZOL_ExceptionInDestructorHandler::setExceptionInDestructorHandler(
    ZOL_ExceptionInDestructorHandler* handler) {
    if (handler == mpHandler)
        return;
    delete mpHandler;
    mpHandler = handler;
}

bool ZOL_ExceptionInDestructorHandler::notifyExceptionInDestructor() {
    try {
        if (mpHandler)
            return mpHandler->onExceptionInDestructor();
        return ZOL_ExceptionInDestructorHandler().onExceptionInDestructor();
    } catch (...) {
        return true;
    }
}
