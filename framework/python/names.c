// libpython2.7.so.1.0: the embedding interface of Python 2.7, answered by the interpreter of 3.11.
//
// Most names mean the same in both and come straight from libpython3.11, which this library is
// linked to: a look-up by name finds them there. Here stand the names that 3.11 lacks, and those
// whose callers would be surprised. The surprises have one cause: the text type of 2.7 is a byte
// string. So a "string" of this interface is a bytes object, and characters travel as UTF-8.
//
// Extension modules of the standard library find these names too when the library is loaded for
// all. Those that call PyObject_Str (_asyncio, _ctypes, _multibytecodec, _ssl) must not be
// imported.
#define PY_SSIZE_T_CLEAN
#include <Python.h>

static PyObject* to_bytes(PyObject* text) {
    return PyUnicode_AsEncodedString(text, "utf-8", "surrogateescape");
}

static PyObject* to_text(PyObject* bytes) {
    return PyUnicode_DecodeUTF8(PyBytes_AS_STRING(bytes), PyBytes_GET_SIZE(bytes),
                                "surrogateescape");
}

PyObject* PyString_FromString(const char* text) {
    return PyBytes_FromString(text);
}

PyObject* PyString_FromFormatV(const char* format, va_list arguments) {
    return PyBytes_FromFormatV(format, arguments);
}

char* PyString_AsString(PyObject* string) {
    return PyUnicode_Check(string) ? (char*)PyUnicode_AsUTF8(string) : PyBytes_AsString(string);
}

PyObject* PyUnicodeUCS4_AsUTF8String(PyObject* text) {
    if (PyUnicode_Check(text))
        return to_bytes(text);
    PyErr_BadArgument();
    return NULL;
}

PyObject* PyObject_Unicode(PyObject* object) {
    return PyUnicode_FromFormat("%S", object);
}

// 3.11 has given up the name IOError and spread its meaning over OSError and its kin.
static int is_io_error(PyObject* object) {
    return PyType_Check(object) &&
           PyType_IsSubtype((PyTypeObject*)object, (PyTypeObject*)PyExc_OSError) &&
           !PyType_HasFeature((PyTypeObject*)object, Py_TPFLAGS_HEAPTYPE);
}

PyObject* PyObject_Str(PyObject* object) {
    if (is_io_error(object))
        return PyBytes_FromString("<type 'exceptions.IOError'>");
    if (PyBytes_Check(object))
        return Py_NewRef(object);
    PyObject* text = PyObject_Unicode(object);
    PyObject* string = text ? to_bytes(text) : NULL;
    Py_XDECREF(text);
    return string;
}

int PyObject_HasAttr(PyObject* object, PyObject* name) {
    const char* characters = PyString_AsString(name);
    if (characters)
        return PyObject_HasAttrString(object, characters);
    PyErr_Clear();
    return 0;
}

static PyObject* with_text_keys(PyObject* keywords) {
    PyObject* result = PyDict_New();
    PyObject *key, *value;
    Py_ssize_t position = 0;
    while (result && PyDict_Next(keywords, &position, &key, &value)) {
        PyObject* name = PyBytes_Check(key) ? to_text(key) : Py_NewRef(key);
        if (!name || PyDict_SetItem(result, name, value) != 0)
            Py_CLEAR(result);
        Py_XDECREF(name);
    }
    return result;
}

PyObject* PyObject_Call(PyObject* callable, PyObject* arguments, PyObject* keywords) {
    if (!keywords)
        return PyObject_CallObject(callable, arguments);
    PyObject* named = with_text_keys(keywords);
    if (!named)
        return NULL;
    PyObject* result = PyObject_VectorcallDict(callable, &PyTuple_GET_ITEM(arguments, 0),
                                               PyTuple_GET_SIZE(arguments), named);
    Py_DECREF(named);
    return result;
}

// The import system passes over entries of sys.path that are bytes.
int PyList_Append(PyObject* list, PyObject* item) {
    if (!PyList_Check(list)) {
        PyErr_BadInternalCall();
        return -1;
    }
    int is_directory = item && PyBytes_Check(item) && list == PySys_GetObject("path");
    PyObject* entry = is_directory ? to_text(item) : Py_XNewRef(item);
    int result = entry ? PyList_Insert(list, PyList_GET_SIZE(list), entry) : -1;
    Py_XDECREF(entry);
    return result;
}

// Whatever can be sliced counts as a sequence alone.
int PyMapping_Check(PyObject* object) {
    if (!object || PyList_Check(object) || PyTuple_Check(object) || PyBytes_Check(object) ||
        PyUnicode_Check(object))
        return 0;
    PyMappingMethods* mapping = Py_TYPE(object)->tp_as_mapping;
    return mapping && mapping->mp_subscript;
}

int PyObject_Cmp(PyObject* left, PyObject* right, int* result) {
    int equal = PyObject_RichCompareBool(left, right, Py_EQ);
    int less = equal == 0 ? PyObject_RichCompareBool(left, right, Py_LT) : 0;
    if (equal < 0 || less < 0)
        return -1;
    *result = equal ? 0 : less ? -1 : 1;
    return 0;
}

PyObject* PyInt_FromLong(long value) {
    return PyLong_FromLong(value);
}

PyObject* PyInt_FromSize_t(size_t value) {
    return PyLong_FromSize_t(value);
}

long PyInt_AsLong(PyObject* number) {
    return PyLong_AsLong(number);
}

// Callers compare an object's type with the address of PyInt_Type, so that must be the address of
// the one integer type. The loader asks an indirect function for its address and takes any answer.
typedef void (*address)(void);

static address integer_type(void) {
    return (address)&PyLong_Type;
}

void PyInt_Type(void) __attribute__((ifunc("integer_type")));

// Tuples lie in the interpreter's free lists, which a full collection empties.
int PyTuple_ClearFreeList(void) {
    return (int)PyGC_Collect();
}
