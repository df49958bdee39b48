#include "library/base/zol-serialization.h"

#include <utility>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"

namespace {

constexpr char SOURCE[] = "zol-serialization";
constexpr wchar_t NULL_OBJECT[] = L"-";

// Every byte has its top bit set and stands only once, so that no character of a password stays
// readable. Texts written with this table are read with it: it never changes.
constexpr unsigned char CRYPT_TABLE[41] = {
    0xb7, 0xe2, 0x9d, 0xc8, 0xf1, 0x86, 0xdb, 0xa4, 0xfe, 0x93, 0xcd, 0xb0, 0xe9, 0x8a,
    0xd6, 0xaf, 0xf4, 0x81, 0xc3, 0xbe, 0x98, 0xed, 0xd1, 0xa7, 0xfa, 0x8f, 0xc6, 0xb9,
    0xe4, 0x95, 0xdc, 0xa2, 0xf7, 0x8c, 0xcb, 0xb5, 0xe8, 0x9a, 0xd3, 0xac, 0xf9};

// Its own inverse.
ZOL_CString scramble(ZOL_CString text) {
    char* bytes = text.data();
    for (unsigned long i = 0; i < text.length(); ++i)
        bytes[i] ^= CRYPT_TABLE[i % sizeof CRYPT_TABLE];
    return text;
}

}  // namespace

void ZOL_Serialization::push(const ZOL_Serializable* object) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, EXTENDED);
    if (!object) {
        pushString(ZOL_WString(NULL_OBJECT));
        return;
    }
    ZOL_WString name = object->getClassName();
    ZOL_TRACE(EXTENDED,
              "object=" << static_cast<const void*>(object) << " class=" << name.toAscii());
    pushString(name);
    object->serialize(*this);
}

ZOL_Serializable* ZOL_Serialization::pop() {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, EXTENDED);
    ZOL_WString name = popString();
    if (name == NULL_OBJECT)
        return nullptr;
    ZOL_OnlyPointer<ZOL_Serializable> object(ZOL_Serializable::getInstance(name));
    object->deserialize(*this);
    ZOL_TRACE(EXTENDED, object.peek());
    return object.pop();
}

void ZOL_Serialization::pushPassword(const ZOL_WString& password) {
    pushString(mEncryption
                   ? ZOL_WString(mEncryption->encrypt(password.toAscii()), ZOL_WString::ascii)
                   : password);
}

ZOL_WString ZOL_Serialization::popPassword() {
    ZOL_WString password = popString();
    return mEncryption ? ZOL_WString(mEncryption->decrypt(password.toAscii()), ZOL_WString::ascii)
                       : password;
}

void ZOL_Serialization::pushFileSize(long size) {
    // A negative size loses its upper half.
    pushUInt(size > 0 ? static_cast<unsigned long>(size) >> 32 : 0);
    pushUInt(size);
}

long ZOL_Serialization::popFileSize() {
    unsigned long high = popUInt();
    return high << 32 | popUInt();
}

void ZOL_Serialization::setVersionForSerializable(const ZOL_WString& name, unsigned int version) {
    mVersions[name] = version;
}

unsigned int ZOL_Serialization::chooseVersion(const ZOL_WString& name, unsigned int version) const {
    auto chosen = mVersions.find(name);
    return chosen == mVersions.end() ? version : chosen->second;
}

void ZOL_Serialization::registerEncryption(Encryption& encryption) {
    encryption.setPrev(mEncryption);
    mEncryption = &encryption;
}

void ZOL_Serialization::unregisterEncryption() {
    mEncryption = mEncryption->getPrev();
}

ZOL_Serialization::Encryption::Encryption(ZOL_Serialization& owner) : mOwner(owner) {
    owner.registerEncryption(*this);
}

ZOL_Serialization::Encryption::~Encryption() noexcept(false) {
    mOwner.unregisterEncryption();
}

ZOL_Serialization::Encryption* ZOL_Serialization::Encryption::getPrev() {
    return std::exchange(mPrevious, nullptr);
}

ZOL_CString ZOL_Serialization::TraceEncryption::encrypt(ZOL_CString) {
    return "***";
}

ZOL_CString ZOL_Serialization::TraceEncryption::decrypt(ZOL_CString) {
    throw ZOL_IllegalStateException(SOURCE, 122);
}

ZOL_CString ZOL_Serialization::SimpleEncryption::encrypt(ZOL_CString text) {
    return scramble(text);
}

ZOL_CString ZOL_Serialization::SimpleEncryption::decrypt(ZOL_CString text) {
    return scramble(text);
}
