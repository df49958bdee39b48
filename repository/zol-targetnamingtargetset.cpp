/*
 * Offers target sets whose volume names follow from a pattern, and checks before a restore that
 * the volumes a backup recorded still fit. Each set is an Id, kept in mIds and handed out as
 * serialized text, which parse turns back into an Id. selectTargetSet has to run before
 * getMatchingList, which names volumes by the selected Id. The pattern is filled in two steps: the
 * set's name when the Id is made, the source when a volume is named.
 */
#include "repository/zol-targetnamingtargetset.h"

#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-nlswrapper.h"
#include "library/base/zol-stacktracemark.h"
#include "library/base/zol-streamedfields.h"
#include "library/base/zol-stringserialization.h"
#include "library/system/zol-system.h"
#include "repository/zol-datacontainer.h"

namespace {

// Of this file. The class has a placeholder of the same name.
constexpr char SOURCE[] = "zol-targetnamingtargetset";

using Id = ZOL_TargetNamingTargetSet::Id;

ZOL_OnlyPointer<Id> parse(const ZOL_CString& text) {
    ZOL_StringSerialization stream(text);
    ZOL_OnlyPointer<Id> id;
    ZOL_readField(stream, id);
    // findOffered dereferences the result without a test, so an empty pointer must not get past
    // this line.
    ZOL_requireObjects(id);
    return id;
}

// Nothing for the identifiers of other kinds of target sets.
ZOL_OnlyPointer<Id> tryToParse(const ZOL_CString& text) {
    try {
        return parse(text);
    } catch (const ZOL_Exception&) {
        return {};
    }
}

}  // namespace

ZOL_PROTOTYPE(ZOL_TargetNamingTargetSet);
ZOL_PROTOTYPE(ZOL_TargetNamingTargetSet::Id);

ZOL_TargetNamingTargetSet::ZOL_TargetNamingTargetSet() = default;
ZOL_TargetNamingTargetSet::~ZOL_TargetNamingTargetSet() noexcept(false) = default;

ZOL_TargetNamingTargetSet::ZOL_TargetNamingTargetSet(
    const ZOL_CString& qualifier, const ZOL_CString& deviceClass,
    ZOL_UnsafeCollectionIterator<ZOL_CString> names, const ZOL_CString& pattern)
    : mDeviceClass(deviceClass) {
    // SOURCE is the class's placeholder here; it hides the file name above.
    if (!pattern.contains(TARGETSET) || !pattern.contains(SOURCE))
        throw ZOL_Exception(ZOL_NlsWrapper_getMessage(8409, "HVT8409E", SOURCE, TARGETSET));
    while (names()) {
        Id id(qualifier, pattern, names.peek());
        // The text of the whole Id, not just the name that Id::toCString gives, because parse has
        // to recover qualifier and pattern from it.
        mIds.append(ZOL_System::toCString(&id));
    }
}

// The selection is cloned, so that selecting a set in one copy leaves the other alone.
ZOL_TargetNamingTargetSet::ZOL_TargetNamingTargetSet(const ZOL_TargetNamingTargetSet& other)
    : ZOL_TargetSet(other),
      mIds(other.mIds),
      mpSelected(other.mpSelected.clone()),
      mDeviceClass(other.mDeviceClass) {}

void ZOL_TargetNamingTargetSet::registerSerializable() {
    registerPrototype(new ZOL_TargetNamingTargetSet);
    registerPrototype(new Id);
}

void ZOL_TargetNamingTargetSet::writeFields(ZOL_Serialization& stream, unsigned int) const {
    ZOL_writeField<int>(stream, mIds);
    ZOL_writeField(stream, mpSelected);
    ZOL_writeField(stream, mDeviceClass);
}

void ZOL_TargetNamingTargetSet::readFields(ZOL_Serialization& stream, unsigned int) {
    mIds.clear();
    ZOL_readField<int>(stream, mIds);
    ZOL_readField(stream, mpSelected);
    ZOL_readField(stream, mDeviceClass);
}

ZOL_List<ZOL_CString> ZOL_TargetNamingTargetSet::getTargetSetNames(ZOL_CString) {
    if (mIds.isEmpty())
        throw ZOL_IllegalStateException(ZOL_NlsWrapper_getMessage(8309, "HVT8309E", "TARGET_SETS"));
    return mIds;
}

void ZOL_TargetNamingTargetSet::selectTargetSet(ZOL_CString id, Recommendation&) {
    // A text that does not parse raises before the assignment, so the earlier selection stays.
    // Whether the set is offered is not checked here.
    mpSelected = parse(id);
}

ZOL_CString ZOL_TargetNamingTargetSet::getTargetSetName() {
    return ZOL_System::toCString(mpSelected.peek());
}

// Those of other kinds of target sets are readable as they are.
ZOL_CString ZOL_TargetNamingTargetSet::getHumanReadableTargetSetName(ZOL_CString id) {
    const ZOL_OnlyPointer<Id> parsed = tryToParse(id);
    return parsed.isValid() ? parsed->toCString() : id;
}

ZOL_CString ZOL_TargetNamingTargetSet::findOffered(const ZOL_CString& id) const {
    // Names are left out of the comparison: an old Id with the pattern %SOURCE_A has that pattern
    // as its name too, so its text differs from that of the offered set A with the same volumes.
    // Without a match the id comes back unchanged, which leaves the verdict to requireOffered.
    const ZOL_OnlyPointer<Id> wanted = tryToParse(id);
    if (wanted.isValid())
        for (ZOL_UnsafeCollectionIterator<ZOL_CString> offered(mIds); offered();)
            if (parse(offered.peek())->namesVolumesLike(*wanted))
                return offered.peek();
    return id;
}

ZOL_TargetSet::MatchingList ZOL_TargetNamingTargetSet::getMatchingList(
    ZOL_List<ZOL_CString>& sources) {
    using ::SOURCE;
    // The using-declaration makes SOURCE the file name in this block; otherwise the mark would get
    // the placeholder.
    ZOL_StackTraceMark mark(SOURCE, __LINE__, PROLE_MIN);
    ZOL_TRACE(PROLE_MIN, "ZOL_TargetNamingTargetSet::getMatchingList");
    const Id& selected = *mpSelected;
    // About 30 percent more than there are sources, rounded down: 10 give 13. Multiplying first
    // matters, as 13 / 10 alone would be 1.
    MatchingList matches(sources.entries() * 13 / 10);
    for (ZOL_UnsafeCollectionIterator<ZOL_CString> source(sources); source();)
        matches.insert(selected.getTargetFor(source.peek()),
                       {source.peek(), Match::MATCH_IMPERATIVE});
    return matches;
}

void ZOL_TargetNamingTargetSet::validateTargetSetsForRestore(ZOL_DataContainer& container) {
    using ::SOURCE;
    ZOL_StackTraceMark mark(SOURCE, __LINE__, PROLE_MIN);
    ZOL_TRACE(PROLE_MIN, "ZOL_TargetNamingTargetSet::validateTargetSetsForRestore");
    const ZOL_CString id = findOffered(container.getTargetSetId());
    // Comes before the selection, so that a set no longer offered leaves the earlier one selected.
    requireOffered(id);

    using PairIterator = ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString>;
    Recommendation copied = container.getTargetSourceRecomendation();
    ZOL_List<ZOL_CString> sources;
    for (PairIterator source(copied); source();)
        sources.append(source.peek());
    selectTargetSet(id, copied);
    // For set A and the pattern %SOURCE_%TARGETSET, the source vol1 yields the target vol1_A. A
    // container that recorded vol1-A instead fails the check below.
    const MatchingList matches = getMatchingList(sources);
    for (PairIterator source(copied); source();)
        if (!matches.contains(source.key()))
            throw ZOL_Exception(ZOL_NlsWrapper_getMessage(
                8563, "CHANGED_NAMING_CONVENTION", source.key().data(), source.peek().data(),
                getHumanReadableTargetSetName(id).data()));
}

ZOL_TargetNamingTargetSet::Id::Id(const ZOL_CString& qualifier, const ZOL_CString& pattern,
                                  const ZOL_CString& name)
    : mName(name), mQualifier(qualifier), mTargetPattern(pattern.replaceFirst(TARGETSET, name)) {}

void ZOL_TargetNamingTargetSet::Id::writeFields(ZOL_Serialization& stream,
                                                unsigned int version) const {
    ZOL_writeField(stream, mQualifier);
    ZOL_writeField(stream, mTargetPattern);
    // The name comes last, so that the fields of version 1 keep their places.
    if (version >= 2)
        ZOL_writeField(stream, mName);
}

void ZOL_TargetNamingTargetSet::Id::readFields(ZOL_Serialization& stream, unsigned int version) {
    ZOL_readField(stream, mQualifier);
    ZOL_readField(stream, mTargetPattern);
    // A stream of version 1 holds no name, so the pattern serves as one.
    mName = version >= 2 ? stream.popCString() : mTargetPattern;
}

ZOL_CString ZOL_TargetNamingTargetSet::Id::getTargetFor(const ZOL_CString& source) const {
    using ::SOURCE;
    ZOL_StackTraceMark mark(SOURCE, __LINE__, PROLE_MIN);
    ZOL_TRACE(PROLE_MIN, "ZOL_TargetNamingTargetSet::Id::getTargetFor");
    // The class has to be spelled out, since plain SOURCE is the file name here and would not be
    // found in the pattern.
    return mTargetPattern.replaceFirst(ZOL_TargetNamingTargetSet::SOURCE, source);
}
