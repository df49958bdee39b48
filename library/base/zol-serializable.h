// The root of every object that can be cloned, compared by value, traced, and carried as text from
// one process to another.
//
// A class states its name and its version once and describes its own fields in the two functions
// that ZOL_SERIALIZABLE declares; the fields of its bases come first by themselves:
//
//     class ZOL_Host : public ZOL_Serializable {
//         ZOL_SERIALIZABLE(ZOL_Host, ZOL_Serializable, L"ZOL_Host", 2)
//     public:
//         ...
//     };
//
//     void ZOL_Host::writeFields(ZOL_Serialization& stream, unsigned int version) const {
//         stream.pushString(mName);
//         if (version >= 2)
//             stream.pushInt(mPort);
//     }
//
//     void ZOL_Host::readFields(ZOL_Serialization& stream, unsigned int version) {
//         mName = stream.popCString();
//         if (version >= 2)
//             mPort = stream.popInt();
//     }
//
// Equality, hash and text form follow from the written fields. A class that is read back by name
// says so in its source:
//
//     ZOL_PROTOTYPE(ZOL_Host);
#pragma once

#include <iosfwd>

#include "library/base/zol-cstring.h"
#include "library/base/zol-onlypointer.h"
#include "library/base/zol-wstring.h"

class ZOL_Serialization;
class ZOL_Serializable;

// A class that every stream knows by name. It costs next to nothing until a stream asks for it.
// Stands in static storage, through ZOL_PROTOTYPE.
class ZOL_Prototype {
public:
    using Maker = ZOL_Serializable* (*)();

    ZOL_Prototype(const wchar_t* name, Maker make) : mName(name), mMake(make), mNext(sFirst) {
        sFirst = this;
    }
    ZOL_Prototype(const ZOL_Prototype&) = delete;

    // A new object of the named class, or null.
    static ZOL_Serializable* make(const ZOL_WString& name);

private:
    const wchar_t* mName;
    Maker mMake;
    const ZOL_Prototype* mNext;
    static const ZOL_Prototype* sFirst;
};

class ZOL_Serializable {
public:
    static constexpr wchar_t className[] = L"ZOL_Serializable";

    ZOL_Serializable() = default;
    ZOL_Serializable(const ZOL_Serializable&) {}
    ZOL_Serializable& operator=(const ZOL_Serializable&) { return *this; }
    virtual ~ZOL_Serializable() noexcept(false) {}

    virtual ZOL_WString getClassName() const = 0;
    // A new object of the same class and value, owned by the caller.
    virtual ZOL_Serializable* clone() const = 0;
    // True for the object's own class and all its bases.
    virtual bool instanceOf(const ZOL_WString& name) const;
    virtual unsigned int hash() const;
    virtual bool operator==(const ZOL_Serializable& other) const;
    virtual bool operator!=(const ZOL_Serializable& other) const;
    // Shows passwords in the clear: write objects to a trace with operator<<, which masks them.
    virtual ZOL_CString toCString() const;
    virtual void serialize(ZOL_Serialization& stream) const;
    virtual void deserialize(ZOL_Serialization& stream);

    // For classes without ZOL_PROTOTYPE, and to have copies of a certain object made. The registry
    // takes ownership. Done before other threads read streams.
    static void registerPrototype(ZOL_Serializable* prototype);
    // A new object of the named class; ZOL_InstantiationException when nobody knows the name.
    static ZOL_Serializable* getInstance(const ZOL_WString& name);
    static void cleanup();
    static unsigned int hash(const ZOL_Serializable& object) { return object.hash(); }

protected:
    // Made once: the name stands in every record. Never destroyed, for objects that outlive main.
    template <class Class>
    static const ZOL_WString& nameOf() {
        static const ZOL_WString& name = *new ZOL_WString(Class::className);
        return name;
    }

    // The version record of one class. Both answer the version that stands in the stream.
    static unsigned int pushVersion(ZOL_Serialization& stream, const ZOL_WString& name,
                                    unsigned int version);
    static unsigned int popVersion(ZOL_Serialization& stream, const ZOL_WString& name,
                                   unsigned int highest);

    // The object as one of the class, or ZOL_IllegalParameterException with the given position.
    template <class Class>
    static Class& castTo(ZOL_Serializable& object, const char* file, int line) {
        Class* result =
            object.instanceOf(Class::className) ? dynamic_cast<Class*>(&object) : nullptr;
        if (!result)
            throwWrongClass(object, Class::className, file, line);
        return *result;
    }

    // Hands the object over; an object of another class stays where it is.
    template <class Class>
    static ZOL_OnlyPointer<Class> castTo(const ZOL_OnlyPointer<ZOL_Serializable>& object,
                                         const char* file, int line) {
        if (!object.isValid())
            return ZOL_OnlyPointer<Class>();
        Class& result = castTo<Class>(*object, file, line);
        object.pop();
        return ZOL_OnlyPointer<Class>(&result);
    }

    [[noreturn]] static void throwWrongClass(const ZOL_Serializable& object,
                                             const wchar_t* expected, const char* file, int line);
    [[noreturn]] static void throwRefusedAssignment(const char* file, int line);
};

// The framed text form for diagnostics, every password shown as "***".
std::ostream& operator<<(std::ostream& stream, const ZOL_Serializable* object);

// The frame of a class with objects of its own. What follows the macro in the class is private.
#define ZOL_SERIALIZABLE(Class, Base, Name, Version)    \
    ZOL_SERIALIZABLE_RECORD(Class, Base, Name, Version) \
    ZOL_SERIALIZABLE_CAST(Class)                        \
public:                                                 \
    Class* clone() const override {                     \
        return new Class(*this);                        \
    }                                                   \
                                                        \
private:

// The parts of the frame, for classes that need only some of them: an abstract class has no clone,
// a class that goes by the name of its base has no record, and one whose version can be changed has
// a frame and declares mSerializableVersion itself.
#define ZOL_SERIALIZABLE_RECORD(Class, Base, Name, Version)       \
public:                                                           \
    static constexpr unsigned int mSerializableVersion = Version; \
    ZOL_SERIALIZABLE_FRAME(Class, Base, Name)

#define ZOL_SERIALIZABLE_FRAME(Class, Base, Name)                                        \
private:                                                                                 \
    static const ZOL_Prototype prototype;                                                \
                                                                                         \
public:                                                                                  \
    static constexpr wchar_t className[] = Name;                                         \
    ZOL_WString getClassName() const override {                                          \
        return nameOf<Class>();                                                          \
    }                                                                                    \
    bool instanceOf(const ZOL_WString& name) const override {                            \
        return name == className || Base::instanceOf(name);                              \
    }                                                                                    \
    void serialize(ZOL_Serialization& stream) const override {                           \
        Base::serialize(stream);                                                         \
        writeFields(stream, pushVersion(stream, nameOf<Class>(), mSerializableVersion)); \
    }                                                                                    \
    void deserialize(ZOL_Serialization& stream) override {                               \
        Base::deserialize(stream);                                                       \
        readFields(stream, popVersion(stream, nameOf<Class>(), mSerializableVersion));   \
    }                                                                                    \
                                                                                         \
private:                                                                                 \
    void writeFields(ZOL_Serialization& stream, unsigned int version) const;             \
    void readFields(ZOL_Serialization& stream, unsigned int version);

// In the source of a class: makes it readable by name, from any stream of every program that has
// the library. Behind the class stand the arguments of its constructor, which may be private.
#define ZOL_PROTOTYPE(Class, ...)         \
    const ZOL_Prototype Class::prototype( \
        Class::className, []() -> ZOL_Serializable* { return new Class(__VA_ARGS__); })

// Down-casts that check the class; an owning pointer keeps an object of another class.
#define ZOL_SERIALIZABLE_CAST(Class)                                                      \
public:                                                                                   \
    static Class& cast(ZOL_Serializable& object) {                                        \
        return castTo<Class>(object, __FILE_NAME__, __LINE__);                            \
    }                                                                                     \
    static ZOL_OnlyPointer<Class> cast(const ZOL_OnlyPointer<ZOL_Serializable>& object) { \
        return castTo<Class>(object, __FILE_NAME__, __LINE__);                            \
    }                                                                                     \
                                                                                          \
private:

// For objects that refuse to be assigned: another object raises ZOL_IllegalAccessException. The
// class declares its copy constructor itself.
#define ZOL_REFUSE_ASSIGNMENT(Class)                         \
    Class& operator=(const Class& other) {                   \
        if (this != &other)                                  \
            throwRefusedAssignment(__FILE_NAME__, __LINE__); \
        return *this;                                        \
    }
