// A pointer that every thread has for itself: null until the thread sets it.
//
//     static ZOL_ThreadLocal<Session> current(ZOL_ThreadLocalHelper::PLAIN);
//     current = &session;
//
// Nothing frees the objects pointed to; the thread that set them does. Where no key must be chosen
// at run time and no thread inherits the value, the language's thread_local does the same for less.
#pragma once

#include <pthread.h>

// The untyped slot. The values of inherited keys are handed over to a new thread:
// the creator takes a snapshot with createInheritedKeyMap, the new thread applies it first thing
// with updateInheritedKeyMap; when it could not be started, the creator gives the snapshot back
// with withdrawInheritedKeyMap.
class ZOL_ThreadLocalHelper {
public:
    enum KeyType : int { PLAIN = 0, INHERITED = 1 };

    explicit ZOL_ThreadLocalHelper(KeyType type);
    ~ZOL_ThreadLocalHelper();
    ZOL_ThreadLocalHelper(const ZOL_ThreadLocalHelper&) = delete;
    ZOL_ThreadLocalHelper& operator=(const ZOL_ThreadLocalHelper&) = delete;

    void* getUnchecked() const { return pthread_getspecific(mKey); }
    void set(void* value);
    [[noreturn]] static void throwNullPointerException(const char* file, int line);

    static void addInheritedKey(pthread_key_t key);
    static void removeInheritedKey(pthread_key_t key);

    class InheritedKeyMap;
    static InheritedKeyMap* createInheritedKeyMap();
    // Takes the snapshot over and clears the pointer.
    static void updateInheritedKeyMap(InheritedKeyMap*& snapshot);
    static void withdrawInheritedKeyMap(InheritedKeyMap* snapshot);

private:
    pthread_key_t mKey;
};

template <class T>
class ZOL_ThreadLocal {
public:
    explicit ZOL_ThreadLocal(ZOL_ThreadLocalHelper::KeyType type) : mHelper(type) {}

    operator T*() const { return static_cast<T*>(mHelper.getUnchecked()); }
    ZOL_ThreadLocal& operator=(T* value) {
        mHelper.set(value);
        return *this;
    }
    T* operator->() const {
        T* value = *this;
        if (!value)
            ZOL_ThreadLocalHelper::throwNullPointerException("zol-threadlocal", __LINE__);
        return value;
    }

private:
    ZOL_ThreadLocalHelper mHelper;
};
