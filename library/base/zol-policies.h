// How the containers compare, order and hash what they hold.
#pragma once

template <class T>
struct ZOL_ValEquality {
    static bool equals(const T& a, const T& b) { return a == b; }
};

template <class T>
struct ZOL_ValCompare {
    static bool less(const T& a, const T& b) { return a < b; }
};

// For keys with a hash of their own, such as the strings.
template <class T>
struct ZOL_ValHash {
    static unsigned long hash(const T& value) { return value.hash(); }
    static bool equals(const T& a, const T& b) { return a == b; }
};

// For keys that are pointers to objects: equal objects are the same key.
template <class T>
struct ZOL_PtrHash {
    static unsigned long hash(const T* object) { return object->hash(); }
    static bool equals(const T* a, const T* b) { return *a == *b; }
};

// A number or a pointer as an object. Also the hash of tables with such keys.
template <class V>
class ZOL_BasicType {
public:
    ZOL_BasicType() {}
    ZOL_BasicType(V value) : mValue(value) {}
    ZOL_BasicType(const ZOL_BasicType&) = default;
    ZOL_BasicType& operator=(const ZOL_BasicType&) = default;
    virtual ~ZOL_BasicType() {}

    virtual bool isEqual(const ZOL_BasicType& other) const { return mValue == other.mValue; }
    virtual unsigned long getHash() const { return (unsigned long)mValue; }

    bool operator==(const ZOL_BasicType& other) const { return isEqual(other); }
    operator V&() { return mValue; }
    V& val() { return mValue; }

    static unsigned long hash(const ZOL_BasicType& value) { return value.getHash(); }
    static bool equals(const ZOL_BasicType& a, const ZOL_BasicType& b) { return a.isEqual(b); }

private:
    V mValue;
};
