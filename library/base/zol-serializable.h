// The root of every object that can be cloned, compared by value, traced, and carried as text from
// one process to another.
//
// A derived class names itself with getClassName, answers instanceOf for itself and its bases, and
// writes its fields in serialize and reads them in deserialize, base class first, each behind a
// version record of its own. Equality, hash and text form follow from the written fields. A class
// that is read back by name registers one prototype before the first text is read.
#pragma once

#include <iosfwd>

#include "library/base/zol-cstring.h"
#include "library/base/zol-wstring.h"

class ZOL_Serialization;

class ZOL_Serializable {
public:
    static const ZOL_WString className;

    ZOL_Serializable() = default;
    ZOL_Serializable(const ZOL_Serializable&) {}
    ZOL_Serializable& operator=(const ZOL_Serializable&) { return *this; }
    virtual ~ZOL_Serializable() noexcept(false) {}

    virtual ZOL_WString getClassName() const = 0;
    // A new object of the same class and value, owned by the caller.
    virtual ZOL_Serializable* clone() const = 0;
    virtual bool instanceOf(const ZOL_WString& name) const;
    virtual unsigned int hash() const;
    virtual bool operator==(const ZOL_Serializable& other) const;
    virtual bool operator!=(const ZOL_Serializable& other) const;
    // Shows passwords in the clear: write objects to a trace with operator<<, which masks them.
    virtual ZOL_CString toCString() const;
    virtual void serialize(ZOL_Serialization& stream) const;
    virtual void deserialize(ZOL_Serialization& stream);

    // The registry takes ownership.
    static void registerPrototype(ZOL_Serializable* prototype);
    // A new object of the named class; ZOL_InstantiationException when the name is not registered.
    static ZOL_Serializable* getInstance(const ZOL_WString& name);
    static void cleanup();
    static unsigned int hash(const ZOL_Serializable& object) { return object.hash(); }
};

// The framed text form for diagnostics, every password shown as "***".
std::ostream& operator<<(std::ostream& stream, const ZOL_Serializable* object);
