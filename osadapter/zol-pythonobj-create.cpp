#include <map>

#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-string.h"
#include "osadapter/zol-pythonobj.h"

namespace {

constexpr char SOURCE[] = "zol-pythonobj";

// The longest part of the name that is a module.
ZOL_CString findModuleForIdentifier(ZOL_CString name) {
    while (name.contains(".")) {
        try {
            ZOL_PythonModule(name.data());
            return name;
        } catch (const ZOL_PythonException&) {
            ZOL_TRACE(APPLICATION_MIN,
                      "This exception can be ignored, it is produced by the module finding "
                      "algorithm");
        }
        name = name(0, name.last('.'));
    }
    return name;
}

ZOL_PythonCallable getConstructor(const ZOL_CString& name) {
    ZOL_OPERATION(APPLICATION_MIN);
    // What cannot be imported takes its time.
    static thread_local std::map<ZOL_CString, ZOL_CString> modules;
    auto module = modules.find(name);
    if (module == modules.end())
        module = modules.emplace(name, findModuleForIdentifier(name)).first;
    ZOL_PythonObj found = ZOL_PythonModule(module->second.data());
    ZOL_CTokenizer attributes(name(module->second.length()));
    for (ZOL_CString attribute = attributes("."); !attribute.isNull(); attribute = attributes("."))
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
