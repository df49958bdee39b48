#include "osadapter/zol-pythonexception.h"

#include "library/base/zol-defaulttrace.h"
#include "library/base/zol-nlswrapper.h"
#include "osadapter/zol-pythonobj.h"

namespace {

constexpr char SOURCE[] = "zol-pythonobj";

}  // namespace

ZOL_PythonException::ZOL_PythonException(const ZOL_MsgString& message, const ZOL_CString& type,
                                         const ZOL_CString& value, const ZOL_CString& traceback,
                                         LOGMODE logMode, TRACEMODE traceMode)
    : ZOL_Exception(ZOL_NlsWrapper_getMessage(1040, "PYTHON_EXCEPTION", message.toAscii().data()),
                    logMode, traceMode),
      mType(type),
      mValue(value),
      mTraceback(traceback) {}

ZOL_MsgString ZOL_PythonException::getPythonErrorMessage() {
    ZOL_TRACE(APPLICATION_MIN, "trying to getPythonErrorMessage");
    const ZOL_WString text = ZOL_PythonApiLoader::instance()->Err_Fetch(nullptr, nullptr, nullptr);
    return ZOL_MsgString(ZOL_MsgString::NON_CATALOGED_ID, L"Python error " + text);
}

bool ZOL_isUnanswered(const ZOL_Exception& failure) {
    const auto* raised = dynamic_cast<const ZOL_PythonException*>(&failure);
    return raised && raised->getType().contains("CommandFailedError");
}

ZOL_MsgString ZOL_messageForUsers(const ZOL_Exception& failure) {
    const auto* raised = dynamic_cast<const ZOL_PythonException*>(&failure);
    if (!raised || raised->getValue().isNull())
        return failure.getMessage();
    return ZOL_NlsWrapper_getMessage(1040, "PYTHON_EXCEPTION", raised->getValue().data());
}

ZOL_IllegalPythonParameterException::ZOL_IllegalPythonParameterException(
    const ZOL_PythonObj& object, const ZOL_WString& name, const ZOL_CString& file, int line,
    LOGMODE logMode)
    : ZOL_IllegalParameterException(object.asString(), name, file, line, logMode) {}
