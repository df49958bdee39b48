// The calls into the runtime. What a call does with its result says how the runtime reports a
// failure, and whether it hands out a reference or lends one.

#include "osadapter/zol-pythonobj.h"

// For calls that return a new reference. The result takes that reference over, so the count is
// left as it is; counting up here would keep the object alive for good.
ZOL_PythonObj ZOL_PythonApiLoader::owned(_object* result) const {
    handleError(!result);
    return ZOL_PythonObj(result);
}

// For calls that return a borrowed reference, which still belongs to a container or to the
// runtime. The returned object will give one reference back, so one is added for it first. The
// check has to come before that, because the count is written through the pointer.
ZOL_PythonObj ZOL_PythonApiLoader::lent(_object* result) const {
    handleError(!result);
    ++result->ob_refcnt;
    return ZOL_PythonObj(result);
}

// For calls that return 0 on success and -1 on failure. It does not suit calls that answer a
// question, where 1 is a valid result.
int ZOL_PythonApiLoader::succeeded(int result) const {
    handleError(result != 0);
    return result;
}

// The comparison answers the common case of an exact match without a call into the runtime; only
// another type is asked for its bases.
bool ZOL_PythonApiLoader::isInstance(const ZOL_PythonObj& object, _typeobject* type) const {
    _typeobject* own = static_cast<_object*>(object)->ob_type;
    return own == type || Type_IsSubtype(own, type);
}

// The comparison with 0 turns the masked bit into 0 or 1: a dict gives 0x20000000 after the mask
// and 1 as the result.
int ZOL_PythonApiLoader::hasFeature(const ZOL_PythonObj& object, long flag) const {
    return checked((Object_Features(object) & flag) != 0);
}

// None is one object shared by the whole interpreter and counted like others, so it needs a
// reference of its own each time it is handed out.
ZOL_PythonObj ZOL_PythonApiLoader::None() const {
    return lent(p__Py_NoneStruct);
}

// PyObject_Type returns a new reference, unlike a direct read of ob_type, hence owned().
ZOL_PythonObj ZOL_PythonApiLoader::Object_Type(const ZOL_PythonObj& object) const {
    return owned(p_PyObject_Type(object));
}

ZOL_PythonString ZOL_PythonApiLoader::Object_Str(const ZOL_PythonObj& object) const {
    return ZOL_PythonString(owned(p_PyObject_Str(object)));
}

ZOL_PythonObj ZOL_PythonApiLoader::Object_GetAttrString(const ZOL_PythonObj& object,
                                                        const ZOL_CString& name) const {
    return owned(p_PyObject_GetAttrString(object, name.data()));
}

// The arguments have to be a tuple, even for a single one, and the keywords a dict.
ZOL_PythonObj ZOL_PythonApiLoader::Object_Call(const ZOL_PythonObj& callable,
                                               const ZOL_PythonObj& arguments,
                                               const ZOL_PythonObj& keywords) const {
    return owned(p_PyObject_Call(callable, arguments, keywords));
}

ZOL_PythonObj ZOL_PythonApiLoader::Object_CallObject(const ZOL_PythonObj& callable,
                                                     const ZOL_PythonObj& arguments) const {
    return owned(p_PyObject_CallObject(callable, arguments));
}

// For PyObject_CallObject a null in place of the tuple means a call without arguments.
// PyObject_Call does not allow that.
ZOL_PythonObj ZOL_PythonApiLoader::Object_CallObject(const ZOL_PythonObj& callable) const {
    return owned(p_PyObject_CallObject(callable, nullptr));
}

// The runtime answers 1, 0 or, when the comparison itself raised an error, -1. For Py_EQ an object
// counts as equal to itself without its own comparison being called.
int ZOL_PythonApiLoader::Object_RichCompareBool(const ZOL_PythonObj& left,
                                                const ZOL_PythonObj& right, int operation) const {
    const int result = p_PyObject_RichCompareBool(left, right, operation);
    handleError(result == -1);
    return result;
}

int ZOL_PythonApiLoader::Object_IsTrue(const ZOL_PythonObj& object) const {
    return checked(p_PyObject_IsTrue(object));
}

int ZOL_PythonApiLoader::Callable_Check(const ZOL_PythonObj& object) const {
    return checked(p_PyCallable_Check(object));
}

int ZOL_PythonApiLoader::Type_IsSubtype(_typeobject* type, _typeobject* base) const {
    return checked(p_PyType_IsSubtype(type, base));
}

ZOL_PythonObj ZOL_PythonApiLoader::Import_ImportModule(const char* name) const {
    return owned(p_PyImport_ImportModule(name));
}

// The characters belong to the module's name, so they are not to be freed and have to be copied if
// they must outlive it.
const char* ZOL_PythonApiLoader::Module_GetName(const ZOL_PythonObj& module) const {
    const char* name = p_PyModule_GetName(module);
    handleError(!name);
    return name;
}

bool ZOL_PythonApiLoader::Module_Check(const ZOL_PythonObj& object) const {
    return isInstance(object, p_PyModule_Type);
}

ZOL_PythonObj ZOL_PythonApiLoader::String_FromString(const ZOL_CString& text) const {
    return owned(p_PyString_FromString(text.data()));
}

// Points into the string object: the caller has to hold that object as long as it uses the
// characters, and must not free or change them.
const char* ZOL_PythonApiLoader::String_AsString(const ZOL_PythonObj& string) const {
    return checked(p_PyString_AsString(string));
}

int ZOL_PythonApiLoader::String_Check(const ZOL_PythonObj& object) const {
    return hasFeature(object, Py_TPFLAGS_STRING_SUBCLASS);
}

ZOL_PythonObj ZOL_PythonApiLoader::Int_FromLong(long value) const {
    return owned(p_PyInt_FromLong(value));
}

// PyInt_AsLong returns -1 for the number -1 as well as for a failure, so the value alone does not
// tell them apart.
long ZOL_PythonApiLoader::Int_AsLong(const ZOL_PythonObj& number) const {
    return checked(p_PyInt_AsLong(number));
}

// In Python bool is derived from int, so True and False pass this check too. Where the difference
// matters, ask Bool_Check() first.
bool ZOL_PythonApiLoader::Int_Check(const ZOL_PythonObj& object) const {
    return isInstance(object, p_PyInt_Type);
}

ZOL_PythonObj ZOL_PythonApiLoader::Bool_FromLong(long value) const {
    return owned(p_PyBool_FromLong(value));
}

bool ZOL_PythonApiLoader::Bool_Check(const ZOL_PythonObj& object) const {
    return isInstance(object, p_PyBool_Type);
}

// The places of the new tuple are null until they are filled.
ZOL_PythonObj ZOL_PythonApiLoader::Tuple_New(long size) const {
    return owned(p_PyTuple_New(size));
}

ZOL_PythonObj ZOL_PythonApiLoader::Tuple_GetItem(const ZOL_PythonObj& tuple, long position) const {
    return lent(p_PyTuple_GetItem(tuple, position));
}

int ZOL_PythonApiLoader::Tuple_Check(const ZOL_PythonObj& object) const {
    return hasFeature(object, Py_TPFLAGS_TUPLE_SUBCLASS);
}

// A size above 0 makes places that are null until they are set, and List_Append() adds behind
// them: after List_New(3) the first appended item has position 3. Start with 0 to build a list by
// appending.
ZOL_PythonListBase ZOL_PythonApiLoader::List_New(long size) const {
    return ZOL_PythonListBase(owned(p_PyList_New(size)));
}

int ZOL_PythonApiLoader::List_Size(const ZOL_PythonListBase& list) const {
    return checked(p_PyList_Size(list));
}

ZOL_PythonObj ZOL_PythonApiLoader::List_GetItem(const ZOL_PythonListBase& list,
                                                long position) const {
    return lent(p_PyList_GetItem(list, position));
}

int ZOL_PythonApiLoader::List_Append(ZOL_PythonListBase& list, const ZOL_PythonObj& item) const {
    return succeeded(p_PyList_Append(list, item));
}

// The list takes a reference of its own, so the caller's item stays valid. A position beyond the
// end appends.
int ZOL_PythonApiLoader::List_Insert(ZOL_PythonListBase& list, long position,
                                     const ZOL_PythonObj& item) const {
    return succeeded(p_PyList_Insert(list, position, item));
}

// Makes a new list of the items from low up to, but not including, high. The items are shared, not
// copied, and bounds outside the list are cut to its ends.
ZOL_PythonObj ZOL_PythonApiLoader::List_GetSlice(ZOL_PythonListBase& list, long low,
                                                 long high) const {
    return owned(p_PyList_GetSlice(list, low, high));
}

// Replacing a slice by null deletes it. With low 1 and high 3 the items at 1 and 2 go, and the
// later ones move up by two.
int ZOL_PythonApiLoader::List_RemoveSlice(ZOL_PythonListBase& list, long low, long high) const {
    return succeeded(p_PyList_SetSlice(list, low, high, nullptr));
}

int ZOL_PythonApiLoader::List_Check(const ZOL_PythonObj& object) const {
    return hasFeature(object, Py_TPFLAGS_LIST_SUBCLASS);
}

ZOL_PythonDict ZOL_PythonApiLoader::Dict_New() const {
    return ZOL_PythonDict(owned(p_PyDict_New()));
}

// The dict lends the value. PyDict_GetItem gives null for a missing key, which lent() passes to
// handleError() as a failure.
ZOL_PythonObj ZOL_PythonApiLoader::Dict_GetItem(const ZOL_PythonObj& dict,
                                                const ZOL_PythonObj& key) const {
    return lent(p_PyDict_GetItem(dict, key));
}

int ZOL_PythonApiLoader::Dict_SetItem(ZOL_PythonObj& dict, const ZOL_PythonObj& key,
                                      const ZOL_PythonObj& value) const {
    return succeeded(p_PyDict_SetItem(dict, key, value));
}

// The keys come as a new list, so the dict may be changed while the caller walks through them.
ZOL_PythonObj ZOL_PythonApiLoader::Dict_Keys(const ZOL_PythonObj& dict) const {
    return owned(p_PyDict_Keys(dict));
}

int ZOL_PythonApiLoader::Dict_Check(const ZOL_PythonObj& object) const {
    return hasFeature(object, Py_TPFLAGS_DICT_SUBCLASS);
}

int ZOL_PythonApiLoader::Mapping_Check(const ZOL_PythonObj& object) const {
    return checked(p_PyMapping_Check(object));
}

int ZOL_PythonApiLoader::Sequence_Check(const ZOL_PythonObj& object) const {
    return checked(p_PySequence_Check(object));
}
