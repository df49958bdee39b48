#include "profile/zol-nestedvalue.h"

#include "library/base/zol-defaulttrace.h"

namespace {

constexpr char SOURCE[] = "zol-nestedvalue";

}  // namespace

ZOL_NestedValue::~ZOL_NestedValue() noexcept(false) {
    ZOL_TRACE(APPLICATION_MIN, "~ZOL_NestedValue");
}

void ZOL_NestedValue::setString(const ZOL_CString& value, const ZOL_CString& comment) {
    mValue = value;
    mComment = comment;
}
