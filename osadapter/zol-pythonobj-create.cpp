#include <list>

#include "library/base/zol-stacktracemark.h"
#include "osadapter/zol-pythonobj.h"

namespace {

constexpr char SOURCE[] = "zol-pythonobj";

// Imports the longest part of the name that is a module, and puts the names behind it into the
// list.
ZOL_PythonModule findModuleForIdentifier(ZOL_CString name, std::list<ZOL_CString>& attributes) {
    while (name.contains(".")) {
        try {
            return ZOL_PythonModule(name.data());
        } catch (const ZOL_PythonException&) {
            ZOL_TRACE(APPLICATION_MIN,
                      "This exception can be ignored, it is produced by the module finding "
                      "algorithm");
        }
        const long dot = name.last('.');
        attributes.push_front(name(dot + 1));
        name = name(0, dot);
    }
    return ZOL_PythonModule(name.data());
}

ZOL_PythonCallable getConstructor(const ZOL_CString& name) {
    ZOL_OPERATION(APPLICATION_MIN);
    std::list<ZOL_CString> attributes;
    ZOL_PythonObj found = findModuleForIdentifier(name, attributes);
    for (const ZOL_CString& attribute : attributes)
        found = found.getAttr(attribute);
    return ZOL_PythonCallable(found);
}

void requireName(const ZOL_CString& name) {
    if (name.isNull())
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
}

}  // namespace

ZOL_PythonObj ZOL_PythonObj::Create(const ZOL_CString& name) {
    ZOL_OPERATION(APPLICATION_MIN);
    requireName(name);
    return ZOL_PythonApiLoader::instance()->Object_CallObject(getConstructor(name));
}

ZOL_PythonObj ZOL_PythonObj::Create(const ZOL_CString& name, const ZOL_PythonTuple& arguments) {
    ZOL_OPERATION(APPLICATION_MIN);
    requireName(name);
    return ZOL_PythonApiLoader::instance()->Object_CallObject(getConstructor(name), arguments);
}
