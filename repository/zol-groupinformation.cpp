/*
 * Gives storage groups their default behaviour: questions that only a derived class can answer
 * throw, and the streamed fields depend on the version. The plain group adds nothing but its
 * identifier.
 */
#include "repository/zol-groupinformation.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-streamedfields.h"

namespace {

constexpr char SOURCE[] = "zol-groupinformation";

}  // namespace

unsigned int ZOL_GroupInformation::mSerializableVersion = 2;

ZOL_CString ZOL_GroupInformation::getPartitioningId() const {
    throw ZOL_IllegalAccessException(SOURCE, __LINE__);
}

ZOL_CString ZOL_GroupInformation::getClusterId(CopyServicesType) {
    throw ZOL_IllegalAccessException(SOURCE, __LINE__);
}

long ZOL_GroupInformation::getUsedSpace() {
    throw ZOL_IllegalStateException(
        L"getUsedSpace() was not overwritten in the subclass you were calling", SOURCE, __LINE__);
}

// Version 1 writes nothing, so lowering mSerializableVersion to 1 loses the flag.
void ZOL_GroupInformation::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    if (version >= 2)
        ZOL_writeField(stream, mKeepGroupAttached);
}

void ZOL_GroupInformation::readFields(ZOL_Serialization& stream, unsigned int version) {
    // The version is tested before popInt(), because a version 1 stream has no number to take; the
    // flag is then false.
    mKeepGroupAttached = version >= 2 && stream.popInt() != 0;
}

ZOL_PROTOTYPE(ZOL_EmptyGroupInformation, "");

// The identifier is written whatever the version, and readFields() relies on that.
void ZOL_EmptyGroupInformation::writeFields(ZOL_Serialization& stream, unsigned int) const {
    ZOL_writeField(stream, mId);
}

void ZOL_EmptyGroupInformation::readFields(ZOL_Serialization& stream, unsigned int) {
    ZOL_readField(stream, mId);
}
