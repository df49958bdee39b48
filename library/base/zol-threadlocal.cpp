#include "library/base/zol-threadlocal.h"

#include <map>
#include <memory>
#include <new>
#include <set>
#include <string>

#include "library/base/zol-errnoexception.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-mutex.h"

class ZOL_ThreadLocalHelper::InheritedKeyMap : public std::map<pthread_key_t, void*> {};

namespace {

constexpr char SOURCE[] = "zol-threadlocal";

// Mutex and set serve keys in static storage of any unit: neither needs a constructor to have run
// before, and neither is ever destroyed.
ZOL_Mutex gThreadLocalMutex;

std::set<pthread_key_t>& inheritedKeys() {
    static auto& keys = *new std::set<pthread_key_t>;
    return keys;
}

}  // namespace

ZOL_ThreadLocalHelper::ZOL_ThreadLocalHelper(KeyType type) {
    if (type != PLAIN && type != INHERITED)
        throw ZOL_IllegalStateException(std::to_wstring(type).c_str(), SOURCE, __LINE__);
    if (pthread_key_create(&mKey, nullptr) != 0)
        throw ZOL_InstantiationException(L"ZOL_ThreadLocalHelper", SOURCE, __LINE__);
    if (type == PLAIN)
        return;
    try {
        addInheritedKey(mKey);
    } catch (...) {
        pthread_key_delete(mKey);
        throw;
    }
}

ZOL_ThreadLocalHelper::~ZOL_ThreadLocalHelper() {
    removeInheritedKey(mKey);
    pthread_key_delete(mKey);
}

void ZOL_ThreadLocalHelper::set(void* value) {
    if (int errorNumber = pthread_setspecific(mKey, value))
        throw ZOL_ErrnoException(errorNumber, SOURCE, __LINE__);
}

void ZOL_ThreadLocalHelper::throwNullPointerException(const char* file, int line) {
    throw ZOL_NullPointerException(file, line);
}

void ZOL_ThreadLocalHelper::addInheritedKey(pthread_key_t key) {
    try {
        ZOL_LockGuard<ZOL_Mutex> guard(gThreadLocalMutex);
        inheritedKeys().insert(key);
    } catch (const std::bad_alloc&) {
        throw ZOL_OutOfMemoryException(SOURCE, __LINE__);
    }
}

void ZOL_ThreadLocalHelper::removeInheritedKey(pthread_key_t key) {
    ZOL_LockGuard<ZOL_Mutex> guard(gThreadLocalMutex);
    inheritedKeys().erase(key);
}

ZOL_ThreadLocalHelper::InheritedKeyMap* ZOL_ThreadLocalHelper::createInheritedKeyMap() {
    try {
        auto snapshot = std::make_unique<InheritedKeyMap>();
        ZOL_LockGuard<ZOL_Mutex> guard(gThreadLocalMutex);
        for (pthread_key_t key : inheritedKeys())
            snapshot->emplace(key, pthread_getspecific(key));
        return snapshot.release();
    } catch (const std::bad_alloc&) {
        throw ZOL_OutOfMemoryException(SOURCE, __LINE__);
    }
}

void ZOL_ThreadLocalHelper::updateInheritedKeyMap(InheritedKeyMap*& snapshot) {
    const std::unique_ptr<InheritedKeyMap> values(snapshot);
    snapshot = nullptr;
    if (!values)
        return;
    ZOL_LockGuard<ZOL_Mutex> guard(gThreadLocalMutex);
    // A key may have been deleted since the snapshot was taken.
    for (const auto& [key, value] : *values)
        if (inheritedKeys().count(key) != 0)
            pthread_setspecific(key, value);
}

void ZOL_ThreadLocalHelper::withdrawInheritedKeyMap(InheritedKeyMap* snapshot) {
    delete snapshot;
}
