// How a profile keeps, changes and finds the values of its keywords.
#include <algorithm>

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "profile/zol-profile.h"

namespace {

constexpr char SOURCE[] = "zol-profile";

using Values = ZOL_Profile::Values;
using ValueIterator = ZOL_Profile::ValueIterator;

// Compares the content, not the address, so copies of the marker in any list are recognized.
bool isMarker(ValueIterator& value) {
    return value.peek() == ZOL_Profile::NEXT_KEY();
}

// Steps onto the marker in front of the instance. False when there are not so many.
bool findInstance(int instance, ValueIterator& value) {
    // A new iterator stands in front of the first value, which is already the place for instance
    // 0. In A, marker, B, marker, C, instance 2 takes four steps and stops on the second marker;
    // the next step reaches C.
    while (instance > 0 && value())
        instance -= isMarker(value);
    return instance <= 0;
}

void goToInstance(int instance, ValueIterator& value) {
    if (!findInstance(instance, value))
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
}

// False at the end of the instance.
bool stepInInstance(ValueIterator& value) {
    // The step that answers false has already moved onto the marker, so calling again goes on with
    // the next instance.
    return value() && !isMarker(value);
}

// Moves the rest of the instance into the list. True when a marker follows, on which the iterator
// stands then.
bool takeInstance(ValueIterator& value, Values& taken) {
    // The marker is left in place: whether it has to go depends on which instance is removed, and
    // removeInstanceForMultiKey decides that.
    while (value()) {
        if (isMarker(value))
            return true;
        taken.append(value.peek());
        value.remove();
    }
    return false;
}

// The two must be different lists, or the loop would follow what it appends.
void appendAll(Values& target, const Values& values) {
    for (ValueIterator value(values); value();)
        target.append(value.peek());
}

Values listOf(const ZOL_CString& value) {
    Values values;
    values.append(value);
    return values;
}

// Most keywords are in upper case already and need no copy.
ZOL_CString upperCased(ZOL_CString key) {
    // Only a to z count as lower case here.
    const char* start = key.asConstData();
    const auto isLower = [](char c) { return c >= 'a' && c <= 'z'; };
    return std::any_of(start, start + key.length(), isLower) ? key.toUpper() : key;
}

[[noreturn]] void throwMissing(const ZOL_CString& key) {
    throw ZOL_IllegalAccessException(ZOL_NlsWrapper_getMessage(8307, "HVT8307E", key.data()));
}

}  // namespace

// Adding SAT to MON TUE gives MON TUE, marker, SAT. An empty list adds an instance as well: a
// marker with nothing behind it.
void ZOL_Profile::addProperties(ZOL_CString key, const Values& values) {
    key = upperCased(key);
    Values* present = mValues.peekValue(key);
    if (!present)
        return mValues.insert(key, values);
    // A caller can hand in the stored list itself, which peekAllNonDefaultProperties makes
    // reachable. It is copied before the marker is added, since it would otherwise grow while it
    // is being read.
    if (&values == present)
        return addProperties(key, Values(values));
    present->append(NEXT_KEY());
    appendAll(*present, values);
}

void ZOL_Profile::addProperties(const ZOL_CString& key, const ZOL_CString& value) {
    addProperties(key, listOf(value));
}

// The list may contain markers and so set several instances at once.
void ZOL_Profile::replaceProperties(ZOL_CString key, const Values& values) {
    mValues.insert(upperCased(key), values);
}

void ZOL_Profile::replaceProperties(const ZOL_CString& key, const ZOL_CString& value) {
    replaceProperties(key, listOf(value));
}

void ZOL_Profile::replacePropertiesForInstance(ZOL_CString key, int instance,
                                               const Values& values) {
    key = upperCased(key);
    Values* present = mValues.peekValue(key);
    // Instance 0 of a keyword that is not set yet can be created this way; a higher one would
    // leave a gap in front of it and raises.
    if (!present && instance == 0)
        return mValues.insert(key, values);
    if (!present)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);

    // The result is built apart from the stored list. A wrong instance then leaves the old values
    // untouched, and the new values may even come from the stored list.
    Values changed;
    int current = 0;
    // Called on entering each instance; puts in the new values when it is the wanted one.
    const auto startInstance = [&] {
        if (current == instance)
            appendAll(changed, values);
    };
    // No marker stands in front of instance 0, so the loop would not announce it.
    startInstance();
    for (ValueIterator old(*present); old();) {
        // Markers are kept in any case, and only the old values of the wanted instance are
        // dropped. Replacing instance 1 of A, marker, B, marker, C by X copies A and the marker,
        // adds X, skips B and copies the rest.
        if (isMarker(old) || current != instance)
            changed.append(old.peek());
        if (isMarker(old)) {
            ++current;
            startInstance();
        }
    }
    // How many instances there are is known only after the loop: current is now the number of the
    // last one.
    if (instance < 0 || instance > current)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    *present = changed;
}

// Without onlyHere the keyword goes from the whole chain of defaults. With it, their values show
// through again.
void ZOL_Profile::removeProperty(const ZOL_CString& key, bool onlyHere) {
    mValues.remove(key);
    if (!onlyHere && mpDefaults.isValid())
        mpDefaults->removeProperty(key, false);
}

ZOL_Profile::Values ZOL_Profile::removeInstanceForMultiKey(const ZOL_CString& key, int instance) {
    Values removed;
    Values* present = mValues.peekValue(key);
    if (!present && instance == 0)
        return removed;
    if (!present)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);

    ValueIterator value(*present);
    goToInstance(instance, value);
    // A later instance goes together with the marker in front of it: A, marker, B, marker, C
    // without instance 1 is A, marker, C.
    if (instance > 0) {
        value.remove();
        takeInstance(value, removed);
    } else if (takeInstance(value, removed)) {
        // The first instance has no marker in front, so the one behind it goes instead. If it
        // stayed, an empty instance 0 would remain.
        value.remove();
    } else if (!removed.isEmpty()) {
        // It was the only instance. An empty list left in the map would still count as set and
        // hide the defaults.
        mValues.remove(key);
    }
    return removed;
}

bool ZOL_Profile::hasProperty(const ZOL_CString& key) const {
    return mValues.contains(key) || (mpDefaults.isValid() && mpDefaults->hasProperty(key));
}

// Does not raise for an instance that does not exist, but answers false, as it does for one
// without values.
bool ZOL_Profile::isPropertyUserDefined(const ZOL_CString& key, int instance) const {
    const Values* values = mValues.peekValue(key);
    if (!values)
        return false;
    ValueIterator value(*values);
    return findInstance(instance, value) && stepInInstance(value);
}

// The section answers for the whole keyword or not at all: instances set here are never mixed with
// those of the defaults. The iterator works on the stored list itself.
ZOL_Profile::ValueIterator ZOL_Profile::peekPropertiesForMultiKey(ZOL_CString key, bool keepCase) {
    Values* values = mValues.peekValue(key);
    if (!values && !mpDefaults.isValid())
        throwMissing(key);
    if (!values)
        return mpDefaults->peekPropertiesForMultiKey(key, keepCase);
    if (!keepCase)
        for (ValueIterator value(*values); value();)
            value.peek().toUpper();
    return ValueIterator(*values);
}

// When only the defaults set the keyword, the instance is counted in their list. In either list, a
// number that is too high raises.
ZOL_Profile::ValueIterator ZOL_Profile::peekPropertiesForMultiKey(const ZOL_CString& key,
                                                                  bool keepCase, int instance) {
    ValueIterator value = peekPropertiesForMultiKey(key, keepCase);
    goToInstance(instance, value);
    if (stepInInstance(value)) {
        // The step was only a test for a value; going back lets the caller's first step reach it.
        --value;
        return value;
    }
    if (!mpDefaults.isValid())
        throwMissing(key);
    return mpDefaults->peekPropertiesForMultiKey(key, true);
}

// Raises as peekPropertiesForMultiKey does; the copy contains no markers.
ZOL_Profile::Values ZOL_Profile::getPropertiesForInstance(const ZOL_CString& key, bool keepCase,
                                                          int instance) {
    Values values;
    ValueIterator value = peekPropertiesForMultiKey(key, keepCase, instance);
    while (stepInInstance(value))
        values.append(value.peek());
    return values;
}

ZOL_Profile::ValueIterator ZOL_Profile::peekProperties(const ZOL_CString& key, bool keepCase) {
    ValueIterator value = peekPropertiesForMultiKey(key, keepCase);
    while (value())
        if (isMarker(value))
            throw ZOL_IllegalAccessException(
                ZOL_NlsWrapper_getMessage(8306, "HVT8306E", key.data()));
    // The search for markers has used up the iterator, so it goes back in front of the first
    // value.
    value.reset(true);
    return value;
}

ZOL_Profile::Values ZOL_Profile::getSinglePropertyForMultiKey(const ZOL_CString& key,
                                                              bool keepCase) {
    Values singles;
    ValueIterator value = peekPropertiesForMultiKey(key, keepCase);
    while (value()) {
        // The step after each value below also consumes the marker behind it. A marker met here
        // therefore opens an instance that has no value.
        if (isMarker(value))
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8309, "HVT8309E", key.data()));
        singles.append(value.peek());
        // In A, marker, B this step moves onto the marker after A and to the end after B, and both
        // are fine. Only a second value of the same instance raises.
        if (stepInInstance(value))
            throw ZOL_IllegalAccessException(
                ZOL_NlsWrapper_getMessage(8308, "HVT8308E", key.data()));
    }
    if (singles.isEmpty())
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8309, "HVT8309E", key.data()));
    return singles;
}

// One more than there are markers: MON TUE, marker, SAT has one marker and two instances. The
// check comes first because peekPropertiesForMultiKey raises for an unknown keyword.
int ZOL_Profile::getNumberOfInstancesForMultiKey(const ZOL_CString& key) {
    if (!hasProperty(key))
        return 0;
    int instances = 1;
    for (ValueIterator value = peekPropertiesForMultiKey(key, true); value();)
        instances += isMarker(value);
    return instances;
}

// Without multi the instance is ignored, and a keyword given more than once raises in
// peekProperties.
int ZOL_Profile::getNumberOfEntriesForSingleKey(const ZOL_CString& key, bool multi, int instance) {
    if (multi)
        return getPropertiesForInstance(key, true, instance).entries();
    int values = 0;
    for (ValueIterator value = peekProperties(key, true); value();)
        ++values;
    return values;
}
