// Has every name of the Python runtime, and takes the host program's signals as the real one does.
#include <csignal>
#include <string_view>

#include "osadapter/zol-pythonapi.h"

static void call(std::string_view function) {
    if (function == "Py_Initialize") {
        std::signal(SIGINT, SIG_IGN);
        std::signal(SIGPIPE, SIG_IGN);
    }
}

#define DEFINE_FUNCTION(Result, name, Arguments) \
    void name() {                                \
        call(#name);                             \
    }
#define DEFINE_OBJECT(Type, name) Type name;

extern "C" {
ZOL_PYTHON_FUNCTIONS(DEFINE_FUNCTION)
DEFINE_FUNCTION(_object*, PyUnicodeUCS2_AsUTF8String, (_object*))
ZOL_PYTHON_OBJECTS(DEFINE_OBJECT)
}
