// The stream through which serializable objects write and read their fields.
//
// The stream is positional: a reader asks for exactly the fields that the writer wrote, in the same
// order. ZOL_StringSerialization is its text form.
#pragma once

#include <map>

#include "library/base/zol-cstring.h"
#include "library/base/zol-wstring.h"

class ZOL_Serializable;

class ZOL_Serialization {
public:
    class Encryption;
    class TraceEncryption;
    class SimpleEncryption;

    ZOL_Serialization() = default;
    virtual ~ZOL_Serialization() noexcept(false) {}
    ZOL_Serialization(const ZOL_Serialization&) = delete;
    ZOL_Serialization& operator=(const ZOL_Serialization&) = delete;

    virtual void push(const ZOL_Serializable* object);
    // A new object owned by the caller, or null where a null object was written.
    virtual ZOL_Serializable* pop();

    // Passwords pass through the encryption registered last; without one they are plain strings.
    virtual void pushPassword(const ZOL_WString& password);
    virtual ZOL_WString popPassword();

    virtual void pushNumber(unsigned long value) = 0;
    virtual unsigned long popNumber() = 0;
    virtual void pushInt(int value) = 0;
    virtual int popInt() = 0;
    virtual void pushUInt(unsigned int value) = 0;
    virtual unsigned int popUInt() = 0;
    virtual void pushLong(long value) = 0;
    virtual long popLong() = 0;
    virtual void pushULong(unsigned long value) = 0;
    virtual unsigned long popULong() = 0;
    virtual void pushDouble(double value) = 0;
    virtual double popDouble() = 0;
    virtual void pushString(const ZOL_WString& value) = 0;
    virtual void pushString(const ZOL_CString& value) = 0;
    virtual ZOL_WString popString() = 0;
    virtual ZOL_CString popCString() = 0;
    virtual void pushVoid(void*) {}
    virtual void* popVoid() { return nullptr; }
    virtual void pushFileSize(long size);
    virtual long popFileSize();

    // Arrays; the readers return a new array, owned by the caller, and its count.
    virtual void pushInt(const int* values, unsigned long count) = 0;
    virtual int* popInt(unsigned long& count) = 0;
    virtual void pushLong(const long* values, unsigned long count) = 0;
    virtual long* popLong(unsigned long& count) = 0;
    virtual void pushDouble(const double* values, unsigned long count) = 0;
    virtual double* popDouble(unsigned long& count) = 0;
    virtual void pushString(const ZOL_WString* values, unsigned long count) = 0;
    virtual ZOL_WString* popString(unsigned long& count) = 0;

    // Writes a version record and returns the version that the caller is to write.
    virtual unsigned int pushAndChooseVersion(const ZOL_WString& name, unsigned int version) = 0;
    // Reads one; a version above the highest accepted raises ZOL_IllegalParameterException.
    virtual unsigned int popVersion(const ZOL_WString& name, unsigned int highest) = 0;
    // Later version records of that class carry this version, for readers of an older release.
    virtual void setVersionForSerializable(const ZOL_WString& name, unsigned int version);

    void registerEncryption(Encryption& encryption);
    void unregisterEncryption();

protected:
    // The version that setVersionForSerializable chose for the class, or the one asked for.
    unsigned int chooseVersion(const ZOL_WString& name, unsigned int version) const;

private:
    std::map<ZOL_WString, unsigned int> mVersions;
    Encryption* mEncryption = nullptr;
};

// What a stream does with passwords while the encryption lives. Encryptions are destroyed in the
// reverse order of their construction, and before the stream.
class ZOL_Serialization::Encryption {
public:
    explicit Encryption(ZOL_Serialization& owner);
    virtual ~Encryption() noexcept(false);
    Encryption(const Encryption&) = delete;
    Encryption& operator=(const Encryption&) = delete;

    virtual ZOL_CString encrypt(ZOL_CString text) = 0;
    virtual ZOL_CString decrypt(ZOL_CString text) = 0;

    void setPrev(Encryption* previous) { mPrevious = previous; }
    Encryption* getPrev();

private:
    ZOL_Serialization& mOwner;
    Encryption* mPrevious = nullptr;
};

// Shows every password as "***"; nothing can be read back.
class ZOL_Serialization::TraceEncryption : public Encryption {
public:
    using Encryption::Encryption;
    ZOL_CString encrypt(ZOL_CString text) override;
    ZOL_CString decrypt(ZOL_CString text) override;
};

// Keeps passwords from being read at a glance. It is no protection: the table is part of the
// program.
class ZOL_Serialization::SimpleEncryption : public Encryption {
public:
    using Encryption::Encryption;
    ZOL_CString encrypt(ZOL_CString text) override;
    ZOL_CString decrypt(ZOL_CString text) override;
};
