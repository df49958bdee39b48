// The Python runtime of the build tree, loaded as the storage adapter loads it: four libraries,
// visible for all, and every function found by its name. An object is an opaque pointer; who gets
// one from a call releases it.
#pragma once

#include <dlfcn.h>

#include <filesystem>
#include <stdexcept>
#include <string>

#include "tests/places.h"

class Runtime {
public:
    using Object = void*;

    static const Runtime& instance() {
        static const Runtime runtime;
        return runtime;
    }

    static std::filesystem::path home() { return FRAMEWORK_DIR "/lumv"; }

    void* find(const char* name) const { return dlsym(mLibrary, name); }

    template <class Result = Object, class... Arguments>
    Result call(const char* name, Arguments... arguments) const {
        auto function = reinterpret_cast<Result (*)(Arguments...)>(find(name));
        if (!function)
            throw std::runtime_error(std::string("no ") + name);
        return function(arguments...);
    }

    // The value of an expression; null when it raises.
    Object evaluate(const std::string& expression) const {
        constexpr int EXPRESSION = 258;
        Object names = call("PyDict_New");
        Object result = call("PyRun_String", expression.c_str(), EXPRESSION, names, names);
        release(names);
        return result;
    }

    // The object as text; releases it.
    std::string text(Object object) const {
        Object string = call("PyObject_Str", object);
        std::string result = call<const char*>("PyString_AsString", string);
        release(string);
        release(object);
        return result;
    }

    // The text of the pending exception's type; empty when none is pending.
    std::string takeError() const {
        Object type = nullptr;
        Object value = nullptr;
        Object traceback = nullptr;
        call<void>("PyErr_Fetch", &type, &value, &traceback);
        release(value);
        release(traceback);
        return type ? text(type) : "";
    }

    static Object typeOf(Object object) { return static_cast<Object*>(object)[1]; }

    std::string typeName(Object object) const {
        return text(call("PyObject_GetAttrString", typeOf(object), "__name__"));
    }

    static void release(Object object) {
        constexpr int DEALLOCATOR = 6;
        if (object && --*static_cast<long*>(object) == 0) {
            auto free = static_cast<void (**)(Object)>(typeOf(object))[DEALLOCATOR];
            free(object);
        }
    }

private:
    Runtime() {
        for (const char* name :
             {"libz.so.1", "libcrypto.so.1.0.0", "libssl.so.1.0.0", "libpython2.7.so.1.0"}) {
            mLibrary = dlopen((home() / "lib" / name).c_str(), RTLD_LAZY | RTLD_GLOBAL);
            if (!mLibrary)
                throw std::runtime_error(dlerror());
        }
        static char programName[] = "hostreadybin";
        call<void>("Py_SetProgramName", static_cast<char*>(programName));
        call<void>("Py_Initialize");
    }

    void* mLibrary = nullptr;
};
