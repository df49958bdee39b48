#include "tests/framework/runtime.h"

#include <gtest/gtest.h>

#include <clocale>
#include <csignal>
#include <sstream>

#include "tests/scratch.h"

namespace {

const char INTERFACE[] =
    "Py_Initialize Py_Finalize PyErr_Print Py_SetProgramName Py_GetProgramName PyType_IsSubtype "
    "PyImport_Import PyImport_ImportModule PyModule_GetName PyObject_Call PyObject_CallObject "
    "PyCallable_Check PyObject_CallMethod PyObject_HasAttr PyObject_HasAttrString PyObject_GetAttr "
    "PyObject_GetAttrString PyObject_SetAttr PyObject_SetAttrString PyObject_Length "
    "PyObject_GetItem PyObject_SetItem PyObject_DelItemString PyObject_DelItem PyObject_Cmp "
    "PyObject_RichCompareBool PyObject_Repr PyObject_Str PyObject_GetIter PyIter_Next PyList_New "
    "PyList_Append PyList_Insert PyList_Size PyList_GetItem PyList_SetItem PyList_GetSlice "
    "PyList_SetSlice PyString_AsString PyString_FromFormatV PyInt_AsLong PyLong_AsLong "
    "PyLong_AsUnsignedLong PyLong_AsLongLong PyLong_AsUnsignedLongLong PyLong_AsDouble "
    "PyInt_FromLong PyInt_FromSize_t PyLong_FromLong PyLong_FromUnsignedLong PyLong_FromLongLong "
    "PyLong_FromUnsignedLongLong PyFloat_FromDouble PyFloat_AsDouble PyString_FromString "
    "PySequence_Check PySequence_Size PySequence_Length PySequence_GetItem PySequence_GetSlice "
    "PySequence_SetItem PySequence_DelItem PySequence_SetSlice PySequence_DelSlice "
    "PySequence_Tuple PySequence_List PySequence_Count PySequence_Contains PySequence_Index "
    "PyMapping_Check PyMapping_Size PyMapping_Length PyMapping_HasKeyString PyMapping_HasKey "
    "PyMapping_GetItemString PyMapping_SetItemString PyTuple_New PyTuple_Size PyTuple_GetItem "
    "PyTuple_SetItem PyTuple_GetSlice _PyTuple_Resize PyTuple_Pack PyTuple_ClearFreeList "
    "PyErr_Fetch PyErr_Clear PyErr_Occurred PyObject_IsTrue PyObject_Not PyBool_FromLong "
    "PyObject_Type PyDict_New PyDict_GetItem PyDict_GetItemString PyDict_SetItem "
    "PyDict_SetItemString PyDict_DelItem PyDict_DelItemString PyDict_Clear PyDict_Next PyDict_Keys "
    "PyDict_Values PyDict_Items PyDict_Size PyDict_Copy PyDict_Contains PyDict_Update PyDict_Merge "
    "PyDict_MergeFromSeq2 PyObject_Unicode PyRun_String PyModule_Type PyFloat_Type PyInt_Type "
    "PyLong_Type PyBool_Type PySet_Type PyUnicode_Type _Py_NoneStruct PyUnicodeUCS4_AsUTF8String";

const Runtime& startForHostileCaller() {
    setenv("PYTHONPATH", "/planted", 1);
    setenv("PYTHONHOME", "/planted", 1);
    return Runtime::instance();
}

const Runtime& python = startForHostileCaller();

}  // namespace

TEST(PythonRuntime, offersTheWholeInterface) {
    std::istringstream names(INTERFACE);
    int found = 0;
    for (std::string name; names >> name; ++found)
        EXPECT_TRUE(python.find(name.c_str())) << name;
    EXPECT_EQ(found, 120);
}

TEST(PythonRuntime, textsAreByteStrings) {
    constexpr int TYPE_FLAGS = 21;
    constexpr long BYTE_STRING = 1L << 27;
    const std::pair<const char*, const char*> cases[] = {{"7", "7"},
                                                         {"None", "None"},
                                                         {"b'/db/data'", "/db/data"},
                                                         {"'gr\\xfcn'", "gr\xc3\xbcn"},
                                                         {"'\\udcff'", "\xff"}};
    for (const auto& [expression, expected] : cases) {
        Runtime::Object object = python.evaluate(expression);
        Runtime::Object string = python.call("PyObject_Str", object);
        EXPECT_TRUE(static_cast<long*>(Runtime::typeOf(string))[TYPE_FLAGS] & BYTE_STRING);
        EXPECT_EQ(python.text(string), expected);
        Runtime::release(object);
    }

    Runtime::Object text = python.evaluate("'gr\\xfcn'");
    EXPECT_EQ(python.text(python.call("PyUnicodeUCS4_AsUTF8String", text)), "gr\xc3\xbcn");
    Runtime::release(text);
    Runtime::Object bytes = python.call("PyString_FromString", "plain");
    EXPECT_EQ(python.call("PyUnicodeUCS4_AsUTF8String", bytes), nullptr);
    EXPECT_NE(python.takeError(), "");
    Runtime::release(bytes);
}

TEST(PythonRuntime, knowsOneIntegerType) {
    Runtime::Object number = python.call("PyInt_FromLong", 1L << 40);
    EXPECT_EQ(Runtime::typeOf(number), python.find("PyInt_Type"));
    EXPECT_EQ(python.call<long>("PyInt_AsLong", number), 1L << 40);
    Runtime::release(number);
}

TEST(PythonRuntime, exceptionTypesKeepTheirOldNames) {
    const std::pair<const char*, const char*> cases[] = {
        {"open('/nowhere/to/be/found')", "<type 'exceptions.IOError'>"},
        {"__import__('os').stat('/proc/self/fd/-1')", "<type 'exceptions.IOError'>"},
        {"(1).name", "<class 'AttributeError'>"},
        {"[][1]", "<class 'IndexError'>"}};
    for (const auto& [expression, expected] : cases) {
        Runtime::release(python.evaluate(expression));
        EXPECT_EQ(python.takeError(), expected) << expression;
    }
}

TEST(PythonRuntime, tellsMappingsFromSequences) {
    const std::tuple<const char*, bool, bool> cases[] = {{"{}", true, false}, {"[]", false, true},
                                                         {"()", false, true}, {"b''", false, true},
                                                         {"''", false, true}, {"5", false, false}};
    for (const auto& [expression, isMapping, isSequence] : cases) {
        Runtime::Object object = python.evaluate(expression);
        EXPECT_EQ(python.call<int>("PyMapping_Check", object) != 0, isMapping) << expression;
        EXPECT_EQ(python.call<int>("PySequence_Check", object) != 0, isSequence) << expression;
        Runtime::release(object);
    }
}

TEST(PythonRuntime, takesByteStringsAsNames) {
    Runtime::Object function = python.evaluate("lambda first, second=0: first - second");
    Runtime::Object attribute = python.call("PyString_FromString", "__code__");
    EXPECT_EQ(python.call<int>("PyObject_HasAttr", function, attribute), 1);
    Runtime::release(attribute);

    Runtime::Object arguments = python.evaluate("(9,)");
    Runtime::Object keywords = python.evaluate("{b'second': 2}");
    EXPECT_EQ(python.text(python.call("PyObject_Call", function, arguments, keywords)), "7");
    Runtime::release(keywords);
    Runtime::release(arguments);
    Runtime::release(function);
}

TEST(PythonRuntime, importsFromDirectoriesAppendedAsByteStrings) {
    const ScratchDirectory scratch;
    writeFile(scratch / "appended_module.py", "answer = 42\n");

    Runtime::Object sys = python.call("PyImport_ImportModule", "sys");
    Runtime::Object path = python.call("PyObject_GetAttrString", sys, "path");
    Runtime::Object entry = python.call("PyString_FromString", scratch.path().c_str());
    EXPECT_EQ(python.call<int>("PyList_Append", path, entry), 0);
    Runtime::Object module = python.call("PyImport_ImportModule", "appended_module");
    ASSERT_TRUE(module) << python.takeError();
    EXPECT_EQ(python.text(python.call("PyObject_GetAttrString", module, "answer")), "42");
    for (Runtime::Object object : {module, entry, path, sys})
        Runtime::release(object);
}

// The host program's own signal handling and locale are what they were, and the caller's
// environment has no say in what is imported.
TEST(PythonRuntime, leavesTheHostProgramAlone) {
    for (int signal : {SIGINT, SIGPIPE}) {
        struct sigaction action;
        sigaction(signal, nullptr, &action);
        EXPECT_EQ(action.sa_handler, SIG_DFL);
    }
    EXPECT_STREQ(setlocale(LC_CTYPE, nullptr), "C");
    EXPECT_EQ(python.text(python.evaluate("'/planted' in str(__import__('sys').path)")), "False");
}
