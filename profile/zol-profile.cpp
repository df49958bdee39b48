/*
 * Copies a section, maintains the chain of defaults behind it and moves both through streams. Each
 * profile owns the next one in its chain, so copying clones the chain, and a name that is empty
 * here is looked up along it. writeFields and readFields mirror each other step by step: a change
 * to the order, to a count or to a version check in one needs the same change in the other.
 */
#include "profile/zol-profile.h"

#include <iostream>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-streamedfields.h"

namespace {

constexpr char SOURCE[] = "zol-profile";

// Streams can hide passwords, in a trace for example.
bool isPassword(const ZOL_CString& key) {
    // Decides in both directions whether a value travels as a password, so another suffix would
    // make existing streams unreadable. DB_PASSWORD matches, PASSWORD_FILE does not.
    constexpr std::string_view SUFFIX = "PASSWORD";
    const std::string_view name(key.asConstData(), key.length());
    // The size is compared first because the subtraction would wrap around for a shorter name.
    return name.size() >= SUFFIX.size() &&
           name.compare(name.size() - SUFFIX.size(), SUFFIX.size(), SUFFIX) == 0;
}

}  // namespace

ZOL_PROTOTYPE(ZOL_Profile, VALIDATE_KEYWORDS, "");

// Created at the first call, so it is also ready for code that runs before main.
const ZOL_CString& ZOL_Profile::NEXT_KEY() {
    // Never destroyed, for profiles that outlive main.
    static const ZOL_CString& marker = *new ZOL_CString("", 1);
    return marker;
}

ZOL_Profile::ZOL_Profile(ValidationType validationType, ZOL_CString sectionTypeName)
    : mValidationType(validationType), mSectionTypeName(sectionTypeName) {}

// Leaves the work to the assignment, so that there is one place that knows how to copy each field.
ZOL_Profile::ZOL_Profile(const ZOL_Profile& other) : ZOL_Serializable(other) {
    *this = other;
}

ZOL_Profile& ZOL_Profile::operator=(const ZOL_Profile& other) {
    if (this == &other)
        return *this;
    // They live on for a while: the other may be one of them.
    const ZOL_OnlyPointer<ZOL_Profile> formerDefaults(mpDefaults);
    // A clone, since two profiles must not own the same defaults.
    mpDefaults = other.mpDefaults.clone();
    mValues = other.mValues;
    mDescriptors = other.mDescriptors;
    mValidationType = other.mValidationType;
    mSectionTypeName = other.mSectionTypeName;
    mSectionInstanceName = other.mSectionInstanceName;
    return *this;
}

ZOL_Profile::~ZOL_Profile() noexcept(false) {}

// A plain profile lists no keywords. Unless the keyword check is skipped, checkKeywords therefore
// refuses whatever it holds.
ZOL_Profile::Values ZOL_Profile::getKeywords(KeywordType, KeywordMode) {
    return {};
}

ZOL_ParameterDescriptor ZOL_Profile::getParameterDescriptor(const ZOL_CString& key) {
    if (const ParameterDescriptor* descriptor = mDescriptors.peekValue(key))
        return *descriptor;
    // The exception carries only a place in the source, so the keyword is named here.
    std::cout << "Did not find descriptor for parameter " << key << std::endl;
    throw ZOL_ResourceNotAvailableException(SOURCE, __LINE__);
}

// With the chain A, B in place, prepending C, D gives C, D, A, B, while replacing gives C, D.
// Without new defaults, prepending changes nothing and replacing removes the present ones.
void ZOL_Profile::addDefaults(ZOL_OnlyPointer<ZOL_Profile> defaults, InsertionType insertionType) {
    if (insertionType == DEFAULTS_PREPEND) {
        if (!defaults.isValid())
            return;
        ZOL_Profile* last = defaults.peek();
        while (last->mpDefaults.isValid())
            last = last->mpDefaults.peek();
        // Has to happen before the new chain is stored below, which would otherwise displace the
        // present defaults.
        last->mpDefaults = mpDefaults;
    }
    mpDefaults = defaults;
}

// Only for a profile that has defaults.
ZOL_Profile& ZOL_Profile::peekDefaults() {
    return *mpDefaults;
}

ZOL_CString ZOL_Profile::getSectionTypeName() {
    return mSectionTypeName.isNull() && mpDefaults.isValid() ? mpDefaults->getSectionTypeName()
                                                             : mSectionTypeName;
}

ZOL_CString ZOL_Profile::getSectionInstanceName() {
    return mSectionInstanceName.isNull() && mpDefaults.isValid()
               ? mpDefaults->getSectionInstanceName()
               : mSectionInstanceName;
}

void ZOL_Profile::writeFields(ZOL_Serialization& stream, unsigned int version) const {
    // Without defaults a null pointer is written, so the place in the stream is always filled.
    stream.push(mpDefaults.peek());
    stream.pushInt(mValues.entries());
    ZOL_UnsafeMapIterator<ZOL_CString, Values> entry(mValues);
    while (entry()) {
        const ZOL_CString key = entry.key();
        const bool isSecret = isPassword(key);
        stream.pushString(key);
        // Markers count as entries and are written like values, so the instances survive without a
        // format of their own.
        stream.pushInt(entry.peek().entries());
        ValueIterator value(entry.peek());
        while (value())
            if (isSecret)
                stream.pushPassword(ZOL_WString(value.peek(), ZOL_WString::ascii));
            else
                stream.pushString(value.peek());
    }
    // Streams up to version 2 have a number in this place, which readFields skips. Version 1 ends
    // here, version 2 after the section type, and version 3 adds the descriptors and the instance
    // name.
    if (version <= 2)
        stream.pushInt(0);
    if (version < 2)
        return;
    stream.pushInt(mValidationType);
    stream.pushString(mSectionTypeName);
    if (version < 3)
        return;
    stream.pushInt(mDescriptors.entries());
    ZOL_UnsafeMapIterator<ZOL_CString, ParameterDescriptor> descriptor(mDescriptors);
    while (descriptor()) {
        stream.pushString(descriptor.key());
        stream.push(&descriptor.peek());
    }
    stream.pushString(mSectionInstanceName);
}

void ZOL_Profile::readFields(ZOL_Serialization& stream, unsigned int version) {
    // Older streams end early, so the fields that they lack are given their defaults first.
    mValues.clear();
    mValidationType = VALIDATE_KEYWORDS;
    mSectionTypeName = mSectionInstanceName = "";

    mpDefaults = cast(ZOL_OnlyPointer<ZOL_Serializable>(stream.pop()));
    for (int missing = stream.popInt(); missing > 0; --missing) {
        const ZOL_CString key = stream.popCString();
        const bool isSecret = isPassword(key);
        // The list is created before its values are counted, so a keyword without values is still
        // set afterwards.
        Values& values = mValues(key, ZOL_MapCreationType::CREATE);
        for (int more = stream.popInt(); more > 0; --more)
            values.append(isSecret ? stream.popPassword().toAscii() : stream.popCString());
    }
    if (version <= 2)
        stream.popInt();
    if (version < 2)
        return;
    mValidationType = static_cast<ValidationType>(stream.popInt());
    mSectionTypeName = stream.popCString();
    // Older streams leave it to the class of the section to describe its keywords.
    if (version < 3)
        return;
    mDescriptors.clear();
    for (int missing = stream.popInt(); missing > 0; --missing) {
        const ZOL_CString key = stream.popCString();
        const ZOL_OnlyPointer<ZOL_Serializable> descriptor(stream.pop());
        // Has to come before the descriptor is dereferenced in the next step.
        ZOL_requireObjects(descriptor);
        mDescriptors.insert(key, ParameterDescriptor::cast(*descriptor));
    }
    mSectionInstanceName = stream.popCString();
}
