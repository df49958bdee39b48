// The embedding interface of Python 2.7. The runtime is loaded while the program runs and every
// name is looked up in it, so this is all that the program needs to know at compile time.
#pragma once

#include <sys/types.h>

#include <cstdarg>
#include <cstddef>

// Declared ahead because the two structures need each other: an object points to its type, and a
// type begins with an object held by value. The pointer is content with this declaration, while
// the value needs the complete _object, so that structure has to be defined first.
struct _typeobject;

// The head of every Python object.
struct _object {
    // The number of references held to the object. Python's own headers count up and down with
    // macros, which are not symbols of the library and cannot be looked up, so the count is
    // changed directly, as ZOL_PythonApiLoader::lent() does. Whoever brings it to zero has to call
    // the type's tp_dealloc.
    ssize_t ob_refcnt;
    // isInstance() and Object_Features() read this directly, without a call and without taking a
    // reference, so the pointer is to be used only while the object itself is held.
    _typeobject* ob_type;
};

// A type, up to the last field that the program reads.
struct _typeobject {
    // A type is an object too, with a count and a type of its own. This has to stay the first
    // member: the address of a type is then also the address of an object.
    _object ob_base;
    // Belongs to the head of Python's objects of variable size, and a type is one of them. It
    // takes 8 bytes after the 16 of _object, which puts tp_name at offset 24.
    ssize_t ob_size;
    // The characters belong to the type and are not to be freed.
    const char* tp_name;
    ssize_t tp_basicsize;
    ssize_t tp_itemsize;
    // Called with the object, not with the type, once its last reference is gone. The object must
    // not be touched afterwards.
    void (*tp_dealloc)(_object*);
    // Fourteen pointers that are passed over; only their room counts. They begin at offset 56, and
    // 56 + 14 * 8 = 168 is where tp_flags has to lie. If one of them is needed by its real type,
    // split the array around the new field and keep the total at fourteen.
    void* slots[14];
    // One bit for each ability of the type or family that it belongs to. The runtime's structure
    // goes on after this field, so sizeof(_typeobject) is less than the size of a real type: use
    // types through pointers to the runtime's own, and do not copy or create them here.
    long tp_flags;
};
// No header of Python is included, so nothing else holds the declarations to the layout that the
// runtime uses. With pointers, ssize_t and long of 8 bytes, tp_dealloc lies at 16 + 4 * 8 = 48 and
// tp_flags at 168. A platform with 4-byte pointers stops compiling here. Only the declarations are
// measured, so a runtime built with a different object head would not be noticed.
static_assert(offsetof(_typeobject, tp_dealloc) == 48 && offsetof(_typeobject, tp_flags) == 168);

// Bits of tp_flags that mark families of built-in types. A subclass inherits the bit, so one mask
// answers for it too, without a walk through its bases. The underlying type is long, like tp_flags
// and the parameter of hasFeature(), so a value is passed and masked without a change of width.
enum ZOL_PythonTypeFlag : long {
    // 1L << 25 is 0x2000000, the flag that Object_FeaturesStr() shows as "list".
    Py_TPFLAGS_LIST_SUBCLASS = 1L << 25,
    Py_TPFLAGS_TUPLE_SUBCLASS = 1L << 26,
    // Stands for the byte strings of Python 2. Unicode strings have a bit of their own, 1L << 28,
    // so they do not pass String_Check().
    Py_TPFLAGS_STRING_SUBCLASS = 1L << 27,
    // Set for dict and the classes derived from it. A type that merely behaves like a mapping
    // lacks it; Mapping_Check() asks about that.
    Py_TPFLAGS_DICT_SUBCLASS = 1L << 29,
};

// The operation that asks Object_RichCompareBool() for equality. It reaches the runtime as a plain
// int, so the compiler cannot notice a wrong number: 3, for instance, would ask for inequality.
constexpr int Py_EQ = 2;

// The functions, and the objects below, in the order in which they are looked up. Most of them
// nobody uses: they tell the right runtime from a wrong one before anything has run in it.
#define ZOL_PYTHON_FUNCTIONS(FUNCTION)                                         \
    FUNCTION(void, Py_Initialize, ())                                          \
    FUNCTION(void, Py_Finalize, ())                                            \
    FUNCTION(void, PyErr_Print, ())                                            \
    FUNCTION(void, Py_SetProgramName, (char*))                                 \
    FUNCTION(char*, Py_GetProgramName, ())                                     \
    FUNCTION(int, PyType_IsSubtype, (_typeobject*, _typeobject*))              \
    FUNCTION(_object*, PyImport_Import, (_object*))                            \
    FUNCTION(_object*, PyImport_ImportModule, (const char*))                   \
    FUNCTION(char*, PyModule_GetName, (_object*))                              \
    FUNCTION(_object*, PyObject_Call, (_object*, _object*, _object*))          \
    FUNCTION(_object*, PyObject_CallObject, (_object*, _object*))              \
    FUNCTION(int, PyCallable_Check, (_object*))                                \
    FUNCTION(_object*, PyObject_CallMethod, (_object*, char*, char*, ...))     \
    FUNCTION(int, PyObject_HasAttr, (_object*, _object*))                      \
    FUNCTION(int, PyObject_HasAttrString, (_object*, const char*))             \
    FUNCTION(_object*, PyObject_GetAttr, (_object*, _object*))                 \
    FUNCTION(_object*, PyObject_GetAttrString, (_object*, const char*))        \
    FUNCTION(int, PyObject_SetAttr, (_object*, _object*, _object*))            \
    FUNCTION(int, PyObject_SetAttrString, (_object*, const char*, _object*))   \
    FUNCTION(ssize_t, PyObject_Length, (_object*))                             \
    FUNCTION(_object*, PyObject_GetItem, (_object*, _object*))                 \
    FUNCTION(int, PyObject_SetItem, (_object*, _object*, _object*))            \
    FUNCTION(int, PyObject_DelItemString, (_object*, char*))                   \
    FUNCTION(int, PyObject_DelItem, (_object*, _object*))                      \
    FUNCTION(int, PyObject_Cmp, (_object*, _object*, int*))                    \
    FUNCTION(int, PyObject_RichCompareBool, (_object*, _object*, int))         \
    FUNCTION(_object*, PyObject_Repr, (_object*))                              \
    FUNCTION(_object*, PyObject_Str, (_object*))                               \
    FUNCTION(_object*, PyObject_GetIter, (_object*))                           \
    FUNCTION(_object*, PyIter_Next, (_object*))                                \
    FUNCTION(_object*, PyList_New, (ssize_t))                                  \
    FUNCTION(int, PyList_Append, (_object*, _object*))                         \
    FUNCTION(int, PyList_Insert, (_object*, ssize_t, _object*))                \
    FUNCTION(ssize_t, PyList_Size, (_object*))                                 \
    FUNCTION(_object*, PyList_GetItem, (_object*, ssize_t))                    \
    FUNCTION(int, PyList_SetItem, (_object*, ssize_t, _object*))               \
    FUNCTION(_object*, PyList_GetSlice, (_object*, ssize_t, ssize_t))          \
    FUNCTION(int, PyList_SetSlice, (_object*, ssize_t, ssize_t, _object*))     \
    FUNCTION(char*, PyString_AsString, (_object*))                             \
    FUNCTION(_object*, PyString_FromFormatV, (const char*, va_list))           \
    FUNCTION(long, PyInt_AsLong, (_object*))                                   \
    FUNCTION(long, PyLong_AsLong, (_object*))                                  \
    FUNCTION(unsigned long, PyLong_AsUnsignedLong, (_object*))                 \
    FUNCTION(long long, PyLong_AsLongLong, (_object*))                         \
    FUNCTION(unsigned long long, PyLong_AsUnsignedLongLong, (_object*))        \
    FUNCTION(double, PyLong_AsDouble, (_object*))                              \
    FUNCTION(_object*, PyInt_FromLong, (long))                                 \
    FUNCTION(_object*, PyInt_FromSize_t, (size_t))                             \
    FUNCTION(_object*, PyLong_FromLong, (long))                                \
    FUNCTION(_object*, PyLong_FromUnsignedLong, (unsigned long))               \
    FUNCTION(_object*, PyLong_FromLongLong, (long long))                       \
    FUNCTION(_object*, PyLong_FromUnsignedLongLong, (unsigned long long))      \
    FUNCTION(_object*, PyFloat_FromDouble, (double))                           \
    FUNCTION(double, PyFloat_AsDouble, (_object*))                             \
    FUNCTION(_object*, PyString_FromString, (const char*))                     \
    FUNCTION(int, PySequence_Check, (_object*))                                \
    FUNCTION(ssize_t, PySequence_Size, (_object*))                             \
    FUNCTION(ssize_t, PySequence_Length, (_object*))                           \
    FUNCTION(_object*, PySequence_GetItem, (_object*, ssize_t))                \
    FUNCTION(_object*, PySequence_GetSlice, (_object*, ssize_t, ssize_t))      \
    FUNCTION(int, PySequence_SetItem, (_object*, ssize_t, _object*))           \
    FUNCTION(int, PySequence_DelItem, (_object*, ssize_t))                     \
    FUNCTION(int, PySequence_SetSlice, (_object*, ssize_t, ssize_t, _object*)) \
    FUNCTION(int, PySequence_DelSlice, (_object*, ssize_t, ssize_t))           \
    FUNCTION(_object*, PySequence_Tuple, (_object*))                           \
    FUNCTION(_object*, PySequence_List, (_object*))                            \
    FUNCTION(ssize_t, PySequence_Count, (_object*, _object*))                  \
    FUNCTION(int, PySequence_Contains, (_object*, _object*))                   \
    FUNCTION(ssize_t, PySequence_Index, (_object*, _object*))                  \
    FUNCTION(int, PyMapping_Check, (_object*))                                 \
    FUNCTION(ssize_t, PyMapping_Size, (_object*))                              \
    FUNCTION(ssize_t, PyMapping_Length, (_object*))                            \
    FUNCTION(int, PyMapping_HasKeyString, (_object*, char*))                   \
    FUNCTION(int, PyMapping_HasKey, (_object*, _object*))                      \
    FUNCTION(_object*, PyMapping_GetItemString, (_object*, char*))             \
    FUNCTION(int, PyMapping_SetItemString, (_object*, char*, _object*))        \
    FUNCTION(_object*, PyTuple_New, (ssize_t))                                 \
    FUNCTION(ssize_t, PyTuple_Size, (_object*))                                \
    FUNCTION(_object*, PyTuple_GetItem, (_object*, ssize_t))                   \
    FUNCTION(int, PyTuple_SetItem, (_object*, ssize_t, _object*))              \
    FUNCTION(_object*, PyTuple_GetSlice, (_object*, ssize_t, ssize_t))         \
    FUNCTION(int, _PyTuple_Resize, (_object**, ssize_t))                       \
    FUNCTION(_object*, PyTuple_Pack, (ssize_t, ...))                           \
    FUNCTION(int, PyTuple_ClearFreeList, ())                                   \
    FUNCTION(void, PyErr_Fetch, (_object**, _object**, _object**))             \
    FUNCTION(void, PyErr_Clear, ())                                            \
    FUNCTION(_object*, PyErr_Occurred, ())                                     \
    FUNCTION(int, PyObject_IsTrue, (_object*))                                 \
    FUNCTION(int, PyObject_Not, (_object*))                                    \
    FUNCTION(_object*, PyBool_FromLong, (long))                                \
    FUNCTION(_object*, PyObject_Type, (_object*))                              \
    FUNCTION(_object*, PyDict_New, ())                                         \
    FUNCTION(_object*, PyDict_GetItem, (_object*, _object*))                   \
    FUNCTION(_object*, PyDict_GetItemString, (_object*, const char*))          \
    FUNCTION(int, PyDict_SetItem, (_object*, _object*, _object*))              \
    FUNCTION(int, PyDict_SetItemString, (_object*, const char*, _object*))     \
    FUNCTION(int, PyDict_DelItem, (_object*, _object*))                        \
    FUNCTION(int, PyDict_DelItemString, (_object*, const char*))               \
    FUNCTION(void, PyDict_Clear, (_object*))                                   \
    FUNCTION(int, PyDict_Next, (_object*, ssize_t*, _object**, _object**))     \
    FUNCTION(_object*, PyDict_Keys, (_object*))                                \
    FUNCTION(_object*, PyDict_Values, (_object*))                              \
    FUNCTION(_object*, PyDict_Items, (_object*))                               \
    FUNCTION(ssize_t, PyDict_Size, (_object*))                                 \
    FUNCTION(_object*, PyDict_Copy, (_object*))                                \
    FUNCTION(int, PyDict_Contains, (_object*, _object*))                       \
    FUNCTION(int, PyDict_Update, (_object*, _object*))                         \
    FUNCTION(int, PyDict_Merge, (_object*, _object*, int))                     \
    FUNCTION(int, PyDict_MergeFromSeq2, (_object*, _object*, int))             \
    FUNCTION(_object*, PyObject_Unicode, (_object*))                           \
    FUNCTION(_object*, PyRun_String, (const char*, int, _object*, _object*))

// Data of the runtime rather than functions: the address found for a name is that of the object
// itself. bind() expands both lists, using each name as the text to look up and, with p_ in front,
// as the pointer to fill, so a name must be spelled as the library exports it, and one that is
// missing makes bind() throw. PyUnicode_AsUTF8String is in neither list because its exported name
// depends on the runtime. Lists, tuples, byte strings and dicts need no type object here, as their
// checks use the flags above.
#define ZOL_PYTHON_OBJECTS(OBJECT)      \
    OBJECT(_typeobject, PyModule_Type)  \
    OBJECT(_typeobject, PyFloat_Type)   \
    OBJECT(_typeobject, PyInt_Type)     \
    OBJECT(_typeobject, PyLong_Type)    \
    OBJECT(_typeobject, PyBool_Type)    \
    OBJECT(_typeobject, PySet_Type)     \
    OBJECT(_typeobject, PyUnicode_Type) \
    OBJECT(_object, _Py_NoneStruct)
