#include "library/base/zol-ignoredexception.h"

#include "library/base/zol-defaulttrace.h"
#include "library/base/zol-exception.h"

void ZOL_traceIgnoredException(const char* file, int line) {
    if (!ZOL_DefaultTrace::isTraced(ALL))
        return;
    ZOL_CString text = "caught exception (...); ignored.";
    try {
        try {
            throw;
        } catch (const ZOL_Exception& exception) {
            text = exception.getMessage().toAscii() + "\n ignored.";
        }
    } catch (...) {
        // Other exceptions have no message, and one that fails is left out.
    }
    ZOL_DefaultTrace::writeTrace(ALL, file, line, text.data());
}
