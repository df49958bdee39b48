// Python objects as the program sees them. A handle owns one reference to one object: copying it
// shares the object, and its destructor gives the reference back.
//
//     ZOL_PythonObj volume = fileSystem.call("get_logical_volume");
//     ZOL_CString name = ZOL_PythonString(volume.getAttr("name"));
//
// The typed handles check what they are made from and refuse an object of another type with
// ZOL_IllegalPythonParameterException. Whatever Python code raises arrives as ZOL_PythonException.
#pragma once

#include <functional>

#include "osadapter/zol-pythonapiloader.h"
#include "osadapter/zol-pythonexception.h"

class ZOL_PythonTuple;

class ZOL_PythonObj {
public:
    // Stands for None where a dictionary becomes a map of texts, and the other way round.
    static constexpr char PYTHON_NONE_STRING[] = "##PYTHON_NONE_STRING##";

    // Orders handles by the identity of their objects: equal objects are different ones.
    struct PtrLess {
        bool operator()(const ZOL_PythonObj& left, const ZOL_PythonObj& right) const {
            return std::less<_object*>()(left.mObject, right.mObject);
        }
    };

    // None.
    ZOL_PythonObj();
    // Takes over a reference.
    explicit ZOL_PythonObj(_object* object) : mObject(object) {}
    ZOL_PythonObj(const ZOL_PythonObj& other) : mObject(other.mObject) { incrementRefCount(); }
    ZOL_PythonObj& operator=(const ZOL_PythonObj& other);
    virtual ~ZOL_PythonObj() noexcept(false);

    // The class or function with this dotted name, called: "package.module.Class.method".
    static ZOL_PythonObj Create(const ZOL_CString& name);
    static ZOL_PythonObj Create(const ZOL_CString& name, const ZOL_PythonTuple& arguments);

    // Whether the object is None.
    bool IsNull() const;
    // Whether Python takes the object for true.
    bool IsTrue() const;
    ZOL_PythonObj type() const;
    bool operator==(const ZOL_PythonObj& other) const;

    // str() of the object.
    ZOL_WString asString() const;
    ZOL_CString asCString() const;
    operator ZOL_CString() const { return asCString(); }

    ZOL_PythonObj getAttr(const ZOL_CString& name) const;
    ZOL_PythonObj call(const ZOL_CString& method);
    ZOL_PythonObj call(const ZOL_CString& method, const ZOL_PythonTuple& arguments);
    ZOL_PythonObj call(const ZOL_CString& method, const ZOL_PythonDict& keywords);
    ZOL_PythonObj call(const ZOL_CString& method, const ZOL_PythonTuple& arguments,
                       const ZOL_PythonDict& keywords);

    // Lent as long as the handle lives.
    operator _object*() const { return mObject; }
    // Ask IsTrue or IsNull: every handle holds an object.
    explicit operator bool() const = delete;

protected:
    // Refuses an object that does not suit the named class of handles.
    void require(bool suitable, const wchar_t* className, int line) const;

private:
    void incrementRefCount() {
        if (mObject)
            ++mObject->ob_refcnt;
    }
    void decrementRefCount() {
        if (mObject && --mObject->ob_refcnt == 0)
            mObject->ob_type->tp_dealloc(mObject);
    }

    _object* mObject;
};

class ZOL_PythonSequence : public ZOL_PythonObj {
public:
    ZOL_PythonSequence() = default;
    explicit ZOL_PythonSequence(const ZOL_PythonObj& object);
    ZOL_PythonSequence& operator=(const ZOL_PythonObj& object);
};

// The runtime's text type: a string of bytes.
class ZOL_PythonString : public ZOL_PythonSequence {
public:
    ZOL_PythonString() = default;
    explicit ZOL_PythonString(const ZOL_PythonObj& object);
    explicit ZOL_PythonString(const ZOL_CString& text);
    explicit ZOL_PythonString(const char* text) : ZOL_PythonString(ZOL_CString(text)) {}
    ZOL_PythonString& operator=(const ZOL_PythonObj& object);

    // Belongs to the Python object.
    const char* asPChar() const;
    ZOL_CString asCString() const { return asPChar(); }
    operator ZOL_CString() const { return asCString(); }
};

class ZOL_PythonTuple : public ZOL_PythonSequence {
public:
    explicit ZOL_PythonTuple(const ZOL_PythonObj& object);

    // Of the given handles.
    template <class... Items>
    static ZOL_PythonTuple Create(const Items&... items) {
        return ZOL_PythonTuple(ZOL_PythonApiLoader::instance()->Tuple_Pack(items...));
    }
    ZOL_PythonObj GetItem(long position) const;
};

// The Python list behind every ZOL_PythonList.
class ZOL_PythonListBase : public ZOL_PythonSequence {
public:
    // A new, empty list.
    ZOL_PythonListBase();
    explicit ZOL_PythonListBase(const ZOL_PythonObj& object);

    long length() const;
    void clear();
    void append(const ZOL_PythonObj& item);
    // A position behind the end appends, a negative one counts from the end.
    int insertAt(long position, const ZOL_PythonObj& item);
    ZOL_PythonObj removeAt(long position);
};

class ZOL_PythonMapping : public ZOL_PythonObj {
public:
    explicit ZOL_PythonMapping(const ZOL_PythonObj& object);
};

class ZOL_PythonDict : public ZOL_PythonMapping {
public:
    // A new, empty dictionary.
    ZOL_PythonDict();
    explicit ZOL_PythonDict(const ZOL_PythonObj& object);

    // A missing key raises ZOL_PythonException.
    ZOL_PythonObj getItem(const ZOL_PythonObj& key) const;
    void setItem(const ZOL_PythonObj& key, const ZOL_PythonObj& value);
    ZOL_PythonListBase keys() const;
};

class ZOL_PythonBoolean : public ZOL_PythonObj {
public:
    explicit ZOL_PythonBoolean(const ZOL_PythonObj& object);
    explicit ZOL_PythonBoolean(bool value);
};

class ZOL_PythonInteger : public ZOL_PythonObj {
public:
    explicit ZOL_PythonInteger(const ZOL_PythonObj& object);
    explicit ZOL_PythonInteger(int value);
    operator long() const;
};

class ZOL_PythonCallable : public ZOL_PythonObj {
public:
    explicit ZOL_PythonCallable(const ZOL_PythonObj& object);
    // The attribute of that name.
    ZOL_PythonCallable(const ZOL_PythonObj& object, const ZOL_CString& name);
};

class ZOL_PythonModule : public ZOL_PythonObj {
public:
    // Imports the module.
    explicit ZOL_PythonModule(const char* name);
};

template <class... Items>
ZOL_PythonObj ZOL_PythonApiLoader::Tuple_Pack(const Items&... items) const {
    return owned(p_PyTuple_Pack(sizeof...(items), static_cast<_object*>(items)...));
}
