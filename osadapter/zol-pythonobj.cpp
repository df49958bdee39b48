#include "osadapter/zol-pythonobj.h"

#include "library/base/zol-ignoredexception.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-pythonobj";

const ZOL_PythonApiLoader& python() {
    return *ZOL_PythonApiLoader::instance();
}

}  // namespace

ZOL_PythonObj::ZOL_PythonObj() : ZOL_PythonObj(python().None()) {}

ZOL_PythonObj& ZOL_PythonObj::operator=(const ZOL_PythonObj& other) {
    ZOL_PythonObj copy(other);
    std::swap(mObject, copy.mObject);
    return *this;
}

ZOL_PythonObj::~ZOL_PythonObj() noexcept(false) {
    try {
        decrementRefCount();
    } catch (...) {
        ZOL_traceIgnoredException(SOURCE, __LINE__);
    }
}

void ZOL_PythonObj::require(bool suitable, const wchar_t* className, int line) const {
    if (!suitable)
        throw ZOL_IllegalPythonParameterException(type(), className, SOURCE, line);
}

bool ZOL_PythonObj::IsNull() const {
    return mObject == python().None().mObject;
}

bool ZOL_PythonObj::IsTrue() const {
    return python().Object_IsTrue(*this) != 0;
}

ZOL_PythonObj ZOL_PythonObj::type() const {
    return python().Object_Type(*this);
}

bool ZOL_PythonObj::operator==(const ZOL_PythonObj& other) const {
    return mObject == other.mObject || python().Object_RichCompareBool(*this, other, Py_EQ) == 1;
}

ZOL_WString ZOL_PythonObj::asString() const {
    return ZOL_WString(asCString(), ZOL_WString::ascii);
}

ZOL_CString ZOL_PythonObj::asCString() const {
    return python().Object_Str(*this).asCString();
}

ZOL_PythonObj ZOL_PythonObj::getAttr(const ZOL_CString& name) const {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_PythonObj::getAttr: " << name);
    return python().Object_GetAttrString(*this, name);
}

ZOL_PythonObj ZOL_PythonObj::call(const ZOL_CString& method) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_PythonObj::call(" << method << ")");
    return python().Object_CallObject(ZOL_PythonCallable(*this, method));
}

ZOL_PythonObj ZOL_PythonObj::call(const ZOL_CString& method, const ZOL_PythonTuple& arguments) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_PythonObj::call(" << method << ")");
    return python().Object_CallObject(ZOL_PythonCallable(*this, method), arguments);
}

ZOL_PythonObj ZOL_PythonObj::call(const ZOL_CString& method, const ZOL_PythonDict& keywords) {
    return call(method, ZOL_PythonTuple(python().Tuple_New(0)), keywords);
}

ZOL_PythonObj ZOL_PythonObj::call(const ZOL_CString& method, const ZOL_PythonTuple& arguments,
                                  const ZOL_PythonDict& keywords) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(APPLICATION_MIN, "ZOL_PythonObj::call(" << method << ")");
    return python().Object_Call(ZOL_PythonCallable(*this, method), arguments, keywords);
}
