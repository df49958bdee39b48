/*
 * Checks how the Python runtime is found, loaded and shielded from the caller's environment, and
 * how Python errors and type flags are put into words. The fixture begins with the runtime of the
 * described host. Tests of loading run in a child process, which releases that runtime and
 * installs another directory before it loads again; the other tests use the loaded runtime in
 * place.
 */
#include "osadapter/zol-pythonapiloader.h"

#include <csignal>
#include <iostream>

#include "tests/catalogue.h"
#include "tests/osadapter/described-host.h"

namespace {

class PythonRuntime : public DescribedHost {
protected:
    // In a child process, because nothing takes a runtime out of a process again.
    static void startIn(const std::string& directory) {
        ZOL_PythonApiLoader::release();
        install(directory);
        try {
            ZOL_PythonApiLoader::instance();
        } catch (const ZOL_Exception& e) {
            std::cerr << e.getMessage().toAscii();
            _exit(1);
        }
    }

    ZOL_PythonException exceptionOf(const std::string& expression) {
        try {
            value(expression);
        } catch (const ZOL_PythonException& e) {
            return e;
        }
        throw std::logic_error(expression);
    }
};

bool isDefault(int signal) {
    struct sigaction action;
    sigaction(signal, nullptr, &action);
    return action.sa_handler == SIG_DFL;
}

}  // namespace

TEST_F(PythonRuntime, isRefusedWhenItIsNotWhole) {
    EXPECT_EXIT(startIn("/nowhere"), testing::ExitedWithCode(1),
                "PXL9014E .*/nowhere/lumv/lib/libz.so.1");
    EXPECT_EXIT(startIn(RUNTIMES "/incomplete"), testing::ExitedWithCode(1),
                "PXL9015E .*/libpython2.7.so.1.0 .*PyObject_CallMethod");
}

TEST_F(PythonRuntime, obeysTheProgramAndNotItsCaller) {
    const auto start = [] {
        setenv("PYTHONPATH", "/planted", 1);
        // An environment may also hold an entry without an equals sign, and the start has to cope
        // with it. The array is static because environ keeps the pointer.
        static char noVariable[] = "PYTHON";
        *environ = noVariable;
        // The stub runtime ignores both signals in Py_Initialize. Starting from the default action
        // shows whether the loader puts it back.
        for (int signal : {SIGINT, SIGPIPE})
            std::signal(signal, SIG_DFL);
        startIn(RUNTIMES "/complete");
        const bool isSafe = !getenv("PYTHONPATH") && getenv("PYTHONNOUSERSITE") &&
                            getenv("PYTHONHOME") == std::string(RUNTIMES "/complete/lumv");
        _exit(isSafe && isDefault(SIGPIPE) && isDefault(SIGINT) ? 0 : 2);
    };
    EXPECT_EXIT(start(), testing::ExitedWithCode(0), "");
}

TEST_F(PythonRuntime, tellsEveryExceptionInOneText) {
    run("class Told(Exception):\n"
        "    def __init__(self, msg): self.msg = msg\n"
        "class Mute(Exception):\n"
        "    def __str__(self): raise ValueError\n"
        "def fail(error): raise error");
    // The value comes from msg if the error has one: text is given as UTF-8, so \xfc becomes
    // \xc3\xbc, bytes are taken as they are, and the number 5 yields an empty value. Where str()
    // itself fails, the value is n/a.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"1 / 0", "ZeroDivisionError", "Value: 'division by zero'"},
        {"fail(Told('gr\\xfcn'))", "Told", "Value: 'gr\xc3\xbcn'"},
        {"fail(Told(b'plain'))", "Told", "Value: 'plain'"},
        {"fail(Told(5))", "Told", "Value: ''"},
        {"fail(Mute())", "Mute", "Value: 'n/a'"},
        {"open('/nowhere/at/all')", "IOError", "No such file"},
    };
    for (const auto& [expression, type, part] : cases) {
        const ZOL_PythonException e = exceptionOf(expression);
        EXPECT_TRUE(e.getType().contains(type)) << e.getType();
        const ZOL_CString message = e.getMessage().toAscii();
        EXPECT_TRUE(message.contains(part)) << message;
        EXPECT_TRUE(message.contains("Type: '" + e.getType() + "', Value: '")) << message;
        EXPECT_TRUE(message.contains("', Traceback: '<traceback")) << message;
        // A Python error left pending would disturb the next call into the runtime.
        EXPECT_FALSE(ZOL_PythonApiLoader::instance()->Err_Occured());
    }
}

TEST_F(PythonRuntime, namesTheFeaturesOfAType) {
    // The first value holds the complete set 0x201eb, told in the one word default. The second
    // lacks its lowest bit, so the seven others are named singly.
    const std::pair<long, const char*> cases[] = {
        {0x201eb | 0x200 | 1L << 31, "default,heaptype,type-sub"},
        {0x201ea, "sq_contains,in-place ops,richcmp,canweak,haveiter,newclass,haveindex"},
        {0, ""},
    };
    for (const auto& [flags, names] : cases) {
        _typeobject type = {};
        type.tp_flags = flags;
        // The object lies on the stack with a count of 1. When the handle gives that reference
        // back, tp_dealloc is called, so it must exist and free nothing.
        type.tp_dealloc = [](_object*) {};
        _object object = {1, &type};
        EXPECT_EQ(ZOL_PythonApiLoader::instance()->Object_FeaturesStr(ZOL_PythonObj(&object)),
                  names);
    }
    const ZOL_CString dictionary =
        ZOL_PythonApiLoader::instance()->Object_FeaturesStr(ZOL_PythonDict());
    EXPECT_TRUE(dictionary.contains(",dict,mapping")) << dictionary;
}
