#include "library/base/zol-serializable.h"

#include <map>
#include <memory>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-mutex.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-stringserialization.h"

namespace {

constexpr char SOURCE[] = "zol-serializable";

ZOL_Mutex registryMutex;

// For the holder of the mutex. Never destroyed: prototypes may be asked for until the process ends.
std::map<ZOL_WString, std::unique_ptr<ZOL_Serializable>>& prototypes() {
    static auto& registry = *new std::map<ZOL_WString, std::unique_ptr<ZOL_Serializable>>;
    return registry;
}

// The registered prototype, or the one that the first question for the class makes; null for an
// unknown name.
const ZOL_Serializable* findPrototype(const ZOL_WString& name) {
    const ZOL_LockGuard<ZOL_Mutex> guard(registryMutex);
    auto found = prototypes().find(name);
    if (found == prototypes().end()) {
        std::unique_ptr<ZOL_Serializable> made(ZOL_Prototype::make(name));
        if (!made)
            return nullptr;
        found = prototypes().emplace(name, std::move(made)).first;
    }
    return found->second.get();
}

ZOL_CString fieldsOf(const ZOL_Serializable& object) {
    ZOL_StringSerialization stream;
    object.serialize(stream);
    return stream.getData();
}

// While it lives, trace statements go nowhere and other threads' wait.
class SilentTrace {
public:
    SilentTrace() : mGuard(ZOL_DefaultTrace::mTraceMutex), mStream(ZOL_DefaultTrace::mTraceStream) {
        ZOL_DefaultTrace::mTraceStream = &ZOL_DefaultTrace::getNullTrace();
    }
    ~SilentTrace() noexcept(false) { ZOL_DefaultTrace::mTraceStream = mStream; }

private:
    ZOL_LockGuard<ZOL_Mutex> mGuard;
    std::ostream* mStream;
};

// "zol-number.h" as exceptions show it.
ZOL_CString sourceName(const char* file) {
    ZOL_CString name(file);
    long suffix = name.last('.');
    return suffix < 0 ? name : name(0, suffix);
}

}  // namespace

bool ZOL_Serializable::instanceOf(const ZOL_WString& name) const {
    return name == className;
}

unsigned int ZOL_Serializable::hash() const {
    ZOL_OPERATION(EXTENDED);
    return fieldsOf(*this).hash();
}

bool ZOL_Serializable::operator==(const ZOL_Serializable& other) const {
    ZOL_OPERATION(EXTENDED);
    return instanceOf(other.getClassName()) && other.instanceOf(getClassName()) &&
           fieldsOf(*this) == fieldsOf(other);
}

bool ZOL_Serializable::operator!=(const ZOL_Serializable& other) const {
    return !(*this == other);
}

ZOL_CString ZOL_Serializable::toCString() const {
    return fieldsOf(*this);
}

void ZOL_Serializable::serialize(ZOL_Serialization& stream) const {
    pushVersion(stream, nameOf<ZOL_Serializable>(), 1);
}

void ZOL_Serializable::deserialize(ZOL_Serialization& stream) {
    popVersion(stream, nameOf<ZOL_Serializable>(), 1);
}

unsigned int ZOL_Serializable::pushVersion(ZOL_Serialization& stream, const ZOL_WString& name,
                                           unsigned int version) {
    return stream.pushAndChooseVersion(name, version);
}

unsigned int ZOL_Serializable::popVersion(ZOL_Serialization& stream, const ZOL_WString& name,
                                          unsigned int highest) {
    return stream.popVersion(name, highest);
}

const ZOL_Prototype* ZOL_Prototype::sFirst = nullptr;

ZOL_Serializable* ZOL_Prototype::make(const ZOL_WString& name) {
    for (const ZOL_Prototype* known = sFirst; known; known = known->mNext)
        if (name == known->mName)
            return known->mMake();
    return nullptr;
}

void ZOL_Serializable::registerPrototype(ZOL_Serializable* prototype) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, EXTENDED | COMM_MIN);
    ZOL_TRACE(EXTENDED | COMM_MIN, prototype);
    const ZOL_LockGuard<ZOL_Mutex> guard(registryMutex);
    std::unique_ptr<ZOL_Serializable>& registered = prototypes()[prototype->getClassName()];
    if (registered.get() != prototype)
        registered.reset(prototype);
}

ZOL_Serializable* ZOL_Serializable::getInstance(const ZOL_WString& name) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, EXTENDED);
    ZOL_TRACE(EXTENDED, "class name=" << name.toAscii());
    const ZOL_Serializable* prototype = findPrototype(name);
    if (!prototype)
        throw ZOL_InstantiationException(name, SOURCE, 70);
    ZOL_TRACE(EXTENDED, "prototype=" << prototype->getClassName().toAscii());
    return prototype->clone();
}

void ZOL_Serializable::cleanup() {
    ZOL_TRACE(EXTENDED, "deleting registered serializables");
    const ZOL_LockGuard<ZOL_Mutex> guard(registryMutex);
    prototypes().clear();
}

void ZOL_Serializable::throwWrongClass(const ZOL_Serializable& object, const wchar_t* expected,
                                       const char* file, int line) {
    throw ZOL_IllegalParameterException(object.getClassName(), expected, sourceName(file), line);
}

void ZOL_Serializable::throwRefusedAssignment(const char* file, int line) {
    throw ZOL_IllegalAccessException(sourceName(file), line);
}

std::ostream& operator<<(std::ostream& stream, const ZOL_Serializable* object) {
    SilentTrace silence;
    ZOL_StringSerialization text;
    ZOL_Serialization::TraceEncryption mask(text);
    text.push(object);
    return stream << text.getData();
}
