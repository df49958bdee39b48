#include "library/base/zol-protecteddelete.h"

#include <exception>

#include "library/base/zol-defaulttrace.h"
#include "library/base/zol-exception.h"
#include "library/base/zol-exceptionindestructorhandler.h"

namespace {

constexpr char SOURCE[] = "library/base/zol-protecteddelete";

void traceCurrentException() {
    try {
        try {
            throw;
        } catch (const ZOL_Exception& e) {
            ZOL_TRACE(APPLICATION_MIN, "ZOL_CSTR(e.getMessage())=" << e.getMessage().toAscii());
            ZOL_TRACE(APPLICATION_MIN,
                      "ZOL_CSTR(e.getStackTrace())=" << e.getStackTrace().toAscii());
        }
    } catch (...) {
        // Other exceptions have nothing to tell, and a message that fails is left out.
    }
}

}  // namespace

void ZOL_handleFailedDelete() {
    traceCurrentException();
    const bool passOn = ZOL_ExceptionInDestructorHandler::notifyExceptionInDestructor();
    if (passOn && std::uncaught_exceptions() == 0)
        throw;
}
