/*
 * Has other hosts collect their own data and merges what they send back. collectHosts gives each
 * host a small input collector, fetches the answers and passes the results to copyDataFromHost,
 * but only when all of them are complete. In an input or a result the host's own data stands under
 * LOCALHOST; in this collector it stands under the host's name, so each copy changes the key.
 * recordInput and recordForbiddenFiles take an input over into the collector that works on it.
 */
#include <algorithm>
#include <memory>
#include <vector>

#include "collectors/zol-collectoros-fields.h"
#include "library/base/zol-exceptionfamily.h"
#include "library/base/zol-stacktracemark.h"
#include "run/zol-attempts.h"
#include "run/zol-runlog.h"

namespace {

constexpr char SOURCE[] = "zol-collectoros";

// Both hosts may stand in the same map.
template <class Facts>
void copyFacts(const ZOL_CollectorOs::Map<Facts>& source, const ZOL_CString& sourceHost,
               ZOL_CollectorOs::Map<Facts>& target, const ZOL_CString& targetHost) {
    const Facts* facts = source.peekValue(sourceHost);
    // A missing entry is an error here, unlike an entry that is empty: the source must have
    // recorded something for the host.
    if (!facts)
        throw ZOL_IllegalAccessException(SOURCE, __LINE__);
    target(targetHost, ZOL_MapCreationType::CREATE) = *facts;
}

// What a host knows of itself replaces what was known of it.
template <class Facts>
void takeFacts(ZOL_CollectorOs::Map<Facts>& facts, const ZOL_CollectorOs::Map<Facts>& ofHost,
               const ZOL_CString& host) {
    // Removed first, so that an old finding goes away when the host no longer reports one. An
    // empty map means nothing was found; a map with entries but none for LOCALHOST makes copyFacts
    // throw.
    facts.remove(host);
    if (!ofHost.isEmpty())
        copyFacts(ofHost, ZOL_CollectorOs::LOCALHOST, facts, host);
}
// For maps that own their records: each map needs a record of its own, hence the clone. A host
// without an entry leaves none here, and a null record stays null.
template <class Record>
void takeFacts(ZOL_OwningMap<ZOL_CString, Record>& records,
               const ZOL_OwningMap<ZOL_CString, Record>& ofHost, const ZOL_CString& host) {
    records.remove(host);
    if (Record* const* record = ofHost.peekValue(ZOL_CollectorOs::LOCALHOST))
        records.insert(host, *record ? (*record)->clone() : nullptr);
}
// One host is enough: once the flag is true, a later host that reports false does not reset it.
void takeFacts(bool& isSoAnywhere, bool isSoOnHost, const ZOL_CString&) {
    isSoAnywhere = isSoAnywhere || isSoOnHost;
}

}  // namespace

void ZOL_CollectorOs::collectHosts() {
    struct Question {
        ZOL_CString host;
        std::unique_ptr<ZOL_CollectorOs> input;
        HostAnswer answer;
        ZOL_OnlyPointer<ZOL_CollectorOs> result;
    };
    std::vector<Question> questions;
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> entry(mhsHost2Partition);
    while (entry()) {
        Question& question =
            questions.emplace_back(Question{entry.key(), inputFor(entry.key()), {}, {}});
        // The answer holds a bare pointer to the input, which the question owns. The input lies on
        // the heap, so its address stays valid when the vector grows and moves its questions.
        question.answer = askHost(question.host, question.input.get());
    }

    ZOL_Attempts attempts;
    for (Question& question : questions)
        attempts.make([&] { question.result = question.answer(); });
    // Has to come before the results are read: an answer that threw has left its result unset, and
    // the lines below dereference each one.
    attempts.requireSuccess();
    // Without any host this yields true, and the data counts as collected.
    mIsDataCollected = std::all_of(questions.begin(), questions.end(), [](const Question& each) {
        return each.result->isDataCollected();
    });
    // All or nothing: if two of three hosts are complete, none of the three is merged.
    if (mIsDataCollected)
        for (const Question& question : questions)
            copyDataFromHost(question.host, question.result.peek());
}

// The host must have an entry in both lists, even an empty one. Control files are not handed over.
std::unique_ptr<ZOL_CollectorOs> ZOL_CollectorOs::inputFor(const ZOL_CString& host) {
    std::unique_ptr<ZOL_CollectorOs> input(new ZOL_CollectorOs);
    input->mForbiddenFiles = mForbiddenFiles;
    copyFileList(this, input.get(), host, DATA_FILE);
    copyFileList(this, input.get(), host, REDOLOG_FILE);
    return input;
}

// The host name is copied into the answer, but this collector and the input are only pointed to
// and must outlive it.
ZOL_CollectorOs::HostAnswer ZOL_CollectorOs::askHost(const ZOL_CString& host,
                                                     ZOL_CollectorOs* input) {
    return [this, host, input] { return getOsDataFromHost(host, input); };
}

void ZOL_CollectorOs::copyFileList(ZOL_CollectorOs* source, ZOL_CollectorOs* target,
                                   const ZOL_CString& host, FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    // Copied before the target is cleared, so the list survives even if source and target are the
    // same collector.
    const Names files =
        source->mhsHost2FileList[perHost(type)](host, ZOL_MapCreationType::MUST_EXIST);
    target->mhsHost2FileList[type].clear();
    target->mhsHost2FileList[type].insert(LOCALHOST, files);
}

// Through askHost the exception arises when the answer is called, which collectHosts does inside
// an attempt.
ZOL_OnlyPointer<ZOL_CollectorOs> ZOL_CollectorOs::getOsDataFromHost(const ZOL_CString&,
                                                                    ZOL_CollectorOs*) {
    ZOL_StackTraceMark mark(SOURCE, __LINE__, APPLICATION_MIN);
    ZOL_TRACE(ALL, "ZOL_CollectorOs::getOsDataFromHost() not implemented");
    throw ZOL_IllegalAccessException(SOURCE, __LINE__);
}

void ZOL_CollectorOs::copyDataFromHost(const ZOL_CString& host, ZOL_CollectorOs* source) {
    ZOL_OPERATION(APPLICATION_MIN);
    if (!source->mIsDataCollected) {
        ZOL_TRACE(ALL, "Incomplete data from host " << host << ". Something is wrong.");
        return;
    }
    // These maps are sorted by file type and then by host. Their fields are not marked
    // HOST_FINDING, so the visitor below passes over them and they are copied here.
    for (FILE_TYPE type : {DATA_FILE, REDOLOG_FILE}) {
        copyValuesHost2MountPoint(LOCALHOST, source, host, this, type);
        copyValuesHost2Fs(LOCALHOST, source, host, this, type);
        copyValuesHost2Vg(LOCALHOST, source, host, this, type);
        copyValuesHost2FileList(LOCALHOST, source, host, this, type);
    }
    const auto take = [&](auto use, auto& field, const auto& ofHost) {
        // Decided at compile time, because fields with another use, such as the log contents, need
        // not fit any takeFacts overload.
        if constexpr (use == HOST_FINDING)
            takeFacts(field, ofHost, host);
    };
    visitFields(take, *this, *source);
}

// Merged, not replaced: a file that the host has not sent back still belongs to the database.
void ZOL_CollectorOs::copyValuesHost2MountPoint(const ZOL_CString& sourceHost,
                                                ZOL_CollectorOs* source,
                                                const ZOL_CString& targetHost,
                                                ZOL_CollectorOs* target, FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    const Names& found =
        source->mhsHost2FileList[perHost(type)](sourceHost, ZOL_MapCreationType::MUST_EXIST);
    Names& files = target->mhsHost2FileList[type](targetHost, ZOL_MapCreationType::MUST_EXIST);
    ZOL_UnsafeMapIterator<ZOL_CString, ZOL_CString> file(found);
    while (file())
        files.insert(file.key(), file.peek());
}

// Replaces all that was known of the target host for this type, and throws through copyFacts where
// the source host has no entry. The next two methods do the same with their maps.
void ZOL_CollectorOs::copyValuesHost2Fs(const ZOL_CString& sourceHost,
                                        const ZOL_CollectorOs* source,
                                        const ZOL_CString& targetHost, ZOL_CollectorOs* target,
                                        FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    copyFacts(source->mhsMountPoint2Fs[perHost(type)], sourceHost, target->mhsMountPoint2Fs[type],
              targetHost);
}

void ZOL_CollectorOs::copyValuesHost2Vg(const ZOL_CString& sourceHost,
                                        const ZOL_CollectorOs* source,
                                        const ZOL_CString& targetHost, ZOL_CollectorOs* target,
                                        FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    copyFacts(source->mhsVgName2Vg[perHost(type)], sourceHost, target->mhsVgName2Vg[type],
              targetHost);
}

void ZOL_CollectorOs::copyValuesHost2FileList(const ZOL_CString& sourceHost,
                                              const ZOL_CollectorOs* source,
                                              const ZOL_CString& targetHost,
                                              ZOL_CollectorOs* target, FILE_TYPE type) {
    ZOL_OPERATION(APPLICATION_MIN);
    copyFacts(source->mhsMountPoint2FileList[perHost(type)], sourceHost,
              target->mhsMountPoint2FileList[type], targetHost);
}

// Sets the flag so that loadFiles returns at once and keeps this list. The forbidden files, which
// loadFiles would have set, then have to come from recordForbiddenFiles.
void ZOL_CollectorOs::recordInput(ZOL_CollectorOs* input) {
    ZOL_OPERATION(APPLICATION_MIN);
    copyFileList(input, this, LOCALHOST, DATA_FILE);
    copyFileList(input, this, LOCALHOST, REDOLOG_FILE);
    mIsFileListLoaded = true;
}

void ZOL_CollectorOs::recordForbiddenFiles(const ZOL_CollectorOs& input) {
    ZOL_OPERATION(APPLICATION_MIN);
    mForbiddenFiles = input.mForbiddenFiles;
}

void ZOL_CollectorOs::recordLog() {
    ZOL_OPERATION(APPLICATION_MIN);
    mLogContents = ZOL_runLog();
    ZOL_TRACE_VALUE(APPLICATION_MIN, mLogContents.data());
}
