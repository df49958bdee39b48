/*
 * Answers questions about a device from one map of keys to lists of texts, and streams that map.
 * The single-value getters build on getCapability, so its exception for an unknown key reaches
 * their callers too.
 */
#include "repository/zol-storagedevicecapabilities.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-streamedfields.h"

namespace {

constexpr char SOURCE[] = "zol-storagedevicecapabilities";

}  // namespace

ZOL_PROTOTYPE(ZOL_StorageDeviceCapabilities);

ZOL_StorageDeviceCapabilities* ZOL_StorageDeviceCapabilities::clone() const {
    return new ZOL_StorageDeviceCapabilities(*this);
}

ZOL_CString ZOL_StorageDeviceCapabilities::toCString() const {
    ZOL_CString text;
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_List<ZOL_CString>> capability(mCapabilities);
    // A key with an empty list gives no line here, though getKeys names it.
    while (capability()) {
        ZOL_UnsafeCollectionIterator<ZOL_CString> value(capability.peek());
        while (value())
            text += capability.key() + "=" + value.peek() + "\n";
    }
    return text;
}

ZOL_List<ZOL_CString> ZOL_StorageDeviceCapabilities::getKeys() const {
    ZOL_List<ZOL_CString> keys;
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_List<ZOL_CString>> capability(mCapabilities);
    while (capability())
        keys.append(capability.key());
    return keys;
}

ZOL_List<ZOL_CString> ZOL_StorageDeviceCapabilities::getCapability(const ZOL_CString& key) const {
    const ZOL_List<ZOL_CString>* values = mCapabilities.peekValue(key);
    if (!values)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    return *values;
}

ZOL_CString ZOL_StorageDeviceCapabilities::getCapabilitySingleValue(const ZOL_CString& key) const {
    // Raises for an unknown key, so an empty list below means that the key is there without
    // values.
    const ZOL_List<ZOL_CString> values = getCapability(key);
    if (values.entries() > 1)
        throw ZOL_IllegalAccessException(ZOL_NlsWrapper_getMessage(8308, "HVT8308E", key.data()));
    return values.entries() == 0 ? ZOL_CString() : values.first();
}

// Where the key may be missing, hasCapability has to be asked first: an unknown key raises here,
// while a key without values gives false.
bool ZOL_StorageDeviceCapabilities::getConsistencyGroupSupport() const {
    return getCapabilitySingleValue(CAPKEY_CONSISTENCY_GROUP_SUPPORT) == CAPVAL_YES;
}

void ZOL_StorageDeviceCapabilities::writeFields(ZOL_Serialization& stream, unsigned int) const {
    ZOL_writeField<int>(stream, mCapabilities);
}

void ZOL_StorageDeviceCapabilities::readFields(ZOL_Serialization& stream, unsigned int) {
    // Keys from earlier content must not survive in an object that is read into again.
    mCapabilities.clear();
    ZOL_readField<int>(stream, mCapabilities);
}
