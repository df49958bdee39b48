// The embedded Python runtime. It is loaded from the directory lumv beside the program when it is
// first needed, and stays until the process ends.
//
//     ZOL_PythonApiLoader::instance()->Import_ImportModule("sys")
//
// The calls bear the names of the runtime's embedding interface. They take and return handles that
// own their references, and raise ZOL_PythonException when the runtime reports a failure. Only the
// thread that first called instance() may use them, or any Python object.
#pragma once

#include <optional>

#include "library/base/zol-wstring.h"
#include "osadapter/zol-pythonapi.h"

class ZOL_PythonDict;
class ZOL_PythonListBase;
class ZOL_PythonObj;
class ZOL_PythonString;

class ZOL_PythonApiLoader {
public:
    // Raises ZOL_Exception when the runtime cannot be loaded; the next call tries again.
    static ZOL_PythonApiLoader* instance();
    // Gives up the instance. All Python objects stay alive, and the next instance finds them.
    static void release();
    virtual ~ZOL_PythonApiLoader() {}
    ZOL_PythonApiLoader(const ZOL_PythonApiLoader&) = delete;
    ZOL_PythonApiLoader& operator=(const ZOL_PythonApiLoader&) = delete;

    void Initialize();

    // Raises the pending exception, or an empty one when there is none.
    void handleError(bool failed) const {
        if (failed)
            raisePending();
    }
    // Raises the exception if one is pending.
    void handleError() const { handleError(Err_Occured()); }
    bool Err_Occured() const { return p_PyErr_Occurred() != nullptr; }
    // Takes the pending exception out of the runtime and tells it in one text. The parts may be
    // null; those that the exception lacks stay as they are.
    ZOL_WString Err_Fetch(ZOL_CString* type, ZOL_CString* value, ZOL_CString* traceback) const;

    ZOL_PythonObj None() const;
    ZOL_PythonObj Object_Type(const ZOL_PythonObj& object) const;
    ZOL_PythonString Object_Str(const ZOL_PythonObj& object) const;
    ZOL_PythonObj Object_GetAttrString(const ZOL_PythonObj& object, const ZOL_CString& name) const;
    ZOL_PythonObj Object_Call(const ZOL_PythonObj& callable, const ZOL_PythonObj& arguments,
                              const ZOL_PythonObj& keywords) const;
    ZOL_PythonObj Object_CallObject(const ZOL_PythonObj& callable,
                                    const ZOL_PythonObj& arguments) const;
    ZOL_PythonObj Object_CallObject(const ZOL_PythonObj& callable) const;
    int Object_RichCompareBool(const ZOL_PythonObj& left, const ZOL_PythonObj& right,
                               int operation) const;
    int Object_IsTrue(const ZOL_PythonObj& object) const;
    int Callable_Check(const ZOL_PythonObj& object) const;
    int Type_IsSubtype(_typeobject* type, _typeobject* base) const;

    // What the object's type can do, as bits and as words for a person.
    long Object_Features(const ZOL_PythonObj& object) const;
    ZOL_CString Object_FeaturesStr(const ZOL_PythonObj& object) const;

    ZOL_PythonObj Import_ImportModule(const char* name) const;
    // Belongs to the module.
    const char* Module_GetName(const ZOL_PythonObj& module) const;
    bool Module_Check(const ZOL_PythonObj& object) const;

    ZOL_PythonObj String_FromString(const ZOL_CString& text) const;
    // Belongs to the string.
    const char* String_AsString(const ZOL_PythonObj& string) const;
    int String_Check(const ZOL_PythonObj& object) const;

    ZOL_PythonObj Int_FromLong(long value) const;
    long Int_AsLong(const ZOL_PythonObj& number) const;
    bool Int_Check(const ZOL_PythonObj& object) const;
    ZOL_PythonObj Bool_FromLong(long value) const;
    bool Bool_Check(const ZOL_PythonObj& object) const;

    ZOL_PythonObj Tuple_New(long size) const;
    // A tuple of the given handles' objects.
    template <class... Items>
    ZOL_PythonObj Tuple_Pack(const Items&... items) const;
    ZOL_PythonObj Tuple_GetItem(const ZOL_PythonObj& tuple, long position) const;
    int Tuple_Check(const ZOL_PythonObj& object) const;

    ZOL_PythonListBase List_New(long size) const;
    int List_Size(const ZOL_PythonListBase& list) const;
    ZOL_PythonObj List_GetItem(const ZOL_PythonListBase& list, long position) const;
    int List_Append(ZOL_PythonListBase& list, const ZOL_PythonObj& item) const;
    int List_Insert(ZOL_PythonListBase& list, long position, const ZOL_PythonObj& item) const;
    ZOL_PythonObj List_GetSlice(ZOL_PythonListBase& list, long low, long high) const;
    int List_RemoveSlice(ZOL_PythonListBase& list, long low, long high) const;
    int List_Check(const ZOL_PythonObj& object) const;

    ZOL_PythonDict Dict_New() const;
    // A missing key is a failure.
    ZOL_PythonObj Dict_GetItem(const ZOL_PythonObj& dict, const ZOL_PythonObj& key) const;
    int Dict_SetItem(ZOL_PythonObj& dict, const ZOL_PythonObj& key,
                     const ZOL_PythonObj& value) const;
    ZOL_PythonObj Dict_Keys(const ZOL_PythonObj& dict) const;
    int Dict_Check(const ZOL_PythonObj& object) const;

    int Mapping_Check(const ZOL_PythonObj& object) const;
    int Sequence_Check(const ZOL_PythonObj& object) const;

private:
    struct Library {
        ZOL_CString path;
        void* handle;
    };

    ZOL_PythonApiLoader();
    static Library load(const ZOL_CString& path);
    static void bind(const Library& runtime);

    using Text = std::optional<ZOL_CString>;

    [[noreturn]] void raisePending() const;
    // Nothing for a handle without an object, which is what a failed call leaves.
    Text textOf(const ZOL_PythonObj& string) const;
    Text messageOf(_object* exceptionValue) const;

    // The results of calls that hand out a reference, that lend one, and that are 0 on success.
    ZOL_PythonObj owned(_object* result) const;
    ZOL_PythonObj lent(_object* result) const;
    int succeeded(int result) const;
    // Any other result: only a pending exception tells a failure.
    template <class Result>
    Result checked(Result result) const {
        handleError();
        return result;
    }
    bool isInstance(const ZOL_PythonObj& object, _typeobject* type) const;
    int hasFeature(const ZOL_PythonObj& object, long flag) const;

    static ZOL_PythonApiLoader* pSingletonInstance;

#define DECLARE_FUNCTION(Result, name, Arguments) static inline Result(*p_##name) Arguments;
#define DECLARE_OBJECT(Type, name) static inline Type* p_##name;
    ZOL_PYTHON_FUNCTIONS(DECLARE_FUNCTION)
    ZOL_PYTHON_OBJECTS(DECLARE_OBJECT)
#undef DECLARE_FUNCTION
#undef DECLARE_OBJECT
    static inline _object* (*p_PyUnicode_AsUTF8String)(_object*);
};
