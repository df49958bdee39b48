/*
 * Holds the result texts that the checks share and guards the collectors that they store. getApp
 * and getOs pass their pointers through required, which raises instead of handing out null, so a
 * check has to set mpApp or mpOs before it uses the getter.
 */
#include "checker/zol-check.h"

#include "collectors/zol-collectorapplication.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "run/zol-checkercmdline.h"

namespace {

constexpr char SOURCE[] = "zol-check";

// The line comes from the caller, so the exception points to the getter that found null and not to
// this helper.
template <class T>
T* required(T* pointer, int line) {
    if (!pointer)
        throw ZOL_IllegalAccessException(SOURCE, line);
    return pointer;
}

}  // namespace

const ZOL_CString ZOL_Check::PASSED = "TRUE";
const ZOL_CString ZOL_Check::FAILED = "FALSE";
const ZOL_CString ZOL_Check::ERROR = "ERROR";
const ZOL_CString ZOL_Check::UNAVAILABLE = "UNAVAILABLE";

ZOL_Check& ZOL_Check::operator=(const ZOL_Check& other) {
    if (this != &other)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *this;
}

ZOL_CollectorApplication* ZOL_Check::getApp() {
    return required(mpApp, __LINE__);
}

ZOL_CollectorOs* ZOL_Check::getOs() {
    return required(mpOs, __LINE__);
}

void ZOL_Check::requireApp(const wchar_t* className) {
    if (!getApp()->instanceOf(className))
        refuseOtherKind();
}

void ZOL_Check::refuseOtherKind() {
    throw ZOL_IllegalAccessException(
        ZOL_NlsWrapper_getMessage(6580, "OTHER_KIND_OF_DATABASE", getParams()->getUser().data()));
}
