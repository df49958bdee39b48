/*
 * Turns the error pending in the interpreter into a ZOL_PythonException. raisePending() lets
 * Err_Fetch() take the error out of the interpreter, which gives one message for people and the
 * type, value and traceback as separate texts. textOf() and messageOf() read these texts and clear
 * the errors that reading may cause, so that describing one failure does not leave another one
 * pending.
 */
#include "library/base/zol-defaulttrace.h"
#include "osadapter/zol-pythonobj.h"

namespace {

constexpr char SOURCE[] = "zol-pythonapiloader";

}  // namespace

void ZOL_PythonApiLoader::raisePending() const {
    ZOL_CString type, value, traceback;
    const ZOL_WString text = Err_Fetch(&type, &value, &traceback);
    throw ZOL_PythonException(ZOL_MsgString(ZOL_MsgString::NON_CATALOGED_ID, text), type, value,
                              traceback);
}

ZOL_WString ZOL_PythonApiLoader::Err_Fetch(ZOL_CString* type, ZOL_CString* value,
                                           ZOL_CString* traceback) const {
    _object *typeObject, *valueObject, *tracebackObject;
    p_PyErr_Fetch(&typeObject, &valueObject, &tracebackObject);
    // PyErr_Fetch clears the error and hands its three references to the caller, so they are given
    // back here on every way out. Each of them may be null.
    const ZOL_PythonObj owners[] = {ZOL_PythonObj(typeObject), ZOL_PythonObj(valueObject),
                                    ZOL_PythonObj(tracebackObject)};

    ZOL_CString rc;
    const auto add = [&rc](const char* label, const Text& text, ZOL_CString* part) {
        rc += rc.isNull() ? "" : ", ";
        rc += ZOL_CString(label) + ": '" + text.value_or("n/a") + "'";
        if (text && part)
            *part = *text;
    };
    if (typeObject)
        add("Type", textOf(ZOL_PythonObj(p_PyObject_Str(typeObject))), type);
    if (valueObject)
        add("Value", messageOf(valueObject), value);
    if (tracebackObject)
        add("Traceback", textOf(ZOL_PythonObj(p_PyObject_Str(tracebackObject))), traceback);
    ZOL_TRACE_VALUE(APPLICATION_MIN, rc.data());
    return ZOL_WString(rc, ZOL_WString::ascii);
}

// The argument may be the null result of a failed call. The error is cleared in that case too, not
// only when the conversion to characters fails, so callers can pass a result on unchecked.
ZOL_PythonApiLoader::Text ZOL_PythonApiLoader::textOf(const ZOL_PythonObj& string) const {
    _object* object = string;
    const char* characters = object ? p_PyString_AsString(object) : nullptr;
    const Text text = characters ? Text(characters) : std::nullopt;
    p_PyErr_Clear();
    return text;
}

// The framework's exceptions keep their text in "msg", and that may be a Unicode string.
ZOL_PythonApiLoader::Text ZOL_PythonApiLoader::messageOf(_object* value) const {
    const ZOL_PythonObj message(p_PyObject_GetAttrString(value, "msg"));
    _object* object = message;
    if (!object) {
        ZOL_TRACE(APPLICATION_MIN, "plain string detected, PyObject value has NO attribute msg");
        p_PyErr_Clear();
        const Text text = textOf(ZOL_PythonObj(p_PyObject_Str(value)));
        ZOL_TRACE(APPLICATION_MIN,
                  (text ? "plain string: '" + *text + "'" : "failed to get plain string"));
        return text;
    }
    ZOL_TRACE(APPLICATION_MIN, "PyObject value has attribute msg");
    ZOL_TRACE(APPLICATION_MIN, "got msg attribute, try encoding as utf8 string");
    // The conversion accepts only Unicode objects. For a byte string it fails, textOf() gets null
    // and clears the error, and the attribute is then read directly below.
    if (const Text text = textOf(ZOL_PythonObj(p_PyUnicode_AsUTF8String(object)))) {
        ZOL_TRACE(APPLICATION_MIN, "encoded string:'" << *text << "'");
        return text;
    }
    ZOL_TRACE(APPLICATION_MIN, "UTF-8 encoding failed, using plain string");
    const Text tmp = textOf(message);
    ZOL_TRACE(APPLICATION_MIN,
              (tmp ? "tmp=" + *tmp : "msg attribute of caught exception wasn't a string"));
    return tmp.value_or("");
}
