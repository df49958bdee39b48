// The data container of a storage adapter that knows whatever a test tells it.
#pragma once

#include "library/base/zol-streamedfields.h"
#include "repository/zol-datacontainer.h"

// The constructor takes only the identifier and the state. A test sets the other fields directly,
// which is why they are public, and they are written and read like those of a real container.
class Volumes : public ZOL_DataContainer {
    ZOL_SERIALIZABLE(Volumes, ZOL_DataContainer, L"Volumes", 1)

public:
    explicit Volumes(const ZOL_CString& id, unsigned long usabilityState = 0)
        : ZOL_DataContainer(ZOL_ZephmarkProfileClient::ASM),
          id(id),
          usabilityState(usabilityState) {}

    ZOL_CString getId() const override { return id; }
    long getUsabilityState() const override { return usabilityState; }
    long getBytesTotal() const override { return bytesTotal; }
    long getBytesProcessed() const override { return bytesProcessed; }
    // This is derived and not stored: with a total of 100 and 30 processed it gives 70. It turns
    // negative if a test sets more as processed than the total.
    long getBytesToBeProcessed() const override { return bytesTotal - bytesProcessed; }
    ZOL_CString getTargetSetId() override { return targetSet; }
    ZOL_CString getHumanReadableTargetSetId() override { return "set " + targetSet; }
    ZOL_HashSet<ZOL_CString, ZOL_CString> getTargetSourceRecomendation() override {
        return sources;
    }

    ZOL_CString id;
    unsigned long usabilityState;
    long bytesTotal = 0;
    long bytesProcessed = 0;
    ZOL_CString targetSet;
    // By target volume.
    ZOL_HashSet<ZOL_CString, ZOL_CString> sources;
};

// The prototype has an empty identifier, which readFields() replaces.
inline ZOL_PROTOTYPE(Volumes, "");

// The order of the fields is the format, so a change here needs the same change in readFields().
inline void Volumes::writeFields(ZOL_Serialization& stream, unsigned int) const {
    ZOL_writeField(stream, id);
    ZOL_writeField(stream, usabilityState);
    ZOL_writeField(stream, bytesTotal);
    ZOL_writeField(stream, bytesProcessed);
    ZOL_writeField(stream, targetSet);
    ZOL_writeField(stream, sources);
}

// The version is ignored, as the class has declared only version 1.
inline void Volumes::readFields(ZOL_Serialization& stream, unsigned int) {
    ZOL_readField(stream, id);
    ZOL_readField(stream, usabilityState);
    ZOL_readField(stream, bytesTotal);
    ZOL_readField(stream, bytesProcessed);
    ZOL_readField(stream, targetSet);
    ZOL_readField(stream, sources);
}
