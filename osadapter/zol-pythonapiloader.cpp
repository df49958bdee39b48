/*
 * Starts the Python 2.7 runtime that lies below the install directory and keeps it as a single
 * instance. The constructor sets up the environment first, because the interpreter reads it on
 * starting, then loads the libraries, looks up the names and starts the interpreter. If a library
 * or a name is missing, it throws before the interpreter has started. The instance pointer is then
 * still null, so the next call of instance() tries again.
 */
#include "osadapter/zol-pythonapiloader.h"

#include <dlfcn.h>

#include <climits>
#include <csignal>
#include <cstring>
#include <string_view>
#include <vector>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/system/zol-system.h"

namespace {

constexpr char SOURCE[] = "zol-pythonapiloader";

// Each finds the symbols of those before it; the last one is the runtime itself.
constexpr const char* LIBRARIES[] = {"libz.so.1", "libcrypto.so.1.0.0", "libssl.so.1.0.0",
                                     "libpython2.7.so.1.0"};

// The program may run with root's rights for another user, whose environment must not tell the
// interpreter what to import or to execute.
void takeEnvironment(const ZOL_CString& home) {
    // The names are collected first because unsetenv moves the entries of environ, and a removal
    // during the walk would skip the next one. The new settings come last, as their names begin
    // with PYTHON too.
    std::vector<ZOL_CString> names;
    for (char** entry = environ; *entry; ++entry) {
        const std::string_view variable = *entry;
        const std::string_view name = variable.substr(0, variable.find('='));
        if (name.substr(0, 6) == "PYTHON")
            names.emplace_back(name.data(), name.length());
    }
    for (const ZOL_CString& name : names)
        unsetenv(name.data());
    ZOL_System::setenv("PYTHONHOME", home);
    ZOL_System::setenv("PYTHONNOUSERSITE", "1");
    ZOL_System::setenv("PYTHONDONTWRITEBYTECODE", "1");
}

// The interpreter takes these signals for itself, and all later children would ignore what it
// ignores.
class SignalKeeper {
public:
    SignalKeeper() {
        for (int i = 0; i < COUNT; ++i)
            sigaction(SIGNALS[i], nullptr, &mActions[i]);
    }
    ~SignalKeeper() {
        for (int i = 0; i < COUNT; ++i)
            sigaction(SIGNALS[i], &mActions[i], nullptr);
    }

private:
    static constexpr int SIGNALS[] = {SIGINT, SIGPIPE, SIGXFSZ};
    static constexpr int COUNT = std::size(SIGNALS);
    struct sigaction mActions[COUNT];
};

}  // namespace

ZOL_PythonApiLoader* ZOL_PythonApiLoader::pSingletonInstance = nullptr;

ZOL_PythonApiLoader* ZOL_PythonApiLoader::instance() {
    if (!pSingletonInstance)
        pSingletonInstance = new ZOL_PythonApiLoader;
    return pSingletonInstance;
}

// Pointers that instance() returned earlier are invalid after this. The reset lets a later
// instance() build a new loader, and a second release() does nothing.
void ZOL_PythonApiLoader::release() {
    delete pSingletonInstance;
    pSingletonInstance = nullptr;
}

ZOL_PythonApiLoader::ZOL_PythonApiLoader() {
    ZOL_OPERATION(APPLICATION_MIN);
    const ZOL_CString home = ZOL_System::getInstallDirectory() + "/lumv";
    takeEnvironment(home);
    Library library;
    for (const char* name : LIBRARIES)
        library = load(home + "/lib/" + name);
    bind(library);
    // Has to come before the start, when the interpreter uses the name to work out its paths. It
    // keeps the pointer and does not copy the text.
    p_Py_SetProgramName(ZOL_System::getArg(0));
    Initialize();
}

void ZOL_PythonApiLoader::Initialize() {
    // Saves the signal actions now and puts them back when the function ends, after the
    // interpreter has set its own.
    const SignalKeeper signals;
    p_Py_Initialize();
}

ZOL_PythonApiLoader::Library ZOL_PythonApiLoader::load(const ZOL_CString& path) {
    // The number is the check's name in messages, whatever line it stands on.
    if (path.length() > PATH_MAX)
        throw ZOL_IllegalStateException(L"dl_path = " + ZOL_System::toString(path.length()), SOURCE,
                                        197);
    // RTLD_GLOBAL also serves the extension modules that the interpreter loads later: they find
    // Python's functions among the global symbols.
    void* handle = dlopen(path.data(), RTLD_LAZY | RTLD_GLOBAL);
    if (!handle)
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(9014, "HVT9014E", path.data(), dlerror()));
    ZOL_TRACE(APPLICATION_MIN, "dlpath=" << path);
    return {path, handle};
}

void ZOL_PythonApiLoader::bind(const Library& runtime) {
    const auto find = [&](const char* name) {
        if (void* address = dlsym(runtime.handle, name))
            return address;
        throw ZOL_Exception(
            ZOL_NlsWrapper_getMessage(9015, "HVT9015E", runtime.path.data(), dlerror()));
    };
    struct EntryPoint {
        const char* name;
        void* pointer;
    };
#define FUNCTION_ENTRY(Result, name, Arguments) {#name, &p_##name},
#define OBJECT_ENTRY(Type, name) {#name, &p_##name},
    static const EntryPoint ENTRY_POINTS[] = {ZOL_PYTHON_FUNCTIONS(FUNCTION_ENTRY)
                                                  ZOL_PYTHON_OBJECTS(OBJECT_ENTRY)};
    for (const EntryPoint& entryPoint : ENTRY_POINTS) {
        void* address = find(entryPoint.name);
        // The pointers have many different types, so the address is copied as bytes. This relies
        // on function and data pointers having the same size.
        std::memcpy(entryPoint.pointer, &address, sizeof address);
    }

    // The name tells the width of the runtime's characters.
    void* conversion = dlsym(runtime.handle, "PyUnicodeUCS4_AsUTF8String");
    // A missing UCS4 name is no error, so it is looked up without find(). If the UCS2 name is
    // missing as well, find() throws.
    p_PyUnicode_AsUTF8String = reinterpret_cast<decltype(p_PyUnicode_AsUTF8String)>(
        conversion ? conversion : find("PyUnicodeUCS2_AsUTF8String"));
}
